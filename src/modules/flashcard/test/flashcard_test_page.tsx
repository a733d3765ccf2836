import { observer } from 'mobx-react-lite';
import { type MouseEvent, useEffect, useRef } from 'react';
import { navigator, type PageDefinition, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppPage } from '@/widgets/app_page';
import { confirm } from '@/widgets/dialogs';
import { EmptyState } from '@/widgets/empty_state';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { openSolutionAnalysis } from '../cards/solution_analysis';
import { FlashcardAnkiCard } from './flashcard_anki_card';
import { type FlashcardTest, FlashcardTestController } from './flashcard_test_controller';
import styles from './flashcard_test_page.module.css';
import { TestEvaluationPanel, TestProgressBar } from './test_panels';
import { TestResult } from './test_result';

/** Who has just tapped is still rating cards. */
const calmTime = 350;

/** Shows the cards of a test one after the other, and in the end the result. */
const FlashcardTestPage = observer(() => {
  const page = usePage();
  const controller = useService(FlashcardTestController);
  const { cards, currentIndex, isTestCompleted } = controller;
  const card = isTestCompleted ? null : controller.getCurrentCard();
  const content = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every card begins at its top
  useEffect(() => {
    content.current!.scrollTop = 0;
  }, [currentIndex, isTestCompleted]);
  const lastTap = useRef(0);
  /** The buttons of the result lie where those for the rating were. */
  const keepFromResult = (event: MouseEvent) => {
    const isHasty = event.timeStamp - lastTap.current < calmTime;
    lastTap.current = event.timeStamp;
    if (isTestCompleted && isHasty) event.stopPropagation();
  };

  return (
    <div className={styles.touched} onPointerDownCapture={controller.recordTouch} onClickCapture={keepFromResult}>
      <AppPage
        title={isTestCompleted ? '测试结果' : `测试中 (${currentIndex + 1}/${cards.length})`}
        onBack={() => void leave(page, isTestCompleted)}
        contentRef={content}
        className={styles.page}
        footer={
          card && <TestEvaluationPanel card={card} onRate={controller.submitAnswer} onAnalysis={openSolutionAnalysis} />
        }
      >
        {isTestCompleted ? (
          <TestResult controller={controller} />
        ) : card ? (
          <div className={styles.test}>
            <TestProgressBar current={currentIndex} total={cards.length} />
            {/* Each place in the test is a new card, also where the same one stands twice. */}
            <FlashcardAnkiCard key={currentIndex} card={card} controller={controller} />
          </div>
        ) : (
          <EmptyState title="无更多题目" />
        )}
      </AppPage>
    </div>
  );
});

/** Only the arrow asks; the phone's back key leaves at any time. */
async function leave(page: PageHandle, isTestCompleted: boolean): Promise<void> {
  if (!isTestCompleted) {
    // Below it would cover the buttons that it asks for.
    navigator.snackbar('提示', '请先完成当前题目的评价', { position: 'top' });
    return;
  }
  const text = '退出将丢失当前测试进度，确定要退出吗？';
  if (await confirm({ title: '确认退出', text, confirmLabel: '确认退出' })) page.close();
}

export const page: PageDefinition<PageHandle<unknown, FlashcardTest>> = {
  view: FlashcardTestPage,
  binding: (page) => {
    registry.put(FlashcardTestController, new FlashcardTestController(page.arguments, page));
  },
};
