/*
 * Shows a sheet on which the student picks the kinds of cards to generate, and hands the picked
 * types back through the sheet's handle. chooseCardTypes opens it and returns that handle; the
 * component closes it with the result on confirmation. The only state is the list of kinds that
 * were switched off, from which the checkboxes, the button for all and the confirm button are
 * derived.
 */
import CheckBoxIcon from '@mui/icons-material/CheckBox';
import CheckBoxOutlineBlank from '@mui/icons-material/CheckBoxOutlineBlank';
import Checklist from '@mui/icons-material/Checklist';
import FormatIndentIncrease from '@mui/icons-material/FormatIndentIncrease';
import QuestionAnswer from '@mui/icons-material/QuestionAnswer';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import { type CSSProperties, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { FlashcardType } from '@/models/flashcard_model';
import { SheetActions } from '@/widgets/sheet_actions';
import { SheetHeader } from '@/widgets/sheet_header';
import styles from './flashcard_type_select_sheet.module.css';

/**
 * The order here is the order on the sheet and also that of the returned types, whatever order
 * they were tapped in.
 */
const kinds = [
  {
    type: FlashcardType.fillInBlank,
    name: '填空题',
    text: '测试对关键概念的记忆',
    Icon: FormatIndentIncrease,
    color: '#2196f3',
  },
  {
    type: FlashcardType.multipleChoice,
    name: '选择题',
    text: '检验对知识点的理解',
    Icon: Checklist,
    color: '#4caf50',
  },
  {
    type: FlashcardType.questionAnswer,
    name: '问答题',
    text: '深化对内容的掌握',
    Icon: QuestionAnswer,
    color: 'light-dark(#9c27b0, #ce93d8)',
  },
];

/** Asks which kinds of cards the model is to write; undefined when the student backs out. */
export function chooseCardTypes(selectedText?: string): OverlayHandle<FlashcardType[]> {
  // An empty selection counts as none: the title then speaks of the whole note, and the passage is
  // left out below.
  const title = selectedText ? 'AI将按照如下内容生成题卡' : 'AI将按照笔记内容生成题卡';
  return navigator.sheet<FlashcardType[]>(
    (sheet) => <FlashcardTypeSelectSheet sheet={sheet} title={title} selectedText={selectedText} />,
    { label: title },
  );
}

interface FlashcardTypeSelectSheetProps {
  sheet: OverlayHandle<FlashcardType[]>;
  title: string;
  selectedText?: string;
}

function FlashcardTypeSelectSheet({ sheet, title, selectedText }: FlashcardTypeSelectSheetProps) {
  // Holds what was switched off rather than what is on, so an empty list means that everything is
  // chosen, which is how the sheet opens.
  const [left, setLeft] = useState<readonly FlashcardType[]>([]);
  // With only the second kind switched off, this gives the first and third. Once it is empty,
  // confirming is disabled, so the sheet never closes with an empty list.
  const chosen = kinds.map(({ type }) => type).filter((type) => !left.includes(type));
  // Decides what the button for all does. If nothing is off, it moves every chosen type into left;
  // otherwise it empties left, even if just one kind was missing.
  const hasAll = left.length === 0;
  // Builds a new array each time, since React skips the redraw when it is given the same one
  // again.
  const toggle = (type: FlashcardType) =>
    setLeft(left.includes(type) ? left.filter((other) => other !== type) : [...left, type]);
  return (
    <>
      <SheetHeader title={title} sheet={sheet} />
      <div className={styles.body}>
        {selectedText && (
          <div className={styles.passage}>{MarkdownStyleProvider.buildQuestionAnswerMarkdown(selectedText)}</div>
        )}
        {kinds.map(({ type, name, text, Icon, color }) => (
          <label key={type} htmlFor={type} className={styles.kind} style={{ '--kind': color } as CSSProperties}>
            <span className={styles.icon}>
              <Icon />
            </span>
            <span className={styles.texts}>
              {name}
              <small>{text}</small>
            </span>
            <Checkbox id={type} checked={!left.includes(type)} onChange={() => toggle(type)} />
          </label>
        ))}
        <div>
          <Button
            startIcon={hasAll ? <CheckBoxIcon /> : <CheckBoxOutlineBlank />}
            onClick={() => setLeft(hasAll ? chosen : [])}
          >
            {hasAll ? '取消全选' : '全选'}
          </Button>
        </div>
      </div>
      <SheetActions
        sheet={sheet}
        confirmLabel="生成题卡"
        disabled={chosen.length === 0}
        onConfirm={() => sheet.close(chosen)}
      />
    </>
  );
}
