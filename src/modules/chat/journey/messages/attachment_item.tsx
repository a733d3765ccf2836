/*
 * Shows one attachment of a message, as a picture or as a card with an icon, according to its MIME
 * type. Both branches rest on one lookup: the hook asks the history store for the stored file and
 * renders the item again once the answer is there. The picture needs the file for its path, its
 * tap and the choice of placeholder. The card takes name and type from the attachment itself and
 * waits for the file only to tell its size.
 */
import AudioFile from '@mui/icons-material/AudioFile';
import BrokenImageOutlined from '@mui/icons-material/BrokenImageOutlined';
import Description from '@mui/icons-material/Description';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import InsertDriveFile from '@mui/icons-material/InsertDriveFile';
import PictureAsPdf from '@mui/icons-material/PictureAsPdf';
import TableChart from '@mui/icons-material/TableChart';
import VideoFile from '@mui/icons-material/VideoFile';
import { type CSSProperties, useEffect, useState } from 'react';
import type { StoredFile } from '@/data/chat/attachment_storage_helper';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import type { FileAttachment } from '@/models/chat_message';
import { openFullScreenImage } from '@/widgets/images/full_screen_image_view';
import { OptimizedImage } from '@/widgets/images/optimized_image';
import { useService } from '@/widgets/navigation/page_context';
import styles from './attachment_item.module.css';
import { formatFileSize } from './file_size';

/** A picture that opens full screen, or what is known of any other file. Both are as high before the file is found. */
export function AttachmentItem({ attachment, isUser }: { attachment: FileAttachment; isUser: boolean }) {
  // Stands before the branch on the type, because hooks have to run in the same order on every
  // render.
  const file = useStoredFile(attachment);
  const { name, mimeType } = attachment;
  // Empty while the file is looked for and also when it is lost; the card then drops it together
  // with the dot and shows the type alone.
  const size = file ? formatFileSize(file.size) : '';
  if (mimeType.toLowerCase().startsWith('image/')) {
    return (
      <div className={styles.picture}>
        <OptimizedImage
          imagePath={file?.path ?? ''}
          width={230}
          height={170}
          borderRadius={10}
          loadImmediately
          label={name}
          placeholderIcon={file === null ? <LostPicture /> : <ImageOutlined />}
          onTap={file ? () => openFullScreenImage(file.path) : undefined}
        />
      </div>
    );
  }
  // The last pattern matches any string, even an empty one, so find has a result for every type
  // and the assertion holds.
  const [, Icon, color] = fileKinds.find(([pattern]) => pattern.test(mimeType))!;
  return (
    <div className={isUser ? styles.ownFile : styles.file}>
      <span className={styles.kind} style={{ '--kind': color } as CSSProperties}>
        <Icon />
      </span>
      <div className={styles.texts}>
        <strong className={styles.name}>{name}</strong>
        <small className={styles.detail}>{[size, mimeType].filter(Boolean).join(' • ')}</small>
      </div>
    </div>
  );
}

/** Undefined while it is looked for, null when it is lost. */
function useStoredFile(attachment: FileAttachment): StoredFile | null | undefined {
  const store = useService(DbHistoryProvider);
  const [file, setFile] = useState<StoredFile | null>();
  useEffect(() => {
    // Each run of the effect has a flag of its own. The cleanup lowers it, so a lookup that ends
    // after the item is gone, or after another attachment took its place, no longer sets the
    // state.
    let isCurrent = true;
    void store.fileOf(attachment).then((found) => isCurrent && setFile(found));
    return () => {
      isCurrent = false;
    };
  }, [store, attachment]);
  return file;
}

const LostPicture = () => (
  <>
    <BrokenImageOutlined />
    加载失败
  </>
);

/** The first that fits. Types of tables name a document as well. */
const fileKinds = [
  [/^video\//, VideoFile, 'light-dark(#e53935, #ef9a9a)'],
  [/^audio\//, AudioFile, 'light-dark(#ef6c00, #ffb74d)'],
  [/^application\/pdf$/, PictureAsPdf, 'light-dark(#e53935, #ef9a9a)'],
  [/spreadsheet|excel/, TableChart, 'light-dark(#2e7d32, #81c784)'],
  [/word|document/, Description, 'light-dark(#1565c0, #90caf9)'],
  [/^/, InsertDriveFile, 'light-dark(#616161, #bdbdbd)'],
] as const;
