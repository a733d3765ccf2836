import CloudOff from '@mui/icons-material/CloudOff';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { EmptyState } from '../empty_state';
import { LoadingState } from '../loading_state';
import styles from './list_states.module.css';

/** A list as far as it is read. `ListPages` is one, and so is `FollowedNotes`. */
interface ReadList {
  readonly isEmpty: boolean;
  /** What it holds is what the store had, also when that is nothing. */
  readonly hasLoaded: boolean;
  /** The last attempt to read failed. What was there stays. */
  readonly hasFailed: boolean;
  readonly isLoading: boolean;
}

interface ListStatesProps {
  list: ReadList;
  /** What it says when it can't be read. */
  failure: { title: string; text?: string };
  onRetry: () => unknown;
  /** Stands in when there is nothing at all. Without it the rows say so themselves. */
  empty?: ReactNode;
  /** The rows, in a list that scrolls by itself. */
  children: ReactNode;
}

/** The rows of a list, or why there are none; with them, that more is being read or could not be. */
export const ListStates = observer(({ list, failure, onRetry, empty, children }: ListStatesProps) => {
  const { isEmpty, hasLoaded, hasFailed, isLoading } = list;
  const retry = <Button onClick={() => void onRetry()}>重试</Button>;
  if (isEmpty) {
    if (hasFailed && !isLoading) {
      return (
        <div className={styles.failure} role="alert">
          <EmptyState icon={<CloudOff />} {...failure} action={retry} />
        </div>
      );
    }
    if (hasFailed || !hasLoaded) return <LoadingState />;
    if (empty !== undefined) return empty;
  }
  return (
    <div className={styles.list}>
      {hasFailed && (
        <div className={styles.notice} role="alert">
          {failure.title}
          {retry}
        </div>
      )}
      {children}
      {isLoading && (
        <div className={styles.loading}>
          <CircularProgress size={20} aria-label="加载中" />
        </div>
      )}
    </div>
  );
});

interface ListEndProps {
  list: { readonly hasMore: boolean };
  children: ReactNode;
}

/** The last row of a list that is read page by page: says that there is no more. */
export const ListEnd = observer(({ list, children }: ListEndProps) =>
  list.hasMore ? null : <div className={styles.end}>{children}</div>,
);
