/*
 * Shows the row of tools above which a note's text is formatted and passes each tap to the editor.
 * The tables give the name and value that a button sets, and the editor's current formats tell
 * whether the link button is lit. Only the link needs a question first; the other tools act at
 * once or open a menu.
 */
import AutoAwesome from '@mui/icons-material/AutoAwesome';
import Checklist from '@mui/icons-material/Checklist';
import FormatBold from '@mui/icons-material/FormatBold';
import FormatClear from '@mui/icons-material/FormatClear';
import FormatItalic from '@mui/icons-material/FormatItalic';
import FormatListBulleted from '@mui/icons-material/FormatListBulleted';
import FormatListNumbered from '@mui/icons-material/FormatListNumbered';
import FormatQuote from '@mui/icons-material/FormatQuote';
import FormatUnderlined from '@mui/icons-material/FormatUnderlined';
import Highlight from '@mui/icons-material/Highlight';
import InsertLink from '@mui/icons-material/InsertLink';
import MoreHoriz from '@mui/icons-material/MoreHoriz';
import StrikethroughS from '@mui/icons-material/StrikethroughS';
import { observer } from 'mobx-react-lite';
import { highlight } from '@/models/documents/highlight';
import { promptText } from '@/widgets/prompt_text';
import { type Format, FormatButtons, FormatTools, HeadingMenu, ToolButton } from '@/widgets/rich_text/format_tools';
import type { QuillNoteEditor } from '@/widgets/rich_text/quill_note_editor';
import { ToolbarMenu } from '@/widgets/rich_text/toolbar_menu';

/**
 * Each of these can be on together with the others, as each has a name of its own.
 */
const characterFormats: readonly Format[] = [
  { label: '粗体', Icon: FormatBold, name: 'bold', value: true },
  { label: '高亮', Icon: Highlight, name: 'background', value: highlight },
  { label: '斜体', Icon: FormatItalic, name: 'italic', value: true },
  { label: '下划线', Icon: FormatUnderlined, name: 'underline', value: true },
  { label: '删除线', Icon: StrikethroughS, name: 'strike', value: true },
];
/**
 * The three kinds of list share the name 'list' and differ in value, so a line can be only one of
 * them at a time.
 */
const lineFormats: readonly Format[] = [
  { label: '无序列表', Icon: FormatListBulleted, name: 'list', value: 'bullet' },
  { label: '有序列表', Icon: FormatListNumbered, name: 'list', value: 'ordered' },
  { label: '待办项', Icon: Checklist, name: 'list', value: 'checked' },
  { label: '引用', Icon: FormatQuote, name: 'blockquote', value: true },
];
/**
 * Headings are cleared too, but lists, quotes and indents stay. A new character format has to be
 * named here as well, or the clear button leaves it in the text.
 */
const clearable = ['header', 'bold', 'background', 'italic', 'underline', 'strike', 'link'];

/** The tools for the text of a note. */
export const FormatToolbar = observer(({ editor, onAskAi }: { editor: QuillNoteEditor; onAskAi: () => void }) => (
  <FormatTools>
    <ToolButton label="AI助手" Icon={AutoAwesome} isAccented onTap={onAskAi} />
    <hr />
    <FormatButtons editor={editor} formats={characterFormats} />
    <hr />
    <HeadingMenu editor={editor} />
    <hr />
    <FormatButtons editor={editor} formats={lineFormats} />
    <hr />
    <ToolButton label="链接" Icon={InsertLink} isOn={'link' in editor.formats} onTap={() => void askForLink(editor)} />
    <ToolButton label="清除格式" Icon={FormatClear} onTap={() => editor.clearFormat(clearable)} />
    <ToolbarMenu
      label="更多工具"
      button={<MoreHoriz />}
      entries={[
        { label: '清空内容', onTap: () => editor.clearContent() },
        { label: '增加缩进', onTap: () => editor.changeIndent(1) },
        { label: '减少缩进', onTap: () => editor.changeIndent(-1) },
      ]}
    />
  </FormatTools>
));

async function askForLink(editor: QuillNoteEditor): Promise<void> {
  // Inside a link the prompt starts with its address, so it can be changed; elsewhere it starts
  // empty.
  const initial = String(editor.formats.link ?? '');
  const address = await promptText({
    title: '插入链接',
    label: '链接地址',
    hint: '输入URL',
    initial,
    // The address isn't checked here, so whatever was typed is passed on.
    accepts: () => true,
  });
  // Leaving the prompt and confirming an empty address both change nothing. A link is removed by
  // clearing the format.
  if (address) editor.setLink(address);
}
