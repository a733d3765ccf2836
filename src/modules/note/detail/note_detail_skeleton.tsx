/*
 * Draws grey outlines in the shape of a note, either of the whole page or of the parts that a new
 * note still lacks. Both outlines share the same title, keyword and summary pieces, so these look
 * alike in either. Nothing here holds state or knows the note, apart from whether to leave room
 * for a summary.
 */
import { Bone, SkeletonShimmer } from '@/widgets/skeleton_shimmer';
import styles from './note_detail_skeleton.module.css';

/** The outline of a note that is being read. */
export function NoteDetailSkeleton() {
  return (
    <SkeletonShimmer>
      <div className={styles.note}>
        <Title />
        <div className={styles.row}>
          {[84, 108].map((width) => (
            <Bone key={width} width={`${width}px`} height={24} radius={4} />
          ))}
        </div>
        <Keywords />
        <Summary />
        <div className={styles.card}>
          <Lines widths={[40, 100, 95, 70]} />
          <Lines widths={[35, 100, 90, 100, 55]} />
          <Lines widths={[45, 95, 100, 80]} />
        </div>
      </div>
    </SkeletonShimmer>
  );
}

/** What the model is still to write about a new note. */
export function NewNoteSkeleton({ hasSummary }: { hasSummary: boolean }) {
  // The outline has no place for the content, because the page shows the real text below it.
  return (
    <SkeletonShimmer>
      <div className={styles.note}>
        <Title />
        <Keywords />
        {hasSummary && <Summary />}
      </div>
    </SkeletonShimmer>
  );
}

const Title = () => <Bone width="75%" height={28} />;

/**
 * The widths serve as keys too, so no two in this row may be equal.
 */
const Keywords = () => (
  <div className={styles.row}>
    {[64, 88, 56, 76].map((width) => (
      <Bone key={width} width={`${width}px`} height={32} radius={10} />
    ))}
  </div>
);

const Summary = () => (
  <div className={styles.card}>
    <Lines widths={[95, 100, 60]} />
  </div>
);

/**
 * Widths are percentages of the card. They may repeat, as in 35, 100, 90, 100, 55, so the index is
 * the key and not the width.
 */
function Lines({ widths }: { widths: readonly number[] }) {
  return (
    <div className={styles.lines}>
      {widths.map((width, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change
        <Bone key={index} width={`${width}%`} />
      ))}
    </div>
  );
}
