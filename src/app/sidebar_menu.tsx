/*
 * Picks the destinations that have a `drawer` part, once when the module loads, and draws a button
 * for each. The menu keeps no state: a tap only hands its index to `onSelected`, and the highlight
 * moves when the parent passes that index back as `selectedIndex`.
 */
import type { DrawerIndex } from '@/core/navigation_controller';
import { destinations } from './destinations';
import styles from './sidebar_menu.module.css';

/**
 * A destination without `drawer` gives an empty array, which `flatMap` drops. `place` decides the
 * order, not where the key stands in `destinations`.
 */
const entries = Object.entries(destinations)
  .flatMap(([index, { drawer }]) => (drawer ? [{ ...drawer, index: index as DrawerIndex }] : []))
  .sort((one, other) => one.place - other.place);

interface SidebarMenuProps {
  selectedIndex: DrawerIndex;
  onSelected: (index: DrawerIndex) => void;
}

export function SidebarMenu({ selectedIndex, onSelected }: SidebarMenuProps) {
  return (
    <div className={styles.menu}>
      <header className={styles.header}>
        <img className={styles.avatar} src="/images/userImage.png" alt="" />
        <div className={styles.title}>AI陪读</div>
      </header>
      <hr className={styles.line} />
      <div className={styles.entries}>
        {entries.map(({ label, Icon, index }) => (
          <button
            key={index}
            type="button"
            className={styles.entry}
            aria-current={index === selectedIndex ? 'page' : undefined}
            onClick={() => onSelected(index)}
          >
            <Icon />
            {label}
          </button>
        ))}
      </div>
    </div>
  );
}
