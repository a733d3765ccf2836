import type { CSSProperties, ReactNode } from 'react';
import styles from './figures.module.css';

interface FigureCardProps {
  title: string;
  /** Stands at the end of the title's line. */
  action?: ReactNode;
  children: ReactNode;
}

/** A card that tells how something stands. */
export function FigureCard({ title, action, children }: FigureCardProps) {
  return (
    <section className={styles.card} aria-label={title}>
      <div className={styles.head}>
        <h2>{title}</h2>
        {action}
      </div>
      {children}
    </section>
  );
}

/** Figures in two columns. */
export const Figures = ({ children }: { children: ReactNode }) => <dl className={styles.figures}>{children}</dl>;

interface FigureProps {
  name: string;
  value: ReactNode;
  color?: string;
  /** From 0 to 1: draws a thin bar that is filled so far. */
  part?: number;
}

export function Figure({ name, value, color, part }: FigureProps) {
  return (
    <div style={{ '--figure': color } as CSSProperties}>
      <dt>{name}</dt>
      <dd>
        {value}
        {part !== undefined && (
          <span className={styles.part}>
            <i style={{ width: `${part * 100}%` }} />
          </span>
        )}
      </dd>
    </div>
  );
}

export interface Share {
  readonly name: string;
  readonly count: number;
  readonly color: string;
}

/** Upright bars, each filled by its share of all. */
export function ShareBars({ shares }: { shares: readonly Share[] }) {
  const total = shares.reduce((sum, { count }) => sum + count, 0);
  return (
    <div className={styles.bars}>
      {shares.map(({ name, count, color }) => (
        <div key={name} className={styles.bar}>
          <div className={styles.track}>
            <div style={{ background: color, height: `${total === 0 ? 0 : (count / total) * 100}%` }} />
          </div>
          {name}
          <strong>{count}</strong>
        </div>
      ))}
    </div>
  );
}
