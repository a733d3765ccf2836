import AutoAwesome from '@mui/icons-material/AutoAwesome';
import FormatQuote from '@mui/icons-material/FormatQuote';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { Bone, SkeletonShimmer } from '@/widgets/skeleton_shimmer';
import { useFieldHeight } from '@/widgets/use_field_height';
import styles from './editable_sections.module.css';
import type { NoteDetailController } from './note_detail_controller';

const lines = ['100%', '94%', '100%', '60%'];

export const EditableNoteSummaryWidget = observer(({ controller }: { controller: NoteDetailController }) => {
  const { isGeneratingSummary, generateSummary } = controller;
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
        <SummaryField controller={controller} />
      )}
      <FormatQuote className={styles.quote} />
    </section>
  );
});

const SummaryField = observer(({ controller }: { controller: NoteDetailController }) => {
  const field = useRef<HTMLTextAreaElement>(null);
  useFieldHeight(field);
  return (
    <textarea
      ref={field}
      translate="no"
      data-shown="as-typed"
      rows={1}
      aria-label="摘要"
      placeholder="输入笔记摘要..."
      value={controller.editedSummary}
      onChange={(event) => controller.updateSummary(event.target.value)}
    />
  );
});
