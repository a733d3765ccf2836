import {
  closestCenter,
  DndContext,
  MeasuringStrategy,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { horizontalListSortingStrategy, SortableContext, verticalListSortingStrategy } from '@dnd-kit/sortable';
import type { ReactNode } from 'react';

interface SortedItemsProps {
  ids: readonly number[];
  isHorizontal?: boolean;
  /** An item was let go in the place of another one. */
  onMoved: (id: number, otherId: number) => void;
  /** Each of them calls `useSortable` with its id. */
  children: ReactNode;
}

/** Until then the finger may still want to tap or to scroll. */
const press = { activationConstraint: { delay: 300, tolerance: 8 } };
/** The places are known also when nothing is dragged, so that items can move up from there. */
const measuring = { droppable: { strategy: MeasuringStrategy.Always } };
/** What a screen reader says. */
const accessibility = {
  screenReaderInstructions: { draggable: '按住片刻后可以移动' },
  announcements: {
    onDragStart: () => '可以移动了',
    onDragOver: () => undefined,
    onDragEnd: () => '已放下',
    onDragCancel: () => '已放回原处',
  },
};

/** Items that the student puts in order: held for a moment, one follows the finger. */
export function SortedItems({ ids, isHorizontal = false, onMoved, children }: SortedItemsProps) {
  const sensors = useSensors(useSensor(TouchSensor, press), useSensor(MouseSensor, press));
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      measuring={measuring}
      accessibility={accessibility}
      onDragEnd={({ active, over }) => {
        if (over && active.id !== over.id) onMoved(Number(active.id), Number(over.id));
      }}
    >
      <SortableContext
        items={[...ids]}
        strategy={isHorizontal ? horizontalListSortingStrategy : verticalListSortingStrategy}
      >
        {children}
      </SortableContext>
    </DndContext>
  );
}
