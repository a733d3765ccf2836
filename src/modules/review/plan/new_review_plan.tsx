/*
 * Lets the student choose which parts of the default review ladder a note gets, and stores the
 * plan. The switches only change the local choice; the button turns that choice into one list of
 * intervals, hands it to the review service and reports the outcome in a snackbar. The component
 * does not replace itself afterwards: its parent shows the plan once the note has a memory health.
 */
import Button from '@mui/material/Button';
import FormControlLabel from '@mui/material/FormControlLabel';
import Switch from '@mui/material/Switch';
import { useState } from 'react';
import { navigator } from '@/core/navigator';
import { ReviewService } from '@/data/review/review_service';
import { defaultReviewIntervals } from '@/models/review_ladder';
import { useService } from '@/widgets/navigation/page_context';
import styles from './new_review_plan.module.css';

/**
 * The two slices split the default ladder after its third step, so together they hold each step
 * once. The schedule texts are written by hand and must be changed along with the ladder.
 */
const kinds = [
  {
    title: '短期记忆巩固',
    schedule: '5分钟、30分钟、12小时后复习',
    hint: '适合新学习的知识点，帮助快速记忆',
    intervals: defaultReviewIntervals.slice(0, 3),
  },
  {
    title: '长期记忆形成',
    schedule: '1天、2天、4天、7天、15天、1月、3月、6月后复习',
    hint: '促进短期记忆向长期记忆转化，确保长久记住',
    intervals: defaultReviewIntervals.slice(3),
  },
];

/** Offers to plan the reviews of a note that has none. */
export function NewReviewPlan({ noteId }: { noteId: number }) {
  const reviews = useService(ReviewService);
  // Both kinds are on at first. The choice holds the very objects of kinds, because includes and
  // filter compare by identity.
  const [chosen, setChosen] = useState(kinds);
  const [isBusy, setBusy] = useState(false);

  const start = async () => {
    // Runs over kinds and not over chosen, since switching a kind off and on again moves it to the
    // end of chosen. The intervals thus stay in ladder order, short steps first.
    const intervals = kinds.flatMap((kind) => (chosen.includes(kind) ? kind.intervals : []));
    if (intervals.length === 0) {
      navigator.snackbar('无法添加', '请至少选择一种复习计划类型', { position: 'bottom', duration: 2000 });
      return;
    }
    setBusy(true);
    // The confirmation waits for the stored result; false leads to the error message instead.
    const isStored = await reviews.startPlan(noteId, intervals);
    setBusy(false);
    if (isStored) navigator.snackbar('已添加', '笔记已添加到复习计划', { position: 'bottom' });
    else navigator.snackbar('添加失败', '无法添加复习计划，请稍后再试', { position: 'bottom', tone: 'error' });
  };
  return (
    <div className={styles.plan}>
      <h2>创建复习计划</h2>
      <p>根据艾宾浩斯遗忘曲线，科学的设置复习间隔，能显著提升记忆效果，将短期记忆转化为长期记忆。</p>
      <hr />
      <h3>选择复习类型</h3>
      {kinds.map((kind) => {
        const isOn = chosen.includes(kind);
        const others = chosen.filter((other) => other !== kind);
        return (
          <FormControlLabel
            key={kind.title}
            className={styles.kind}
            data-on={isOn || undefined}
            labelPlacement="start"
            control={<Switch checked={isOn} onChange={() => setChosen(isOn ? others : [...others, kind])} />}
            label={
              <>
                <strong>{kind.title}</strong>
                {kind.schedule}
                <small>{kind.hint}</small>
              </>
            }
          />
        );
      })}
      <Button variant="contained" size="large" fullWidth loading={isBusy} onClick={() => void start()}>
        开启复习计划
      </Button>
    </div>
  );
}
