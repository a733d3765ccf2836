/*
 * Shows one attachment in the form that fits its class: a photo becomes a button that opens the
 * same picture in a dialog, another file becomes a card with its name and MIME type, and the rest
 * get a line of text. The photo in the row and the one in the dialog go the same way, from bytes
 * to a Blob to an object URL to an img. The file card takes its looks from the shared chat styles.
 */
import { useMemo } from 'react';
import { navigator } from '@/core/navigator';
import { type Attachment, FileAttachment, ImageFileAttachment } from '@/models/chat_message';
import { useObjectUrl } from '@/widgets/images/use_object_url';
import { chatGlyphs } from '../styles/chat_glyphs';
import { fileAttachmentStyle } from '../styles/chat_styles';
import styles from './attachment_view.module.css';

/** An attachment that has its bytes, as large as the box around it. */
export function AttachmentView({ attachment }: { attachment: Attachment }) {
  // The photo has to be asked for first, because it is a FileAttachment as well. With the two
  // checks swapped it would be drawn as a file card.
  if (attachment instanceof ImageFileAttachment) return <ImageAttachmentView attachment={attachment} />;
  if (attachment instanceof FileAttachment) return <FileAttachmentView attachment={attachment} />;
  return <p className={styles.unsupported}>Link attachments not supported</p>;
}

function ImageAttachmentView({ attachment }: { attachment: ImageFileAttachment }) {
  const openPreview = () =>
    navigator.dialog(() => <AttachedImage attachment={attachment} className={styles.preview} />, { label: '图片' });
  return (
    <button type="button" aria-label="查看图片" className={styles.image} onClick={openPreview}>
      <AttachedImage attachment={attachment} />
    </button>
  );
}

interface AttachedImageProps {
  attachment: ImageFileAttachment;
  className?: string;
}

function AttachedImage({ attachment: { data, mimeType }, className }: AttachedImageProps) {
  // The Blob is made anew only when the bytes or their type change, so that a redraw hands
  // useObjectUrl the same object.
  const image = useMemo(() => new Blob([data as Uint8Array<ArrayBuffer>], { type: mimeType }), [data, mimeType]);
  const url = useObjectUrl(image);
  return url && <img src={url} alt="图片" draggable={false} className={className} />;
}

/**
 * The capital letter matters: JSX would take a lower-case name for an HTML tag.
 */
const FileIcon = chatGlyphs[fileAttachmentStyle.icon];

function FileAttachmentView({ attachment: { name, mimeType } }: { attachment: FileAttachment }) {
  const { decoration, iconDecoration, iconColor, fileName, fileType } = fileAttachmentStyle;
  return (
    <div className={styles.file} style={decoration}>
      <span className={styles.icon} style={{ ...iconDecoration, color: iconColor }}>
        <FileIcon />
      </span>
      <span className={styles.name} style={fileName}>
        {name}
      </span>
      <span className={styles.name} style={fileType}>
        {mimeType}
      </span>
    </div>
  );
}
