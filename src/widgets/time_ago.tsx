import { observer } from 'mobx-react-lite';
import { TimeFormatter } from '@/base/time_texts';
import { observeMinutes } from '@/core/today';

interface TimeAgoProps {
  moment: Date;
  format?: (moment: Date) => string;
}

/** How long ago something was. The text moves on while it is on the screen. */
export const TimeAgo = observer(({ moment, format = TimeFormatter.formatTimeAgo }: TimeAgoProps) => {
  observeMinutes();
  return format(moment);
});
