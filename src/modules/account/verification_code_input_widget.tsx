import KeyboardOutlined from '@mui/icons-material/KeyboardOutlined';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { plainWidth } from '@/base/text';
import { SteadyClock } from '@/core/steady_clock';
import { Haptics } from '@/platform/haptics';
import { useService } from '@/widgets/navigation/page_context';
import styles from './login_fields.module.css';
import { codeLength, resendPause } from './login_flow';

const boxes = Array.from({ length: codeLength }, (_, index) => index);

interface VerificationCodeInputWidgetProps {
  /** Where a digit in the middle is missing, a space keeps its place. */
  code: string;
  onChanged: (code: string) => void;
  /** Called when the code has all its digits. */
  onCompleted: () => void;
  /** In seconds, until the first resend. */
  pause?: number;
  /** Left out where no code was sent yet. */
  onResend?: () => void;
}

/** Six boxes for one digit each; they hand the focus on and take a pasted or suggested code whole. */
export function VerificationCodeInputWidget(props: VerificationCodeInputWidgetProps) {
  const { code, onChanged, onCompleted, pause = resendPause, onResend } = props;
  const haptics = useService(Haptics);
  const row = useRef<HTMLDivElement>(null);
  const digitOf = (index: number) => code[index]?.trim() ?? '';
  const withDigit = (index: number, digit: string) => (code.slice(0, index) + digit + code.slice(index + 1)).trimEnd();
  const focusBox = (index: number) => row.current?.querySelectorAll('input')[index]?.focus({ preventScroll: true });

  /** The last box ends the input, so a digit corrected before it costs none of the few attempts. */
  const change = (next: string, focus: number) => {
    onChanged(next);
    const gap = next.indexOf(' ');
    if (focus < codeLength || gap !== -1) {
      focusBox(focus < codeLength ? focus : gap);
      return;
    }
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    onCompleted();
  };

  const onInput = (event: FormEvent<HTMLInputElement>, index: number) => {
    const { value } = event.currentTarget;
    // Beside what has come in, the value may still hold the old digit; a suggested code comes as the value alone.
    const typed = (event.nativeEvent as InputEvent).data ?? value;
    const digits = plainWidth(typed).replace(/\D/g, '');
    if (value === '') {
      onChanged(withDigit(index, ' '));
    } else if (typed.length > 1) {
      change(digits.slice(0, codeLength), digits.length);
    } else if (digits) {
      haptics.tap();
      const place = Math.min(index, code.length);
      change(withDigit(place, digits), place + 1);
    }
  };

  /** A backspace in an empty box takes the digit before it. */
  const onDelete = (event: Event) => {
    const index = [...row.current!.querySelectorAll('input')].indexOf(event.target as HTMLInputElement);
    if (index < 1 || digitOf(index) !== '') return;
    event.preventDefault();
    onChanged(withDigit(index - 1, ' '));
    focusBox(index - 1);
  };
  // Not every phone's keyboard reports its backspace as a key, and React passes on no deletions.
  useEffect(() => {
    const element = row.current!;
    const onBeforeInput = (event: InputEvent) => event.inputType === 'deleteContentBackward' && onDelete(event);
    element.addEventListener('beforeinput', onBeforeInput);
    return () => element.removeEventListener('beforeinput', onBeforeInput);
  });
  const isEmpty = code === '';
  // At the start, and again when the backend has refused the code.
  useEffect(() => {
    if (isEmpty) row.current!.querySelector('input')!.focus({ preventScroll: true });
  }, [isEmpty]);

  return (
    <div>
      <div ref={row} className={styles.boxes}>
        {boxes.map((index) => (
          <input
            key={index}
            aria-label={`验证码第${index + 1}位`}
            type="text"
            inputMode="numeric"
            pattern="[0-9]*"
            // The phone offers the code of the message where the focus is.
            autoComplete="one-time-code"
            value={digitOf(index)}
            onInput={(event) => onInput(event, index)}
            onKeyDown={(event) => event.key === 'Backspace' && onDelete(event.nativeEvent)}
            onFocus={(event) => event.currentTarget.select()}
            onClick={(event) => event.currentTarget.select()}
          />
        ))}
      </div>
      {onResend && (
        <ResendRow
          pause={pause}
          onResend={() => {
            haptics.tap();
            onChanged('');
            focusBox(0);
            onResend();
          }}
        />
      )}
      <p className={styles.codeHint}>
        <KeyboardOutlined fontSize="inherit" />
        请输入6位验证码
      </p>
    </div>
  );
}

function ResendRow({ pause, onResend }: { pause: number; onResend: () => void }) {
  const clock = useService(SteadyClock);
  const [now, setNow] = useState(clock.now);
  const [start, setStart] = useState(now - (resendPause - pause) * 1000);
  // Counted by a clock, because timers rest while the student reads the message in another application.
  const seconds = resendPause - Math.floor((now - start) / 1000);
  const isAllowed = seconds < 0;
  useEffect(() => {
    if (isAllowed) return;
    const timer = setInterval(() => setNow(clock.now()), 500);
    return () => clearInterval(timer);
  }, [clock, isAllowed]);
  return (
    <p className={styles.resend}>
      没有收到验证码？
      <button
        type="button"
        disabled={!isAllowed}
        onClick={() => {
          setStart(clock.now());
          setNow(clock.now());
          onResend();
        }}
      >
        {isAllowed ? '重新发送' : `${seconds}s`}
      </button>
    </p>
  );
}
