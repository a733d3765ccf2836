/*
 * Heads the time wall with a count and opens a sheet with the figures of the year. Both take their
 * numbers from the summary of the controller's time wall and calculate nothing themselves. The
 * banner observes the summary and follows it, while the sheet gets the numbers as they stood at
 * the tap.
 */
import BarChart from '@mui/icons-material/BarChart';
import EmojiEvents from '@mui/icons-material/EmojiEvents';
import { observer } from 'mobx-react-lite';
import { navigator } from '@/core/navigator';
import { typeLooks } from '@/models/countdown_type';
import { Figure, Figures } from '@/widgets/figures';
import { CardStack } from '@/widgets/list_card';
import { SheetHeader } from '@/widgets/sheet_header';
import type { CountdownHomeController } from '../countdown_home_controller';
import styles from './achievement_banner.module.css';

/** How many countdowns are over since the year began; those of one type are counted as the list below shows them. */
export const AchievementBanner = observer(({ controller }: { controller: CountdownHomeController }) => {
  // Without a summary the banner shows 0 for the year. A type in the summary switches the text
  // from the year's count to the count of that type.
  const { type = null, count = 0, thisYear } = controller.timeWall.summary ?? {};
  return (
    <div className={styles.banner}>
      <EmojiEvents />
      <p>
        {type === null ? `今年完成了${thisYear?.count ?? 0}` : `${typeLooks[type].name}类型：${count}`}
        个倒数日
      </p>
      <button type="button" className="touch" onClick={() => showYearlyStatistics(controller)}>
        查看统计
      </button>
    </div>
  );
});

/**
 * Reads the figures once, before the sheet opens; later changes of the summary don't reach an open
 * sheet.
 */
function showYearlyStatistics({ timeWall }: CountdownHomeController): void {
  const { count, days } = timeWall.summary?.thisYear ?? { count: 0, days: 0 };
  const title = '年度统计';
  navigator.sheet(
    (sheet) => (
      <>
        <SheetHeader icon={<BarChart />} title={title} sheet={sheet} />
        <CardStack>
          <Figures>
            <Figure name="完成倒数日" value={`${count}个`} />
            <Figure name="总倒数天数" value={`${days}天`} />
          </Figures>
        </CardStack>
      </>
    ),
    { label: title },
  );
}
