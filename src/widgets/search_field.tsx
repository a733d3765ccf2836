import Close from '@mui/icons-material/Close';
import Search from '@mui/icons-material/Search';
import IconButton from '@mui/material/IconButton';
import { useEffect, useRef, useState } from 'react';
import { isForWord } from '@/platform/composed_word';
import styles from './search_field.module.css';

interface SearchFieldProps {
  value: string;
  /** Hears of a word once it is composed, not of the pinyin before. */
  onChange: (value: string) => void;
  /** Enter, but not the one that picks a pinyin candidate. The keyboard closes. */
  onSubmit?: (value: string) => void;
  /** Whether there is something that the cross can end; otherwise it shows beside every text. */
  isClearable?: boolean;
  /** What the cross does where it ends more than the text. The keyboard then stays for the next one. */
  onClear?: () => void;
  placeholder?: string;
  autoFocus?: boolean;
}

export function SearchField(props: SearchFieldProps) {
  const { value, onChange, onSubmit, placeholder, autoFocus } = props;
  const input = useRef<HTMLInputElement>(null);
  const [composed, setComposed] = useState<string | null>(null);
  useEffect(() => {
    // A page that is still moving in must not be scrolled into view.
    if (autoFocus) input.current!.focus({ preventScroll: true });
  }, [autoFocus]);
  const report = (text: string) => {
    setComposed(null);
    if (text !== value) onChange(text);
  };
  const shown = composed ?? value;
  return (
    <label className={styles.field}>
      <Search fontSize="small" />
      <input
        ref={input}
        type="search"
        enterKeyHint="search"
        // With completions, an Android keyboard composes Latin words, too, and they would be heard of only at their end.
        autoComplete="off"
        // Whole texts are pasted by mistake, and searching for each of their words would take for ever.
        maxLength={200}
        value={shown}
        placeholder={placeholder}
        aria-label={placeholder ?? '搜索'}
        onChange={({ target, nativeEvent }) => {
          if ((nativeEvent as InputEvent).isComposing) setComposed(target.value);
          else report(target.value);
        }}
        onCompositionEnd={(event) => report(event.currentTarget.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || isForWord(event.nativeEvent) || !onSubmit) return;
          event.currentTarget.blur();
          onSubmit(event.currentTarget.value);
        }}
      />
      {(props.isClearable ?? shown !== '') && (
        <IconButton
          size="small"
          aria-label="清空"
          onClick={() => {
            setComposed(null);
            if (!props.onClear) return onChange('');
            props.onClear();
            input.current!.focus();
          }}
        >
          <Close fontSize="small" />
        </IconButton>
      )}
    </label>
  );
}
