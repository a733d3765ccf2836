/*
 * Draws an annotation as its words plus a sign for operations that have an icon, and opens what
 * belongs to it on a tap. The interactive builder wraps the shared words in a span whose click
 * handler goes to openMark, and that chooses between a feature's screen and the markup menu. The
 * still builder draws the same words without a handler, so its sign is a plain span.
 */
import AutoAwesome from '@mui/icons-material/AutoAwesome';
import AutoAwesomeMotionOutlined from '@mui/icons-material/AutoAwesomeMotionOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import Link from '@mui/icons-material/Link';
import type SvgIcon from '@mui/material/SvgIcon';
import type { ReactNode } from 'react';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { MarkdownOperation, operationDisplayNames } from '@/markdown_text/markup_format';
import type { MarkContent } from '@/markdown_text/types';
import { pressedByKeys } from '@/widgets/press_handlers';
import type { TutorMarkdownConfig } from '../views/tutor_markdown_config';
import styles from './mark_view.module.css';
import { type RemoveMark, showMarkupMenu } from './markup_menu';
import { findScreen, IdeaScreens, QuestionScreens } from './note_screens';

/**
 * Null means no sign, so the passage itself has to take the keyboard in the interactive form.
 */
const icons: Record<MarkdownOperation, typeof SvgIcon | null> = {
  highlight: null,
  idea: LightbulbOutlined,
  flashcard: AutoAwesomeMotionOutlined,
  question: AutoAwesome,
  association: Link,
};

/** Draws the annotations of a note. */
export function markBuilder(remove?: RemoveMark): TutorMarkdownConfig['markBuilder'] {
  return (mark, passage, questionNumber) => (
    <MarkView mark={mark} questionNumber={questionNumber} remove={remove}>
      {passage}
    </MarkView>
  );
}

/** Draws them as they are, where a tap on the text does something else. */
export const stillMarkBuilder: TutorMarkdownConfig['markBuilder'] = ({ operation }, passage, questionNumber) => (
  <span className={styles.mark} data-mark={operation}>
    <MarkedWords {...{ operation, questionNumber }}>{passage}</MarkedWords>
  </span>
);

interface MarkedWordsProps {
  operation: MarkdownOperation;
  questionNumber: number;
  children: ReactNode;
}

/**
 * The sign button has no click handler of its own; its click bubbles up to the outer span, as one
 * on the words does.
 */
function MarkView({ mark, remove, ...words }: Omit<MarkedWordsProps, 'operation'> & MarkActions) {
  // Only a selection that holds something stops the tap: where getSelection gives null, undefined
  // !== false still opens the mark.
  const onClick = () => {
    // The end of a selection is no tap.
    if (document.getSelection()?.isCollapsed !== false) void openMark(mark, remove);
  };
  return (
    <span className={styles.mark} data-mark={mark.operation} onClick={onClick}>
      <MarkedWords operation={mark.operation} isButton {...words} />
    </span>
  );
}

interface MarkActions {
  mark: MarkContent;
  remove?: RemoveMark;
}

function MarkedWords({ operation, questionNumber, isButton, children }: MarkedWordsProps & { isButton?: boolean }) {
  const Icon = icons[operation];
  // Null for a highlight. A number of 0 draws no sup, so 2 shows the icon with a 2 and 0 shows the
  // icon alone.
  const sign = Icon && (
    <>
      <Icon />
      {questionNumber > 0 && <sup>{questionNumber}</sup>}
    </>
  );
  return (
    <>
      <span className={styles.passage} {...(isButton && !sign && pressedByKeys)}>
        {children}
      </span>
      {sign && isButton && (
        <button type="button" className={styles.sign} aria-label={operationDisplayNames[operation]}>
          {sign}
        </button>
      )}
      {sign && !isButton && <span className={styles.sign}>{sign}</span>}
    </>
  );
}

async function openMark(mark: MarkContent, remove?: RemoveMark): Promise<void> {
  const { operation, id, passage } = mark;
  try {
    if (operation === MarkdownOperation.idea) {
      // Takes the first run of digits, so idea-42 opens 42; an id without digits gives undefined
      // and ends in a notice.
      const ideaId = /\d+/.exec(id)?.[0];
      if (ideaId) await findScreen(IdeaScreens)?.open(Number(ideaId), passage);
      else tell('无法获取想法详情');
    } else if (operation === MarkdownOperation.question) {
      // Where there is no screen, findScreen has already told the student and the optional call
      // simply ends.
      await findScreen(QuestionScreens)?.open(Number(id), passage);
    } else {
      showMarkupMenu(mark, remove);
    }
  } catch (error) {
    log('打开标记详情失败: ', error);
    tell(operation === MarkdownOperation.idea ? '打开想法详情失败' : '打开问题详情失败');
  }
}

const tell = (message: string) => navigator.snackbar('提示', message, { position: 'bottom', duration: 4000 });
