import mime from 'mime/lite';
import { PromptTemplates } from '@/ai/prompts/prompt_templates';
import { QwenProvider } from '@/ai/qwen_provider';
import { clock } from '@/base/clock';
import { log, reasonOf } from '@/base/log';
import { cutText } from '@/base/text';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { StringBuilder } from '@/core/string_builder';
import { type ChatMessage, ImageFileAttachment } from '@/models/chat_message';
import { NoteAttachmentModel } from '@/models/note_attachment_model';
import { type NoteFields, NoteFormat, NoteModel } from '@/models/note_model';
import { type RichTextOperation, richTextToModelText } from '@/models/rich_text';
import { AuthController } from '@/modules/account/auth_controller';
import type { ProcessingContext } from '@/modules/ai_sheets/image_processing';
import { openImageProcessing } from '@/modules/ai_sheets/image_processing_sheet';
import { openStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';
import { AppFiles } from '@/platform/files';
import type { PhotoSource } from '@/platform/photo_picker';
import { ImageProcessingUtils } from '@/widgets/images/image_processing_utils';
import type { NotePageArguments } from '../detail/note_detail_controller';
import { NoteController } from '../store/note_controller';
import { finishNote, type PhotoMode } from './finish_note';
import { takePhoto } from './take_photo';

const titleLength = 20;

type NewNote = Pick<NoteFields, 'title' | 'content' | 'format' | 'directAttachments'>;

/**
 * Makes notes of photos, typed text and chat messages. Each is stored before anything else happens, then shown while
 * the model finishes it.
 */
export class GenerateNoteController {
  /** Leads from the photo over the model's answer to the note. Done when the first sheet is open, or there is none. */
  async handleImageCapture(source: PhotoSource, mode: PhotoMode): Promise<void> {
    if (!(await registry.find(AuthController).checkPermission(true))) return;
    const image = await takePhoto(source, mode);
    if (!image) return;
    const sheet = openImageProcessing({
      images: [image],
      title: mode === 'solve' ? '解题分析' : '内容整理',
      confirmText: mode === 'solve' ? '开始解题' : '开始整理',
      showPromptInput: true,
    });
    void sheet.result.then(async (context) => {
      if (context) await this._processImageWithQwen(context, mode);
      await deleteFiles(context?.imageFiles ?? [image]);
    });
  }

  /** Answers whether the note was stored and opened; the student has been told why not. */
  async handleTextNote(plainText: string, document: readonly RichTextOperation[]): Promise<boolean> {
    if (plainText.trim() === '') {
      navigator.snackbar('提示', '笔记内容不能为空', { position: 'bottom' });
      return false;
    }
    // Formulas are no text that a title could show.
    const words = plainText.replaceAll('\uFFFC', '');
    const title = words.trim() === '' ? '未命名笔记' : titleOf(words);
    const note = { title, content: JSON.stringify(document), format: NoteFormat.richText };
    return this._create(note, richTextToModelText(document));
  }

  async createNoteFromChatMessages(
    messages: readonly ChatMessage[],
    { initialTitle = '' }: { initialTitle?: string } = {},
  ): Promise<void> {
    if (messages.length === 0) {
      navigator.snackbar('错误', '保存笔记失败: 没有可保存的消息', { tone: 'error' });
      return;
    }
    const transcript = new StringBuilder();
    for (const message of messages) transcript.appendMessage(message);
    const content = transcript.toString();
    const title = initialTitle || titleOf(messages[0]!.text ?? '') || '来自对话的笔记';
    const directAttachments = messages.flatMap(({ id, attachments }) =>
      attachments
        .filter((attachment) => attachment instanceof ImageFileAttachment)
        .map(({ name, mimeType, data }) => newAttachment({ name, mimeType, data, originalRef: id })),
    );
    await this._create({ title, content, format: NoteFormat.markdown, directAttachments }, content);
  }

  private async _processImageWithQwen(context: ProcessingContext, mode: PhotoMode): Promise<void> {
    const { imageFiles, customPrompt, subject } = context;
    const prompt = customPrompt
      ? PromptTemplates.customPrompt(mode, customPrompt, { subjectType: subject })
      : PromptTemplates.getPromptByType(mode, subject);
    try {
      const images = await Promise.all(imageFiles.map(ImageProcessingUtils.imageToBase64));
      const answer = await openStreamingAnalysis({
        title: mode === 'solve' ? '题目解析' : '内容整理',
        statusText: '分析中...',
        stream: registry.find(QwenProvider).analyzeAndSolveFromImage(images, prompt),
        timeoutMilliseconds: 60_000,
        emptyResultText: '未能获取分析结果，请重试。',
        timeoutText: '分析超时，请重试...',
        errorPrefix: '分析过程中出错',
        buttonText: '生成笔记',
        completedStatusText: '分析完成，可生成笔记',
      }).result;
      if (answer) await this._savePhotoNote(answer, mode, imageFiles);
    } catch (error) {
      log('❌ 处理图片失败: ', error);
      navigator.snackbar('错误', `处理图片失败: ${reasonOf(error)}`, { tone: 'error' });
    }
  }

  private _savePhotoNote(content: string, mode: PhotoMode, imageFiles: readonly string[]): Promise<boolean> {
    const title = mode === 'solve' ? '解题分析笔记' : '内容整理笔记';
    const directAttachments = imageFiles.map((path) =>
      newAttachment({
        name: path.split('/').at(-1)!,
        mimeType: mime.getType(path) ?? 'image/jpeg',
        originalRef: path,
      }),
    );
    return this._create({ title, content, format: NoteFormat.markdown, directAttachments }, content, mode);
  }

  /** The text is what the model gets to read. */
  private async _create(fields: NewNote, text: string, mode?: PhotoMode): Promise<boolean> {
    const now = clock.now();
    const draft = new NoteModel({ ...fields, createTime: now, updateTime: now, isDraft: true });
    const noteId = await registry.find(NoteController).saveNoteWithAttachments(draft);
    if (noteId === null) {
      navigator.snackbar('错误', '保存笔记失败', { tone: 'error' });
      return false;
    }
    const shown: NotePageArguments = { noteId, isGeneratingMetadata: true };
    const page = navigator.toNamed('/note', { arguments: shown });
    void finishNote(new NoteModel({ ...draft, id: noteId }), text, mode, page.result);
    return true;
  }
}

const titleOf = (text: string) => (text.length <= titleLength ? text : `${cutText(text, titleLength)}...`);

type NewAttachment = Pick<NoteAttachmentModel, 'name' | 'mimeType' | 'originalRef'> & { data?: Uint8Array };

/** The store gives it its note. */
const newAttachment = (fields: NewAttachment) => new NoteAttachmentModel({ ...fields, noteId: 0 });

async function deleteFiles(paths: readonly string[]): Promise<void> {
  const files = registry.find(AppFiles);
  for (const path of paths) await files.delete(path).catch((error) => log('清理临时文件失败: ', error));
}
