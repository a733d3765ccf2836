import CheckBox from '@mui/icons-material/CheckBox';
import CheckBoxOutlineBlank from '@mui/icons-material/CheckBoxOutlineBlank';
import Timeline from '@mui/icons-material/Timeline';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, Suspense, useMemo, useState } from 'react';
import { type MemoryHealth, masteryRules } from '@/models/memory_health';
import { EmptyState } from '@/widgets/empty_state';
import { lazyPart } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { masteryColors } from '../mastery_colors';
import { memoryCurve } from './memory_curve';
import styles from './memory_curve_chart.module.css';
import { curveColors } from './memory_curve_colors';

/** The charts are as large as the rest of the page's code. */
const MemoryCurvePlot = lazyPart(async () => (await import('./memory_curve_plot')).MemoryCurvePlot);

/** How well the note was known at each review, and how it will be forgotten after the last one. */
export const MemoryCurveChart = observer(({ memoryHealth }: { memoryHealth: MemoryHealth }) => {
  const { reviewHistory, score, masteryLevel } = memoryHealth;
  const points = useMemo(() => memoryCurve(reviewHistory), [reviewHistory]);
  const [showsTheory, setShowsTheory] = useState(true);
  const first = reviewHistory[0];
  if (!first) {
    return <EmptyState icon={<Timeline />} title="暂无记忆健康数据" text="完成复习后将显示记忆健康趋势" />;
  }
  return (
    <div className={styles.chart}>
      <div className={styles.legend}>
        <span style={{ '--line': curveColors.reviews } as CSSProperties}>实际记忆曲线</span>
        <span data-dashed style={{ '--line': curveColors.prediction } as CSSProperties}>
          预测曲线
        </span>
        <button
          type="button"
          data-dashed
          aria-pressed={showsTheory}
          style={{ '--line': showsTheory ? curveColors.theory : 'var(--mui-palette-text-secondary)' } as CSSProperties}
          onClick={() => setShowsTheory(!showsTheory)}
        >
          {showsTheory ? <CheckBox /> : <CheckBoxOutlineBlank />}
          艾宾浩斯曲线
        </button>
      </div>
      <div className={styles.plot}>
        <Suspense fallback={<LoadingState />}>
          <MemoryCurvePlot points={points} showsTheory={showsTheory} />
        </Suspense>
      </div>
      <dl className={styles.figures}>
        <Health name="当前健康度" value={score} color={masteryColors[masteryLevel]} />
        <Health
          name="首次记录"
          value={masteryRules[first.masteryLevel].scoreAfterReview}
          color={masteryColors[first.masteryLevel]}
        />
      </dl>
    </div>
  );
});

const Health = ({ name, value, color }: { name: string; value: number; color: string }) => (
  <div>
    <dt>{name}</dt>
    <dd style={{ color }}>{value.toFixed(1)}%</dd>
  </div>
);
