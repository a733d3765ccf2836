import Refresh from '@mui/icons-material/Refresh';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { navigator } from '@/core/navigator';
import type { FlashcardModel } from '@/models/flashcard_model';
import { hasRightOption } from '../card_choices';
import { AnswerSide, QuestionSide } from './card_sides';
import styles from './flashcard_anki_card.module.css';
import type { FlashcardTestController } from './flashcard_test_controller';

/** How long a card takes to turn. The second tap of a double tap must not turn it back, even where nothing moves. */
const turnDuration = () => (navigator.isStill ? 300 : 800);
/** Half-way through its turn, the card shows the other side. */
const timeToOtherSide = () => (navigator.isStill ? 0 : turnDuration() / 2);
/** Leaves the student a moment to see what was chosen. */
const turnDelay = 200;

interface FlashcardAnkiCardProps {
  card: FlashcardModel;
  controller: FlashcardTestController;
}

/** One card of a test: it slides in with its question and turns over to its answer. The next card is another one. */
export const FlashcardAnkiCard = observer(({ card, controller }: FlashcardAnkiCardProps) => {
  const isChoice = hasRightOption(card);
  const [isTurned, setTurned] = useState(false);
  /** Follows when the turn has ended. */
  const [isShowingAnswer, setShowingAnswer] = useState(false);
  const { userAnswer, hasSeenSolution } = controller;
  const questionSide = useRef<HTMLDivElement>(null);
  const answerSide = useRef<HTMLDivElement>(null);
  const turnButton = useRef<HTMLButtonElement>(null);
  const pendingTurn = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    const timer = setTimeout(() => setShowingAnswer(isTurned), turnDuration());
    return () => clearTimeout(timer);
  }, [isTurned]);
  useEffect(() => {
    if (!isTurned) return;
    const timer = setTimeout(controller.showSolution, timeToOtherSide());
    return () => clearTimeout(timer);
  }, [isTurned, controller]);
  useEffect(() => () => clearTimeout(pendingTurn.current), []);
  useLayoutEffect(() => {
    // The chosen option has turned away, and would take the focus along.
    const hasFocus = questionSide.current!.contains(document.activeElement);
    if (isShowingAnswer && hasFocus) turnButton.current!.focus({ preventScroll: true });
  }, [isShowingAnswer]);
  useEffect(() => {
    // An answer is read from its beginning, also after a long question. Options stay where they were tapped.
    if (!isTurned || isChoice) return;
    const beginning = answerSide.current!.firstElementChild!;
    beginning.scrollIntoView({ block: 'nearest', behavior: navigator.isStill ? 'auto' : 'smooth' });
  }, [isTurned, isChoice]);

  const turn = () => setTurned(!isShowingAnswer);
  /** A mouse that has selected words didn't tap the card. */
  const tap = () => {
    if (document.getSelection()?.isCollapsed !== false) turn();
  };
  const choose = (index: number) => {
    controller.selectOption(index);
    clearTimeout(pendingTurn.current);
    pendingTurn.current = setTimeout(turn, turnDelay);
  };

  return (
    <div className={styles.place}>
      <div className={styles.card} data-turned={isTurned || undefined}>
        {/* biome-ignore-start lint/a11y: the button below turns the card for those who can't tap it */}
        <div ref={questionSide} className={styles.side} inert={isShowingAnswer} onClick={isChoice ? undefined : tap}>
          <QuestionSide card={card} chosen={userAnswer} onChoose={choose} />
        </div>
        <div ref={answerSide} className={styles.side} inert={!isTurned} onClick={tap}>
          <AnswerSide card={card} chosen={userAnswer} />
        </div>
        {/* biome-ignore-end lint/a11y: as above */}
      </div>
      {(isShowingAnswer || hasSeenSolution || !isChoice) && (
        <Button ref={turnButton} startIcon={isShowingAnswer ? <Refresh /> : <VisibilityOutlined />} onClick={turn}>
          {isShowingAnswer ? '返回题目' : '查看答案'}
        </Button>
      )}
    </div>
  );
});
