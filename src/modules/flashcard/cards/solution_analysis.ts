import { AiInteractionService } from '@/ai/ai_interaction_service';
import type { OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { FlashcardModel } from '@/models/flashcard_model';
import { openStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';

const texts = {
  statusText: '正在分析...',
  completedStatusText: '分析完成',
  emptyResultText: '未能获取分析，请稍后再试。',
  timeoutText: '分析超时，请重试...',
  errorPrefix: '接收分析时出错',
  buttonText: '了解了',
};

/** Has the model explain how the card is solved: "解题思路". */
export const openSolutionAnalysis = (card: FlashcardModel): OverlayHandle<string> =>
  openStreamingAnalysis({
    ...texts,
    title: '解题思路分析',
    start: () => registry.find(AiInteractionService).generateAnalysisStream(card),
  });

/** Has the model explain why the student answered the card wrongly: "错因分析". */
export const openMistakeAnalysis = (card: FlashcardModel, title = '错因分析'): OverlayHandle<string> =>
  openStreamingAnalysis({
    ...texts,
    title,
    start: () => registry.find(AiInteractionService).generateMistakeAnalysisStream(card),
  });
