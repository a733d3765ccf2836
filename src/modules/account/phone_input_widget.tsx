import { type ChangeEvent, useEffect, useRef } from 'react';
import { plainWidth } from '@/base/text';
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

  const change = ({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) => {
    const caret = target.selectionStart ?? target.value.length;
    let before = digitsOf(target.value.slice(0, caret));
    const after = digitsOf(target.value.slice(caret));
    // A backspace behind a gap means the digit before it.
    const isGapDeleted = (nativeEvent as InputEvent).inputType === 'deleteContentBackward' && before + after === phone;
    if (isGapDeleted) before = before.slice(0, -1);
    const typed = before + after;
    // No number begins like this, so it is the country code.
    let changed = typed.replace(/^(00)?86(?=1)/, '');
    // A digit too many must not push out the last one.
    if (changed.length > phoneLength) changed = phone.length === phoneLength ? phone : changed.slice(0, phoneLength);
    const place = formatPhoneNumber(changed.slice(0, Math.max(0, before.length - (typed.length - changed.length))));
    // React leaves a field alone that shows the right text already, and so the caret stays.
    target.value = formatPhoneNumber(changed);
    target.setSelectionRange(place.length, place.length);
    onChanged(changed);
  };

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
        onChange={change}
        onKeyDown={(event) => {
          if (event.key === 'Enter' && phone.length === phoneLength) onSubmitted();
        }}
      />
    </label>
  );
}

const digitsOf = (text: string) => plainWidth(text).replace(/\D/g, '');

export const formatPhoneNumber = (digits: string) =>
  [digits.slice(0, 3), digits.slice(3, 7), digits.slice(7)].filter((group) => group !== '').join(' ');
