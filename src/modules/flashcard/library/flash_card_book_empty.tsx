import { type CSSProperties, type ReactNode, useEffect } from 'react';
import { Haptics } from '@/platform/haptics';
import { useService } from '@/widgets/navigation/page_context';
import { Showcase } from '@/widgets/showcase';
import styles from './flash_card_book_empty.module.css';
import { guideCards } from './guide_cards';

interface FlashCardBookEmptyProps {
  icon: ReactNode;
  title: string;
  subtitle: string;
  /** The colour of icon and action. */
  color: string;
  action: ReactNode;
}

/** When the last part enters, in milliseconds; the style sheet has all of them. */
const entered = 1100;

/** Stands in for a library without any card, and explains what flashcards are. */
export function FlashCardBookEmpty({ icon, title, subtitle, color, action }: FlashCardBookEmptyProps) {
  const haptics = useService(Haptics);
  useEffect(() => {
    const greeting = setTimeout(() => haptics.tap('light'), entered);
    return () => clearTimeout(greeting);
  }, [haptics]);
  return (
    <div className={styles.guide} style={{ '--accent': color } as CSSProperties}>
      <div className={styles.icon}>{icon}</div>
      <h2>{title}</h2>
      <p>{subtitle}</p>
      <div className={styles.cards}>
        <Showcase cards={guideCards} period={6000} delay={entered} onTap={() => haptics.tap('light')} />
      </div>
      <div>{action}</div>
    </div>
  );
}
