import Divider from '@mui/material/Divider';
import MenuItem from '@mui/material/MenuItem';
import MenuList from '@mui/material/MenuList';
import { when } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import styles from './custom_popup_menu_button.module.css';
import { ignoreSecondTap } from './double_tap_guard';

interface PopupMenuChoice {
  text: string;
  icon: ReactNode;
  /** A second line. */
  detail?: string;
  tone?: 'primary' | 'error';
  /** Belongs to the choice above it. */
  isIndented?: boolean;
  onSelected: () => unknown;
  /** The menu then shows what the choice has changed. */
  staysOpen?: boolean;
}

/** Lines of text that can't be chosen. */
type PopupMenuNote = readonly string[];

export type PopupMenuEntry = PopupMenuChoice | PopupMenuNote | 'divider';

/** Runs whenever the menu opens, and again when something changes that it has read. */
type PopupMenuBuilder = () => readonly PopupMenuEntry[];

/**
 * Opens a menu at a point of the screen, for example where something was pressed long; done when the menu is closed. It
 * lies below the point, or above it where that is a button at the lower end.
 */
export async function openPopupMenu(
  { clientX, clientY }: { clientX: number; clientY: number },
  label: string,
  itemBuilder: PopupMenuBuilder,
  isAbove = false,
): Promise<void> {
  const isLeft = clientX < window.innerWidth / 2;
  const place: MenuPlace = isLeft
    ? { side: 'left', top: clientY, beside: clientX }
    : { side: 'right', top: clientY, beside: window.innerWidth - clientX };
  // A keyboard that closes under the menu takes the button down with it.
  const bottom = isAbove ? window.innerHeight - clientY : undefined;
  await showMenu({ ...place, bottom }, label, itemBuilder);
}

interface CustomPopupMenuButtonProps {
  icon: ReactNode;
  label: string;
  /** Stands beside the icon, for example what is chosen. The menu then opens below the button. */
  text?: string;
  /** A long press opens the same menu. The button is there for the keyboard and for screen readers, in a corner. */
  isForKeys?: boolean;
  itemBuilder: PopupMenuBuilder;
}

/** A button that turns while its menu is open. Every row of a long list may have one: it costs little until it is tapped. */
export function CustomPopupMenuButton({ icon, label, text, isForKeys, itemBuilder }: CustomPopupMenuButtonProps) {
  const [isOpen, setOpen] = useState(false);
  const open = async (button: HTMLElement) => {
    const { top, bottom, right } = button.getBoundingClientRect();
    setOpen(true);
    await showMenu({ side: 'right', top: text ? bottom : top, beside: window.innerWidth - right }, label, itemBuilder);
    setOpen(false);
  };
  return (
    <button
      type="button"
      className={[styles.button, text && styles.withText, isForKeys && styles.forKeys].filter(Boolean).join(' ')}
      aria-label={text ? `${label}: ${text}` : label}
      title={text ? undefined : label}
      aria-haspopup="menu"
      aria-expanded={isOpen}
      // The row around it can be tapped and pressed long as well.
      onPointerDown={(event) => event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation();
        if (!isOpen) void open(event.currentTarget);
      }}
    >
      {icon}
      {text}
    </button>
  );
}

/** Where the menu's upper corner on this side lies, unless the menu would not fit on the screen there. */
interface MenuPlace {
  side: 'left' | 'right';
  top: number;
  /** From this side of the screen. */
  beside: number;
  /** From the lower end of the screen: the menu's lower corner lies there instead. */
  bottom?: number;
}

function showMenu(place: MenuPlace, label: string, itemBuilder: PopupMenuBuilder): Promise<unknown> {
  const menu = navigator.cover((menu) => <PopupMenu menu={menu} place={place} itemBuilder={itemBuilder} />, { label });
  // Another page may open by itself, such as that of a tapped reminder.
  const stop = when(
    () => navigator.topPage !== menu.page,
    () => menu.close(),
  );
  return menu.result.finally(stop);
}

interface PopupMenuProps {
  menu: OverlayHandle;
  place: MenuPlace;
  itemBuilder: PopupMenuBuilder;
}

const PopupMenu = observer(({ menu, place: { side, top, beside, bottom }, itemBuilder }: PopupMenuProps) => (
  <div
    className={styles.screen}
    data-side={side}
    data-above={bottom !== undefined || undefined}
    style={{ '--top': `${top}px`, '--beside': `${beside}px`, '--bottom': `${bottom}px` } as CSSProperties}
    onClick={() => menu.close()}
  >
    <MenuList autoFocusItem className={styles.menu} onClick={(event) => event.stopPropagation()}>
      {itemBuilder().map((entry, index) => {
        // biome-ignore lint/suspicious/noArrayIndexKey: dividers have only their place
        if (entry === 'divider') return <Divider key={index} component="li" className={styles.divider} />;
        if (!('text' in entry)) return <Note key="note" lines={entry} />;
        const { text, icon, detail, tone, isIndented, onSelected, staysOpen } = entry;
        return (
          <MenuItem
            // biome-ignore lint/suspicious/noArrayIndexKey: what takes the place of a choice keeps its focus
            key={index}
            className={[styles.choice, tone && styles[tone], isIndented && styles.indented].filter(Boolean).join(' ')}
            onClick={() => {
              // Its opposite may take its place.
              if (staysOpen) ignoreSecondTap();
              else menu.close();
              onSelected();
            }}
          >
            {icon}
            <span>
              {text}
              {detail && <small>{detail}</small>}
            </span>
          </MenuItem>
        );
      })}
    </MenuList>
  </div>
));

function Note({ lines }: { lines: PopupMenuNote }) {
  return (
    <li role="none" className={styles.note}>
      {lines.map((line) => (
        <div key={line}>{line}</div>
      ))}
    </li>
  );
}
