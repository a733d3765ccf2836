/*
 * Offers a menu with camera and album, and turns the chosen photos into attachments for the
 * caller. Both entries run through the same steps, which hand over the photos first and then
 * report a failure, if there was one.
 */
import AddCircleOutline from '@mui/icons-material/AddCircleOutlineOutlined';
import PhotoCamera from '@mui/icons-material/PhotoCamera';
import PhotoLibrary from '@mui/icons-material/PhotoLibrary';
import { clock } from '@/base/clock';
import { log, reasonOf } from '@/base/log';
import { navigator } from '@/core/navigator';
import { type Attachment, ImageFileAttachment } from '@/models/chat_message';
import { openPopupMenu } from '@/widgets/custom_popup_menu_button';
import { type ChosenPhotos, choosePhotos, takePhoto } from '@/widgets/images/take_photo';
import { usePage } from '@/widgets/navigation/page_context';
import styles from './chat_input.module.css';

const label = '添加附件';

/** Above the button, in pixels. */
const distance = 10;

interface AttachmentActionBarProps {
  onAttachments: (attachments: readonly Attachment[]) => void;
}

/** Offers the ways to add photos. */
export function AttachmentActionBar({ onAttachments }: AttachmentActionBarProps) {
  const page = usePage();
  const pickImages = async (choose: () => Promise<ChosenPhotos>) => {
    // A rejection is brought into the same shape as a result, with no photos. A result can also
    // carry both, and then the photos that did arrive are still handed over.
    const { photos, failure } = await choose().catch((failure: unknown) => ({ photos: [], failure }));
    onAttachments(photos.map(attachmentOf));
    if (failure === undefined) return;
    log('❌ 不能选择图片: ', failure);
    const message = `不能选择图片: ${reasonOf(failure)}`;
    // The log gets the failure in any case, but the notice appears only if the page is still open
    // once choosing has ended.
    if (page.isOpen) navigator.snackbar('提示', message, { duration: 6000, tone: 'error' });
  };
  const entries = () => [
    { text: '拍照', icon: <PhotoCamera className={styles.camera} />, onSelected: () => pickImages(takeOne) },
    { text: '相册', icon: <PhotoLibrary className={styles.gallery} />, onSelected: () => pickImages(choosePhotos) },
  ];
  return (
    <button
      type="button"
      aria-label={label}
      aria-haspopup="menu"
      className={styles.add}
      onClick={({ currentTarget }) => {
        // The menu opens from the button's left edge: with its top at 500, the menu is placed at
        // 490.
        const { left, top } = currentTarget.getBoundingClientRect();
        void openPopupMenu({ clientX: left, clientY: top - distance }, label, entries, true);
      }}
    >
      <AddCircleOutline />
    </button>
  );
}

async function takeOne(): Promise<ChosenPhotos> {
  const photo = await takePhoto('camera');
  // Without a photo the list is empty and there is no failure, so nothing is reported.
  return { photos: photo ? [photo] : [] };
}

function attachmentOf(data: Uint8Array, index: number): ImageFileAttachment {
  // Photos chosen together may get the same millisecond, and the index keeps their names apart.
  return new ImageFileAttachment({ data, mimeType: 'image/jpeg', name: `${clock.now().getTime()}-${index}.jpg` });
}
