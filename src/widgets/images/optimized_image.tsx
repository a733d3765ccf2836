import BrokenImageOutlined from '@mui/icons-material/BrokenImageOutlined';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { log } from '@/base/log';
import { imageCache, useImageAddress } from './image_cache';
import { ImageProcessingUtils } from './image_processing_utils';
import styles from './optimized_image.module.css';

interface OptimizedImageProps {
  /** A path of `AppFiles`; an empty one never loads. */
  imagePath: string;
  width?: number;
  /** A place of a given height is small, so the picture is drawn from a small copy. */
  height?: number;
  fit?: 'cover' | 'contain';
  borderRadius?: number;
  /** Otherwise the picture loads when the student first sees its place. */
  loadImmediately?: boolean;
  onTap?: () => void;
  label?: string;
  errorIcon?: ReactNode;
  errorText?: string;
  placeholderIcon?: ReactNode;
}

/** The ratios of all pictures shown in this run. They load at once when shown again, and their place fits from the start. */
const knownRatios = new Map<string, number>();

/** Shows a picture file in a place that is reserved before it loads. */
export function OptimizedImage(props: OptimizedImageProps) {
  // Another path is another picture: nothing of the old one, its ratio included, may stay.
  return <Picture key={props.imagePath} {...props} />;
}

function Picture(props: OptimizedImageProps) {
  const { imagePath, width, height, fit = 'cover', borderRadius = 8, loadImmediately = false, onTap } = props;
  const { label = '图片', errorIcon = <BrokenImageOutlined />, placeholderIcon = <ImageOutlined /> } = props;
  const { errorText = '加载失败' } = props;
  const isSmall = height !== undefined;
  const place = useRef<HTMLDivElement>(null);
  const [ratio, setRatio] = useState(knownRatios.get(imagePath));
  const [isWanted, setWanted] = useState(ratio !== undefined);
  const [status, setStatus] = useState<'waiting' | 'shown' | 'failed'>('waiting');
  if (loadImmediately && !isWanted) setWanted(true);
  const { url, isMissing } = useImageAddress(isWanted ? imagePath : null, isSmall);
  const hasFailed = isMissing || status === 'failed';

  useEffect(() => {
    if (isWanted) return;
    const observer = new IntersectionObserver(([entry]) => entry!.isIntersecting && setWanted(true), {
      threshold: 0.1,
    });
    observer.observe(place.current!);
    return () => observer.disconnect();
  }, [isWanted]);

  return (
    <div
      ref={place}
      className={styles.place}
      style={{ width, height, borderRadius, aspectRatio: height === undefined ? (ratio ?? 16 / 9) : undefined }}
    >
      {url && !hasFailed && (
        <img
          src={url}
          alt={label}
          decoding="async"
          draggable={false}
          className={styles.picture}
          style={{ objectFit: fit }}
          data-shown={status === 'shown' || undefined}
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
            if (!isSmall) ImageProcessingUtils.trackLoadedImage(imagePath);
            knownRatios.set(imagePath, naturalWidth / naturalHeight);
            setRatio(naturalWidth / naturalHeight);
            setStatus('shown');
          }}
          onError={() => {
            log(`❌ 图片渲染失败: ${imagePath}`);
            imageCache.forget(imagePath);
            setStatus('failed');
          }}
        />
      )}
      {hasFailed ? (
        <span className={styles.sign}>
          {errorIcon}
          {errorText}
        </span>
      ) : (
        status === 'waiting' && (
          <span className={styles.sign}>
            {isWanted && imagePath ? <CircularProgress size={20} color="inherit" aria-hidden /> : placeholderIcon}
          </span>
        )
      )}
      {onTap && (
        <button
          type="button"
          className={styles.tap}
          aria-label={`查看${label}`}
          onClick={(event) => {
            // The card around the picture has a tap of its own.
            event.stopPropagation();
            onTap();
          }}
        />
      )}
    </div>
  );
}
