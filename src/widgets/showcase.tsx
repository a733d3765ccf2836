import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import { navigator } from '@/core/navigator';
import styles from './showcase.module.css';

export interface ShowcaseCard {
  readonly title: string;
  /** Its content finds it as `--card`. */
  readonly color: string;
  readonly content: ReactNode;
}

interface ShowcaseProps {
  cards: readonly ShowcaseCard[];
  /** How long each card stays, in milliseconds. */
  period: number;
  /** When the first card's time begins. */
  delay?: number;
  onTap?: () => void;
}

/**
 * Shows each card once, and then rests at the first one. Whoever chooses one by its dot reads it in peace, and so does
 * everybody who switched movement off.
 */
export function Showcase({ cards, period, delay = 0, onTap }: ShowcaseProps) {
  const [front, setFront] = useState(0);
  const [isResting, setResting] = useState(navigator.isStill);
  useEffect(() => {
    if (isResting) return;
    const next = () => {
      const following = (front + 1) % cards.length;
      setFront(following);
      if (following === 0) setResting(true);
    };
    const timer = setTimeout(next, front === 0 ? delay + period : period);
    return () => clearTimeout(timer);
  }, [front, isResting, cards.length, period, delay]);

  const place = (index: number) => {
    const behind = (index - front + cards.length) % cards.length;
    return behind === 1 ? styles.next : behind === cards.length - 1 ? styles.previous : '';
  };
  const show = (index: number) => {
    setFront(index);
    setResting(true);
  };
  return (
    <>
      <div className={styles.cards}>
        {cards.map(({ title, color, content }, index) => (
          <section
            key={title}
            className={`${styles.card} ${place(index)}`}
            style={tint(color)}
            aria-hidden={index !== front}
            inert={index !== front}
            onClick={() => {
              show(index);
              onTap?.();
            }}
          >
            <h2>{title}</h2>
            {content}
          </section>
        ))}
      </div>
      <div className={styles.dots}>
        {cards.map(({ title, color }, index) => (
          <button
            key={title}
            type="button"
            style={tint(color)}
            aria-label={title}
            aria-current={index === front || undefined}
            onClick={() => show(index)}
          >
            <i />
          </button>
        ))}
      </div>
    </>
  );
}

const tint = (color: string) => ({ '--card': color }) as CSSProperties;
