/*
 * Shows the running session as a small clock that opens into the full card. The clock sits in the
 * seat that the top page provides and then opens the card in a dialog; without a seat it floats,
 * can be moved, and swaps itself for the card in place. Colour and clock face are both derived
 * from the controller's remaining time and pause state. While the floating card is open, a back
 * guard follows whichever entry is on top, so that the back key closes the card before anything
 * else.
 */
import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { navigator } from '@/core/navigator';
import { PreferencesController } from '@/core/preferences_controller';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import { useFloatingPlace } from '@/widgets/floating/use_floating_place';
import { useService } from '@/widgets/navigation/page_context';
import { aboveInputBar, ballLimits } from '../ball/ball_place';
import type { FocusAssistantController } from '../focus_assistant_controller';
import { isClockShown } from './clock_shown';
import { FocusCard } from './focus_card';
import styles from './focus_clock.module.css';

interface FocusProps {
  focus: FocusAssistantController;
}

const minute = 60_000;
/**
 * Equals the width of the view box in `ClockFace`, from -26 to 26. The card's anchor is derived
 * from it and so lies at 26 and -26.
 */
const clockSize = 52;
/** The card covers the clock's place, a little to the left of it and below. */
const cardAnchor = { size: clockSize, x: clockSize / 2, y: -clockSize / 2 };

/** Shows the running session, where the student wants to see its clock. */
export const FocusClock = observer(({ focus }: FocusProps) => {
  const preferences = useService(PreferencesController);
  if (!isClockShown(focus, preferences)) return null;
  // Read while rendering, so that the clock changes its place when another page comes to the top.
  const seat = navigator.topPage?.floatingSeat;
  return seat ? createPortal(<SeatedClock focus={focus} />, seat) : <PlacedClock focus={focus} />;
});

const SeatedClock = observer(({ focus }: FocusProps) => (
  <button
    type="button"
    className={styles.clock}
    style={colored(focus)}
    aria-label="专注计时"
    onClick={() =>
      // Above all keys, so that none beside the card can be meant.
      navigator.dialog((dialog) => <CardInDialog focus={focus} close={() => dialog.close()} />, { label: '专注计时' })
    }
  >
    <ClockFace focus={focus} />
  </button>
));

const CardInDialog = observer(({ focus, close }: FocusProps & { close: () => void }) => {
  const { hasTimeLeft } = focus;
  useEffect(() => {
    // The dialog is an entry of the navigator and does not leave with the clock that opened it, so
    // it has to close itself when the session ends.
    if (!hasTimeLeft) close();
  }, [hasTimeLeft, close]);
  return (
    <div style={colored(focus)} onClick={ignoreSecondTap}>
      <FocusCard focus={focus} onCollapse={close} />
    </div>
  );
});

const PlacedClock = observer(({ focus }: FocusProps) => {
  const [isOpen, setOpen] = useState(false);
  const anchor = isOpen ? cardAnchor : undefined;
  useBackToClose(isOpen, () => setOpen(false));
  const { area, handlers } = useFloatingPlace({ name: 'floatingTimer', initial: aboveInputBar, anchor });
  return (
    <div
      ref={area}
      className={styles.area}
      // It stands where the ball has stood for it, until the student moves it.
      style={{ '--limits': ballLimits, ...colored(focus) } as CSSProperties}
      // Each tap here changes or moves what lies under the finger.
      onClick={ignoreSecondTap}
    >
      {isOpen ? (
        <div className={styles.cardSpace}>
          <div className={styles.card} {...handlers}>
            <FocusCard focus={focus} onCollapse={() => setOpen(false)} />
          </div>
        </div>
      ) : (
        <button
          type="button"
          className={`${styles.clock} ${styles.movable}`}
          aria-label="专注计时"
          aria-expanded={false}
          {...handlers}
          onClick={() => setOpen(true)}
        >
          <ClockFace focus={focus} />
        </button>
      )}
    </div>
  );
});

/** The card lies above whatever is open, so the back key closes it first. The arrow of a page leads back at once. */
function useBackToClose(isOpen: boolean, close: () => void): void {
  // The caller passes a new function at each render. Keeping the latest in a ref lets the effect
  // depend on `isOpen` alone, without taking the guard off and putting it on again each time.
  const closeCard = useRef(close);
  closeCard.current = close;
  useEffect(() => {
    if (!isOpen) return;
    let endGuard = () => {};
    // The card closes in both cases. The result differs: false for the key, which is used up by
    // closing the card, and true for the arrow, which may go on to leave the page.
    const guard = (isKey: boolean) => {
      closeCard.current();
      return !isKey;
    };
    // A guard belongs to a single entry. If another one comes to the top while the card is open,
    // the guard has to move there; firing at once sets the first one.
    const stopFollowing = reaction(
      () => navigator.top,
      (top) => {
        endGuard();
        endGuard = top?.addBackGuard(guard) ?? (() => {});
      },
      { fireImmediately: true },
    );
    return () => {
      // The reaction stops first, so that it cannot set a new guard after the last one is removed.
      stopFollowing();
      endGuard();
    };
  }, [isOpen]);
}

const colored = (focus: FocusAssistantController) => ({ '--timer': timeColor(focus) }) as CSSProperties;

function timeColor({ isPaused, remainingTime }: FocusAssistantController): string {
  if (isPaused) return 'var(--mui-palette-scheme-outline)';
  // Whole minutes decide: 20:59 counts as 20 and already has the second colour, and the last one
  // begins at 10:59.
  const minutes = Math.trunc(remainingTime / minute);
  if (minutes > 20) return 'var(--mui-palette-primary-main)';
  return minutes > 10 ? 'var(--mui-palette-success-main)' : 'var(--mui-palette-scheme-tertiary)';
}

/** Its hand goes round once a minute. */
const ClockFace = observer(({ focus: { remainingTime, isPaused } }: FocusProps) => {
  // The share of the current minute that has passed. With 14:45 left it is 1 - 45/60 = 0.25, so
  // the hand stands at 90 degrees. On a full minute it is 1, which draws the whole ring and the
  // hand upright.
  const turned = 1 - (Math.trunc(remainingTime / 1000) % 60) / 60;
  return (
    <svg className={styles.face} viewBox="-26 -26 52 52" data-paused={isPaused || undefined} aria-hidden>
      <circle className={styles.ground} r={26} />
      <circle className={styles.track} r={23} />
      <circle className={styles.ring} r={23} pathLength={1} strokeDasharray={`${turned} 1`} transform="rotate(-90)" />
      {isPaused ? (
        <path className={styles.pause} d="M-4-10V0M4-10V0" />
      ) : (
        <>
          <line className={styles.hand} y2={-14} transform={`rotate(${turned * 360})`} />
          <circle className={styles.axis} r={2} />
        </>
      )}
      <text y={15}>{Math.trunc(remainingTime / minute)}</text>
    </svg>
  );
});
