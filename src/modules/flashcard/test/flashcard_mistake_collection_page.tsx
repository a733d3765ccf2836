/*
 * Lists the wrong results of a test, each with its question, right answer and causes. The results
 * arrive as the page's arguments and stay the same while it is open; what changes is the list of
 * causes on the cards. Marking a cause goes through the dialog of markErrorCause, and a successful
 * mark runs back up through onMarked to redraw the page.
 */
import AnalyticsOutlined from '@mui/icons-material/AnalyticsOutlined';
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { useReducer } from 'react';
import { navigator, type PageDefinition, type PageHandle } from '@/core/navigator';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { AppPage } from '@/widgets/app_page';
import { DialogFrame } from '@/widgets/dialogs';
import { EmptyState } from '@/widgets/empty_state';
import { VirtualList } from '@/widgets/list/virtual_list';
import { usePage } from '@/widgets/navigation/page_context';
import { shownAnswer } from '../card_choices';
import { CardOptions, CardQuestion } from '../card_view';
import { openMistakeAnalysis } from '../cards/solution_analysis';
import { errorCauseNames } from '../error_causes';
import { markErrorCause } from './error_cause_dialog';
import styles from './flashcard_mistake_collection_page.module.css';
import type { IncorrectAnswerResult } from './test_result_item';

type CollectionPage = PageHandle<unknown, readonly IncorrectAnswerResult[]>;

/** The wrong answers of one test, where the student marks what caused them. */
function FlashcardMistakeCollectionPage() {
  // The cast gives the general page handle the type of the arguments that the test controller
  // passes to navigator.to. They must be an array of wrong results, since nothing checks them
  // here.
  const results = (usePage() as CollectionPage).arguments;
  // The causes belong to the cards, which tell nobody of a change.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  // The position in the array serves as key because one card may have several results. Each rating
  // creates its own result object, so indexOf still tells them apart. Numbers shown to the student
  // start at 1: index 0 becomes 错题 #1.
  return (
    <AppPage
      title="错题集"
      isFixed
      actions={
        <IconButton aria-label="帮助说明" title="帮助说明" color="inherit" onClick={showHelpInfo}>
          <InfoOutlined />
        </IconButton>
      }
    >
      {results.length === 0 ? (
        <EmptyState icon={<CheckCircleOutlined color="disabled" />} title="没有错题记录" />
      ) : (
        <VirtualList items={results} keyOf={(result) => results.indexOf(result)}>
          {(result, index) => <MistakeCard result={result} number={index + 1} onMarked={redraw} />}
        </VirtualList>
      )}
    </AppPage>
  );
}

interface MistakeCardProps {
  result: IncorrectAnswerResult;
  number: number;
  /**
   * Called after a cause was stored, not after a cancelled or failed attempt.
   */
  onMarked: () => void;
}

function MistakeCard({ result: { card, userAnswer }, number, onMarked }: MistakeCardProps) {
  // Read from the card on each render, so a redraw of the page is enough to show a new cause. A
  // copy kept in state would go stale.
  const causes = card.errorAttributions;
  const mark = async () => {
    if (await markErrorCause(card)) onMarked();
  };
  // The student's own answer appears only if a letter was chosen. It is empty, for example, when a
  // card was rated 不会 before any option was tapped, and then the whole section is left out.
  return (
    <article className={styles.card}>
      <header className={styles.row}>
        <h2>错题 #{number}</h2>
        <Button size="small" startIcon={<AnalyticsOutlined />} onClick={() => openMistakeAnalysis(card)}>
          错因分析
        </Button>
      </header>
      <div className={styles.row}>
        <p className={styles.causes}>
          错误原因: {causes.length === 0 && <span className={styles.unmarked}>未标记</span>}
          {causes.map(({ type }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a cause may be marked twice
            <span key={index} className={styles.cause}>
              {errorCauseNames[type]}
            </span>
          ))}
        </p>
        <Button size="small" onClick={mark}>
          {causes.length > 0 ? '修改' : '添加'}
        </Button>
      </div>
      <h3>题目</h3>
      <CardQuestion card={card} />
      <CardOptions card={card} chosen={userAnswer} isSolved />
      <h3>正确答案</h3>
      <div className={styles.right}>
        {MarkdownStyleProvider.buildQuestionAnswerMarkdown(shownAnswer(card), { style: {} })}
      </div>
      {userAnswer !== '' && (
        <>
          <h3>我的答案</h3>
          <p className={styles.wrong}>{userAnswer}</p>
        </>
      )}
    </article>
  );
}

function showHelpInfo(): void {
  navigator.dialog(
    (dialog) => (
      <DialogFrame
        title="错题本使用说明"
        actions={
          <Button fullWidth variant="contained" onClick={() => dialog.close()}>
            了解了
          </Button>
        }
      >
        <p>• 测试结束后，系统已自动将错题加入错题本</p>
        <p>• 您可以点击每个错题卡片上的"标签"图标标记错误原因</p>
        <p>• 标记错误原因有助于针对性复习和提高学习效率</p>
      </DialogFrame>
    ),
    { label: '错题本使用说明' },
  );
}

/**
 * The controller imports this module on demand and reads the export by the name page, so the two
 * must be renamed together.
 */
export const page: PageDefinition<CollectionPage> = { view: FlashcardMistakeCollectionPage };
