import Close from '@mui/icons-material/Close';
import Search from '@mui/icons-material/Search';
import IconButton from '@mui/material/IconButton';
import { type Ref, useState } from 'react';
import styles from './search_field.module.css';

interface SearchFieldProps {
  value: string;
  /** Hears of a word once it is composed, not of the pinyin before. */
  onChange: (value: string) => void;
  /** Enter, but not the one that picks a pinyin candidate. */
  onSubmit?: (value: string) => void;
  placeholder?: string;
  autoFocus?: boolean;
  inputRef?: Ref<HTMLInputElement>;
}

export function SearchField({ value, onChange, onSubmit, placeholder, autoFocus, inputRef }: SearchFieldProps) {
  const [composed, setComposed] = useState<string | null>(null);
  const report = (text: string) => {
    setComposed(null);
    if (text !== value) onChange(text);
  };
  const shown = composed ?? value;
  return (
    <label className={styles.field}>
      <Search fontSize="small" />
      <input
        ref={inputRef}
        type="search"
        enterKeyHint="search"
        value={shown}
        placeholder={placeholder}
        aria-label={placeholder ?? '搜索'}
        // biome-ignore lint/a11y/noAutofocus: set only by pages that exist for searching
        autoFocus={autoFocus}
        onChange={({ target, nativeEvent }) => {
          if ((nativeEvent as InputEvent).isComposing) setComposed(target.value);
          else report(target.value);
        }}
        onCompositionEnd={(event) => report(event.currentTarget.value)}
        onKeyDown={(event) => {
          if (event.key === 'Enter' && !event.nativeEvent.isComposing) onSubmit?.(event.currentTarget.value);
        }}
      />
      {shown && (
        <IconButton size="small" aria-label="清空" onClick={() => report('')}>
          <Close fontSize="small" />
        </IconButton>
      )}
    </label>
  );
}
