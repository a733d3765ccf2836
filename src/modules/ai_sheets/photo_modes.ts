import { PromptTemplates } from '@/ai/prompts/prompt_templates';
import type { CropOptions } from '@/widgets/images/crop_page';
import type { ProcessingContext } from './image_processing';

/** Whether photographed problems are to be solved or photographed material to be put in order. */
export type PhotoMode = 'solve' | 'organize';

interface ModeSettings {
  crop: CropOptions;
  /** Names the button of the image sheet. */
  confirmText: string;
}

export const photoModes: Readonly<Record<PhotoMode, ModeSettings>> = {
  solve: {
    crop: { title: '请截取不超过2道题', initialAspect: 16 / 9, grid: 5, frameWidth: 10, hasControls: false },
    confirmText: '开始解题',
  },
  organize: {
    crop: { title: '请注意内容完整', grid: 2 },
    confirmText: '开始整理',
  },
};

/** What the model is told to do with the photos: what the student typed, else what suits the subject. */
export function photoPrompt(mode: PhotoMode, { customPrompt, subject }: ProcessingContext): string {
  return customPrompt
    ? PromptTemplates.customPrompt(mode, customPrompt, { subjectType: subject })
    : PromptTemplates.getPromptByType(mode, subject);
}
