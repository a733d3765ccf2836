import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { type ReactZoomPanPinchRef, TransformComponent, TransformWrapper } from 'react-zoom-pan-pinch';
import styles from './full_screen_image_view.module.css';

interface ZoomAreaProps {
  /** The content returns to its normal size at once when this changes. */
  arrangement: number;
  maxScale: number;
  onTap: (isZoomed: boolean) => void;
  children: ReactNode;
}

/** Fills its place; the content grows and moves with two fingers. */
export default function ZoomArea({ arrangement, maxScale, onTap, children }: ZoomAreaProps) {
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
        maxScale={maxScale}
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
