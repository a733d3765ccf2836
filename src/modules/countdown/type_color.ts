import type { CSSProperties } from 'react';
import styles from './type_color.module.css';

/** Gives all that lies in the element the colour of a countdown in place of the theme's own. */
export const typeColor = (color: string) => ({
  className: styles.colored,
  style: { '--type': color } as CSSProperties,
});
