/*
 * Lets the student page through the countdowns in focus by swiping or with the dots below. The
 * swiper and the dots share one position, kept here, while the cards come from the controller and
 * change as soon as something is unpinned.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { navigator } from '@/core/navigator';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { SwipePager } from '@/widgets/swipe_pager';
import type { CountdownHomeController } from '../countdown_home_controller';
import { CountdownFocusCard, EmptyFocusCard } from './countdown_focus_card';
import styles from './focus_carousel.module.css';

/** What matters most, large and on top; an invitation while there is nothing. */
export const FocusCarousel = observer(({ controller }: { controller: CountdownHomeController }) => {
  const { focusCountdowns } = controller;
  // A place in the list and not an id, so after a change it may point at another card or past the
  // end.
  const [chosen, setChosen] = useState(0);
  // An unpinned card makes room for the next one, whose pin then lies under the finger.
  const guard = useDoubleTapGuard(focusCountdowns.map(({ id }) => id).join());
  // Returns after the hooks, and before the index is worked out, which would be -1 for an empty
  // list.
  if (focusCountdowns.length === 0) {
    return (
      <div className={styles.single}>
        <EmptyFocusCard />
      </div>
    );
  }
  // With three cards and the last chosen, chosen is 2; once one is unpinned, the limit is 1 and
  // the new last card is shown.
  const index = Math.min(chosen, focusCountdowns.length - 1);
  return (
    <div className={styles.carousel} onClickCapture={guard}>
      <SwipePager index={index} onChanged={setChosen} isNarrow>
        {focusCountdowns.map((countdown) => (
          <CountdownFocusCard
            key={countdown.id}
            countdown={countdown}
            onTap={() => navigator.toNamed('/countdown/detail', { arguments: countdown })}
            onUnpin={() => void controller.switchPin(countdown, { tone: 'success' })}
          />
        ))}
      </SwipePager>
      <div className={styles.dots}>
        {focusCountdowns.length > 1 &&
          focusCountdowns.map(({ id, title }, place) => (
            <button
              key={id}
              type="button"
              aria-label={`查看 ${title}`}
              aria-current={place === index || undefined}
              onClick={() => setChosen(place)}
            />
          ))}
      </div>
    </div>
  );
});
