import type { CSSProperties, ReactElement } from 'react';
import { annotatedLists, answerLists, baseLists } from '@/markdown_text/component_lists';
import styles from './markdown_style_provider.module.css';
import { stillMarkBuilder } from './marks/mark_view';
import { InteractiveMarkdown, ReadingMarkdown } from './marks/note_views';
import { highlightBuilder, renderBuilders } from './views/render_builders';
import { TutorMarkdown } from './views/tutor_markdown';
import type { TutorMarkdownConfig } from './views/tutor_markdown_config';

const answerConfig: TutorMarkdownConfig = { ...answerLists, ...renderBuilders, highlightBuilder };
/** For a page on which an answer is kept: its words can be selected, and its code is copied with a tap. */
const keptAnswerConfig: TutorMarkdownConfig = { ...answerConfig, codeBuilder: undefined, selectable: true };
const supplementConfig: TutorMarkdownConfig = { ...baseLists, ...renderBuilders };
const previewConfig: TutorMarkdownConfig = { ...annotatedLists, ...renderBuilders, markBuilder: stillMarkBuilder };

interface QuestionAnswerOptions {
  style?: CSSProperties;
  textAlign?: CSSProperties['textAlign'];
  isGrowing?: boolean;
  /** The words of a search, to be marked. Keep the list from one render to the next. */
  words?: readonly string[];
}

/** Makes every Markdown view of the application. */
export class MarkdownStyleProvider {
  /**
   * What the model wrote, and cards. A given style replaces the usual one whole. Of an answer that is still growing,
   * half a formula at the end is left out.
   */
  static buildQuestionAnswerMarkdown(
    text: string,
    { style, textAlign, isGrowing, words }: QuestionAnswerOptions = {},
  ): ReactElement {
    return (
      <TutorMarkdown
        text={text}
        isGrowing={isGrowing}
        words={words}
        config={answerConfig}
        className={style ? styles.answer : `${styles.answer} ${styles.answerText}`}
        style={textAlign ? { ...style, textAlign } : style}
      />
    );
  }

  /** The same with words that can be selected, and code that has a button to copy it. */
  static buildKeptAnswerMarkdown(text: string): ReactElement {
    return <TutorMarkdown text={text} config={keptAnswerConfig} className={`${styles.answer} ${styles.answerText}`} />;
  }

  /** Supplements; annotation marks stay text. */
  static buildSupplementNoteMarkdown(text: string): ReactElement {
    return <TutorMarkdown text={text} config={supplementConfig} className={styles.supplement} />;
  }

  /** A note that is being edited, with its marks. */
  static buildPreviewMarkdown(text: string): ReactElement {
    return <TutorMarkdown text={text} config={previewConfig} className={styles.supplement} />;
  }

  /** A note on its own page: its text can be selected and its marks removed. The page follows the store. */
  static buildInteractiveMarkdown(text: string, noteId: number): ReactElement {
    return <InteractiveMarkdown key={noteId} text={text} noteId={noteId} />;
  }

  /** A note to read, with its marks. */
  static buildReadingModeMarkdownWithMarkup(text: string): ReactElement {
    return <ReadingMarkdown text={text} />;
  }
}
