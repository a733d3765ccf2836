import { AiInteractionService } from '@/ai/ai_interaction_service';
import { isModelFailureText } from '@/ai/failure_texts';
import { StudentLogin } from '@/ai/student_login';
import { log } from '@/base/log';
import { cutText } from '@/base/text';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { noteTextForModel } from '@/models/note_text';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import { TagCategory, type TagModel } from '@/models/tag_model';
import { openStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';
import { storeAnswer } from '../store_answer';
import { type ChosenQuestion, openAiQuestionSheet } from './ai_question_bottom_sheet';

const answerSheet = {
  title: 'AI回答',
  statusText: '正在思考...',
  completedStatusText: '回答完成',
  emptyResultText: '未能获取回答，请稍后再试。',
  timeoutText: '连接服务器超时，请重试...',
  errorPrefix: '接收数据时出错',
  buttonText: '保存回答',
};

interface QuestionSubject {
  noteId: number;
  /** The student asks about this part of the note. */
  passage?: string;
  /** The question that the new one follows up. */
  parentId?: number;
}

/**
 * The student asks the model, which reads the whole note, and may keep the answer. Gives the id of the question when the
 * answer was stored.
 */
export async function askAboutNote({ noteId, passage = '', parentId }: QuestionSubject): Promise<number | null> {
  try {
    if (!(await registry.find(StudentLogin).checkPermission(true))) return null;
    const note = await registry.find(NoteProvider).getNote(noteId);
    const content = note ? noteTextForModel(note) : '';
    if (content.trim() === '') {
      navigator.snackbar('提示', '无法获取笔记内容');
      return null;
    }
    const subjectTag = note!.tags.find(({ category }) => category === TagCategory.subject) ?? null;
    const draft = new Draft(`note/${noteId}/question/${cutText(passage, 40)}`, { text: '' });
    const chosen = await openAiQuestionSheet({ selectedText: passage, subjectTag, draft }).result;
    if (!chosen) return null;

    const question = await wordQuestion(chosen, passage, subjectTag);
    const service = registry.find(AiInteractionService);
    let storedId: number | null = null;
    const sheet = openStreamingAnalysis({
      ...answerSheet,
      start: () => service.sendQuestionAsStream(content, question),
      onConfirm: async (answer) => {
        const { noteQuestion, textFragmentQuestion } = QuestionCategory;
        const category = parentId ? textFragmentQuestion : noteQuestion;
        const questionTemplate = chosen.item.template;
        const answered = new QuestionModel({ noteId, parentId, question, answer, questionTemplate, category });
        const store = () => registry.find(NoteSupplementProvider).saveQuestion(answered);
        storedId = await storeAnswer(store, { title: '提示', message: '保存失败，请重试' });
        return storedId !== null;
      },
    });
    await sheet.result;
    // Words that the model never answered are there again the next time.
    const isAnswered = service.responseChunks.some((chunk) => chunk !== '' && !isModelFailureText(chunk));
    if (chosen.wish && isAnswered) draft.end();
    return storedId;
  } catch (error) {
    log('启动AI助手失败: ', error);
    navigator.snackbar('错误', '启动AI助手失败', { tone: 'error' });
    return null;
  }
}

async function wordQuestion({ item, wish }: ChosenQuestion, passage: string, subject: TagModel | null) {
  const service = registry.find(AiInteractionService);
  const { template, wording = template } = item;
  service.changeTemplate(wording === 'general' ? template : wording);
  const isGeneral = wording === 'general' || item.needsInput;
  const question = isGeneral
    ? service.getFormattedQuestion(passage)
    : await service.getSubjectSpecificFormattedQuestion(passage, subject);
  return question + wish;
}
