import { useEffect, useRef } from 'react';
import styles from './login_fields.module.css';
import { phoneLength } from './login_flow';

interface PhoneInputWidgetProps {
  /** Only digits. */
  phone: string;
  onChanged: (phone: string) => void;
  onSubmitted: () => void;
}

/** A mainland mobile number, shown in groups of three, four and four digits. */
export function PhoneInputWidget({ phone, onChanged, onSubmitted }: PhoneInputWidgetProps) {
  const input = useRef<HTMLInputElement>(null);
  useEffect(() => input.current?.focus({ preventScroll: true }), []);
  return (
    <label className={styles.phone}>
      <span className={styles.prefix}>+86</span>
      <input
        ref={input}
        type="tel"
        inputMode="tel"
        autoComplete="tel-national"
        enterKeyHint="next"
        placeholder="请输入手机号"
        aria-label="手机号"
        value={formatPhoneNumber(phone)}
        onChange={(event) => onChanged(event.target.value.replace(/\D/g, '').slice(0, phoneLength))}
        onKeyDown={(event) => {
          if (event.key === 'Enter' && phone.length === phoneLength) onSubmitted();
        }}
      />
    </label>
  );
}

export const formatPhoneNumber = (digits: string) =>
  [digits.slice(0, 3), digits.slice(3, 7), digits.slice(7)].filter((group) => group !== '').join(' ');
