/*
 * Lays out the pictures of a note by their number: none draws nothing, one fills the card, two or
 * three stand in a strip, and four or more in a grid of at most nine cells. The layouts hand
 * single attachments to Picture, which resolves the file path and either opens the full-screen
 * view on a tap or says that loading failed. No state is kept; what is drawn follows from the
 * props.
 */
import BrokenImageOutlined from '@mui/icons-material/BrokenImageOutlined';
import PhotoOutlined from '@mui/icons-material/PhotoOutlined';
import type { CSSProperties } from 'react';
import type { NoteAttachmentModel } from '@/models/note_attachment_model';
import { openFullScreenImage } from '../images/full_screen_image_view';
import { OptimizedImage } from '../images/optimized_image';
import styles from './note_image_gallery_widget.module.css';

interface Attachments {
  /** Only images. */
  attachments: readonly NoteAttachmentModel[];
}

interface NoteImageGalleryWidgetProps extends Attachments {
  isInset?: boolean;
  /** A class in place of the card's own background, corners and shadow. */
  decoration?: string;
  margin?: CSSProperties['margin'];
}

const cellLimit = 9;

/** The pictures of a note: one large, a few in a strip, more in a grid. */
export function NoteImageGalleryWidget(props: NoteImageGalleryWidgetProps) {
  // Defaults are filled in from left to right, so isInset has to stand before margin, whose
  // default depends on it.
  const { attachments, isInset = false, decoration, margin = isInset ? '16px 16px 20px' : '0 0 20px' } = props;
  if (attachments.length === 0) return null;
  const ownDecoration = `${styles.card} ${isInset ? '' : styles.raised}`;
  return (
    <section className={decoration ?? ownDecoration} style={{ margin }} aria-label="图片附件">
      {attachments.length === 1 ? (
        <Picture attachment={attachments[0]!} number={1} borderRadius={16} />
      ) : (
        <div className={styles.several}>
          <h2 className={styles.header}>{attachments.length}张图片附件</h2>
          {attachments.length <= 3 ? <Strip attachments={attachments} /> : <Grid attachments={attachments} />}
        </div>
      )}
    </section>
  );
}

/**
 * The key falls back to the name for an attachment without an id, so among those the names must
 * differ.
 */
function Strip({ attachments }: Attachments) {
  return (
    <div className={styles.strip}>
      {attachments.map((attachment, index) => (
        <div key={attachment.id ?? attachment.name} className={styles.item}>
          <Picture attachment={attachment} number={index + 1} borderRadius={12} />
        </div>
      ))}
    </div>
  );
}

/**
 * Needs at least one attachment, since the first is taken without asking; NoteImageGalleryWidget
 * comes here only from four on.
 */
function Grid({ attachments }: Attachments) {
  // The ninth picture lies under the button and counts as hidden too, hence the + 1: 9 pictures
  // hide 0, 10 hide 2, 20 hide 12.
  const hidden = attachments.length > cellLimit ? attachments.length - cellLimit + 1 : 0;
  const first = attachments[0]!.getFullFilePath();
  return (
    <div className={styles.grid}>
      {attachments.slice(0, cellLimit).map((attachment, index) => (
        <div key={attachment.id ?? attachment.name} className={styles.cell}>
          <Picture attachment={attachment} number={index + 1} borderRadius={8} />
          {hidden > 0 && index === cellLimit - 1 && (
            <button
              type="button"
              className={styles.more}
              aria-label="查看全部图片"
              onClick={() => first && openFullScreenImage(first)}
            >
              +{hidden}
            </button>
          )}
        </div>
      ))}
    </div>
  );
}

interface PictureProps {
  attachment: NoteAttachmentModel;
  number: number;
  borderRadius: number;
}

/**
 * Without a path it draws a plain box and no button, so there is nothing to tap. The number starts
 * at 1 and goes into the label, as in 图片1.
 */
function Picture({ attachment, number, borderRadius }: PictureProps) {
  const path = attachment.getFullFilePath();
  if (!path) {
    return (
      <div className={styles.missing} style={{ borderRadius }}>
        <BrokenImageOutlined />
        加载失败
      </div>
    );
  }
  return (
    <OptimizedImage
      imagePath={path}
      label={`图片${number}`}
      borderRadius={borderRadius}
      placeholderIcon={<PhotoOutlined />}
      loadImmediately
      onTap={() => openFullScreenImage(path)}
    />
  );
}
