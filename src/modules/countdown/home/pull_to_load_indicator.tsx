/*
 * Tells at the foot of the list whether more can be loaded, is being loaded or has run out.
 */
import ArrowUpward from '@mui/icons-material/ArrowUpward';
import CheckCircle from '@mui/icons-material/CheckCircle';
import Refresh from '@mui/icons-material/Refresh';
import styles from './pull_to_load_indicator.module.css';

interface PullToLoadIndicatorProps {
  isLoading: boolean;
  hasMore: boolean;
}

/** The last row of the list: whether there is more. */
export function PullToLoadIndicator({ isLoading, hasMore }: PullToLoadIndicatorProps) {
  // The end comes first: without more to load, a running load still reads 已经到底了. The text also
  // serves as the key, so React replaces the span when the state changes.
  const [state, Icon, text] = !hasMore
    ? ([styles.end, CheckCircle, '已经到底了'] as const)
    : isLoading
      ? ([styles.loading, Refresh, '正在加载更多...'] as const)
      : ([styles.hint, ArrowUpward, '上拉加载更多'] as const);
  return (
    <div className={styles.footer}>
      <span key={text} className={state}>
        <Icon fontSize="small" />
        {text}
      </span>
    </div>
  );
}
