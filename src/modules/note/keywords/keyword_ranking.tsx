/*
 * Ranks the keywords by frequency in a virtual list, where a row toggles its keyword in the shared
 * selection. The controller's ranking gives the order; each row gets its place from its index and
 * its bar from the count of the first row.
 */
import BarChart from '@mui/icons-material/BarChart';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { VirtualList } from '@/widgets/list/virtual_list';
import type { KeywordExplorerController } from './keyword_explorer_controller';
import styles from './keyword_ranking.module.css';
import { NothingToExplore } from './nothing_to_explore';

export const KeywordRanking = observer(({ controller }: { controller: KeywordExplorerController }) => {
  const { ranking } = controller;
  // This check also guards the access to ranking[0] below, which relies on at least one entry.
  if (ranking.length === 0) {
    return (
      <NothingToExplore
        controller={controller}
        icon={<BarChart />}
        title="没有足够的关键词数据"
        text="需要有更多的笔记和关键词才能进行分析"
      />
    );
  }
  // Adds up occurrences, not notes: a note with two keywords adds to both. Counts of 4, 2 and 1
  // give 7.
  const total = ranking.reduce((sum, { count }) => sum + count, 0);
  return (
    <VirtualList
      items={ranking}
      keyOf={({ keyword }) => keyword}
      header={
        <div className={styles.header}>
          <h2>关键词频率分析</h2>
          共发现 {ranking.length} 个关键词，总出现次数 {total}
        </div>
      }
    >
      {({ keyword, count }, index) => (
        <Entry controller={controller} keyword={keyword} count={count} place={index + 1} most={ranking[0]!.count} />
      )}
    </VirtualList>
  );
});

interface EntryProps {
  controller: KeywordExplorerController;
  keyword: string;
  count: number;
  /** From 1. */
  place: number;
  /**
   * The count of the first row, by which the bar is scaled: with 4 at the top, a keyword counted
   * twice gets a ratio of 0.5. The ratio stays within 1 only if the ranking runs from the highest
   * count down.
   */
  most: number;
}

/**
 * For places 1 to 3. From place 4 on the lookup gives undefined, and React then sets no such
 * property.
 */
const medals = ['#FFD700', '#C0C0C0', '#CD7F32'];

const Entry = observer(({ controller, keyword, count, place, most }: EntryProps) => (
  <button
    type="button"
    className={styles.entry}
    style={{ '--ratio': count / most, '--medal': medals[place - 1] } as CSSProperties}
    aria-pressed={controller.selectedKeywords.includes(keyword)}
    onClick={() => controller.toggleKeyword(keyword)}
  >
    <span className={place <= medals.length ? `${styles.place} ${styles.medal}` : styles.place}>{place}</span>
    <span className={styles.keyword}>{keyword}</span>
    <span className={styles.count}>{count}</span>
    <svg viewBox="0 0 24 24" className={styles.check} aria-hidden="true">
      <circle cx="12" cy="12" r="9" />
      <path d="M7.5 12.5l3 3 6-6.5" />
    </svg>
    <span className={styles.bar} />
  </button>
));
