import AutoAwesome from '@mui/icons-material/AutoAwesome';
import { useEffect } from 'react';
import type { Draft } from '@/core/drafts';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import type { TagModel } from '@/models/tag_model';
import { MenuCard, type MenuItem, unsavedSection } from '@/widgets/bar_menu';
import { CardStack, ListCard, ListItem } from '@/widgets/list_card';
import { promptText } from '@/widgets/prompt_text';
import { SheetHeader } from '@/widgets/sheet_header';
import styles from './ai_question_bottom_sheet.module.css';
import { type QuestionMenuItem, SubjectQuestionTemplates } from './subject_question_templates';

interface QuestionSheetOptions {
  /** Empty for the whole note. */
  selectedText: string;
  subjectTag: TagModel | null;
  /** Holds a question of the student's own until it is asked. */
  draft: Draft<{ text: string }>;
  /** The way back to questions and answers of this note that were left unsaved. */
  unsaved: readonly MenuItem[];
  /** The student goes on with the question that the draft holds. */
  isBack: boolean;
}

export interface ChosenQuestion {
  item: QuestionMenuItem;
  /** What the student asks, where the question has no words of its own. */
  wish: string;
}

/** The sheet's result is what the student wants to know, or to come back to. */
export function openAiQuestionSheet(options: QuestionSheetOptions): OverlayHandle<ChosenQuestion | MenuItem> {
  const title = options.selectedText ? '围绕选中内容提问' : '围绕笔记内容提问';
  return navigator.sheet<ChosenQuestion | MenuItem>(
    (sheet) => (
      <>
        <SheetHeader icon={<AutoAwesome />} title={title} sheet={sheet} />
        <AiQuestionBottomSheet sheet={sheet} {...options} />
      </>
    ),
    { label: title },
  );
}

function AiQuestionBottomSheet(props: QuestionSheetOptions & { sheet: OverlayHandle<ChosenQuestion | MenuItem> }) {
  const { sheet, selectedText, subjectTag, draft, isBack } = props;
  // The list below is long, and whoever looks for an answer would not see them at its end.
  const unsaved = unsavedSection(props.unsaved).items;
  const items = SubjectQuestionTemplates.getQuestionItemsBySubject(selectedText !== '', subjectTag);
  const choose = async (item: QuestionMenuItem) => {
    const wish = item.needsInput ? await askForQuestion(selectedText !== '', draft) : '';
    if (wish !== undefined) sheet.close({ item, wish });
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once
  useEffect(() => {
    if (isBack) void choose(items.find(({ needsInput }) => needsInput)!);
  }, []);
  return (
    <>
      {selectedText && (
        <blockquote className={styles.selection}>
          {MarkdownStyleProvider.buildQuestionAnswerMarkdown(selectedText)}
        </blockquote>
      )}
      <CardStack>
        {unsaved.length > 0 && <MenuCard items={unsaved} onChoose={(item) => sheet.close(item)} />}
        <ListCard>
          {items.map((item) => (
            <ListItem
              key={item.title}
              icon={<item.Icon />}
              title={item.title}
              text={item.subtitle}
              onTap={() => void choose(item)}
            />
          ))}
        </ListCard>
      </CardStack>
    </>
  );
}

const askForQuestion = (hasSelection: boolean, draft: QuestionSheetOptions['draft']): Promise<string | undefined> =>
  promptText({
    title: '你的问题',
    text: hasSelection ? '针对所选内容提问' : '针对笔记内容提问',
    hint: '请输入问题...',
    draft,
    lines: 4,
    maxLines: 12,
    confirmLabel: '发送',
  });
