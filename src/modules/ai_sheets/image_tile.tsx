/*
 * Shows one picture as a button that opens it full screen, with a separate button beside it for
 * removal, so that removing never opens the picture.
 */
import BrokenImageOutlined from '@mui/icons-material/BrokenImageOutlined';
import Cancel from '@mui/icons-material/Cancel';
import ZoomIn from '@mui/icons-material/ZoomIn';
import { openFullScreenImage } from '@/widgets/images/full_screen_image_view';
import { useImageAddress } from '@/widgets/images/image_cache';
import styles from './image_tile.module.css';

interface ImageTileProps {
  /** A path of `AppFiles`. */
  image: string;
  /**
   * Completes the spoken names of both buttons: "图片1" gives "查看图片1" and "移除图片1".
   */
  label: string;
  /**
   * Without it the tile has no remove button.
   */
  onRemove?: () => void;
}

/** A picture that fills its place; a tap shows it whole. */
export function ImageTile({ image, label, onRemove }: ImageTileProps) {
  // A missing file shows the broken-image icon even if there is a `url`; with neither, only the
  // zoom icon is drawn.
  const { url, isMissing } = useImageAddress(image);
  return (
    <div className={styles.tile}>
      <button
        type="button"
        className={styles.picture}
        aria-label={`查看${label}`}
        onClick={() => openFullScreenImage(image)}
      >
        {isMissing ? <BrokenImageOutlined /> : url && <img src={url} alt={label} draggable={false} />}
        <ZoomIn className={styles.zoom} />
      </button>
      {onRemove && (
        <button type="button" className={styles.remove} aria-label={`移除${label}`} onClick={onRemove}>
          <Cancel />
        </button>
      )}
    </div>
  );
}
