/*
 * Lists the pairs of keywords that stand together in notes, each as a card with its strength and
 * both keywords as buttons. The controller supplies the pairs already sorted; the header changes
 * its sort mode, which it marks as pressed. Taps on a keyword go to the same controller as those
 * in the cloud and the ranking. Only the cards need a pair, so the header takes its number
 * straight from the controller.
 */
import BoltOutlined from '@mui/icons-material/BoltOutlined';
import BubbleChart from '@mui/icons-material/BubbleChart';
import CheckCircle from '@mui/icons-material/CheckCircle';
import Hub from '@mui/icons-material/HubOutlined';
import Insights from '@mui/icons-material/Insights';
import Link from '@mui/icons-material/Link';
import LinkOff from '@mui/icons-material/LinkOff';
import Repeat from '@mui/icons-material/Repeat';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { VirtualList } from '@/widgets/list/virtual_list';
import { KeywordConnection } from './keyword_connection';
import type { KeywordExplorerController } from './keyword_explorer_controller';
import styles from './keyword_pair_list.module.css';
import type { KeywordPair } from './keyword_pairs';
import { NothingToExplore } from './nothing_to_explore';

export const KeywordPairList = observer(({ controller }: { controller: KeywordExplorerController }) => {
  const { sortedPairs } = controller;
  if (sortedPairs.length === 0) {
    return (
      <NothingToExplore
        controller={controller}
        icon={<BubbleChart />}
        title="没有足够的关联数据"
        text="需要更多笔记来生成关联数据"
      />
    );
  }
  // The keys join both keywords with "_". That stays unambiguous because
  // calculateKeywordPairsFromData forms no pairs from keywords that contain this sign; otherwise
  // "a_b" with "c" and "a" with "b_c" would share a key.
  return (
    <VirtualList
      items={sortedPairs}
      keyOf={({ keyword1, keyword2 }) => `${keyword1}_${keyword2}`}
      header={<Header controller={controller} />}
    >
      {(pair) => <PairCard controller={controller} pair={pair} />}
    </VirtualList>
  );
});

/**
 * "as const" keeps each mode a literal type, which lets the compiler check it against what
 * setCorrelationSortMode accepts.
 */
const orders = [
  { mode: 'correlation', label: '相关性', Icon: Insights },
  { mode: 'coOccurrence', label: '共同出现次数', Icon: Repeat },
] as const;

const Header = observer(({ controller }: { controller: KeywordExplorerController }) => (
  <div className={styles.header}>
    <div className={styles.headline}>
      <Hub />
      <h2>关键词关联网络</h2>
      {controller.keywordPairs.length}组
    </div>
    发现笔记中共同出现频繁的关键词组合
    <div className={styles.orders}>
      {orders.map(({ mode, label, Icon }) => (
        <button
          key={mode}
          type="button"
          className="touch"
          aria-pressed={controller.correlationSortMode === mode}
          onClick={() => controller.setCorrelationSortMode(mode)}
        >
          <Icon />
          {label}
        </button>
      ))}
    </div>
  </div>
));

interface PairProps {
  controller: KeywordExplorerController;
  pair: KeywordPair;
}

const PairCard = observer(({ controller, pair }: PairProps) => {
  const { keyword1, keyword2, coOccurrenceCount, correlation } = pair;
  // The bounds themselves belong to the weaker sign: 0.7 still gets the link and 0.4 the broken
  // one. A correlation of 0.5 shows the link, 50% and a score of 5.0.
  const Sign = correlation > 0.7 ? BoltOutlined : correlation > 0.4 ? Link : LinkOff;
  // The strength goes to the stylesheet as a custom property. The cast is needed because
  // CSSProperties doesn't know such names.
  return (
    <div className={styles.card} style={{ '--strength': correlation } as CSSProperties}>
      <div className={styles.band}>
        <span className={styles.sign}>
          <Sign />
        </span>
        <span>
          相关度 {Math.round(correlation * 100)}%<small>共同出现 {coOccurrenceCount} 次</small>
        </span>
        <span className={styles.score}>{(correlation * 10).toFixed(1)}</span>
      </div>
      <div className={styles.pair}>
        <Keyword controller={controller} keyword={keyword1} />
        <span className={styles.link}>
          <KeywordConnection strength={correlation} />
        </span>
        <Keyword controller={controller} keyword={keyword2} />
      </div>
    </div>
  );
});

function Keyword({ controller, keyword }: { controller: KeywordExplorerController; keyword: string }) {
  const isSelected = controller.selectedKeywords.includes(keyword);
  return (
    <button
      type="button"
      className={styles.keyword}
      aria-pressed={isSelected}
      onClick={() => controller.toggleKeyword(keyword)}
    >
      <span>{keyword}</span>
      {isSelected && <CheckCircle />}
    </button>
  );
}
