import type { Range } from 'quill/core.js';
import type Delta from 'quill-delta';
import { QwenProvider } from '@/ai/qwen_provider';
import { log } from '@/base/log';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { openStreamingAnalysis } from '@/modules/ai_sheets/streaming_analysis_bottom_sheet';
import { markdownToDelta } from '@/widgets/rich_text/markdown_to_delta';
import { type NoteAiRequest, openNoteAiActionSheet } from './note_ai_action_sheet';
import { type AiInsertPosition, openNoteAiPositionSheet } from './note_ai_position_sheet';
import { buildPrompt, type NoteAiAction } from './note_ai_prompts';
import type { QuillNoteEditor } from './quill_note_editor';

const titles: Record<NoteAiAction, string> = {
  explain: '解释内容',
  improve: '改进表达',
  expand: '拓展想法',
  summarize: '内容总结',
  continue: '继续写作',
  ask: '问题回答',
};

/** Has the model work on the selection or the whole document. Only what the student accepts and places goes in. */
export class NoteAiAssistant {
  constructor(
    private readonly _editor: QuillNoteEditor,
    private readonly _page: PageHandle,
  ) {}

  async showAiActionSheet(): Promise<void> {
    const { selection } = this._editor;
    const hasSelection = selection.length > 0;
    const request = await this._editor.ask(() => openNoteAiActionSheet(hasSelection).result);
    if (!request || !this._page.isOpen) return;
    const content = hasSelection ? this._editor.textForModel(selection) : this._editor.textForModel().trim();
    const answer = await this._ask(request, content);
    if (answer === undefined || !this._page.isOpen) return;
    const position = await this._editor.ask(() => openNoteAiPositionSheet(hasSelection, request.action).result);
    if (position && this._page.isOpen) this._insert(markdownToDelta(answer), position, selection);
  }

  private async _ask({ action, question }: NoteAiRequest, content: string): Promise<string | undefined> {
    try {
      const stream = registry.find(QwenProvider).generateTextStream(buildPrompt(action, content, question));
      const options = {
        title: titles[action],
        statusText: '基于选中的内容',
        stream,
        timeoutMilliseconds: 30_000,
        emptyResultText: '未能获取分析结果，请重试。',
        timeoutText: '连接服务器超时，请重试...',
        errorPrefix: '接收数据时出错',
        buttonText: action === 'improve' ? '替换选中内容' : '插入到笔记',
        completedStatusText: '分析完成',
      };
      return await this._editor.ask(() => openStreamingAnalysis(options).result);
    } catch (error) {
      log('AI处理失败: ', error);
      navigator.snackbar('AI处理失败', '无法启动AI处理，请稍后再试', { position: 'bottom', tone: 'error' });
    }
  }

  private _insert(content: Delta, position: AiInsertPosition, selection: Range): void {
    const { quill, contentManager } = this._editor;
    quill.setSelection(selection.index + selection.length, 0, 'silent');
    const insert: Record<AiInsertPosition, () => boolean> = {
      replace: () => contentManager.replaceSelectedText(content, selection),
      atCursor: () => contentManager.insertAtCursorPosition(content),
      afterSelection: () => contentManager.insertAfterSelection(content, selection),
      atBeginning: () => contentManager.insertAtBeginning(content),
      atEnd: () => contentManager.insertAtEnd(content),
    };
    if (!insert[position]()) return;
    navigator.snackbar('插入成功', 'AI生成的内容已成功插入到笔记中', {
      position: 'bottom',
      duration: 2000,
      tone: 'success',
    });
  }
}
