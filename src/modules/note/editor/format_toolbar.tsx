import ArrowDropDown from '@mui/icons-material/ArrowDropDown';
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
import type SvgIcon from '@mui/material/SvgIcon';
import { observer } from 'mobx-react-lite';
import { promptText } from '@/widgets/dialogs';
import styles from './format_toolbar.module.css';
import type { QuillNoteEditor } from './quill_note_editor';
import { ToolbarMenu } from './toolbar_menu';

interface Format {
  label: string;
  Icon: typeof SvgIcon;
  name: string;
  value: unknown;
}

const characterFormats: readonly Format[] = [
  { label: '粗体', Icon: FormatBold, name: 'bold', value: true },
  { label: '高亮', Icon: Highlight, name: 'background', value: '#fffde7' },
  { label: '斜体', Icon: FormatItalic, name: 'italic', value: true },
  { label: '下划线', Icon: FormatUnderlined, name: 'underline', value: true },
  { label: '删除线', Icon: StrikethroughS, name: 'strike', value: true },
];
const lineFormats: readonly Format[] = [
  { label: '无序列表', Icon: FormatListBulleted, name: 'list', value: 'bullet' },
  { label: '有序列表', Icon: FormatListNumbered, name: 'list', value: 'ordered' },
  { label: '待办项', Icon: Checklist, name: 'list', value: 'checked' },
  { label: '引用', Icon: FormatQuote, name: 'blockquote', value: true },
];
const headings = ['正文', '标题1', '标题2', '标题3'];

/** One row of tools at the foot of the editor; it stays above the keyboard and leaves the text its focus. */
export const FormatToolbar = observer(({ editor, onAskAi }: { editor: QuillNoteEditor; onAskAi: () => void }) => {
  const { formats } = editor;
  const level = headings[Number(formats.header)] ? Number(formats.header) : 0;
  const buttons = (group: readonly Format[]) =>
    group.map((format) => <FormatButton key={format.label} editor={editor} {...format} />);
  return (
    <div
      role="toolbar"
      aria-label="格式"
      className={styles.toolbar}
      onMouseDown={(event) => {
        event.preventDefault();
        editor.endComposition();
      }}
    >
      <button type="button" title="AI助手" aria-label="AI助手" className={styles.accented} onClick={onAskAi}>
        <AutoAwesome />
      </button>
      <hr />
      {buttons(characterFormats)}
      <hr />
      <ToolbarMenu
        label="段落格式"
        className={level > 0 ? styles.accented : undefined}
        button={
          <>
            {headings[level]}
            <ArrowDropDown />
          </>
        }
        entries={headings.map((label, index) => ({
          label,
          isChosen: index === level,
          onTap: () => editor.format('header', index || false),
        }))}
      />
      <hr />
      {buttons(lineFormats)}
      <hr />
      <button
        type="button"
        title="链接"
        aria-label="链接"
        aria-pressed={'link' in formats}
        onClick={() => void askForLink(editor)}
      >
        <InsertLink />
      </button>
      <button type="button" title="清除格式" aria-label="清除格式" onClick={() => editor.clearFormat()}>
        <FormatClear />
      </button>
      <ToolbarMenu
        label="更多工具"
        button={<MoreHoriz />}
        entries={[
          { label: '清空内容', onTap: () => editor.clearContent() },
          { label: '增加缩进', onTap: () => editor.changeIndent(1) },
          { label: '减少缩进', onTap: () => editor.changeIndent(-1) },
        ]}
      />
    </div>
  );
});

async function askForLink(editor: QuillNoteEditor): Promise<void> {
  const initial = String(editor.formats.link ?? '');
  const address = await editor.ask(() =>
    promptText({ title: '插入链接', label: '链接地址', hint: '输入URL', initial, accepts: () => true }),
  );
  if (address) editor.setLink(address);
}

const FormatButton = observer(({ editor, label, Icon, name, value }: Format & { editor: QuillNoteEditor }) => {
  const current = editor.formats[name];
  const isOn = name === 'list' ? current === value : current !== undefined;
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      aria-pressed={isOn}
      onClick={() => editor.toggle(name, value)}
    >
      <Icon />
    </button>
  );
});
