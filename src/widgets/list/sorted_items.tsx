import {
  type Announcements,
  closestCenter,
  DndContext,
  KeyboardCode,
  KeyboardSensor,
  type KeyboardSensorProps,
  MeasuringStrategy,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  horizontalListSortingStrategy,
  SortableContext,
  type SortableData,
  sortableKeyboardCoordinates,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import { type ReactNode, useRef } from 'react';

interface SortedItemsProps {
  ids: readonly number[];
  isHorizontal?: boolean;
  /** An item was let go in the place of another one. */
  onMoved: (id: number, otherId: number) => void;
  /** Each of them calls `useSortable` with its id; its button takes the listeners and `aria-describedby`. */
  children: ReactNode;
  /** Of the list, which scrolls by itself. */
  className: string | undefined;
}

/** Until then the finger may still want to tap or to scroll. */
const press = { activationConstraint: { delay: 300, tolerance: 8 } };
const { Space, Enter, Tab, Esc } = KeyboardCode;
/** Enter taps, as long as nothing is lifted. */
const keys = {
  coordinateGetter: sortableKeyboardCoordinates,
  keyboardCodes: { start: [Space], end: [Space, Enter, Tab], cancel: [Esc] },
};

/** Scrolls nothing around the list: the shell's drawer would open. */
class ListKeyboardSensor extends KeyboardSensor {
  constructor({ context, ...props }: KeyboardSensorProps) {
    const ofList = {
      get current() {
        return { ...context.current, scrollableAncestors: context.current.scrollableAncestors.slice(0, 1) };
      },
    };
    super({ ...props, context: ofList });
  }
}

/** The places are known also when nothing is dragged, so that items can move up from there. */
const measuring = { droppable: { strategy: MeasuringStrategy.Always } };
/** What a screen reader says. */
const announcements: Announcements = {
  // Where it lies is said at once.
  onDragStart: () => undefined,
  onDragOver: ({ over }) => {
    const place: SortableData['sortable'] | undefined = over?.data.current?.sortable;
    return place && `移到第${place.index + 1}位，共${place.items.length}个`;
  },
  onDragEnd: () => '已放下',
  onDragCancel: () => '已放回原处',
};
const accessibility = {
  screenReaderInstructions: { draggable: '按住片刻可以移动；或按空格键，用方向键移动，再按空格键放下' },
  announcements,
};

/** Items that the student puts in order: held for a moment, one follows the finger, or after Space the arrow keys. */
export function SortedItems({ ids, isHorizontal = false, onMoved, children, className }: SortedItemsProps) {
  const list = useRef<HTMLDivElement>(null);
  const sensors = useSensors(
    useSensor(TouchSensor, press),
    useSensor(MouseSensor, press),
    useSensor(ListKeyboardSensor, keys),
  );
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      measuring={measuring}
      accessibility={accessibility}
      autoScroll={{ canScroll: (element) => element === list.current }}
      onDragEnd={({ active, over }) => {
        if (over && active.id !== over.id) onMoved(Number(active.id), Number(over.id));
      }}
    >
      <SortableContext
        items={[...ids]}
        strategy={isHorizontal ? horizontalListSortingStrategy : verticalListSortingStrategy}
      >
        <div ref={list} className={className}>
          {children}
        </div>
      </SortableContext>
    </DndContext>
  );
}
