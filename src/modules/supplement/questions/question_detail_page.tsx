/*
 * Draws a stored question with its answer, and below them the follow-ups of the chosen group. Data
 * and actions come from the controller registered for the page, and the observer components draw
 * again when what they read of it changes. Taps go to the controller, whose store sends the
 * changed thread back into view. Only whether a question is shown whole is kept here, in the state
 * of its text.
 */
import AutoAwesome from '@mui/icons-material/AutoAwesome';
import DeleteOutlineOutlined from '@mui/icons-material/DeleteOutlineOutlined';
import HelpOutlineOutlined from '@mui/icons-material/HelpOutlineOutlined';
import QuestionAnswerOutlined from '@mui/icons-material/QuestionAnswerOutlined';
import Schedule from '@mui/icons-material/Schedule';
import SearchOff from '@mui/icons-material/SearchOff';
import SubdirectoryArrowRight from '@mui/icons-material/SubdirectoryArrowRight';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { clock } from '@/base/clock';
import { TimeFormatter } from '@/base/time_texts';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { truncateMarkdown } from '@/markdown_text/truncate_markdown';
import type { QuestionModel } from '@/models/question_model';
import { AppPage } from '@/widgets/app_page';
import { ChoiceChips } from '@/widgets/chips';
import { EmptyState } from '@/widgets/empty_state';
import { Failure } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { useService } from '@/widgets/navigation/page_context';
import { pressedByKeys } from '@/widgets/press_handlers';
import { TimeAgo } from '@/widgets/time_ago';
import { MarkedPassage } from '../marked_passage';
import { questionMarkdown } from './asked_question';
import { QuestionDetailController } from './question_detail_controller';
import styles from './question_detail_page.module.css';
import { questionGroup } from './question_groups';

const { buildKeptAnswerMarkdown, buildSupplementNoteMarkdown } = MarkdownStyleProvider;

export const QuestionDetailPage = observer(() => {
  const controller = useService(QuestionDetailController);
  // The methods can be taken off the controller because autoBind ties them to it.
  const { question, isLoading, hasFailed, readAgain, markedText, askOn, deleteQuestion } = controller;
  // The order of the cases matters. A question that was read once stays in view when a later read
  // fails. A failed first read leaves isLoading true, so hasFailed has to be looked at before it.
  // What remains is a read that succeeded and found nothing.
  return (
    <AppPage
      title="追问详情"
      actions={
        <>
          <IconButton color="primary" aria-label="继续追问AI" title="继续追问AI" onClick={askOn}>
            <AutoAwesome />
          </IconButton>
          <IconButton color="inherit" aria-label="删除问题" title="删除问题" onClick={deleteQuestion}>
            <DeleteOutlineOutlined />
          </IconButton>
        </>
      }
    >
      {question ? (
        <div className={styles.column}>
          <MarkedPassage text={markedText} />
          <article className={styles.card}>
            <h2>
              <HelpOutlineOutlined />
              问题
            </h2>
            <QuestionText question={question} />
            <hr />
            <h2>
              <QuestionAnswerOutlined />
              回答
              <small>
                · <TimeAgo moment={question.createTime} format={timeAgo} />
              </small>
            </h2>
            {buildKeptAnswerMarkdown(question.answer)}
          </article>
          <FollowUps controller={controller} />
        </div>
      ) : hasFailed ? (
        <Failure text="问题没有读取成功" onRetry={readAgain} />
      ) : isLoading ? (
        <LoadingState />
      ) : (
        <EmptyState icon={<SearchOff />} title="未找到问题数据" />
      )}
    </AppPage>
  );
});

const FollowUps = observer(({ controller }: { controller: QuestionDetailController }) => {
  const { childQuestionsByTemplate, selectedTemplateIndex, selectTemplate, deleteChildQuestion } = controller;
  // A Map keeps the order of insertion, so a place in this list is the same one that the
  // controller finds for a newly stored follow-up.
  const templates = [...childQuestionsByTemplate.keys()];
  if (templates.length === 0) return null;
  // The index can point past the end: with two groups and index 1, deleting the last question of
  // the second group leaves one template, and templates[1] is undefined. Then no chip is chosen
  // and no follow-up is drawn until the student picks a group.
  const selected = templates[selectedTemplateIndex] ?? null;
  return (
    <section className={styles.followUps}>
      <h2>
        <SubdirectoryArrowRight />
        问AI历史
      </h2>
      <ChoiceChips<string | null>
        choices={templates}
        chosen={selected}
        label={(template) => `${questionGroup(template!).name} ${childQuestionsByTemplate.get(template!)!.length}`}
        onTap={(template) => selectTemplate(templates.indexOf(template!))}
      />
      {selected !== null &&
        childQuestionsByTemplate
          .get(selected)!
          .map((question) => (
            <FollowUp key={question.id} question={question} onDelete={() => void deleteChildQuestion(question.id!)} />
          ))}
    </section>
  );
});

function FollowUp({ question, onDelete }: { question: QuestionModel; onDelete: () => void }) {
  // Must fall back to the same key as the controller's grouping, or card and chip would differ.
  const { Icon } = questionGroup(question.questionTemplate || 'unknown');
  return (
    <article className={styles.card}>
      <header className={styles.asked}>
        <Icon />
        <QuestionText question={question} />
        <IconButton color="error" size="small" aria-label="删除追问" title="删除追问" onClick={onDelete}>
          <DeleteOutlineOutlined />
        </IconButton>
      </header>
      {buildKeptAnswerMarkdown(question.answer)}
      <footer className={styles.time}>
        <Schedule />
        <TimeAgo moment={question.createTime} format={timeAgo} />
      </footer>
    </article>
  );
}

/** A tap shows all of a long question. */
function QuestionText({ question }: { question: QuestionModel }) {
  const [isWhole, setWhole] = useState(false);
  const text = questionMarkdown(question.question);
  const beginning = truncateMarkdown(text, 100);
  // Keys can toggle the text only where shortening changed it; otherwise both states look alike.
  return (
    <div className={styles.question} onClick={() => setWhole(!isWhole)} {...(text !== beginning && pressedByKeys)}>
      {buildSupplementNoteMarkdown(isWhole ? text : beginning)}
    </div>
  );
}

/** Counts days as spans of 24 hours. */
function timeAgo(moment: Date): string {
  // 47 hours give 1, thus 昨天, even where the calendar says two days ago.
  const days = Math.floor((clock.now().getTime() - moment.getTime()) / 86_400_000);
  if (days === 1) return '昨天';
  if (days === 2) return '前天';
  // 20 days give floor(20 / 7) = 2, thus 2周前. Less than a day, 3 to 6 days, and 30 days or more
  // are left to the formatter.
  return days >= 7 && days < 30 ? `${Math.floor(days / 7)}周前` : TimeFormatter.formatTimeAgo(moment);
}
