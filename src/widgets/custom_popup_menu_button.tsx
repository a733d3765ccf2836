import Divider from '@mui/material/Divider';
import MenuItem from '@mui/material/MenuItem';
import MenuList from '@mui/material/MenuList';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import styles from './custom_popup_menu_button.module.css';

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

interface CustomPopupMenuButtonProps {
  icon: ReactNode;
  label: string;
  /** Stands beside the icon, for example what is chosen. The menu then opens below the button. */
  text?: string;
  /** Runs whenever the menu opens, and again when something changes that it has read. */
  itemBuilder: () => readonly PopupMenuEntry[];
}

/** A button that turns while its menu is open. Every row of a long list may have one: it costs little until it is tapped. */
export function CustomPopupMenuButton({ icon, label, text, itemBuilder }: CustomPopupMenuButtonProps) {
  const [isOpen, setOpen] = useState(false);
  const open = async (button: HTMLElement) => {
    const { top, bottom, right } = button.getBoundingClientRect();
    const place = { '--top': `${text ? bottom : top}px`, '--right': `${window.innerWidth - right}px` } as CSSProperties;
    setOpen(true);
    await navigator.cover((menu) => <PopupMenu menu={menu} place={place} itemBuilder={itemBuilder} />, { label })
      .result;
    setOpen(false);
  };
  return (
    <button
      type="button"
      className={text ? `${styles.button} ${styles.withText}` : styles.button}
      aria-label={text ? `${label}: ${text}` : label}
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

interface PopupMenuProps extends Pick<CustomPopupMenuButtonProps, 'itemBuilder'> {
  menu: OverlayHandle;
  place: CSSProperties;
}

const PopupMenu = observer(({ menu, place, itemBuilder }: PopupMenuProps) => (
  <div className={styles.screen} style={place} onClick={() => menu.close()}>
    <MenuList autoFocusItem className={styles.menu} onClick={(event) => event.stopPropagation()}>
      {itemBuilder().map((entry, index) => {
        // biome-ignore lint/suspicious/noArrayIndexKey: dividers have only their place
        if (entry === 'divider') return <Divider key={index} component="li" className={styles.divider} />;
        if (!('text' in entry)) return <Note key="note" lines={entry} />;
        const { text, icon, detail, tone, isIndented, onSelected, staysOpen } = entry;
        return (
          <MenuItem
            key={text}
            className={[styles.choice, tone && styles[tone], isIndented && styles.indented].filter(Boolean).join(' ')}
            onClick={() => {
              if (!staysOpen) menu.close();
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
    <li className={styles.note}>
      {lines.map((line) => (
        <div key={line}>{line}</div>
      ))}
    </li>
  );
}
