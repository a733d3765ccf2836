/*
 * Shows one picture file over the whole screen, to be zoomed, turned and saved.
 * openFullScreenImage passes the path as the page's arguments, and the view reads it back from
 * there to get an address from the image cache. Saving goes its own way: checkAndRequestPermission
 * has to agree first, then saveImage reads the file itself, so a turn on the screen does not reach
 * the saved copy.
 */
import BrokenImage from '@mui/icons-material/BrokenImage';
import Close from '@mui/icons-material/Close';
import Download from '@mui/icons-material/Download';
import Rotate90DegreesCw from '@mui/icons-material/Rotate90DegreesCw';
import CircularProgress from '@mui/material/CircularProgress';
import { type ReactNode, Suspense, useRef, useState } from 'react';
import { log, reasonOf } from '@/base/log';
import { navigator, type PageHandle } from '@/core/navigator';
import { PermissionService } from '@/core/permission_service';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';
import { isLongPicture } from '@/platform/long_picture';
import { AppPermissions } from '@/platform/permissions';
import { PhotoGallery } from '@/platform/photo_gallery';
import { confirm } from '../dialogs';
import { lazyPart } from '../failure_boundary';
import { hasMouse } from '../has_mouse';
import { usePage } from '../navigation/page_context';
import { useKey } from '../navigation/use_key';
import styles from './full_screen_image_view.module.css';
import { useImageAddress } from './image_cache';

/**
 * The controls stand outside the Suspense around this part, so the page can be closed while it is
 * still loading.
 */
const ZoomArea = lazyPart(async () => (await import('./zoom_area')).default);

/** Shows a picture file over the whole screen. */
export function openFullScreenImage(imageFile: string): PageHandle {
  return navigator.to({ view: FullScreenImageView }, { arguments: imageFile, name: 'FullScreenImageView' });
}

function FullScreenImageView() {
  const page = usePage();
  const imageFile = String(page.arguments);
  // While the file is being read, url is null and isMissing false, so neither picture nor broken
  // sign is drawn. isMissing tells of a file that could not be read, isBroken of an address the
  // browser could not show as a picture.
  const { url, isMissing } = useImageAddress(imageFile);
  const [isBroken, setBroken] = useState(false);
  // Known only once the picture has loaded; for a long one the zoom limit then goes from 4 to 16.
  const [isLong, setLong] = useState(false);
  const [quarterTurns, setQuarterTurns] = useState(0);
  // A tap switches this only while the picture is zoomed; otherwise it closes the page. Hidden
  // controls are inert, so the keyboard does not reach them either.
  const [showControls, setShowControls] = useState(true);
  const [isDownloading, setDownloading] = useState(false);
  const view = useRef<HTMLDivElement>(null);
  useKey(view, 'Escape', (event) => {
    event.preventDefault();
    page.close();
  });

  // The button is disabled meanwhile, so no second save begins, and finally gives it back even
  // when asking for the permission throws.
  const download = async () => {
    setDownloading(true);
    try {
      if (await checkAndRequestPermission()) await saveImage(imageFile, page);
    } finally {
      setDownloading(false);
    }
  };

  return (
    <div ref={view} className={styles.view}>
      <Suspense>
        <ZoomArea
          arrangement={quarterTurns}
          maxScale={isLong ? 16 : 4}
          onTap={(isZoomed) => (isZoomed ? setShowControls(!showControls) : page.close())}
        >
          {isMissing || isBroken ? (
            <div className={styles.broken}>
              <BrokenImage />
            </div>
          ) : (
            url && (
              <img
                src={url}
                alt="图片"
                draggable={false}
                className={`${styles.picture} ${quarterTurns % 2 ? styles.sideways : ''}`}
                style={{ rotate: `${quarterTurns * 90}deg` }}
                onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
                  setLong(isLongPicture(naturalWidth, naturalHeight))
                }
                onError={() => setBroken(true)}
              />
            )
          )}
        </ZoomArea>
      </Suspense>
      <div className={styles.controls} inert={!showControls}>
        <Control label="旋转" onClick={() => setQuarterTurns((quarterTurns + 1) % 4)}>
          <Rotate90DegreesCw />
        </Control>
        <Control label="保存图片" isDisabled={isDownloading} onClick={download}>
          {isDownloading ? <CircularProgress size={24} color="inherit" /> : <Download />}
        </Control>
        <Control label="关闭" onClick={() => page.close()}>
          <Close />
        </Control>
        <p className={styles.hint}>{hasMouse() ? '滚动滚轮' : '双指捏合'}可缩放 · 点击可退出 · 中间可下载</p>
      </div>
    </div>
  );
}

interface ControlProps {
  label: string;
  isDisabled?: boolean;
  onClick: () => void;
  children: ReactNode;
}

function Control({ label, isDisabled, onClick, children }: ControlProps) {
  return (
    <button type="button" aria-label={label} disabled={isDisabled} className={styles.control} onClick={onClick}>
      {children}
    </button>
  );
}

async function saveImage(imageFile: string, page: PageHandle): Promise<void> {
  let message: string;
  try {
    const image = await registry.find(AppFiles).blob(imageFile);
    // The name is what follows the last slash, as 0.gif in note_1/0.gif. split gives at least one
    // part, so at(-1) finds something even without a slash.
    const place = await registry.find(PhotoGallery).save(image, imageFile.split('/').at(-1)!);
    message = place === 'gallery' ? '图片已保存到相册' : '图片已下载';
  } catch (error) {
    log('保存图片时出错: ', error);
    message = `保存图片失败: ${reasonOf(error)}`;
  }
  // Closing the page does not stop the save; only the message is dropped then.
  if (page.isOpen) navigator.snackbar('', message, { position: 'bottom', duration: 2000 });
}

/** Older phones know no permission for photos alone, only one for the whole storage. */
async function checkAndRequestPermission(): Promise<boolean> {
  const permissions = registry.find(AppPermissions);
  if ((await permissions.request('photos')) === 'granted') return true;
  if ((await permissions.status('storage')) === 'granted') return true;
  const status = await permissions.request('storage');
  // A status other than these two and granted ends without the dialog, and nothing is saved.
  if (status === 'denied' || status === 'permanentlyDenied') {
    const goesToSettings = await confirm({
      title: '需要访问权限',
      text: '要保存图片到相册，需要获取存储权限。请在设置中开启此权限。',
      confirmLabel: '去设置',
    });
    if (goesToSettings) await PermissionService.openSettings();
  }
  // The status dates from before the visit to the settings, so this save does not go ahead even
  // when the student allows it there; the next press asks anew.
  return status === 'granted';
}
