import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';
import type { PhotoSource } from '@/platform/photo_picker';
import type { CropOptions } from '@/widgets/images/crop_page';
import { ImageProcessingUtils } from '@/widgets/images/image_processing_utils';
import type { ImageProcessingOptions, ProcessingContext } from './image_processing';
import { openImageProcessing } from './image_processing_sheet';
import { takePhotoFile } from './photo_file';
import type { StreamingAnalysisOptions } from './streaming_analysis';
import { openStreamingAnalysis } from './streaming_analysis_bottom_sheet';

export interface PhotoQuestion {
  crop: CropOptions;
  imageSheet: Omit<ImageProcessingOptions, 'images'>;
  prompt: (context: ProcessingContext) => string;
  answerSheet: Omit<StreamingAnalysisOptions, 'start' | 'onConfirm' | 'onEnd'>;
  /**
   * Makes something of the answer; false leaves the sheet open with it. The photos, as paths of `AppFiles`, are deleted
   * with the answer, so what is to stay has to be copied.
   */
  onConfirm: (answer: string, photos: readonly string[], isComplete: boolean) => Promise<boolean>;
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
  void sheet.result.then((context) => {
    const deletePhotos = () => void deleteFiles(context?.imageFiles ?? [photo]);
    if (context) void askModel(question, context, deletePhotos);
    else deletePhotos();
  });
}

async function askModel(question: PhotoQuestion, context: ProcessingContext, onEnd: () => void): Promise<void> {
  const photos: string[] = [];
  const images: string[] = [];
  for (const path of context.imageFiles) {
    const image = await ImageProcessingUtils.imageToBase64(path).catch(() => null);
    if (image === null) continue;
    photos.push(path);
    images.push(image);
  }
  if (photos.length === 0) {
    navigator.snackbar('错误', '没有有效的图片文件', { tone: 'error' });
    onEnd();
    return;
  }
  const prompt = question.prompt(context);
  openStreamingAnalysis({
    ...question.answerSheet,
    start: () => registry.find(QwenProvider).analyzeAndSolveFromImage(images, prompt),
    onConfirm: (answer, isComplete) => question.onConfirm(answer, photos, isComplete),
    onEnd,
  });
}

async function deleteFiles(paths: readonly string[]): Promise<void> {
  const files = registry.find(AppFiles);
  for (const path of paths) await files.delete(path).catch((error) => log('清理临时文件失败: ', error));
}
