/*
 * Shows the length of today's review list on a floating control and opens the statistics popup on
 * a tap. As an observer it draws itself again when the service's list changes, so the number and
 * the spoken label stay in step.
 */
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import useMediaQuery from '@mui/material/useMediaQuery';
import { observer } from 'mobx-react-lite';
import { ReviewService } from '@/data/review/review_service';
import { FloatingControl } from '@/widgets/floating/floating_control';
import { useService } from '@/widgets/navigation/page_context';
import styles from './floating_review_bulb.module.css';
import { openReviewStats } from './review_stats_popup';

const rightMiddle = { x: 1, y: 0.5 };
/** On a turned phone both find room at the edge. */
const aboveFocusBall = { x: 1, y: 0.15 };

/** Floats over the page and tells how many notes are due. */
export const FloatingReviewBulb = observer(() => {
  const { todayReviewList } = useService(ReviewService);
  // Low means little height with enough width: 800 by 400 pixels matches, while 400 by 400 does
  // not.
  const isLow = useMediaQuery('(max-height: 500px) and (min-width: 560px)');
  const count = todayReviewList.length;
  return (
    <FloatingControl
      name="floatingReview"
      initial={isLow ? aboveFocusBall : rightMiddle}
      label={`今日复习，${count}篇待复习笔记`}
      onTap={() => void openReviewStats()}
    >
      <span className={styles.bulb}>
        <LightbulbOutlined />
        <span className={styles.count}>{count}</span>
      </span>
    </FloatingControl>
  );
});
