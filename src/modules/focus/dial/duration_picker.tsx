import Button from '@mui/material/Button';
import { type PointerEvent, useRef, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { tintBoxDecoration } from '@/widgets/theme/color_utils';
import { type Dial, dialAt, touchDial, turnDial } from './dial';
import { DialFace } from './dial_face';
import styles from './duration_picker.module.css';

const minute = 60_000;
/** A finger that moves less than this only taps, which changes nothing. */
const dragDistance = 8;

/** The length that the student dials, in milliseconds; undefined when they back out. It opens at 25 minutes. */
export function showDurationPicker(): Promise<number | undefined> {
  return navigator.dialog<number>((dialog) => <DurationPicker dialog={dialog} />, { label: '选择时长' }).result;
}

function DurationPicker({ dialog }: { dialog: OverlayHandle<number> }) {
  const [dial, setDial] = useState(() => dialAt(25));
  return (
    <div className={styles.picker} style={tintBoxDecoration}>
      <TurnedDial dial={dial} onChange={setDial} />
      <div className={styles.actions}>
        <Button onClick={() => dialog.close()}>取消</Button>
        <Button onClick={() => dialog.close(dial.minutes * minute)}>确定</Button>
      </div>
    </div>
  );
}

interface TurnedDialProps {
  dial: Dial;
  onChange: (dial: Dial) => void;
}

/** The hand follows the finger; each of its turns is an hour. */
function TurnedDial({ dial, onChange }: TurnedDialProps) {
  const drag = useRef<{ x: number; y: number; isMoving: boolean; dial: Dial }>(null);
  const { minutes } = dial;

  const onPointerDown = (event: PointerEvent) => {
    if (!event.isPrimary) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { x: event.clientX, y: event.clientY, isMoving: false, dial: touchDial(dial, ...placeOf(event)) };
  };
  const onPointerMove = (event: PointerEvent) => {
    const held = drag.current;
    // A second finger turns nothing.
    if (!held || !event.isPrimary) return;
    if (!held.isMoving && Math.hypot(event.clientX - held.x, event.clientY - held.y) < dragDistance) return;
    held.isMoving = true;
    // Several movements may come before the next drawing.
    held.dial = turnDial(held.dial, ...placeOf(event));
    onChange(held.dial);
  };
  const onPointerEnd = ({ isPrimary }: PointerEvent) => {
    if (!isPrimary) return;
    // The next drag begins at the hand as it is drawn, which shows whole minutes.
    if (drag.current?.isMoving) onChange(dialAt(drag.current.dial.minutes));
    drag.current = null;
  };
  return (
    <div
      className={styles.dial}
      role="slider"
      tabIndex={0}
      aria-label="时长"
      aria-valuemin={0}
      aria-valuenow={minutes}
      aria-valuetext={`${minutes}分钟`}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onPointerEnd}
      onPointerCancel={onPointerEnd}
      onKeyDown={(event) => {
        const step = { ArrowUp: 1, ArrowRight: 1, ArrowDown: -1, ArrowLeft: -1 }[event.key];
        if (!step) return;
        event.preventDefault();
        onChange(dialAt(Math.max(0, minutes + step)));
      }}
    >
      <DialFace minutes={minutes} />
    </div>
  );
}

/** Of the finger, from the middle of the dial to the right and down. */
function placeOf({ currentTarget, clientX, clientY }: PointerEvent): [right: number, down: number] {
  const { left, top, width, height } = currentTarget.getBoundingClientRect();
  return [clientX - left - width / 2, clientY - top - height / 2];
}
