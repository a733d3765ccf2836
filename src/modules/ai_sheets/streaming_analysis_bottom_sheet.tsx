import ErrorOutlineOutlined from '@mui/icons-material/ErrorOutlineOutlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { LeftNotice } from '@/widgets/draft_notice';
import { SheetHeader } from '@/widgets/sheet_header';
import { offerAnswer } from './offer_action';
import { StreamingAnalysis, type StreamingAnalysisOptions } from './streaming_analysis';
import styles from './streaming_analysis_bottom_sheet.module.css';
import { useFollowEnd } from './use_follow_end';

/**
 * Shows a model answer while it arrives. The sheet's result is the answer when the student takes it with the button, and
 * undefined when the sheet was left in any other way. The student is then offered to come back to it, so what is made of
 * the answer belongs into `onConfirm`, not behind the result.
 */
export function openStreamingAnalysis(options: StreamingAnalysisOptions): OverlayHandle<string> {
  const analysis = new StreamingAnalysis(options);
  void analysis.listen();
  return show(analysis);
}

/** Shows an answer that was left, as its draft has it. "重试" asks again for one that isn't whole. */
export function reopenStreamingAnalysis(options: StreamingAnalysisOptions): OverlayHandle<string> {
  const analysis = new StreamingAnalysis(options);
  analysis.comeBack();
  return show(analysis);
}

function show(analysis: StreamingAnalysis): OverlayHandle<string> {
  const { title, draft, noteId, onEnd } = analysis.options;
  const sheet = navigator.sheet<string>((sheet) => <StreamingAnalysisBottomSheet sheet={sheet} analysis={analysis} />, {
    // The text must not move while it is read, so the sheet has its full height from the start.
    heights: [0.9],
    label: title,
  });
  void sheet.result.then(async () => {
    if ((await analysis.leave()) && (await offerAnswer({ noteId, isKept: draft !== undefined }))) {
      analysis.comeBack();
      show(analysis);
    } else onEnd?.();
  });
  return sheet;
}

interface StreamingAnalysisBottomSheetProps {
  sheet: OverlayHandle<string>;
  analysis: StreamingAnalysis;
}

const StreamingAnalysisBottomSheet = observer(({ sheet, analysis }: StreamingAnalysisBottomSheetProps) => {
  const { options, answer, isBack } = analysis;
  const confirm = async () => {
    if (await analysis.take()) sheet.close(answer);
  };

  return (
    <div className={styles.sheet}>
      <SheetHeader
        title={options.title}
        text={
          <p
            key={analysis.statusText}
            role="status"
            className={styles.status}
            data-state={analysis.failure !== null ? 'broken' : analysis.isRunning ? undefined : 'complete'}
          >
            {analysis.statusText}
          </p>
        }
        sheet={sheet}
      />
      {isBack && options.draft && options.onConfirm && (
        <LeftNotice draft={options.draft} onGiveUp={() => sheet.close()} />
      )}
      {analysis.isWaiting ? <Loading /> : <Answer analysis={analysis} />}
      {analysis.canConfirm && (
        <footer className={styles.footer}>
          <Button fullWidth size="large" variant="contained" loading={analysis.isBeingTaken} onClick={confirm}>
            {options.buttonText}
          </Button>
        </footer>
      )}
    </div>
  );
});

const Answer = observer(({ analysis }: { analysis: StreamingAnalysis }) => {
  const { text, failure, isRunning } = analysis;
  // Whoever comes back to a whole answer begins to read at its top.
  const [wasThere] = useState(!isRunning);
  const { scroller } = useFollowEnd({ isHeld: wasThere && !isRunning });
  return (
    <div ref={scroller} className={styles.body} data-growing={isRunning || undefined}>
      <div>
        {text !== '' && (
          <article className={styles.card}>
            <Badge isComplete={!isRunning} />
            {MarkdownStyleProvider.buildQuestionAnswerMarkdown(text, { isGrowing: isRunning || failure !== null })}
          </article>
        )}
        {failure !== null && (
          <div role="alert" className={styles.failure}>
            <ErrorOutlineOutlined color="error" />
            <p>{failure}</p>
            <Button size="small" onClick={() => void analysis.retry()}>
              重试
            </Button>
          </div>
        )}
      </div>
    </div>
  );
});

function Badge({ isComplete = false }: { isComplete?: boolean }) {
  return (
    <div className={styles.badge} data-complete={isComplete || undefined}>
      {isComplete ? '分析结果' : '正在分析'}
      {!isComplete && (
        <span className={styles.dots}>
          <i />
          <i />
          <i />
        </span>
      )}
    </div>
  );
}

const widths = [90, 100, 95, 90, 95, 100, 90, 100, 95, 70];

function Loading() {
  return (
    <div className={styles.body}>
      <Badge />
      {widths.map((width, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change
        <div key={index} className={styles.line} style={{ width: `${width}%`, animationDelay: `${index * 75}ms` }} />
      ))}
    </div>
  );
}
