import ArrowDropDown from '@mui/icons-material/ArrowDropDown';
import type SvgIcon from '@mui/material/SvgIcon';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { endWord } from '@/platform/composed_word';
import styles from './format_tools.module.css';
import type { QuillNoteEditor } from './quill_note_editor';
import { ToolbarMenu } from './toolbar_menu';

/** One row of tools at the foot of an editor; it stays above the keyboard and leaves the text its focus. */
export function FormatTools({ children }: { children: ReactNode }) {
  return (
    <div
      role="toolbar"
      aria-label="格式"
      className={styles.toolbar}
      onMouseDown={(event) => {
        event.preventDefault();
        endWord();
      }}
    >
      {children}
    </div>
  );
}

interface ToolButtonProps {
  label: string;
  Icon: typeof SvgIcon;
  isOn?: boolean;
  isAccented?: boolean;
  onTap: () => void;
}

export function ToolButton({ label, Icon, isOn, isAccented, onTap }: ToolButtonProps) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      aria-pressed={isOn}
      className={isAccented ? styles.accented : undefined}
      onClick={onTap}
    >
      <Icon />
    </button>
  );
}

export interface Format {
  label: string;
  Icon: typeof SvgIcon;
  name: string;
  value: unknown;
}

/** Of these a line or character has one out of several; of the others only whether it is there matters. */
const alternatives = ['list', 'script'];

/** Buttons that turn a format on and off. */
export const FormatButtons = observer(({ editor, formats }: { editor: QuillNoteEditor; formats: readonly Format[] }) =>
  formats.map(({ label, Icon, name, value }) => {
    const current = editor.formats[name];
    const isOn = alternatives.includes(name) ? current === value : current !== undefined;
    return <ToolButton key={label} label={label} Icon={Icon} isOn={isOn} onTap={() => editor.toggle(name, value)} />;
  }),
);

const headings = ['正文', '标题1', '标题2', '标题3'];

export const HeadingMenu = observer(({ editor }: { editor: QuillNoteEditor }) => {
  const { header } = editor.formats;
  const level = headings[Number(header)] ? Number(header) : 0;
  return (
    <ToolbarMenu
      label={`段落格式: ${headings[level]}`}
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
  );
});
