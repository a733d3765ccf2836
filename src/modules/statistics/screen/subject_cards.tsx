/*
 * Shows how notes, flashcards and mistakes are spread over the subjects, one card for each kind.
 * What a card looks like depends on the number of subjects: an empty state for none, a short
 * statement for one, and a list or pie for several. Notes and flashcards share that choice in
 * `Distribution`, while mistakes make their own because their texts praise or advise. Figures are
 * read in the observers' parameters and passed down as plain values.
 */
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import StyleOutlined from '@mui/icons-material/StyleOutlined';
import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import { PieChart } from '@/widgets/charts/pie_chart';
import { EmptyState } from '@/widgets/empty_state';
import { FigureCard } from '@/widgets/figures';
import type { StatisticsController, SubjectCounts } from '../statistics_controller';
import { colors } from './colors';
import { CountBars } from './count_bars';
import styles from './subject_cards.module.css';

interface CardProps {
  statistics: StatisticsController;
}

/**
 * Taking the fields apart in the parameters still happens during the observer's render, so MobX
 * tracks both of them.
 */
export const NotesCard = observer(({ statistics: { notesBySubject, totalNotes } }: CardProps) => (
  <FigureCard title="笔记分布">
    <Distribution
      subjects={notesBySubject}
      icon={<StickyNote2Outlined />}
      empty="暂无笔记数据"
      total={`总笔记数: ${totalNotes}`}
    >
      <SubjectList
        title="笔记较多的学科"
        subjects={notesBySubject}
        total={totalNotes}
        most={5}
        unit="条"
        color={colors.green}
        restOf="笔记"
      />
    </Distribution>
  </FigureCard>
));

/**
 * The pie gets the whole map, so unlike the lists it leaves no subject to a closing line.
 */
export const FlashcardsCard = observer(({ statistics: { flashcardsBySubject, totalFlashcards } }: CardProps) => (
  <FigureCard title="题卡分布">
    <Distribution
      subjects={flashcardsBySubject}
      icon={<StyleOutlined />}
      color={colors.purple}
      empty="暂无题卡数据"
      total={`总题卡数: ${totalFlashcards}`}
    >
      <div className={styles.pie}>
        <PieChart parts={flashcardsBySubject} />
      </div>
    </Distribution>
  </FigureCard>
));

export const MistakesCard = observer(({ statistics: { mistakesBySubject, totalMistakes } }: CardProps) => (
  <FigureCard title="错题分布">{mistakesOf(mistakesBySubject, totalMistakes)}</FigureCard>
));

/**
 * Called as a function within the observer's render, not used as a component. The order matters:
 * with nothing counted the praise comes first, and the advice to practise needs exactly one
 * subject with mistakes.
 */
function mistakesOf(subjects: SubjectCounts, total: number): ReactNode {
  if (total === 0) {
    return (
      <EmptyState
        icon={<CheckCircleOutlined style={{ color: colors.green }} />}
        title="暂无错题记录"
        text="继续保持，你做得很棒！"
      />
    );
  }
  if (subjects.size === 1) {
    return (
      <div className={styles.single} style={colored(colors.red)}>
        错题集中在
        <OnlySubject subjects={subjects} />
        建议加强此科目的巩固和复习
      </div>
    );
  }
  return (
    <>
      <SubjectList
        title="错题较多的学科"
        subjects={subjects}
        total={total}
        most={3}
        unit="题"
        color={colors.red}
        restOf="错题"
      />
      <p className={styles.total} style={colored(colors.red)}>
        <span className={styles.badge}>总错题数: {total}</span>
      </p>
    </>
  );
}

interface DistributionProps {
  subjects: SubjectCounts;
  icon: ReactNode;
  /**
   * Colours the single subject alone; without it the theme's primary colour is taken.
   */
  color?: string;
  /** Is said when there is nothing. */
  empty: string;
  total: string;
  /** What shows several subjects. */
  children: ReactNode;
}

/**
 * The caller creates `children` in any case, but React renders them just in the last branch, so a
 * list or pie never has to cope with fewer than two subjects.
 */
function Distribution({ subjects, icon, color, empty, total, children }: DistributionProps) {
  if (subjects.size === 0) return <EmptyState icon={icon} title={empty} />;
  if (subjects.size === 1) {
    return (
      <div className={styles.single} style={colored(color ?? 'var(--mui-palette-primary-main)')}>
        {icon}
        <OnlySubject subjects={subjects} />
      </div>
    );
  }
  return (
    <>
      {children}
      <p className={styles.total}>{total}</p>
    </>
  );
}

function OnlySubject({ subjects }: { subjects: SubjectCounts }) {
  // Callers must have checked that the size is 1. An empty map would throw here, and of several
  // subjects all but the first would be dropped without a word; the cast hides both from the
  // compiler.
  const [[name, count]] = [...subjects] as [[string, number]];
  return (
    <p className={styles.only}>
      {name}
      <strong>{count}</strong>
    </p>
  );
}

interface SubjectListProps {
  title: string;
  subjects: SubjectCounts;
  /**
   * The sum over all subjects, not over those shown, so the percentages in the list may add up to
   * less than 100.
   */
  total: number;
  /** How many subjects are shown. */
  most: number;
  unit: string;
  color: string;
  /** What the other subjects have. */
  restOf: string;
}

/** The subjects with the highest counts. */
function SubjectList({ title, subjects, total, most, unit, color, restOf }: SubjectListProps) {
  // Spreading makes a new array, so sorting leaves the controller's map alone. Equal counts keep
  // the map's order: 1, 4, 2 and 2 with `most` 3 become 4, 2 and 2.
  const shown = [...subjects].sort(([, a], [, b]) => b - a).slice(0, most);
  // Counted from what is really shown: 3 subjects with `most` 5 leave 0, where subtracting `most`
  // would give -2.
  const rest = subjects.size - shown.length;
  return (
    <>
      <h3 className={styles.title}>{title}</h3>
      <CountBars total={total} unit={unit} bars={shown.map(([name, count]) => ({ name, count, color }))} />
      {rest > 0 && (
        <p className={styles.rest}>
          还有 {rest} 个学科有{restOf}
        </p>
      )}
    </>
  );
}

/**
 * The cast is needed because `CSSProperties` knows no custom properties. Elements inside inherit
 * the value.
 */
const colored = (color: string) => ({ '--subject': color }) as CSSProperties;
