import Close from '@mui/icons-material/Close';
import Search from '@mui/icons-material/Search';
import IconButton from '@mui/material/IconButton';
import type { Ref } from 'react';
import styles from './search_field.module.css';

interface SearchFieldProps {
  value: string;
  onChange: (value: string) => void;
  /** Enter, but not the one that picks a pinyin candidate. */
  onSubmit?: (value: string) => void;
  placeholder?: string;
  autoFocus?: boolean;
  inputRef?: Ref<HTMLInputElement>;
}

export function SearchField({ value, onChange, onSubmit, placeholder, autoFocus, inputRef }: SearchFieldProps) {
  return (
    <label className={styles.field}>
      <Search fontSize="small" />
      <input
        ref={inputRef}
        type="search"
        enterKeyHint="search"
        value={value}
        placeholder={placeholder}
        aria-label={placeholder ?? '搜索'}
        // biome-ignore lint/a11y/noAutofocus: set only by pages that exist for searching
        autoFocus={autoFocus}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === 'Enter' && !event.nativeEvent.isComposing) onSubmit?.(value);
        }}
      />
      {value && (
        <IconButton size="small" aria-label="清空" onClick={() => onChange('')}>
          <Close fontSize="small" />
        </IconButton>
      )}
    </label>
  );
}
