import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { tellOfFullStorage } from '@/core/full_storage';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';
import type { PhotoSource } from '@/platform/photo_picker';
import type { CropOptions } from '@/widgets/images/crop_page';
import { ImageProcessingUtils } from '@/widgets/images/image_processing_utils';
import type { ImageProcessingOptions, ProcessingContext } from './image_processing';
import { openImageProcessing } from './image_processing_sheet';
import { keepPhoto } from './kept_photo';
import { isPageFree, offerAnswer } from './offer_action';
import { takePhotoFile } from './photo_file';
import type { PhotoMode } from './photo_modes';
import type { StreamingAnalysisOptions } from './streaming_analysis';
import { openStreamingAnalysis, reopenStreamingAnalysis } from './streaming_analysis_bottom_sheet';
import { photoAnswers, type UnsavedPhotoAnswer } from './unsaved_answers';

export interface PhotoQuestion {
  crop: CropOptions;
  imageSheet: Omit<ImageProcessingOptions, 'images' | 'initialPrompt' | 'left' | 'keep' | 'onChange'>;
  prompt: (context: ProcessingContext) => string;
  answerSheet: Omit<StreamingAnalysisOptions, 'start' | 'onConfirm' | 'onEnd' | 'draft' | 'noteId'>;
  mode: PhotoMode;
  /** The note that the answer is for; without it, the answer becomes a new one. */
  noteId?: number;
  /** Where `photoAnswers` finds the question until something is made of its answer. */
  place: string;
  /** Shows another question that waits there. */
  reopen: (answer: UnsavedPhotoAnswer) => void;
  /**
   * Makes something of the answer; false leaves the sheet open with it. The photos lie where they can stay; only on a full
   * phone they are temporary. Whoever stores the answer names the draft.
   */
  onConfirm: (answer: string, photos: readonly string[], draft: DraftName, isComplete: boolean) => Promise<boolean>;
}

/**
 * Leads from the photo over the image sheet and the model's answer to what the caller makes of it. Done when the image
 * sheet is open, or there is none because the student backed out or was told of a failure.
 */
export async function askAboutPhoto(source: PhotoSource, question: PhotoQuestion): Promise<void> {
  if (!(await registry.find(StudentLogin).checkPermission(true))) return;
  const { place, mode, imageSheet, reopen } = question;
  if (!(await photoAnswers.makeRoom(place, reopen))) return;
  const photo = await takePhotoFile(source, question.crop);
  if (!photo) return;
  const photos = [await keep(photo, question)];
  complete(question, photoAnswers.begin(place, { photos, mode, subject: imageSheet.initialSubject ?? null }));
}

/** Shows a question as it was left, with what had arrived of its answer. */
export function reopenPhotoAnswer(question: PhotoQuestion, draft: UnsavedPhotoAnswer): void {
  if (draft.initial.prompt) reopenStreamingAnalysis(sheetOptions(question, draft));
  else complete(question, draft, { isBack: true });
}

/**
 * Lets the student complete the question, then asks it. It stays among the unsaved ones when they back out; only a photo
 * to which nothing was added goes, unless they want it back at once.
 */
function complete(question: PhotoQuestion, draft: UnsavedPhotoAnswer, { isBack = false } = {}): void {
  const { place, mode, imageSheet, noteId } = question;
  const { photos, subject, wish } = draft.initial;
  const sheet = openImageProcessing({
    ...imageSheet,
    images: photos,
    initialSubject: subject,
    initialPrompt: wish,
    left: isBack ? draft : undefined,
    keep: (photo) => keep(photo, question),
    onChange: ({ imageFiles, subject, customPrompt }) =>
      draft.keep(() => ({ ...draft.initial, photos: imageFiles, subject, wish: customPrompt })),
  });
  void sheet.result.then(async (context) => {
    if (context) {
      const asked = { photos: context.imageFiles, prompt: question.prompt(context), mode };
      draft.end();
      openStreamingAnalysis(sheetOptions(question, photoAnswers.begin(place, asked)));
      return;
    }
    if (isBack) return;
    const left = () => photoAnswers.open(draft.name);
    const isBare = () => {
      const { isKept, initial } = left();
      return isKept && initial.wish === '' && initial.photos.length <= photos.length;
    };
    const isKept = !isBare();
    // Until then it is found in the menu, where the student may have gone on with it.
    const isOver = () => !isKept && !isBare();
    if (await offerAnswer({ noteId, isKept, isOver, message: '照片还没有解答' })) {
      if (left().isKept) complete(question, left(), { isBack: true });
    } else if (isBare() && isPageFree()) {
      const { initial } = left();
      left().end();
      await Promise.all(initial.photos.map(deleteFile));
    }
  });
}

/** Gives the path where the photo can stay; on a full phone it is the temporary one. */
async function keep(photo: string, { mode, noteId }: PhotoQuestion): Promise<string> {
  const noteFolder = mode === 'solve' ? 'flashcard_images' : 'image_content';
  try {
    const kept = await keepPhoto(photo, noteId === undefined ? 'note_attachments/photos' : noteFolder, noteId);
    await deleteFile(photo);
    return kept;
  } catch (error) {
    log('❌ 保存图片失败: ', error);
    tellOfFullStorage(error);
    return photo;
  }
}

function sheetOptions(
  { answerSheet, noteId, onConfirm }: PhotoQuestion,
  draft: UnsavedPhotoAnswer,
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
