/*
 * Lets the student cut and turn a picture, and closes the page with the encoded bytes. The cut is
 * held in percent of the picture as it stands on the screen, so it does not depend on the
 * displayed size: startCrop sets it, ReactCrop and fetchEdge change it, and turn starts it over.
 * Turning only rotates the img by its style; the image itself stays as it is until finish hands
 * cut and turns to the ImageCodec together.
 */
import Close from '@mui/icons-material/Close';
import RotateLeft from '@mui/icons-material/RotateLeft';
import RotateRight from '@mui/icons-material/RotateRight';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { type CSSProperties, type PointerEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { centerCrop, makeAspectCrop, type PercentCrop, ReactCrop } from 'react-image-crop';
import type { PageDefinition } from '@/core/navigator';
import { tellFailure } from '@/core/tell_failure';
import { type EncodeOptions, ImageCodec } from '@/platform/image_codec';
import { isLongPicture } from '@/platform/long_picture';
import { usePage, useService } from '../navigation/page_context';
import 'react-image-crop/dist/ReactCrop.css';
import styles from './crop_page.module.css';
import { useObjectUrl } from './use_object_url';

/** What a screen reader says. */
const ariaLabels = {
  cropArea: '裁剪框，用方向键移动',
  nwDragHandle: '左上角，用方向键移动',
  nDragHandle: '上边，用方向键移动',
  neDragHandle: '右上角，用方向键移动',
  eDragHandle: '右边，用方向键移动',
  seDragHandle: '右下角，用方向键移动',
  sDragHandle: '下边，用方向键移动',
  swDragHandle: '左下角，用方向键移动',
  wDragHandle: '左边，用方向键移动',
};

/**
 * When both are given, aspect wins over initialAspect. Left out, grid counts as 3, frameWidth as 1
 * and hasControls as true.
 */
export interface CropOptions {
  title: string;
  /** Width by height that the cut keeps whatever the student does. */
  aspect?: number;
  /** Width by height at the start, over the full width; the student may change it. */
  initialAspect?: number;
  /** Rows and columns of the guiding lines. */
  grid?: number;
  /** In points of a phone's screen, about three to one of the page. */
  frameWidth?: number;
  /** Whether the picture can be turned. */
  hasControls?: boolean;
}

/**
 * The size is that of the image before any turn; CropPage swaps the sides itself. In encoding,
 * quarterTurns and area are overwritten by finish.
 */
export interface CropRequest {
  image: Blob;
  size: { width: number; height: number };
  crop: CropOptions;
  encoding: EncodeOptions;
}

const whole: PercentCrop = { unit: '%', x: 0, y: 0, width: 100, height: 100 };

export const cropPage = (request: CropRequest): PageDefinition => ({ view: () => <CropPage {...request} /> });

function CropPage({ image, size, crop: options, encoding }: CropRequest) {
  const page = usePage();
  const codec = useService(ImageCodec);
  const { title, aspect, grid = 3, frameWidth = 1, hasControls = true } = options;
  const url = useObjectUrl(image);
  const [quarterTurns, setQuarterTurns] = useState(0);
  const [isBusy, setBusy] = useState(false);

  // One or three quarter turns swap the sides: 4000 by 3000 becomes 3000 by 4000.
  const isSideways = quarterTurns % 2 !== 0;
  const width = isSideways ? size.height : size.width;
  const height = isSideways ? size.width : size.height;
  const [crop, setCrop] = useState(() => startCrop(options, width, height));
  const picture = useRef<HTMLDivElement>(null);
  // Worked out from the turned sides, so a long picture no longer scrolls once it lies on its
  // side.
  const isScrolled = !aspect && height > width && isLongPicture(width, height);

  // Takes 1 for right and 3 for left, so the count stays between 0 and 3: left from 0 gives 3,
  // which is 270 degrees.
  const turn = (turns: number) => {
    setQuarterTurns((quarterTurns + turns) % 4);
    // Here width and height are still those before the turn, and an odd number of turns swaps
    // them, so they go in the other way round.
    setCrop(startCrop(options, height, width));
  };

  /** The edge that a handle moves may lie beyond the screen. It comes to the handle, and then follows the finger. */
  const fetchEdge = ({ target }: PointerEvent) => {
    // ReactCrop marks its handles with data-ord; n and s are the upper and the lower edge. Corners
    // and sides are left to ReactCrop alone.
    const { ord } = (target as HTMLElement).dataset;
    if (!isScrolled || (ord !== 'n' && ord !== 's')) return;
    const place = picture.current!.getBoundingClientRect();
    const handle = (target as HTMLElement).getBoundingClientRect();
    // Both rectangles are measured from the window, so scrolling cancels out. A handle centred 600
    // pixels below the top of a picture 2400 high gives 25.
    const y = ((handle.top + handle.height / 2 - place.top) / place.height) * 100;
    const end = crop.y + crop.height;
    // The opposite edge stays: for a whole cut, y 25 at the upper edge gives the height 100 - 25 =
    // 75. This runs in the capture phase, before ReactCrop's own handler, and flushSync makes sure
    // that the drag begins from the new cut and not from the old one.
    flushSync(() => setCrop(ord === 'n' ? { ...crop, y, height: end - y } : { ...crop, height: y - crop.y }));
  };

  const finish = async () => {
    setBusy(true);
    // From percent to shares of the turned picture: a cut 5 percent from the left begins at 0.05.
    const area = { x: crop.x / 100, y: crop.y / 100, width: crop.width / 100, height: crop.height / 100 };
    try {
      page.close(await codec.encode(image, { ...encoding, quarterTurns, area }));
    } catch (error) {
      tellFailure('错误', '图片处理失败: ', error, { duration: 6000 });
      // After a failure the page stays open with the cut as it was, ready for another attempt.
      setBusy(false);
    }
  };

  return (
    <div className={styles.page}>
      <header className={styles.bar}>
        <IconButton aria-label="取消" color="inherit" onClick={() => void page.back()}>
          <Close />
        </IconButton>
        <h1 className={styles.title}>{title}</h1>
        <Button variant="contained" loading={isBusy} onClick={finish}>
          完成
        </Button>
      </header>
      <main className={`${styles.stage} ${isScrolled ? styles.scrolled : ''}`} onPointerDownCapture={fetchEdge}>
        <ReactCrop
          className={styles.crop}
          ariaLabels={ariaLabels}
          crop={crop}
          aspect={aspect}
          keepSelection
          disabled={isBusy}
          minWidth={48}
          minHeight={48}
          onChange={(_pixels, percent) => setCrop(percent)}
          renderSelectionAddon={() => (
            <span
              className={styles.frame}
              style={{ '--cells': grid, outlineWidth: Math.ceil(frameWidth / 3) } as CSSProperties}
            />
          )}
        >
          <div
            ref={picture}
            className={styles.picture}
            style={{ '--ratio': width / height } as CSSProperties}
            // A touch beside the cut would throw it away and begin another.
            onPointerDown={(event) => event.stopPropagation()}
          >
            {url && (
              <img
                src={url}
                alt="要裁剪的图片"
                draggable={false}
                className={isSideways ? styles.sideways : undefined}
                style={{ rotate: `${quarterTurns * 90}deg` }}
              />
            )}
          </div>
        </ReactCrop>
      </main>
      {hasControls && (
        <footer className={styles.controls}>
          <IconButton aria-label="向左旋转" color="inherit" disabled={isBusy} onClick={() => turn(3)}>
            <RotateLeft />
          </IconButton>
          <IconButton aria-label="向右旋转" color="inherit" disabled={isBusy} onClick={() => turn(1)}>
            <RotateRight />
          </IconButton>
        </footer>
      )}
    </div>
  );
}

function startCrop({ aspect, initialAspect }: CropOptions, width: number, height: number): PercentCrop {
  if (aspect) {
    // The largest cut of this aspect that fits, then 90 percent of it. For aspect 1 on 1000 by 500
    // that is min(1, 0.5) * 90 = 45 percent, so 450 pixels wide and high.
    const share = Math.min(1, (height * aspect) / width) * 90;
    return centerCrop(makeAspectCrop({ unit: '%', width: share }, aspect, width, height), width, height);
  }
  // Of a long picture, that would be a strip anywhere in it.
  if (!initialAspect || isLongPicture(width, height)) return whole;
  // Full width, centred from top to bottom. For initialAspect 2 on 1000 by 1000 the height is 50
  // percent and y is 25; a picture too low for the ratio starts whole.
  const share = Math.min(100, (width / initialAspect / height) * 100);
  return { ...whole, y: (100 - share) / 2, height: share };
}
