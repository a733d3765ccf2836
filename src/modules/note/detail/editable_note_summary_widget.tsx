/*
 * Lets the student write the summary or have it generated. The controller owns both the text and
 * the flag that says which is going on, and the flag swaps button and field for a spinner and a
 * skeleton.
 */
import AutoAwesome from '@mui/icons-material/AutoAwesome';
import FormatQuote from '@mui/icons-material/FormatQuote';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import { Bone, SkeletonShimmer } from '@/widgets/skeleton_shimmer';
import styles from './editable_sections.module.css';
import { GrowingField } from './growing_field';
import type { NoteDetailController } from './note_detail_controller';

/**
 * Widths of the skeleton's lines, the last one short like the end of a paragraph.
 */
const lines = ['100%', '94%', '100%', '60%'];

/**
 * While a summary is generated there is neither a field to type in nor a button to ask a second
 * time. The text isn't lost with the field, because its value comes from the controller.
 */
export const EditableNoteSummaryWidget = observer(({ controller }: { controller: NoteDetailController }) => {
  // `generateSummary` is called without its controller, so it must not depend on how it is called.
  const { isGeneratingSummary, editedSummary, generateSummary } = controller;
  return (
    <section className={styles.summary}>
      <header>
        <FormatQuote className={`${styles.quote} ${styles.opening}`} />
        <h2>摘要</h2>
        {isGeneratingSummary ? (
          <CircularProgress size={24} aria-label="正在生成摘要" />
        ) : (
          <Button size="small" startIcon={<AutoAwesome />} onClick={() => void generateSummary()}>
            让AI生成
          </Button>
        )}
      </header>
      {isGeneratingSummary ? (
        <SkeletonShimmer duration={1800}>
          <div className={styles.lines}>
            {lines.map((width, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change
              <Bone key={index} width={width} />
            ))}
          </div>
        </SkeletonShimmer>
      ) : (
        <GrowingField
          aria-label="摘要"
          placeholder="输入笔记摘要..."
          value={editedSummary}
          onChange={(event) => controller.updateSummary(event.target.value)}
        />
      )}
      <FormatQuote className={styles.quote} />
    </section>
  );
});
