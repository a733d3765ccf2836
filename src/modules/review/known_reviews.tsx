import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect } from 'react';
import { ReviewService } from '@/data/review/review_service';
import { Failure } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { useService } from '@/widgets/navigation/page_context';

/** Shows what tells of the reviews once they are read, so that nobody is told that there are none. */
export const KnownReviews = observer(({ children }: { children: ReactNode }) => {
  const reviews = useService(ReviewService);
  useEffect(() => void reviews.load(), [reviews]);
  if (reviews.hasLoaded) return children;
  if (!reviews.hasFailed) return <LoadingState />;
  return <Failure text="复习记录没有读取成功" onRetry={() => void reviews.load()} />;
});
