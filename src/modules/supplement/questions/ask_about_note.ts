import { AiInteractionService } from '@/ai/ai_interaction_service';
import { StudentLogin } from '@/ai/student_login';
import { log } from '@/base/log';
import { cutText, visibleText } from '@/base/text';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { noteTextForModel } from '@/models/note_text';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import { TagCategory } from '@/models/tag_model';
import { openStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';
import { storeAnswer } from '../store_answer';
import { openAiQuestionSheet } from './ai_question_bottom_sheet';
import { wordQuestion } from './asked_question';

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
  /** Hears of the question once its answer is stored, which may be after the student has left and come back to it. */
  onStored: (id: number) => void;
}

/**
 * The student asks the model, which reads the whole note, and may keep the answer. Done when the answer's sheet has
 * closed for the first time.
 */
export async function askAboutNote({ noteId, passage = '', parentId, onStored }: QuestionSubject): Promise<void> {
  try {
    if (!(await registry.find(StudentLogin).checkPermission(true))) return;
    const note = await registry.find(NoteProvider).getNote(noteId);
    const content = note ? noteTextForModel(note) : '';
    if (content.trim() === '') {
      navigator.snackbar('提示', '无法获取笔记内容');
      return;
    }
    const subjectTag = note!.tags.find(({ category }) => category === TagCategory.subject) ?? null;
    const openDraft = () => new Draft(`note/${noteId}/question/${cutText(passage, 40)}`, { text: '' });
    const chosen = await openAiQuestionSheet({ selectedText: passage, subjectTag, draft: openDraft() }).result;
    if (!chosen) return;

    const { item, wish } = chosen;
    const question = wordQuestion(item, passage, subjectTag?.name ?? null) + wish;
    // Another question may have been begun since.
    const endDraft = () => {
      const draft = openDraft();
      if (wish && visibleText(draft.initial.text) === wish) draft.end();
    };
    await openStreamingAnalysis({
      ...answerSheet,
      start: () => registry.find(AiInteractionService).sendQuestionAsStream(content, question),
      onComplete: endDraft,
      noteId,
      onConfirm: async (answer) => {
        const { noteQuestion, textFragmentQuestion } = QuestionCategory;
        const category = parentId ? textFragmentQuestion : noteQuestion;
        const questionTemplate = item.template;
        const answered = new QuestionModel({ noteId, parentId, question, answer, questionTemplate, category });
        const store = () => registry.find(NoteSupplementProvider).saveQuestion(answered);
        const id = await storeAnswer(store, { title: '提示', message: '保存失败，请重试' });
        if (id === null) return false;
        endDraft();
        onStored(id);
        return true;
      },
    }).result;
  } catch (error) {
    log('启动AI助手失败: ', error);
    navigator.snackbar('错误', '启动AI助手失败', { tone: 'error' });
  }
}
