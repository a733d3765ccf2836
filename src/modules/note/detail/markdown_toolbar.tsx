/*
 * Draws the row of tools for writing Markdown and reports taps to its owner, holding no state
 * itself. One button switches between writing and preview, the last opens the help, and those
 * between are built from the icon table and hand the snippet of the same name to onInsert.
 * Cancelling mousedown keeps the browser from moving the focus to a button, so the text still has
 * its selection when the snippet arrives.
 */
import Code from '@mui/icons-material/Code';
import Edit from '@mui/icons-material/Edit';
import FormatBold from '@mui/icons-material/FormatBold';
import FormatItalic from '@mui/icons-material/FormatItalic';
import FormatListBulleted from '@mui/icons-material/FormatListBulleted';
import FormatListNumbered from '@mui/icons-material/FormatListNumbered';
import FormatQuote from '@mui/icons-material/FormatQuote';
import HelpOutlineOutlined from '@mui/icons-material/HelpOutlineOutlined';
import HorizontalRule from '@mui/icons-material/HorizontalRule';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import Link from '@mui/icons-material/Link';
import TableChartOutlined from '@mui/icons-material/TableChartOutlined';
import Title from '@mui/icons-material/Title';
import Visibility from '@mui/icons-material/Visibility';
import type SvgIcon from '@mui/material/SvgIcon';
import { showMarkdownHelp } from './markdown_help_guide';
import { type MarkdownSnippet, snippets } from './markdown_snippets';
import styles from './markdown_toolbar.module.css';

/**
 * The key type makes the compiler demand an icon for each snippet and refuse one without a
 * snippet. The order of the keys is the order of the buttons.
 */
const icons: Record<keyof typeof snippets, typeof SvgIcon> = {
  标题: Title,
  粗体: FormatBold,
  斜体: FormatItalic,
  无序列表: FormatListBulleted,
  有序列表: FormatListNumbered,
  代码: Code,
  链接: Link,
  图片: ImageOutlined,
  表格: TableChartOutlined,
  引用: FormatQuote,
  分隔线: HorizontalRule,
};
/**
 * Object.entries gives the keys back as plain strings; the cast restores the names by which
 * snippets can be indexed.
 */
const tools = Object.entries(icons) as [keyof typeof snippets, typeof SvgIcon][];

interface MarkdownToolbarProps {
  isWriting: boolean;
  onToggle: () => void;
  onInsert: (snippet: MarkdownSnippet) => void;
}

/** Stays below the page's bar while the text scrolls, and leaves the text its focus. */
export function MarkdownToolbar({ isWriting, onToggle, onInsert }: MarkdownToolbarProps) {
  // Names what a tap will do, not the present state: while writing, the button says 预览.
  const label = isWriting ? '预览' : '编辑';
  return (
    <div
      role="toolbar"
      aria-label="Markdown"
      className={styles.toolbar}
      data-writing={isWriting || undefined}
      onMouseDown={(event) => event.preventDefault()}
    >
      <div className={styles.row}>
        <button type="button" title={label} aria-label={label} className={styles.mode} onClick={onToggle}>
          {isWriting ? <Visibility /> : <Edit />}
        </button>
        {tools.map(([label, Icon]) => (
          <button key={label} type="button" title={label} aria-label={label} onClick={() => onInsert(snippets[label])}>
            <Icon />
          </button>
        ))}
        <button type="button" title="Markdown帮助" aria-label="Markdown帮助" onClick={showMarkdownHelp}>
          <HelpOutlineOutlined />
        </button>
      </div>
    </div>
  );
}
