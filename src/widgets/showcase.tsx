import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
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

/** Shows cards in turn, as long as it is on the screen. A tap on a dot chooses one, and its time begins anew. */
export function Showcase({ cards, period, delay = 0, onTap }: ShowcaseProps) {
  const [turn, setTurn] = useState({ front: 0, delay });
  const { front } = turn;
  useEffect(() => {
    const next = () => setTurn({ front: (turn.front + 1) % cards.length, delay: 0 });
    const timer = setTimeout(next, turn.delay + period);
    return () => clearTimeout(timer);
  }, [turn, cards.length, period]);

  const place = (index: number) => {
    const behind = (index - front + cards.length) % cards.length;
    return behind === 1 ? styles.next : behind === cards.length - 1 ? styles.previous : '';
  };
  const show = (index: number) => setTurn({ front: index, delay: 0 });
  return (
    <>
      <div className={styles.cards}>
        {cards.map(({ title, color, content }, index) => (
          <section
            key={title}
            className={`${styles.card} ${place(index)}`}
            style={tint(color)}
            aria-hidden={index !== front}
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
