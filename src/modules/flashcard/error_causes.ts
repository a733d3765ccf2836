import { ErrorAttributionType } from '@/models/flashcard_model';

/** Why a card was answered wrongly, in the order in which the causes are offered. */
export const errorCauseNames: Readonly<Record<ErrorAttributionType, string>> = {
  [ErrorAttributionType.conceptMisunderstanding]: '概念不清',
  [ErrorAttributionType.carelessness]: '粗心',
  [ErrorAttributionType.improperApproach]: '方法不当',
  [ErrorAttributionType.calculationError]: '计算错误',
  [ErrorAttributionType.incorrectApproach]: '思路不对',
  [ErrorAttributionType.other]: '其他',
};
