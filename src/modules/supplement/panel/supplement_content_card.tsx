/*
 * Draws one supplement as a card with a shortened preview, a time and its actions. The type of the
 * item picks the wording of the deletion, the time shown and the key under which the record is
 * passed to the detail page, while the preview and the edit button go by the class of the record.
 * A tap on the card opens the detail page. The actions stop their tap before it reaches the card,
 * so that one press does one thing.
 */
import DeleteOutlineOutlined from '@mui/icons-material/DeleteOutlineOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import { compareStructural } from 'mobx';
import { type MouseEvent, memo, type ReactNode } from 'react';
import { navigator } from '@/core/navigator';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { truncateMarkdown, truncateMarkdownWithMaxChars } from '@/markdown_text/truncate_markdown';
import { FlashcardModel } from '@/models/flashcard_model';
import { InspirationModel } from '@/models/inspiration_model';
import { QuestionModel } from '@/models/question_model';
import { confirm } from '@/widgets/dialogs';
import { FailureBoundary } from '@/widgets/failure_boundary';
import { openFullScreenImage } from '@/widgets/images/full_screen_image_view';
import { OptimizedImage } from '@/widgets/images/optimized_image';
import { TimeAgo } from '@/widgets/time_ago';
import { ideaMarkdown, isIdeaDocument } from '../idea_text';
import { openIdeaInput } from '../ideas/idea_input';
import { questionMarkdown } from '../questions/asked_question';
import { deleteSupplement } from './delete_supplement';
import styles from './supplement_content_card.module.css';
import { SupplementCardType, type SupplementItem, type SupplementRecord } from './supplement_item';

const { buildSupplementNoteMarkdown } = MarkdownStyleProvider;

/**
 * Title and text go to the confirm dialog, and failure is the title and message of the snackbar
 * shown when deleting fails. Kinds without a failure of their own get the general one in remove.
 */
const deletions: Record<SupplementCardType, { title: string; text: string; failure?: [string, string] }> = {
  inspiration: { title: '删除想法', text: '确定要删除这条想法吗？' },
  question: { title: '删除问题', text: '确定要删除这个问题和回答吗？', failure: ['删除失败', '无法删除该问题'] },
  flashcard: { title: '删除题卡', text: '确定要删除这张题卡吗？' },
  imageContent: { title: '删除内容整理', text: '确定要删除这条内容整理吗？删除后无法恢复。' },
};

interface SupplementContentCardProps {
  item: SupplementItem;
}

/** A short view of one supplement. It is drawn anew only when that one has changed. */
export const SupplementContentCard = memo(({ item }: SupplementContentCardProps) => {
  const { type, data } = item;
  // The record travels under the name of its type: a question gives { type: 'question', question:
  // data }. SupplementDetailController looks it up by that same name and then needs no read from
  // the store.
  const open = () => navigator.toNamed('/supplement-detail', { arguments: { type, [type]: data } });
  const remove = async () => {
    // Failure is split off first, so that what is spread into confirm holds the title and text of
    // the dialog and nothing else.
    const { failure = ['操作失败', '删除内容失败，请重试'], ...question } = deletions[type];
    if (!(await confirm({ ...question, confirmLabel: '删除', isDangerous: true }))) return;
    // Success changes nothing here: the card has no state of its own and stays until its parent no
    // longer draws it.
    if (!(await deleteSupplement(data))) navigator.snackbar(...failure, { position: 'bottom', tone: 'error' });
  };
  return (
    <article
      className={styles.card}
      onClick={(event) => {
        // The page around it may have a tap of its own.
        event.stopPropagation();
        open();
      }}
    >
      <div translate="no" className={styles.content}>
        <FailureBoundary subject={data} fallback={() => <p className={styles.text}>这条内容无法显示</p>}>
          {() => <Content data={data} />}
        </FailureBoundary>
      </div>
      <footer className={styles.bar}>
        <span className={styles.time}>
          <TimeAgo moment={type === SupplementCardType.question ? data.createTime : data.updateTime} />
        </span>
        <Action icon={<VisibilityOutlined />} label="查看详情" onTap={open} />
        {data instanceof InspirationModel && (
          <Action
            icon={<EditOutlined />}
            label="编辑"
            onTap={() => openIdeaInput({ noteId: data.noteId, idea: data })}
          />
        )}
        <Action icon={<DeleteOutlineOutlined />} label="删除" onTap={remove} />
      </footer>
    </article>
  );
}, compareStructural);

/**
 * The preview is cut by kind: 300 for an idea that is a document, 100 for a question plus 120 for
 * its answer. An idea in plain text is passed on whole, as it needs no markdown.
 */
function Content({ data }: { data: SupplementRecord }) {
  if (data instanceof InspirationModel) {
    return isIdeaDocument(data.content) ? (
      buildSupplementNoteMarkdown(truncateMarkdownWithMaxChars(ideaMarkdown(data.content), 300))
    ) : (
      <p className={styles.text}>{data.content}</p>
    );
  }
  if (data instanceof QuestionModel) {
    return (
      <>
        <header className={styles.question}>
          {buildSupplementNoteMarkdown(truncateMarkdown(questionMarkdown(data.question), 100))}
        </header>
        {buildSupplementNoteMarkdown(truncateMarkdown(data.answer, 120))}
      </>
    );
  }
  const isCard = data instanceof FlashcardModel;
  // After the two checks above, a flashcard or image content is left. A flashcard is previewed by
  // its answer, not its question. TypeScript carries the check in isCard over to data because
  // isCard is a const and data is never reassigned.
  const [text, length] = isCard ? [data.answer, 150] : [data.organizedContent, 100];
  return (
    <>
      {data.imagePath && (
        <OptimizedImage
          imagePath={data.imagePath}
          height={150}
          fit="contain"
          onTap={() => openFullScreenImage(data.imagePath!)}
        />
      )}
      {buildSupplementNoteMarkdown(truncateMarkdownWithMaxChars(text, length))}
    </>
  );
}

interface ActionProps {
  icon: ReactNode;
  label: string;
  /**
   * May be an async function, such as remove. Its promise isn't awaited, so it has to report its
   * own failures.
   */
  onTap: () => void;
}

function Action({ icon, label, onTap }: ActionProps) {
  const tap = (event: MouseEvent) => {
    // The button lies inside the article, whose click handler opens the detail page. Without this,
    // a tap on delete would open that page as well as the dialog.
    event.stopPropagation();
    onTap();
  };
  return (
    <button type="button" className={styles.action} onClick={tap}>
      {icon}
      {label}
    </button>
  );
}
