import { type ComponentType, Suspense } from 'react';
import { lazyPart } from '../failure_boundary';
import { LoadingState } from '../loading_state';
import styles from './charts.module.css';

/**
 * A chart whose code comes when one is first drawn, since the charts are as large as the rest of a page's code. Without
 * data it says so and loads nothing. It fills the place that it is given.
 */
export function lazyChart<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  isEmpty: (props: Props) => boolean,
): ComponentType<Props> {
  const Chart = lazyPart(load);
  return (props) =>
    isEmpty(props) ? (
      <p className={styles.empty}>暂无数据</p>
    ) : (
      <Suspense fallback={<LoadingState />}>
        <Chart {...props} />
      </Suspense>
    );
}
