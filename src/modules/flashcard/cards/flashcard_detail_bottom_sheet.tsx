/*
 * Opens a bottom sheet that reveals a question and its answer in stages. The caller hands over
 * finished elements, and the sheet holds them back by time alone. Timers raise a step counter from
 * 0 to 3: at first there are only header and button, then both cards with skeletons, then the
 * question, at last the answer.
 */
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { type ReactElement, useEffect, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import type { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { SheetHeader } from '@/widgets/sheet_header';
import { Bone, SkeletonShimmer } from '@/widgets/skeleton_shimmer';
import { textIn } from '@/widgets/theme/color_utils';
import styles from './flashcard_detail_bottom_sheet.module.css';

interface FlashcardDetailOptions {
  /** The colour of the question's label. */
  getTypeColor: (type: FlashcardType) => string;
  question: ReactElement;
  answer: ReactElement;
  title?: string;
}

/** Shows one card's question and answer. */
export function showFlashcardDetailBottomSheet(card: FlashcardModel, options: FlashcardDetailOptions): OverlayHandle {
  // Used twice: as the heading in the sheet and as the label that the navigator gets.
  const title = options.title ?? '题目详情';
  return navigator.sheet(
    (sheet) => (
      <FlashcardDetailBottomSheet
        sheet={sheet}
        title={title}
        color={options.getTypeColor(card.type)}
        question={options.question}
        answer={options.answer}
      />
    ),
    { label: title, heights: [0.9] },
  );
}

interface FlashcardDetailBottomSheetProps {
  sheet: OverlayHandle;
  title: string;
  color: string;
  question: ReactElement;
  answer: ReactElement;
}

/** Milliseconds after which the two cards, the question and the answer appear. */
const steps = [100, 400, 700];

function FlashcardDetailBottomSheet({ sheet, title, color, question, answer }: FlashcardDetailBottomSheetProps) {
  // 0 shows no card, 1 both as skeletons, 2 the question, 3 the answer as well.
  const [step, setStep] = useState(0);
  useEffect(() => {
    // The timers start together, so each time counts from the opening: index 1 sets step 2 at 400
    // ms, not 400 ms after the first. The cleanup stops those still pending, so a sheet closed at
    // 200 ms sets no state later.
    const timers = steps.map((time, index) => setTimeout(() => setStep(index + 1), time));
    return () => timers.forEach(clearTimeout);
  }, []);
  // True for steps 1 and 2, which is just as long as a skeleton is on show.
  const isRevealing = step > 0 && step < steps.length;

  return (
    <div className={styles.sheet}>
      <SheetHeader title={title} sheet={sheet}>
        {isRevealing && (
          <span className={styles.status}>
            内容加载中...
            <CircularProgress size={18} aria-hidden style={{ color }} />
          </span>
        )}
      </SheetHeader>
      <div className={styles.content}>
        {step > 0 && (
          <>
            <ContentCard label="问题" color={color} lines={6}>
              {step > 1 && question}
            </ContentCard>
            <ContentCard label="答案" color="var(--mui-palette-primary-main)" lines={8}>
              {step > 2 && answer}
            </ContentCard>
          </>
        )}
      </div>
      <footer className={styles.footer}>
        <Button fullWidth size="large" variant="contained" onClick={() => sheet.close()}>
          关闭
        </Button>
      </footer>
    </div>
  );
}

interface ContentCardProps {
  label: string;
  color: string;
  /** How many lines stand for the text until it is there. */
  lines: number;
  /**
   * `false` until the step is reached; the skeleton stands in for it.
   */
  children: ReactElement | false;
}

/**
 * CSS mixes the tint, so a variable works as well as a hex colour. Of six skeleton lines the
 * widths are 100, 96, 92, 100, 96 and 60%.
 */
function ContentCard({ label, color, lines, children }: ContentCardProps) {
  return (
    <section className={styles.card}>
      <h3 style={{ color: textIn(color), background: `color-mix(in srgb, ${color} 10%, transparent)` }}>{label}</h3>
      {children ? (
        <div className={styles.text}>{children}</div>
      ) : (
        <SkeletonShimmer duration={1000}>
          <div className={styles.lines}>
            {Array.from({ length: lines }, (_, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change
              <Bone key={index} width={index === lines - 1 ? '60%' : `${100 - (index % 3) * 4}%`} />
            ))}
          </div>
        </SkeletonShimmer>
      )}
    </section>
  );
}
