/*
 * Builds three sample countdowns around the present moment, so that they look equally fresh on
 * whatever day they are shown.
 */
import { clock } from '@/base/clock';
import { CountdownModel } from '@/models/countdown_model';
import { CountdownType, EmotionalCategory } from '@/models/countdown_type';
import { hasMouse } from '@/widgets/has_mouse';

const { exam, birthday, travel } = CountdownType;
const { anxiety, expectation } = EmotionalCategory;

/**
 * Both ahead and age count days, forward to the target and back to the creation. The rows are made
 * once, on import, so the hint for mouse or finger is settled then.
 */
const rows = [
  { id: '1', title: '倒计时', type: exam, emotionalCategory: anxiety, priority: 100, ahead: 45, age: 30 },
  {
    id: '2',
    title: hasMouse() ? '点右侧按钮更多操作 ➡️' : '左滑更多操作 ➡️',
    type: birthday,
    emotionalCategory: expectation,
    priority: 80,
    ahead: 12,
    age: 10,
  },
  { id: '3', title: '暑假旅行', type: travel, emotionalCategory: expectation, priority: 60, ahead: 85, age: 5 },
];

/** What a student sees who has no countdown yet. Never stored under these ids. */
export function createDemoData(): CountdownModel[] {
  const now = clock.now();
  // Takes negative days too: an age of 30 gives a creation date 30 days ago.
  const inDays = (days: number) => new Date(now.getTime() + days * 86_400_000);
  return rows.map(
    ({ ahead, age, ...fields }) =>
      new CountdownModel({ ...fields, targetDate: inDays(ahead), createdAt: inDays(-age), updatedAt: now }),
  );
}
