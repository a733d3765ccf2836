import { AiInteractionService } from '@/ai/ai_interaction_service';
import { Draft } from '@/core/drafts';
import type { OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { FlashcardModel } from '@/models/flashcard_model';
import type { StreamingAnalysisOptions } from '@/modules/ai_sheets/streaming_analysis';
import { openStreamingAnalysis, reopenStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';

const texts = {
  statusText: '正在分析...',
  completedStatusText: '分析完成',
  emptyResultText: '未能获取分析，请稍后再试。',
  timeoutText: '分析超时，请重试...',
  errorPrefix: '接收分析时出错',
  buttonText: '了解了',
};

/** What has arrived of an analysis that broke off. A whole one is stored with its card. */
const partOf = ({ id, noteId }: FlashcardModel, kind: string) =>
  new Draft(`note/${noteId}/card-analysis/${id}/${kind}`, { isAsked: false, mistakes: 0, text: '', isWhole: false });

function openAnalysis(
  card: FlashcardModel,
  kind: 'solution' | 'mistake',
  options: Pick<StreamingAnalysisOptions, 'title' | 'start'>,
): OverlayHandle<string> {
  const left = partOf(card, kind);
  // Of a mistake before the last one the student wants to hear no more.
  const mistakes = kind === 'mistake' ? card.mistakeCount : 0;
  const isLeft = left.initial.text !== '' && left.initial.mistakes === mistakes;
  // An answer is kept only where its draft exists already.
  if (!isLeft && card.id !== null) left.keepNow({ isAsked: true, mistakes, text: '', isWhole: false });
  const onEnd = () => {
    const part = partOf(card, kind);
    if (part.initial.isWhole || part.initial.text === '') part.end();
  };
  const open = isLeft ? reopenStreamingAnalysis : openStreamingAnalysis;
  return open({ ...texts, ...options, draft: partOf(card, kind), onEnd });
}

/** Has the model explain how the card is solved: "解题思路". */
export const openSolutionAnalysis = (card: FlashcardModel): OverlayHandle<string> =>
  openAnalysis(card, 'solution', {
    title: '解题思路分析',
    start: () => registry.find(AiInteractionService).generateAnalysisStream(card),
  });

/** Has the model explain why the student answered the card wrongly: "错因分析". */
export const openMistakeAnalysis = (card: FlashcardModel, title = '错因分析'): OverlayHandle<string> =>
  openAnalysis(card, 'mistake', {
    title,
    start: () => registry.find(AiInteractionService).generateMistakeAnalysisStream(card),
  });
