import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react';
import { type UiPosition, UiPositionService } from '@/core/ui_position_service';
import { useService } from '../navigation/page_context';

interface FloatingPlaceOptions {
  /** Under this name the place is remembered. */
  name: string;
  /** The place before it was ever moved, as parts of the free width and height. Another one holds at once. */
  initial: UiPosition;
  /**
   * What keeps the place while something larger stands for it and is dragged: its width and height, and the way to its
   * upper left corner from that of the larger one.
   */
  anchor?: { size: number; x: number; y: number };
  onDragStart?: () => void;
}

const dragDistance = 8;

/**
 * Lets something be dragged within the area around it. Its place is kept in parts of the free space, so that it is still
 * in sight on a turned screen. The area hands it down to the styles as `--x` and `--y`.
 */
export function useFloatingPlace({ name, initial, anchor, onDragStart }: FloatingPlaceOptions) {
  const positions = useService(UiPositionService);
  const area = useRef<HTMLDivElement>(null);
  const place = useRef(initial);
  const grip = useRef<{ state: 'pressed' | 'dragging'; startX: number; startY: number; x: number; y: number }>(null);
  /** The click that ends a drag was not meant for what lies under the finger. Keys and screen readers drag nothing. */
  const hasDragged = useRef(false);

  const move = useRef(({ x, y }: UiPosition) => {
    place.current = { x: clamp(x), y: clamp(y) };
    area.current!.style.setProperty('--x', String(place.current.x));
    area.current!.style.setProperty('--y', String(place.current.y));
  });
  useLayoutEffect(() => {
    const kept = positions.read(name);
    area.current!.toggleAttribute('data-moved', kept !== null);
    move.current(kept ?? initial);
  }, [name, positions, initial]);

  const drag = (event: PointerEvent<HTMLElement>, { x, y }: UiPosition) => {
    const space = area.current!.getBoundingClientRect();
    const { offsetWidth, offsetHeight } = event.currentTarget;
    const left = event.clientX - x + (anchor?.x ?? 0) - space.left;
    const top = event.clientY - y + (anchor?.y ?? 0) - space.top;
    move.current({
      x: left / Math.max(1, space.width - (anchor?.size ?? offsetWidth)),
      y: top / Math.max(1, space.height - (anchor?.size ?? offsetHeight)),
    });
  };
  const release = () => {
    if (grip.current?.state === 'dragging') positions.write(name, place.current);
    grip.current = null;
  };
  /** A second finger neither drags nor lets go. */
  const onPointerEnd = (event: PointerEvent) => {
    if (event.isPrimary) release();
  };

  return {
    area,
    /** What was pressed is not dragged any more. */
    release,
    handlers: {
      onPointerDown: (event: PointerEvent<HTMLElement>) => {
        if (!event.isPrimary) return;
        hasDragged.current = false;
        if (event.button !== 0) return;
        // Taken by what was touched, so that a button within still hears of its click.
        (event.target as Element).setPointerCapture(event.pointerId);
        const { left, top } = event.currentTarget.getBoundingClientRect();
        const { clientX, clientY } = event;
        grip.current = {
          state: 'pressed',
          startX: clientX,
          startY: clientY,
          x: clientX - left,
          y: clientY - top,
        };
      },
      onPointerMove: (event: PointerEvent<HTMLElement>) => {
        const held = grip.current;
        if (!held || !event.isPrimary) return;
        if (held.state === 'pressed') {
          if (Math.hypot(event.clientX - held.startX, event.clientY - held.startY) < dragDistance) return;
          held.state = 'dragging';
          hasDragged.current = true;
          area.current!.toggleAttribute('data-moved', true);
          onDragStart?.();
        }
        drag(event, held);
      },
      onPointerUp: onPointerEnd,
      onPointerCancel: onPointerEnd,
      onClickCapture: (event: MouseEvent) => {
        if (hasDragged.current && event.detail > 0) event.stopPropagation();
      },
    },
  };
}

const clamp = (part: number) => Math.min(1, Math.max(0, part));
