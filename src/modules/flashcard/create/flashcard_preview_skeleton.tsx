import { Bone, SkeletonShimmer } from '@/widgets/skeleton_shimmer';
import styles from './flashcard_preview_skeleton.module.css';

/** In the order of the preview: how many cards of a kind, and how many options each has. */
const kinds = [
  { cards: 2, options: 0 },
  { cards: 1, options: 4 },
  { cards: 2, options: 0 },
];

const times = (count: number) => Array.from({ length: count }, (_, index) => index);

/** Stand out from the page and from the cards on it. */
const colors = { baseColor: 'light-dark(#eaecf1, #3b3c42)', highlightColor: 'light-dark(#dcdfe7, #4a4b52)' };

/** Holds the places of the preview's parts, so that nothing jumps when the cards are there. */
export function FlashcardPreviewSkeleton() {
  return (
    <SkeletonShimmer duration={1800} {...colors}>
      <div className={styles.page}>
        <div className={`${styles.summary} ${styles.row}`}>
          <Bone width="34%" />
          <Bone width="16%" />
          <Bone width="16%" />
          <Bone width="16%" />
        </div>
        {kinds.map(({ cards, options }, kind) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
          <div key={kind} className={styles.kind}>
            <div className={styles.row}>
              <Bone width="20px" height={20} radius={6} />
              <Bone width="96px" height={18} />
            </div>
            {times(cards).map((card) => (
              <Card key={card} options={options} />
            ))}
          </div>
        ))}
      </div>
    </SkeletonShimmer>
  );
}

function Card({ options }: { options: number }) {
  return (
    <div className={styles.card}>
      <div className={styles.row}>
        <Bone width="24px" height={24} radius={6} />
        <div className={styles.lines}>
          <Bone />
          <Bone />
        </div>
      </div>
      {times(options).map((option) => (
        <div key={option} className={styles.row}>
          <Bone width="24px" height={24} radius={12} />
          <div className={styles.lines}>
            <Bone />
          </div>
        </div>
      ))}
      <div className={styles.answer}>
        <Bone width="30%" />
        <Bone />
      </div>
      <div className={styles.button}>
        <Bone width="64px" height={28} radius={14} />
      </div>
    </div>
  );
}
