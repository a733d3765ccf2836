/*
 * Offers the places where an answer can go and hands back the one picked. The fixed list is
 * narrowed by whether text is selected and by the action, then drawn as a sheet. A pick closes the
 * sheet with its value, which the caller awaits as the handle's `result`; the assistant takes
 * undefined as backing out.
 */
import FindReplace from '@mui/icons-material/FindReplace';
import SouthEast from '@mui/icons-material/SouthEast';
import TextRotationNone from '@mui/icons-material/TextRotationNone';
import VerticalAlignBottom from '@mui/icons-material/VerticalAlignBottom';
import VerticalAlignTop from '@mui/icons-material/VerticalAlignTop';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { type SheetChoice, SheetChoices } from '@/widgets/sheet_choices';
import type { NoteAiAction } from './note_ai_prompts';

export type AiInsertPosition = 'replace' | 'atCursor' | 'afterSelection' | 'atBeginning' | 'atEnd';

/**
 * The filter keeps this order, so it is also the order of the choices handed to the sheet.
 */
const positions: readonly SheetChoice<AiInsertPosition>[] = [
  { value: 'replace', Icon: FindReplace, title: '替换选中内容', text: '将选中的文本替换为AI生成的内容' },
  { value: 'atCursor', Icon: TextRotationNone, title: '在光标位置插入', text: '在当前光标位置插入AI生成的内容' },
  { value: 'afterSelection', Icon: SouthEast, title: '在选中内容后插入', text: '在选择的文本后插入AI生成的内容' },
  { value: 'atBeginning', Icon: VerticalAlignTop, title: '在笔记开头插入', text: '将AI生成的内容插入到笔记的最前面' },
  { value: 'atEnd', Icon: VerticalAlignBottom, title: '在笔记末尾插入', text: '将AI生成的内容插入到笔记的最末尾' },
];

/** Asks where an answer shall go. */
export function openNoteAiPositionSheet(hasSelection: boolean, action: NoteAiAction): OverlayHandle<AiInsertPosition> {
  // Without a selection three remain: cursor, beginning and end. A selection adds the place after
  // it, and `improve` on a selection offers all five.
  const choices = positions.filter(({ value }) => {
    if (value === 'replace') return hasSelection && action === 'improve';
    return hasSelection || value !== 'afterSelection';
  });
  return navigator.sheet<AiInsertPosition>(
    (sheet) => (
      <SheetChoices
        title="选择插入位置"
        choices={choices}
        onChoose={(position) => sheet.close(position)}
        sheet={sheet}
      />
    ),
    { label: '选择插入位置' },
  );
}
