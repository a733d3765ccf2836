/*
 * Lays out a sheet as a header over one card of tappable choices, with further cards of the caller
 * below. A tap hands the choice's value to `onChoose` and does nothing else: the sheet's handle
 * goes only to the header, so closing after a choice is up to the caller.
 */
import type SvgIcon from '@mui/material/SvgIcon';
import type { ReactNode } from 'react';
import type { OverlayHandle } from '@/core/navigator';
import { CardStack, ListCard, ListItem } from './list_card';
import { SheetHeader } from './sheet_header';

export interface SheetChoice<T> {
  /**
   * Serves as the React key too, so it must be unique among the choices.
   */
  value: T;
  /**
   * The component itself, not an element; it is rendered for each item.
   */
  Icon: typeof SvgIcon;
  title: string;
  text?: string;
}

interface SheetChoicesProps<T> {
  icon?: ReactNode;
  title: string;
  choices: readonly SheetChoice<T>[];
  onChoose: (value: T) => void;
  sheet: Pick<OverlayHandle, 'close'>;
  /** More cards below. */
  children?: ReactNode;
}

/** The content of a sheet that offers one thing out of a few. */
export function SheetChoices<T extends string>({
  icon,
  title,
  choices,
  onChoose,
  sheet,
  children,
}: SheetChoicesProps<T>) {
  return (
    <>
      <SheetHeader icon={icon} title={title} sheet={sheet} />
      <CardStack>
        <ListCard>
          {choices.map(({ value, Icon, title, text }) => (
            <ListItem key={value} icon={<Icon />} title={title} text={text} onTap={() => onChoose(value)} />
          ))}
        </ListCard>
        {children}
      </CardStack>
    </>
  );
}
