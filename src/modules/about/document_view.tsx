/*
 * Shows a web document in a sandboxed frame, with a cover until it has loaded and an error state
 * when it can't be reached. DocumentView counts attempts and uses the count as the frame's key;
 * DocumentFrame keeps the state of one attempt and asks for the address a second time to find out
 * whether it can be had. Both refresh buttons raise the count, which starts everything afresh.
 */
import ErrorOutlined from '@mui/icons-material/ErrorOutlined';
import Refresh from '@mui/icons-material/Refresh';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { useEffect, useState } from 'react';
import { log } from '@/base/log';
import { AppPage } from '@/widgets/app_page';
import { EmptyState } from '@/widgets/empty_state';
import { LoadingState } from '@/widgets/loading_state';
import styles from './document_view.module.css';

/** A web document in a page of its own. */
export function DocumentView({ title, url }: { title: string; url: string }) {
  const [attempt, setAttempt] = useState(0);
  // A new key makes React discard the old DocumentFrame and mount another. That resets isLoaded
  // and isMissing and runs the effect again even though the url is the same.
  const refresh = () => setAttempt(attempt + 1);
  return (
    <AppPage
      title={title}
      isFixed
      actions={
        <IconButton aria-label="刷新" title="刷新" color="inherit" onClick={refresh}>
          <Refresh />
        </IconButton>
      }
    >
      <DocumentFrame key={attempt} title={title} url={url} onRefresh={refresh} />
    </AppPage>
  );
}

function DocumentFrame({ title, url, onRefresh }: { title: string; url: string; onRefresh: () => void }) {
  const [isLoaded, setLoaded] = useState(false);
  const [isMissing, setMissing] = useState(false);

  useEffect(() => {
    const leaving = new AbortController();
    // A frame reports an error page as loaded too, so it is asked for separately whether the document can be had.
    fetch(url, { mode: 'no-cors', signal: leaving.signal })
      .then((response) => {
        // With no-cors, an answer from another origin is opaque: its status reads 0 and ok is
        // false even on success. It has to be let through, so for such documents only a failed
        // connection is noticed.
        if (response.type !== 'opaque' && !response.ok) throw new Error(`status ${response.status}`);
      })
      .catch((error) => {
        // Leaving the page aborts the fetch, which then rejects; that is no failure to log or
        // show.
        if (leaving.signal.aborted) return;
        log(`❌ 文档 ${url} 打开失败: `, error);
        setMissing(true);
      });
    return () => leaving.abort();
  }, [url]);

  // Takes the place of the frame, even if the frame has already reported its error page as loaded.
  if (isMissing) {
    return (
      <EmptyState
        icon={<ErrorOutlined />}
        title="加载失败"
        text="无法打开文档，请检查网络后重试"
        action={
          <Button variant="contained" startIcon={<Refresh />} onClick={onRefresh}>
            重新加载
          </Button>
        }
      />
    );
  }
  return (
    <div className={styles.body}>
      <iframe
        title={title}
        src={url}
        // The document may run its scripts, but reaches nothing of the application.
        sandbox="allow-scripts"
        referrerPolicy="no-referrer"
        className={styles.frame}
        onLoad={() => setLoaded(true)}
      />
      {!isLoaded && (
        <div className={styles.cover}>
          <LoadingState label="正在加载..." />
        </div>
      )}
    </div>
  );
}
