import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { log } from '@/base/log';
import { tellOfFullStorage } from '@/core/full_storage';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';
import type { PhotoSource } from '@/platform/photo_picker';
import type { CropOptions } from '@/widgets/images/crop_page';
import { ImageProcessingUtils } from '@/widgets/images/image_processing_utils';
import type { ImageProcessingOptions, ProcessingContext } from './image_processing';
import { openImageProcessing } from './image_processing_sheet';
import { keepPhoto } from './kept_photo';
import { takePhotoFile } from './photo_file';
import type { PhotoMode } from './photo_modes';
import type { StreamingAnalysisOptions } from './streaming_analysis';
import { openStreamingAnalysis, reopenStreamingAnalysis } from './streaming_analysis_bottom_sheet';
import { newUnsavedAnswer, type UnsavedAnswer } from './unsaved_answers';

export interface PhotoQuestion {
  crop: CropOptions;
  imageSheet: Omit<ImageProcessingOptions, 'images'>;
  prompt: (context: ProcessingContext) => string;
  answerSheet: Omit<StreamingAnalysisOptions, 'start' | 'onConfirm' | 'onEnd' | 'draft' | 'noteId'>;
  mode: PhotoMode;
  /** The note that the answer is for; without it, the answer becomes a new one. */
  noteId?: number;
  /** Where `unsavedAnswerItems` finds the question until something is made of its answer. */
  place: string;
  /**
   * Makes something of the answer; false leaves the sheet open with it. The photos lie where they can stay; only on a full
   * phone they are temporary. Whoever stores the answer names the draft.
   */
  onConfirm: (answer: string, photos: readonly string[], draft: string, isComplete: boolean) => Promise<boolean>;
}

/**
 * Leads from the photo over the image sheet and the model's answer to what the caller makes of it. Done when the image
 * sheet is open, or there is none because the student backed out or was told of a failure.
 */
export async function askAboutPhoto(source: PhotoSource, question: PhotoQuestion): Promise<void> {
  if (!(await registry.find(StudentLogin).checkPermission(true))) return;
  const photo = await takePhotoFile(source, question.crop);
  if (!photo) return;
  const sheet = openImageProcessing({ ...question.imageSheet, images: [photo] });
  void sheet.result.then((context) => (context ? ask(question, context) : deleteFile(photo)));
}

/** Shows a question as it was left, with what had arrived of its answer. */
export function reopenPhotoAnswer(question: PhotoQuestion, draft: UnsavedAnswer): void {
  reopenStreamingAnalysis(sheetOptions(question, draft));
}

async function ask(question: PhotoQuestion, context: ProcessingContext): Promise<void> {
  const { place, mode, noteId } = question;
  const noteFolder = mode === 'solve' ? 'flashcard_images' : 'image_content';
  const folder = noteId === undefined ? 'note_attachments/photos' : noteFolder;
  const photos: string[] = [];
  for (const image of context.imageFiles) {
    try {
      photos.push(await keepPhoto(image, folder, noteId));
      await deleteFile(image);
    } catch (error) {
      log('❌ 保存图片失败: ', error);
      tellOfFullStorage(error);
      photos.push(image);
    }
  }
  const draft = newUnsavedAnswer(place, { photos, prompt: question.prompt(context), mode });
  openStreamingAnalysis(sheetOptions(question, draft));
}

function sheetOptions(
  { answerSheet, noteId, onConfirm }: PhotoQuestion,
  draft: UnsavedAnswer,
): StreamingAnalysisOptions {
  const { photos, prompt } = draft.initial;
  return {
    ...answerSheet,
    draft,
    noteId,
    start: async () => {
      const images = await Promise.all((await withoutLost(photos)).map(ImageProcessingUtils.imageToBase64));
      if (images.length === 0) throw new Error('没有有效的图片文件');
      return registry.find(QwenProvider).analyzeAndSolveFromImage(images, prompt);
    },
    onConfirm: async (answer, isComplete) => onConfirm(answer, await withoutLost(photos), draft.name, isComplete),
  };
}

async function withoutLost(photos: readonly string[]): Promise<string[]> {
  const files = registry.find(AppFiles);
  const areThere = await Promise.all(photos.map((photo) => files.exists(photo)));
  return photos.filter((_photo, index) => areThere[index]);
}

async function deleteFile(path: string): Promise<void> {
  await registry
    .find(AppFiles)
    .delete(path)
    .catch((error) => log('清理临时文件失败: ', error));
}
