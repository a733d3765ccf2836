/*
 * Ties a button to a native popover through a generated id, so the browser itself opens and closes
 * the menu. Before each toggle the menu is placed from the button's rectangle. The back guard and
 * a tapped entry close it by hand through the same ref; the guard returns false when it had a menu
 * to close, and true otherwise.
 */
import { type ReactNode, useId, useRef } from 'react';
import { useBackGuard } from '@/widgets/navigation/page_context';
import styles from './toolbar_menu.module.css';

/**
 * In pixels, as `place` runs before the menu is shown and cannot measure it yet.
 */
const menuWidth = 160;

interface ToolbarMenuProps {
  label: string;
  className?: string;
  button: ReactNode;
  /**
   * The label is also the React key, so no two entries of one menu may share it.
   */
  entries: readonly { label: string; isChosen?: boolean; onTap: () => void }[];
}

/** A button of the toolbar that opens a menu above itself. The text keeps the focus, and with it the keyboard. */
export function ToolbarMenu({ label, className, button, entries }: ToolbarMenuProps) {
  const id = useId();
  const opener = useRef<HTMLButtonElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  useBackGuard(() => {
    const isOpen = menu.current!.matches(':popover-open');
    if (isOpen) menu.current!.hidePopover();
    return !isOpen;
  });

  const place = () => {
    const { left, top } = opener.current!.getBoundingClientRect();
    const { style } = menu.current!;
    // Keeps 8 pixels free at either side: in a window 400 wide, a button at 300 gets its menu at
    // 232, which is 400 - 160 - 8.
    style.left = `${Math.max(8, Math.min(left, window.innerWidth - menuWidth - 8))}px`;
    style.bottom = `${window.innerHeight - top + 4}px`;
  };
  return (
    <>
      <button
        ref={opener}
        type="button"
        aria-label={label}
        aria-haspopup="menu"
        title={label}
        popoverTarget={id}
        className={className}
      >
        {button}
      </button>
      <div ref={menu} id={id} popover="auto" role="menu" className={styles.menu} onBeforeToggle={place}>
        {entries.map(({ label, isChosen, onTap }) => (
          <button
            key={label}
            type="button"
            role="menuitem"
            data-chosen={isChosen || undefined}
            onClick={() => {
              menu.current!.hidePopover();
              onTap();
            }}
          >
            {label}
          </button>
        ))}
      </div>
    </>
  );
}
