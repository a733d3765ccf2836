/*
 * Draws one note of an immersive review: title, last review and mastery, then pictures, text and
 * supplements. The lower part waits until `useImages` has an answer, be it an empty one. The text
 * then takes one of three ways, chosen by the note's format and a check of its content: the
 * Markdown renderer, the rich text view or a message that it is damaged. Whether the note is
 * reviewed, the font size and the state of the menu come from the observed controller.
 */
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import History from '@mui/icons-material/History';
import PsychologyOutlined from '@mui/icons-material/PsychologyOutlined';
import { observer } from 'mobx-react-lite';
import { memo, useEffect, useState } from 'react';
import { log } from '@/base/log';
import { NoteProvider } from '@/data/note/note_provider';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import type { NoteAttachmentModel } from '@/models/note_attachment_model';
import { NoteFormat, type NoteModel } from '@/models/note_model';
import { readRichText } from '@/models/rich_text';
import { NoteSupplementSystem } from '@/modules/supplement/panel/note_supplement_system';
import { NoteImageGalleryWidget } from '@/widgets/gallery/note_image_gallery_widget';
import { hasMouse } from '@/widgets/has_mouse';
import { useService } from '@/widgets/navigation/page_context';
import { RichTextView } from '@/widgets/rich_text/rich_text_view';
import type { ImmersiveReviewController } from './immersive_review_controller';
import styles from './review_note.module.css';
import { getLastReviewTimeDescription } from './review_times';

interface ReviewNoteProps {
  review: ImmersiveReviewController;
  note: NoteModel;
}

/** One page of a review: the whole note, to be read. */
export const ReviewNote = observer(({ review, note }: ReviewNoteProps) => {
  const isReviewed = review.isNoteReviewCompleted(note);
  const images = useImages(note);
  // The title's size is divided by 16 and given in rem, so 24 becomes 1.5rem and still follows the
  // root font size.
  return (
    <article className={styles.note} data-reviewed={isReviewed || undefined}>
      {isReviewed && (
        <div className={styles.badge}>
          <CheckCircleOutlined />
          已复习
        </div>
      )}
      <h1 translate="no" className={styles.title} style={{ fontSize: `${review.fontSize / 16}rem` }}>
        {note.title}
      </h1>
      <LastReview review={review} note={note} />
      {/* The text comes with the pictures above it, or it would jump away from under the student's eyes. */}
      {images && (
        <>
          <NoteImageGalleryWidget attachments={images} decoration={styles.images} />
          <NoteText note={note} />
          <NoteSupplementSystem noteId={note.id!} hidesWhenEmpty />
          <p className={styles.wayOn}>点一下页面{hasMouse() && '或按回车键'}，打开菜单完成复习</p>
        </>
      )}
    </article>
  );
});

/** Gives way to the menu, which says more. */
const LastReview = observer(({ review, note }: ReviewNoteProps) => {
  // May be null. The time then reads as a first review and the mastery as unknown.
  const health = review.reviewController.getMemoryHealth(note.id!);
  return (
    <p className={styles.lastReview} data-hidden={review.showBottomMenu || undefined}>
      <span>
        <History />
        上次: {getLastReviewTimeDescription(health)}
      </span>
      <span>
        <PsychologyOutlined />
        掌握程度: {health?.masteryLevelText ?? '未知'}
      </span>
    </p>
  );
});

/** The page is drawn anew each minute; its text is long. */
const NoteText = memo(({ note: { content, format } }: { note: NoteModel }) => {
  // Plain text takes the Markdown way too, so only the other formats are checked for damage.
  // `memo` compares `note` by reference, so this runs again only for another note object.
  const isMarkdown = format === NoteFormat.plainText || format === NoteFormat.markdown;
  if (!isMarkdown && isDamaged(content)) return <p className={styles.damage}>无法加载富文本内容: 内容已损坏</p>;
  return (
    <div className={styles.text}>
      {isMarkdown ? (
        MarkdownStyleProvider.buildReadingModeMarkdownWithMarkup(content)
      ) : (
        <RichTextView content={content} />
      )}
    </div>
  );
});

/** Of a document only a part is left. A text that never was one is shown as it is. */
function isDamaged(content: string): boolean {
  // Content that starts with anything but a bracket, such as "hello", goes on to the rich text
  // view unchecked. What starts with one must get through `readRichText`, and an error there
  // counts as damage.
  if (!content.trimStart().startsWith('[')) return false;
  try {
    readRichText(content);
    return false;
  } catch (error) {
    log('❌ 富文本内容无法解析: ', error);
    return true;
  }
}

/** The pictures of the note; null until they are known. */
function useImages({ id }: NoteModel): readonly NoteAttachmentModel[] | null {
  const notes = useService(NoteProvider);
  // Null and an empty list differ: null holds the text back, while an empty list lets it appear
  // without pictures.
  const [images, setImages] = useState<readonly NoteAttachmentModel[] | null>(null);
  useEffect(() => {
    // The catch stands before the `then`, so a failed read becomes an empty list and still sets
    // the state. The note then loses its pictures but not its text, which would otherwise stay
    // hidden. Attachments that are no images are left out.
    notes
      .getNoteDirectAttachments(id!)
      .catch((error) => {
        log('❌ 读取笔记图片失败: ', error);
        return [];
      })
      .then((attachments) => setImages(attachments.filter((attachment) => attachment.isImage)));
  }, [notes, id]);
  return images;
}
