/*
 * Shows one supplement in full, with its times, its length and buttons to edit or delete it. The
 * page definition at the end registers a controller for the opened page, and the view finds it
 * through useService. Title and buttons depend on the type alone and are there from the start,
 * while the body waits for the record. Content then picks the layout by the class of the record.
 */
import DeleteOutlineOutlined from '@mui/icons-material/DeleteOutlineOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { TimeUtils } from '@/base/time_texts';
import type { PageDefinition, PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { FlashcardModel } from '@/models/flashcard_model';
import { ImageContentModel } from '@/models/image_content_model';
import { InspirationModel } from '@/models/inspiration_model';
import { AppPage } from '@/widgets/app_page';
import { openFullScreenImage } from '@/widgets/images/full_screen_image_view';
import { OptimizedImage } from '@/widgets/images/optimized_image';
import { LoadingState } from '@/widgets/loading_state';
import { useService } from '@/widgets/navigation/page_context';
import { RichTextView } from '@/widgets/rich_text/rich_text_view';
import { TimeAgo } from '@/widgets/time_ago';
import { isIdeaDocument } from '../idea_text';
import { questionMarkdown } from '../questions/asked_question';
import { SupplementDetailController } from './supplement_detail_controller';
import styles from './supplement_detail_view.module.css';
import { SupplementCardType, type SupplementRecord } from './supplement_item';

const { buildQuestionAnswerMarkdown, buildSupplementNoteMarkdown } = MarkdownStyleProvider;

/**
 * Keyed by type and not taken from the record, so that the page has its title while the record is
 * still loading.
 */
const titles: Record<SupplementCardType, string> = {
  inspiration: '想法详情',
  question: '问题详情',
  flashcard: '题卡详情',
  imageContent: '图片内容详情',
};

/**
 * The observer makes the page redraw when the load puts a record in place of null.
 */
const SupplementDetailView = observer(() => {
  // Taking the methods off the controller works only because it binds them with autoBind. The
  // values are read inside the observer, which is what makes MobX track them.
  const { contentType, data, contentLength, editInspiration, deleteContent } = useService(SupplementDetailController);
  return (
    <AppPage
      className={styles.page}
      title={titles[contentType]}
      actions={
        <>
          {contentType === SupplementCardType.inspiration && (
            <IconButton color="inherit" aria-label="编辑" title="编辑" onClick={editInspiration}>
              <EditOutlined />
            </IconButton>
          )}
          <IconButton color="inherit" aria-label="删除" title="删除" onClick={deleteContent}>
            <DeleteOutlineOutlined />
          </IconButton>
        </>
      }
    >
      {data ? (
        <div className={styles.column}>
          <p className={styles.times}>
            创建于 {TimeUtils.formatDateTime(data.createTime)}
            <br />
            更新于 <TimeAgo moment={data.updateTime} /> · {contentLength} 字
          </p>
          <article translate="no" className={styles.card}>
            <Content data={data} />
          </article>
        </div>
      ) : (
        <LoadingState />
      )}
    </AppPage>
  );
});

/**
 * Unlike the preview on the card, nothing is cut here. The three checks leave a question for the
 * last return, so a new kind of record needs a check of its own before it.
 */
function Content({ data }: { data: SupplementRecord }) {
  if (data instanceof InspirationModel) {
    // An idea is stored either as a rich text document or as plain text, and the plain one goes
    // straight into a paragraph.
    return isIdeaDocument(data.content) ? (
      <RichTextView content={data.content} />
    ) : (
      <p className={styles.text}>{data.content}</p>
    );
  }
  if (data instanceof ImageContentModel) {
    return (
      <>
        <Photo path={data.imagePath} />
        {buildQuestionAnswerMarkdown(data.organizedContent)}
      </>
    );
  }
  // The heading for the problem and the rule below it appear only if the card has a question; the
  // answer always has its heading.
  if (data instanceof FlashcardModel) {
    return (
      <>
        <Photo path={data.imagePath} />
        {data.question && (
          <>
            <h2 className={styles.label}>题目</h2>
            {buildQuestionAnswerMarkdown(data.question)}
            <hr />
          </>
        )}
        <h2 className={styles.label}>解析</h2>
        {buildQuestionAnswerMarkdown(data.answer)}
      </>
    );
  }
  // The question is stored as one string and goes through questionMarkdown before it is drawn,
  // just as on the card.
  return (
    <>
      {buildSupplementNoteMarkdown(questionMarkdown(data.question))}
      <hr />
      {buildQuestionAnswerMarkdown(data.answer)}
    </>
  );
}

/**
 * Draws the photo and the rule that sets it off from the text. Without a path both are left out,
 * so callers needn't check for a photo and no stray line appears.
 */
function Photo({ path }: { path: string | null }) {
  if (!path) return null;
  return (
    <>
      <OptimizedImage
        imagePath={path}
        errorText="图片加载失败"
        loadImmediately
        onTap={() => openFullScreenImage(path)}
      />
      <hr />
    </>
  );
}

export const page: PageDefinition<PageOf<'/supplement-detail'>> = {
  view: SupplementDetailView,
  // The controller needs the handle of this very page to read its arguments and to close it. It
  // has to be registered before the view asks for it.
  binding: (handle) => {
    registry.put(SupplementDetailController, new SupplementDetailController(handle));
  },
};
