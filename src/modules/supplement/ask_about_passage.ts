/*
 * Lets the student ask the model about a chosen passage of a note and keep the answer.
 * `askAboutPassage` checks the login, reads the note, prompts for the question and streams the
 * answer into a sheet; a refused login, an empty note or an empty question ends it before the
 * model is asked. On confirmation the sheet hands the answer to `saveAnswer`, which stores it with
 * the note's id and tells the student the outcome.
 */
import { AiInteractionService } from '@/ai/ai_interaction_service';
import { StudentLogin } from '@/ai/student_login';
import { log, reasonOf } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import { openStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';
import { promptText } from '@/widgets/dialogs';

const atBottom = { position: 'bottom', duration: 2000 } as const;

const answerSheet = {
  title: 'AI回答',
  statusText: '正在思考...',
  completedStatusText: '回答完成',
  emptyResultText: '未能获取回答，请稍后再试。',
  timeoutText: '连接服务器超时，请重试...',
  errorPrefix: '接收数据时出错',
  buttonText: '保存回答',
};

/** The model answers the student's question about a passage, with the whole note before it. */
export async function askAboutPassage(noteId: number, passage: string): Promise<void> {
  try {
    if (!(await registry.find(StudentLogin).checkPermission(true))) return;
    const content = await registry.find(NoteProvider).getNoteContent(noteId, { includeAll: true });
    if (!content) {
      navigator.snackbar('提示', '无法获取笔记内容', atBottom);
      return;
    }
    const wish = await promptText({
      title: '你的问题',
      label: '针对所选内容提问',
      hint: '请输入问题...',
      lines: 4,
      confirmLabel: '发送',
    });
    // An undefined result and an empty text both end here, without a message.
    if (!wish) return;
    const service = registry.find(AiInteractionService);
    service.changeTemplate('freetalk');
    // The student's own words go last, right behind the formatted passage, and this whole text is
    // also what gets saved as the question.
    const question = service.getFormattedQuestion(passage) + wish;
    // `result` is awaited inside the `try`, so its rejection is reported below as well.
    await openStreamingAnalysis({
      ...answerSheet,
      start: () => service.sendQuestionAsStream(content, question),
      onConfirm: (answer) => saveAnswer(noteId, question, answer),
    }).result;
  } catch (error) {
    log('启动AI对话失败: ', error);
    navigator.snackbar('错误', `启动AI对话失败: ${reasonOf(error)}`, { ...atBottom, tone: 'error' });
  }
}

/** Answers whether it is saved. */
async function saveAnswer(noteId: number, question: string, answer: string): Promise<boolean> {
  const { noteQuestion } = QuestionCategory;
  const saved = new QuestionModel({ noteId, question, answer, questionTemplate: 'freetalk', category: noteQuestion });
  const id = await registry.find(NoteSupplementProvider).saveQuestion(saved);
  if (id === null) navigator.snackbar('提示', '保存失败，请重试', { ...atBottom, tone: 'error' });
  else navigator.snackbar('提示', '回答已保存', atBottom);
  // The sheet gets false when the provider gave no id.
  return id !== null;
}
