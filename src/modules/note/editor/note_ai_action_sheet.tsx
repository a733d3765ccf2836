/*
 * Offers the actions of the writing assistant in a sheet and hands the choice back as the sheet's
 * result. Most actions close the sheet at once, while a question is first asked for in a prompt on
 * top of it. Answers left unsaved appear as further entries, and choosing one closes the sheet
 * with that entry instead of a request.
 */
import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import Expand from '@mui/icons-material/Expand';
import HelpOutlineOutlined from '@mui/icons-material/HelpOutlineOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import ShortText from '@mui/icons-material/ShortText';
import TextFormat from '@mui/icons-material/TextFormat';
import type { Draft } from '@/core/drafts';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { MenuCard, type MenuItem, unsavedSection } from '@/widgets/bar_menu';
import { promptText } from '@/widgets/prompt_text';
import { type SheetChoice, SheetChoices } from '@/widgets/sheet_choices';
import type { NoteAiAction } from './note_ai_prompts';

export interface NoteAiRequest {
  action: NoteAiAction;
  /** May be empty. */
  question?: string;
}

/**
 * These work on a passage, so they are left out when nothing is selected.
 */
const needsSelection: readonly SheetChoice<NoteAiAction>[] = [
  { value: 'explain', Icon: LightbulbOutlined, title: '解释所选内容', text: '获取概念说明或深入解析' },
  { value: 'improve', Icon: TextFormat, title: '改进表达', text: '优化所选文本的语言表达' },
  { value: 'expand', Icon: Expand, title: '拓展想法', text: '基于选中内容提供更多相关观点' },
  { value: 'summarize', Icon: ShortText, title: '总结内容', text: '提炼所选文本的关键要点' },
];
/**
 * The selection changes only the descriptions here, not the actions. With one the sheet has 6
 * choices, without one these 2.
 */
const always = (hasSelection: boolean): readonly SheetChoice<NoteAiAction>[] => [
  {
    value: 'continue',
    Icon: AutoAwesomeOutlined,
    title: '继续写作',
    text: hasSelection ? '接着所选内容继续写' : '从当前位置继续写作',
  },
  {
    value: 'ask',
    Icon: HelpOutlineOutlined,
    title: '询问问题',
    text: hasSelection ? '针对所选内容提问' : '输入问题获得答案',
  },
];

interface NoteAiActionSheetOptions {
  hasSelection: boolean;
  /** Holds the student's question until it is asked. */
  draft: Draft<{ text: string }>;
  /** The way back to answers that were left unsaved. */
  unsaved: readonly MenuItem[];
}

/** Offers what the assistant can do. The sheet's result is undefined when the student wants none of it. */
export function openNoteAiActionSheet(options: NoteAiActionSheetOptions): OverlayHandle<NoteAiRequest | MenuItem> {
  // The result is one of two kinds, and the caller has to tell a request from an entry for an
  // unsaved answer.
  return navigator.sheet<NoteAiRequest | MenuItem>((sheet) => <NoteAiActionSheet sheet={sheet} {...options} />, {
    label: 'AI助手',
  });
}

function NoteAiActionSheet({
  sheet,
  hasSelection,
  draft,
  unsaved,
}: NoteAiActionSheetOptions & { sheet: OverlayHandle<NoteAiRequest | MenuItem> }) {
  // The sheet stays open beneath the prompt, because closing it early would settle its result
  // without the question.
  const choose = async (action: NoteAiAction) => {
    if (action !== 'ask') {
      sheet.close({ action });
      return;
    }
    const question = await promptText({
      title: '你的问题',
      label: '针对所选内容提问',
      hint: '请输入你的问题...',
      draft,
      lines: 4,
      // Lets an empty question through, which the request allows.
      accepts: () => true,
    });
    // Only undefined means that the prompt was left; then the sheet stays for another choice. A
    // plain truth test would treat an empty question the same way.
    if (question !== undefined) sheet.close({ action, question });
  };
  return (
    <SheetChoices
      icon={<AutoAwesomeOutlined />}
      title="AI助手"
      choices={[...(hasSelection ? needsSelection : []), ...always(hasSelection)]}
      onChoose={choose}
      sheet={sheet}
    >
      {unsaved.length > 0 && <MenuCard {...unsavedSection(unsaved)} onChoose={(item) => sheet.close(item)} />}
    </SheetChoices>
  );
}
