import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { TagController } from '@/data/tag_controller';
import { Failure } from './failure_boundary';
import { LoadingState } from './loading_state';
import { useService } from './navigation/page_context';

/** Shows what offers subjects or levels of mastery once they are read, so that nobody is told that there are none. */
export const KnownTags = observer(({ children }: { children: ReactNode }) => {
  const { allTags, hasFailed, loadTags } = useService(TagController);
  if (allTags.length > 0) return children;
  return hasFailed ? <Failure text="标签没有读取成功" onRetry={loadTags} /> : <LoadingState />;
});
