import { AiInteractionService } from '@/ai/ai_interaction_service';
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
import { TagCategory } from '@/models/tag_model';
import type { StreamingAnalysisOptions } from '@/modules/ai_sheets/streaming_analysis';
import { openStreamingAnalysis, reopenStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';
import { type UnsavedAnswer, UnsavedAnswers } from '@/modules/ai_sheets/unsaved_answers';
import { storeAnswer } from '../store_answer';
import { openAiQuestionSheet } from './ai_question_bottom_sheet';
import { readQuestion, wordQuestion } from './asked_question';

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
  parentId?: number | null;
  /** Hears of the question once its answer is stored, which may be after the student has left and come back to it. */
  onStored: (id: number) => void;
}

interface NoteQuestion {
  /** As the model gets it. */
  question: string;
  /** The student's own part of it; empty where it is a ready-made one. */
  wish: string;
  template: string;
  passage: string;
  parentId: number | null;
}

const answers = new UnsavedAnswers<NoteQuestion>(
  'question-answer/',
  { question: '', wish: '', template: '', passage: '', parentId: null },
  ({ wish, question }) => wish || readQuestion(question).text,
);

/**
 * The student asks the model, which reads the whole note, and may keep the answer, or comes back to one that was left.
 * Done when the sheet of a new answer has closed for the first time.
 */
export async function askAboutNote({
  noteId,
  passage = '',
  parentId = null,
  onStored,
}: QuestionSubject): Promise<void> {
  try {
    if (!(await registry.find(StudentLogin).checkPermission(true))) return;
    const note = await registry.find(NoteProvider).getNote(noteId);
    const content = note ? noteTextForModel(note) : '';
    if (content.trim() === '') {
      navigator.snackbar('提示', '无法获取笔记内容');
      return;
    }
    const place = `note/${noteId}/`;
    const sheetFor = (answer: UnsavedAnswer<NoteQuestion>): StreamingAnalysisOptions => ({
      ...answerSheet,
      noteId,
      draft: answer,
      start: () => registry.find(AiInteractionService).sendQuestionAsStream(content, answer.initial.question),
      onConfirm: async (text) => {
        const id = await store(noteId, answer, text);
        const { initial } = answer;
        // Another passage is waiting for its own question.
        const isExpected = !passage || (initial.passage === passage && initial.parentId === parentId);
        if (id !== null && isExpected) onStored(id);
        return id !== null;
      },
      onEnd: () => {
        if (!answer.initial.wish) answers.endUnanswered(answer);
      },
    });
    const subjectTag = note!.tags.find(({ category }) => category === TagCategory.subject) ?? null;
    const draft = new Draft(`${place}question/${cutText(passage, 40)}`, { text: '' });
    const unsaved = answers.menuItems(place, async (answer) => reopenStreamingAnalysis(sheetFor(answer)));
    const chosen = await openAiQuestionSheet({ selectedText: passage, subjectTag, draft, unsaved }).result;
    if (!chosen) return;
    if ('run' in chosen) {
      await chosen.run();
      return;
    }
    const { item, wish } = chosen;
    const question = wordQuestion(item, passage, subjectTag?.name ?? null) + wish;
    const answer = answers.begin(place, { question, wish, template: item.template, passage, parentId });
    if (wish) draft.end();
    await openStreamingAnalysis(sheetFor(answer)).result;
  } catch (error) {
    log('启动AI助手失败: ', error);
    navigator.snackbar('错误', '启动AI助手失败', { tone: 'error' });
  }
}

/** Gives the id of the question; null when it could not be stored. */
function store(noteId: number, { name, initial }: UnsavedAnswer<NoteQuestion>, answer: string): Promise<number | null> {
  const { question, template: questionTemplate, parentId } = initial;
  const { noteQuestion, textFragmentQuestion } = QuestionCategory;
  const category = parentId ? textFragmentQuestion : noteQuestion;
  const answered = new QuestionModel({ noteId, parentId, question, answer, questionTemplate, category });
  const save = () => registry.find(NoteSupplementProvider).saveQuestion(answered, name);
  return storeAnswer(save, { title: '提示', message: '保存失败，请重试' });
}
