/*
 * Shows the outcome of a completed test: a verdict chosen by accuracy, the figures, the wrong
 * cards and the next steps. All numbers come from the test controller, and the buttons call back
 * into it, except the last one, which closes the page. The components observe the controller, so
 * they redraw when a value they read changes.
 */
import EmojiEvents from '@mui/icons-material/EmojiEvents';
import ErrorOutlined from '@mui/icons-material/ErrorOutlineOutlined';
import EventOutlined from '@mui/icons-material/EventOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import Replay from '@mui/icons-material/Replay';
import ThumbUp from '@mui/icons-material/ThumbUp';
import Button from '@mui/material/Button';
import type SvgIcon from '@mui/material/SvgIcon';
import { observer } from 'mobx-react-lite';
import { usePage } from '@/widgets/navigation/page_context';
import { type AccuracyBands, bandOf } from './accuracy_bands';
import { type FlashcardTestController, missingMistakesText } from './flashcard_test_controller';
import { KnowledgeGapsSection, TestResultStatsCard } from './test_panels';
import styles from './test_result.module.css';

interface Verdict {
  /**
   * The component itself rather than a finished element, so that the header can render it with the
   * colour of the verdict.
   */
  readonly Icon: typeof SvgIcon;
  readonly color: string;
  readonly title: string;
  readonly text: string;
}

/**
 * The limits are fractions like the accuracy, not percentages. Seven right out of ten is 0.7,
 * between 0.6 and 0.8, and belongs to 做得不错！. The band from 0 has to stay: an accuracy of 0 comes
 * from a test with no right answer and also from one without results.
 */
const verdicts: AccuracyBands<Verdict> = [
  { from: 0.8, meaning: { Icon: EmojiEvents, color: '#ffb300', title: '太棒了！', text: '你几乎掌握了所有知识点' } },
  { from: 0.6, meaning: { Icon: ThumbUp, color: '#4caf50', title: '做得不错！', text: '大部分知识点已经掌握' } },
  { from: 0, meaning: { Icon: Replay, color: '#ab47bc', title: '继续加油！', text: '这些知识需要进一步巩固' } },
];

/** What a test came to, and what to do about it. */
export const TestResult = observer(({ controller }: { controller: FlashcardTestController }) => {
  const { cards, testResults, incorrectResults, accuracy } = controller;
  return (
    <div className={styles.result}>
      <TestResultHeader accuracy={accuracy} />
      <TestResultStatsCard
        questionCount={cards.length}
        correctCount={testResults.length - incorrectResults.length}
        incorrectCount={incorrectResults.length}
        accuracy={accuracy}
      />
      <KnowledgeGapsSection incorrectCards={incorrectResults.map(({ card }) => card)} />
      <ResultActionButtons controller={controller} />
    </div>
  );
});

function TestResultHeader({ accuracy }: { accuracy: number }) {
  // The capital letter of Icon matters: JSX would take a lowercase name for an HTML tag.
  const { Icon, color, title, text } = bandOf(verdicts, accuracy);
  return (
    <header className={styles.header}>
      <Icon style={{ color }} />
      <h2>{title}</h2>
      <p>{text}</p>
    </header>
  );
}

const ResultActionButtons = observer(({ controller }: { controller: FlashcardTestController }) => {
  const page = usePage();
  // The count of missing mistakes is final by now, because the controller waits for its additions
  // to the mistake book before it marks the test as completed. Reviews can be scheduled only for a
  // test that was opened with a note.
  const { missingMistakes, canScheduleReview } = controller;
  // The controller's methods are passed without a wrapper, which works because it binds them with
  // autoBind. Scheduling closes the page once it succeeds and leaves it open after a failure, so
  // the student can try again.
  return (
    <div className={styles.actions}>
      <p className={styles.note} data-failed={missingMistakes > 0 || undefined}>
        <InfoOutlined />
        {missingMistakes > 0
          ? missingMistakesText(missingMistakes)
          : '已自动将所有错题加入错题本，您可以在错题集中标记错误原因'}
      </p>
      <Button
        fullWidth
        size="large"
        variant="contained"
        className={styles.mistakes}
        startIcon={<ErrorOutlined />}
        onClick={controller.viewMistakeCollection}
      >
        查看错题集
      </Button>
      {canScheduleReview && (
        <Button
          fullWidth
          size="large"
          variant="outlined"
          startIcon={<EventOutlined />}
          onClick={controller.scheduleFutureReview}
        >
          安排后续复习
        </Button>
      )}
      <Button color="inherit" onClick={() => page.close()}>
        返回
      </Button>
    </div>
  );
});
