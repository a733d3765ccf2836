import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { type ReactZoomPanPinchRef, TransformComponent, TransformWrapper } from 'react-zoom-pan-pinch';
import styles from './full_screen_image_view.module.css';

interface ZoomAreaProps {
  /** The content returns to its normal size at once when this changes. */
  arrangement: number;
  onTap: (isZoomed: boolean) => void;
  children: ReactNode;
}

/** Fills its place; the content follows two fingers up to four times its size. */
export default function ZoomArea({ arrangement, onTap, children }: ZoomAreaProps) {
  const area = useRef<ReactZoomPanPinchRef>(null);
  const scale = useRef(1);
  const settle = () => {
    if (scale.current !== 1 && scale.current < 1.01) void area.current?.resetTransform(200, 'easeOut');
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change itself is the reason.
  useLayoutEffect(() => void area.current?.resetTransform(0), [arrangement]);

  return (
    <div className={styles.zoom} onClick={() => onTap(scale.current > 1.05)}>
      <TransformWrapper
        ref={area}
        minScale={1}
        maxScale={4}
        doubleClick={{ disabled: true }}
        onTransform={(_ref, state) => {
          scale.current = state.scale;
        }}
        onPanningStop={settle}
        onPinchStop={settle}
      >
        <TransformComponent wrapperClass={styles.fill} contentClass={styles.fill}>
          <div className={styles.stage}>{children}</div>
        </TransformComponent>
      </TransformWrapper>
    </div>
  );
}
