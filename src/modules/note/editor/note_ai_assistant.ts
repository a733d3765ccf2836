/*
 * Carries a request for written help from the choice of an action to text placed in the note. A
 * new request takes the selected or whole text, builds a prompt from it, is recorded in the
 * module-wide `answers` and goes on to `#show`; an unsaved answer enters `#show` directly. There
 * the reply streams into a sheet, the student picks a position, and the insertion waits until the
 * sheet has closed. The document may change in the meantime, so the selected range is followed
 * through each edit and read again just before inserting.
 */
import type Quill from 'quill/core.js';
import type { Range } from 'quill/core.js';
import type Delta from 'quill-delta';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { Draft } from '@/core/drafts';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { tablesAsLists } from '@/markdown_text/tables_as_lists';
import { markdownToDelta } from '@/models/documents/markdown_to_delta';
import { withoutPracticeTutor } from '@/models/practice_tutor';
import { openStreamingAnalysis, reopenStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';
import { type UnsavedAnswer, UnsavedAnswers } from '@/modules/ai_sheets/unsaved_answers';
import { copyMarkdown } from '@/widgets/copied_markdown';
import { withoutLastBreak } from '@/widgets/rich_text/pasted_content';
import type { QuillNoteEditor } from '@/widgets/rich_text/quill_note_editor';
import { openNoteAiActionSheet } from './note_ai_action_sheet';
import { type AiInsertPosition, openNoteAiPositionSheet } from './note_ai_position_sheet';
import { buildPrompt, type NoteAiAction } from './note_ai_prompts';

const titles: Record<NoteAiAction, string> = {
  explain: '解释内容',
  improve: '改进表达',
  expand: '拓展想法',
  summarize: '内容总结',
  continue: '继续写作',
  ask: '问题回答',
};

const answerSheet = {
  statusText: '基于选中的内容',
  emptyResultText: '未能获取分析结果，请重试。',
  timeoutText: '连接服务器超时，请重试...',
  errorPrefix: '接收数据时出错',
  completedStatusText: '分析完成',
};

interface Writing {
  action: NoteAiAction;
  /** What the student has asked in words of their own. */
  question: string;
  /**
   * Stored whole, so that a reopened answer needs nothing from the document as it is by then.
   */
  prompt: string;
}

/**
 * Shared by all assistants, so an answer outlives the editor it was begun in. The last argument
 * names an entry: the question or, where that is empty, the title of its action.
 */
const answers = new UnsavedAnswers<Writing>(
  'writing-answer/',
  { action: 'ask', question: '', prompt: '' },
  ({ action, question }) => question || titles[action],
);

/** Has the model work on the selection or the whole document. Only what the student accepts and places goes in. */
export class NoteAiAssistant {
  constructor(
    private readonly _editor: QuillNoteEditor,
    private readonly _page: PageHandle,
  ) {}

  async showAiActionSheet(): Promise<void> {
    // Comes before the selection is read, since the check may put another page over the editor for
    // a while.
    if (!(await registry.find(StudentLogin).checkPermission(true))) return;
    const { selection } = this._editor;
    const hasSelection = selection.length > 0;
    // Those of a note end with it; a new one has no place of its own yet.
    const [place = '', noteId] = /^note\/(\d+)\//.exec(this._editor.draft.name) ?? [];
    const draft = new Draft(noteId ? `note/${noteId}/writing-question` : 'writing-question', { text: '' });
    const unsaved = answers.menuItems(place, (answer) => this.#show(answer, reopenStreamingAnalysis));
    const chosen = await openNoteAiActionSheet({ hasSelection, draft, unsaved }).result;
    // No choice means that the sheet was dismissed. The page may also have gone while the sheet
    // was open.
    if (!chosen || !this._page.isOpen) return;
    if ('run' in chosen) {
      await chosen.run();
      return;
    }
    // A refusal ends here, before `draft.end()`, so a question already typed is still in its
    // draft.
    if (!(await answers.makeRoom(place, (answer) => this.#show(answer, reopenStreamingAnalysis)))) return;
    const { action, question = '' } = chosen;
    // Works on the selection from before the sheet opened, as `hasSelection` did.
    const prompt = buildPrompt(action, this.#textFor(action, selection), question);
    const answer = answers.begin(place, { action, question, prompt });
    // The answer holds the question from `begin` on. Ending the draft earlier would leave a moment
    // in which neither has it.
    if (question) draft.end();
    await this.#show(answer, openStreamingAnalysis);
  }

  /** The selection, or else the whole document; what is to be continued ends at the cursor. */
  #textFor(action: NoteAiAction, selection: Range): string {
    if (selection.length > 0) return this._editor.textForModel(selection);
    // With the cursor at index 3 of "第一行\n第二行" this is "第一行". If nothing but blanks precedes the
    // cursor, the result is empty and the whole document is taken.
    const before = action === 'continue' ? this._editor.textForModel({ index: 0, length: selection.index }).trim() : '';
    return before || this._editor.textForModel().trim();
  }

  /** Done when the sheet has closed for the first time. */
  async #show(answer: UnsavedAnswer<Writing>, open: typeof openStreamingAnalysis): Promise<void> {
    // Action, question and prompt date from when the answer was begun, but the selection is the
    // present one: a reopened answer is placed by where the cursor is now.
    const { action, question, prompt } = answer.initial;
    const { selection } = this._editor;
    const hasSelection = selection.length > 0;
    const followed = follow(this._editor.quill, selection);
    // Set by `onConfirm` and read by `onEnd`. An undefined position means that nothing is to be
    // inserted.
    let position: AiInsertPosition | undefined;
    let taken = '';
    const sheet = () =>
      open({
        ...answerSheet,
        title: titles[action],
        buttonText: action === 'improve' && hasSelection ? '替换选中内容' : '插入到笔记',
        draft: answer,
        start: () => registry.find(QwenProvider).generateStream(prompt),
        // Whoever backs out of the choice is back at the answer.
        onConfirm: async (answer) => {
          const text = withoutPracticeTutor(answer);
          if (!this._page.isOpen) {
            await copyMarkdown(text.trim(), '编辑页已关闭，回答已复制到剪贴板', { duration: 3000 });
            return true;
          }
          taken = text;
          position = await openNoteAiPositionSheet(hasSelection, action).result;
          return position !== undefined;
        },
        onEnd: async () => {
          followed.end();
          if (!question) answers.endUnanswered(answer);
          // The insertion moves the cursor and shows a message, so the sheet has to be gone first.
          // `isClosed` gets its value when `open` returns; `onEnd` must not run before that.
          await isClosed;
          if (position && this._page.isOpen) {
            this.#insert(markdownToDelta(tablesAsLists(taken)), position, followed.range);
          }
        },
      });
    const isClosed = sheet().result;
    await isClosed;
  }

  #insert(content: Delta, position: AiInsertPosition, selection: Range): void {
    const { quill, contentManager } = this._editor;
    // `insertAtCursorPosition` is given no place, so the cursor is put at the end of the followed
    // range: index 2 and length 3 give 5.
    quill.setSelection(selection.index + selection.length, 0, 'silent');
    // Functions, so that just the chosen insertion runs. The record type demands an entry for
    // every position.
    const insert: Record<AiInsertPosition, () => boolean> = {
      // Words within a sentence are replaced by words: the end of the answer doesn't end the line.
      replace: () => contentManager.replaceSelectedText(withoutLastBreak(content), selection),
      atCursor: () => contentManager.insertAtCursorPosition(content),
      afterSelection: () => contentManager.insertAfterSelection(content, selection),
      atBeginning: () => contentManager.insertAtBeginning(content),
      atEnd: () => contentManager.insertAtEnd(content),
    };
    // An insertion that reports false gets no message of success.
    if (!insert[position]()) return;
    navigator.snackbar('插入成功', 'AI生成的内容已成功插入到笔记中', {
      position: 'bottom',
      duration: 2000,
      tone: 'success',
    });
  }
}

/** Where a stretch of the document is while the student goes on writing, until `end`. */
function follow(quill: Quill, range: Range) {
  // `range` is replaced on each change, so callers must read it from this object when they need it
  // and not keep a copy.
  const followed = { range, end: () => void quill.off('text-change', move) };
  const move = (change: Delta) => {
    const { index, length } = followed.range;
    // Text typed right at the start pushes the range along, and text typed right at its end stays
    // outside. Four characters inserted at 0 turn index 2, length 3 into index 6, length 3. For an
    // empty range at 2, two characters typed there give start 4 but end 2, hence the lower bound
    // of 0.
    const start = change.transformPosition(index);
    followed.range = { index: start, length: Math.max(0, change.transformPosition(index + length, true) - start) };
  };
  quill.on('text-change', move);
  return followed;
}
