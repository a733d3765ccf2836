import EditNoteOutlined from '@mui/icons-material/EditNoteOutlined';
import { AiInteractionService } from '@/ai/ai_interaction_service';
import { StudentLogin } from '@/ai/student_login';
import { log } from '@/base/log';
import { cutText } from '@/base/text';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { MarkdownOperation } from '@/markdown_text/markup_format';
import type { SelectedText } from '@/markdown_text/selected_text';
import { noteTextForModel } from '@/models/note_text';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import { TagCategory } from '@/models/tag_model';
import type { StreamingAnalysisOptions } from '@/modules/ai_sheets/streaming_analysis';
import { openStreamingAnalysis, reopenStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';
import { type UnsavedAnswer, UnsavedAnswers } from '@/modules/ai_sheets/unsaved_answers';
import { storeAnswer } from '../store_answer';
import { SupplementMark } from '../supplement_mark';
import { openAiQuestionSheet } from './ai_question_bottom_sheet';
import { readQuestion, wordQuestion } from './asked_question';
import { QuestionDraft, type QuestionSubject } from './question_draft';

const answerSheet = {
  title: 'AI回答',
  statusText: '正在思考...',
  completedStatusText: '回答完成',
  emptyResultText: '未能获取回答，请稍后再试。',
  timeoutText: '连接服务器超时，请重试...',
  errorPrefix: '接收数据时出错',
  buttonText: '保存回答',
};

interface AskOptions extends Partial<QuestionSubject> {
  noteId: number;
  /** The student goes on with what they had begun to ask in words of their own. */
  isBack?: boolean;
  /** Hears of the question once its answer is stored, which may be after the student has left and come back to it. */
  onStored?: (id: number) => void;
}

interface NoteQuestion {
  /** As the model gets it. */
  question: string;
  /** The student's own part of it; empty where it is a ready-made one. */
  wish: string;
  template: string;
  passage: string;
  /** The passage as it was selected, where it is to be marked. */
  selected: SelectedText | null;
  parentId: number | null;
}

const answers = new UnsavedAnswers<NoteQuestion>(
  'question-answer/',
  { question: '', wish: '', template: '', passage: '', selected: null, parentId: null },
  ({ wish, question }) => wish || readQuestion(question).text,
);

/**
 * The student asks the model, which reads the whole note, and may keep the answer, or comes back to one that was left.
 * Done when the sheet of a new answer has closed for the first time.
 */
export async function askAboutNote({ onStored, isBack = false, ...options }: AskOptions): Promise<void> {
  const subject: QuestionSubject = { passage: '', selected: null, parentId: null, ...options };
  const { noteId, passage, selected, parentId } = subject;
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
        if (id !== null && isExpected) onStored?.(id);
        return id !== null;
      },
      onEnd: () => {
        if (!answer.initial.wish) answers.endUnanswered(answer);
      },
    });
    const subjectTag = note!.tags.find(({ category }) => category === TagCategory.subject) ?? null;
    const draft = new QuestionDraft(subject);
    const unsaved = [
      ...answers.menuItems(place, async (answer) => reopenStreamingAnalysis(sheetFor(answer))),
      ...QuestionDraft.others(subject).map((other) => ({
        Icon: EditNoteOutlined,
        title: other.subject.passage ? `关于“${cutText(other.subject.passage, 12, '...')}”的提问` : '关于全文的提问',
        text: `还没有发送 · ${cutText(other.initial.text, 20, '...')}`,
        run: () =>
          askAboutNote({
            ...other.subject,
            isBack: true,
            onStored: other.subject.parentId === parentId ? onStored : undefined,
          }),
      })),
    ];
    const chosen = await openAiQuestionSheet({ selectedText: passage, subjectTag, draft, unsaved, isBack }).result;
    if (!chosen) return;
    if ('run' in chosen) {
      await chosen.run();
      return;
    }
    if (!(await answers.makeRoom(place, (answer) => reopenStreamingAnalysis(sheetFor(answer))))) return;
    const { item, wish } = chosen;
    const question = wordQuestion(item, passage, subjectTag?.name ?? null) + wish;
    const answer = answers.begin(place, { question, wish, template: item.template, passage, selected, parentId });
    if (wish) draft.end();
    await openStreamingAnalysis(sheetFor(answer)).result;
  } catch (error) {
    log('启动AI助手失败: ', error);
    navigator.snackbar('错误', '启动AI助手失败', { tone: 'error' });
  }
}

/** Gives the id of the question; null when it could not be stored. */
async function store(noteId: number, { name, initial }: UnsavedAnswer<NoteQuestion>, answer: string) {
  const { question, template: questionTemplate, parentId, selected } = initial;
  const { noteQuestion, textFragmentQuestion } = QuestionCategory;
  const category = parentId ? textFragmentQuestion : noteQuestion;
  const answered = new QuestionModel({ noteId, parentId, question, answer, questionTemplate, category });
  const questions = registry.find(NoteSupplementProvider);
  const failure = { title: '提示', message: '保存失败，请重试' };
  if (!selected) return storeAnswer(() => questions.saveQuestion(answered, name), failure);
  const mark = new SupplementMark(selected, MarkdownOperation.question);
  const stored = await storeAnswer(() => questions.saveMarkedQuestion(answered, mark.write, name), failure);
  if (stored && !stored.isMarked) mark.tellOfMissing();
  return stored?.id ?? null;
}
