/*
 * Draws code under a header with its language and a copy button. The button writes the code to the
 * AppClipboard found in the registry. Only a successful write switches icon and label; a failed
 * one is logged and leaves both alone.
 */
import Check from '@mui/icons-material/Check';
import ContentPasteOutlined from '@mui/icons-material/ContentPasteOutlined';
import { useEffect, useState } from 'react';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { AppClipboard } from '@/platform/clipboard';
import styles from './markdown.module.css';

/** Code with its language and a button that copies it. */
export function CodeField({ language, code }: { language: string; code: string }) {
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    // A copy while this is already true changes no state, so the two seconds run from the first
    // one. Leaving the page clears the timer.
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), 2000);
    return () => clearTimeout(timer);
  }, [copied]);
  const copy = () =>
    registry
      .find(AppClipboard)
      .write(code)
      .then(
        () => setCopied(true),
        (error) => log('❌ 复制代码失败: ', error),
      );
  const Icon = copied ? Check : ContentPasteOutlined;
  return (
    <div className={styles.codeField}>
      <div className={styles.codeHeader}>
        <span>{language}</span>
        <button type="button" onClick={copy}>
          <Icon sx={{ fontSize: 15 }} />
          {copied ? 'Copied!' : 'Copy code'}
        </button>
      </div>
      <div className={styles.codeText}>{code}</div>
    </div>
  );
}
