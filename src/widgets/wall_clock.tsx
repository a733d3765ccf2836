import { observer } from 'mobx-react-lite';
import { clock } from '@/base/clock';
import { formatClock } from '@/base/time_texts';
import { observeMinutes } from '@/core/today';

/** The time of day, also where the phone's own bar is hidden. */
export const WallClock = observer(({ className }: { className?: string }) => {
  observeMinutes();
  return <time className={className}>{formatClock(clock.now())}</time>;
});
