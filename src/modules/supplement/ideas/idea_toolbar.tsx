/*
 * Offers the tools for the text of an idea: undo and redo, sizes, character formats, headings,
 * lists and search. The formats are tables of Quill names and values, which shared buttons turn
 * into calls on the editor. What is in force at the cursor comes back through the editor's
 * formats, so the toolbar keeps no state of its own but the last search.
 */
import Checklist from '@mui/icons-material/Checklist';
import FormatBold from '@mui/icons-material/FormatBold';
import FormatClear from '@mui/icons-material/FormatClear';
import FormatItalic from '@mui/icons-material/FormatItalic';
import FormatListBulleted from '@mui/icons-material/FormatListBulleted';
import FormatListNumbered from '@mui/icons-material/FormatListNumbered';
import FormatSize from '@mui/icons-material/FormatSize';
import FormatUnderlined from '@mui/icons-material/FormatUnderlined';
import Redo from '@mui/icons-material/Redo';
import Search from '@mui/icons-material/Search';
import Subscript from '@mui/icons-material/Subscript';
import Superscript from '@mui/icons-material/Superscript';
import Undo from '@mui/icons-material/Undo';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { navigator } from '@/core/navigator';
import { promptText } from '@/widgets/prompt_text';
import { type Format, FormatButtons, FormatTools, HeadingMenu, ToolButton } from '@/widgets/rich_text/format_tools';
import type { QuillNoteEditor } from '@/widgets/rich_text/quill_note_editor';
import { ToolbarMenu } from '@/widgets/rich_text/toolbar_menu';

/**
 * 下标 and 上标 are two values of the one format `script`, so setting one replaces the other.
 */
const characterFormats: readonly Format[] = [
  { label: '粗体', Icon: FormatBold, name: 'bold', value: true },
  { label: '斜体', Icon: FormatItalic, name: 'italic', value: true },
  { label: '下划线', Icon: FormatUnderlined, name: 'underline', value: true },
  { label: '下标', Icon: Subscript, name: 'script', value: 'sub' },
  { label: '上标', Icon: Superscript, name: 'script', value: 'super' },
];
/**
 * A line has one `list` value, so these three exclude each other as well.
 */
const lists: readonly Format[] = [
  { label: '有序列表', Icon: FormatListNumbered, name: 'list', value: 'ordered' },
  { label: '无序列表', Icon: FormatListBulleted, name: 'list', value: 'bullet' },
  { label: '待办项', Icon: Checklist, name: 'list', value: 'unchecked' },
];
/**
 * `false` takes the format away in Quill, so 标准 leaves no size in the document. The order of the
 * keys is the order in the menu.
 */
const sizes = { 小号: 'small', 标准: false, 大号: 'large', 特大: 'huge' };
/**
 * Strike, colours and links have no button here, yet a document can hold them. `list` is left out,
 * so clearing the formats of a list item keeps it in its list.
 */
const clearable = ['size', 'bold', 'italic', 'underline', 'strike', 'script', 'color', 'background', 'link', 'header'];

/** The tools for the text of an idea. */
export const IdeaToolbar = observer(({ editor }: { editor: QuillNoteEditor }) => {
  const { history } = editor.quill;
  // Text without a size has no such entry. The default `false` equals the value of 标准, which is
  // then marked as chosen.
  const { size = false } = editor.formats;
  // Keeps the last search for the next prompt, for as long as the toolbar is mounted. Nothing
  // shown depends on it, so a ref spares a rendering.
  const wanted = useRef('');
  const search = async () => {
    const answer = await promptText({
      title: '搜索',
      hint: '输入要搜索的文字',
      initial: wanted.current,
      confirmLabel: '搜索',
    });
    // A cancelled prompt and an empty answer both end here, and the earlier search is kept.
    if (!answer) return;
    wanted.current = answer;
    // A hit shows itself by being selected in the text, so words are needed just for a miss.
    if (!editor.find(answer)) navigator.snackbar('提示', '没有找到', { position: 'bottom', duration: 2000 });
  };
  return (
    <FormatTools>
      <ToolButton label="撤销" Icon={Undo} onTap={() => history.undo()} />
      <ToolButton label="重做" Icon={Redo} onTap={() => history.redo()} />
      <ToolbarMenu
        label="字号"
        button={<FormatSize />}
        entries={Object.entries(sizes).map(([label, value]) => ({
          label,
          isChosen: value === size,
          onTap: () => editor.format('size', value),
        }))}
      />
      <FormatButtons editor={editor} formats={characterFormats} />
      <ToolButton label="清除格式" Icon={FormatClear} onTap={() => editor.clearFormat(clearable)} />
      <hr />
      <HeadingMenu editor={editor} />
      <hr />
      <FormatButtons editor={editor} formats={lists} />
      <hr />
      <ToolButton label="搜索" Icon={Search} onTap={() => void search()} />
    </FormatTools>
  );
});
