import { observer } from 'mobx-react-lite';
import { clock } from '@/base/clock';
import { observeMinutes } from '@/core/today';
import { formatClock } from '@/modules/focus/timer/focus_times';

/** The time of day, for students who have put everything else away. */
export const WallClock = observer(({ className }: { className?: string }) => {
  observeMinutes();
  return <time className={className}>{formatClock(clock.now())}</time>;
});
