import Refresh from '@mui/icons-material/Refresh';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Button from '@mui/material/Button';
import { useEffect, useRef, useState } from 'react';
import { navigator } from '@/core/navigator';
import type { FlashcardModel } from '@/models/flashcard_model';
import { hasRightOption, optionLetter } from '../card_choices';
import { AnswerSide, QuestionSide } from './card_sides';
import styles from './flashcard_anki_card.module.css';

/** How long a card takes to turn. The second tap of a double tap must not turn it back, even where nothing moves. */
const turnDuration = () => (navigator.isStill ? 300 : 800);
/** Leaves the student a moment to see what was chosen. */
const turnDelay = 200;

interface FlashcardAnkiCardProps {
  card: FlashcardModel;
  onOptionSelected: (index: number) => void;
}

/** One card of a test: it slides in with its question and turns over to its answer. The next card is another one. */
export function FlashcardAnkiCard({ card, onOptionSelected }: FlashcardAnkiCardProps) {
  const isChoice = hasRightOption(card);
  const [isTurned, setTurned] = useState(false);
  /** Follows when the turn has ended. */
  const [isShowingAnswer, setShowingAnswer] = useState(false);
  const [selectedOption, setSelectedOption] = useState('');
  const answerSide = useRef<HTMLDivElement>(null);
  const pendingTurn = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    const timer = setTimeout(() => setShowingAnswer(isTurned), turnDuration());
    return () => clearTimeout(timer);
  }, [isTurned]);
  useEffect(() => () => clearTimeout(pendingTurn.current), []);
  useEffect(() => {
    // An answer is read from its beginning, also after a long question. Options stay where they were tapped.
    if (!isTurned || isChoice) return;
    const beginning = answerSide.current!.firstElementChild!;
    beginning.scrollIntoView({ block: 'nearest', behavior: navigator.isStill ? 'auto' : 'smooth' });
  }, [isTurned, isChoice]);

  const turn = () => setTurned(!isShowingAnswer);
  const choose = (index: number) => {
    setSelectedOption(optionLetter(index));
    onOptionSelected(index);
    clearTimeout(pendingTurn.current);
    pendingTurn.current = setTimeout(() => setTurned(true), turnDelay);
  };

  return (
    <div className={styles.place}>
      <div className={styles.card} data-turned={isTurned || undefined}>
        {/* biome-ignore-start lint/a11y: the button below turns the card for those who can't tap it */}
        <div className={styles.side} inert={isShowingAnswer} onClick={isChoice ? undefined : turn}>
          <QuestionSide card={card} chosen={selectedOption} onChoose={choose} />
        </div>
        <div ref={answerSide} className={styles.side} inert={!isTurned} onClick={turn}>
          <AnswerSide card={card} chosen={selectedOption} />
        </div>
        {/* biome-ignore-end lint/a11y: as above */}
      </div>
      {(isShowingAnswer || !isChoice) && (
        <Button startIcon={isShowingAnswer ? <Refresh /> : <VisibilityOutlined />} onClick={turn}>
          {isShowingAnswer ? '返回题目' : '查看答案'}
        </Button>
      )}
    </div>
  );
}
