/*
 * Shows a note's Markdown in two forms, one whose text can be selected and marked, and one for
 * reading. In the first, the toolbar drives the controls, which call back here to read the
 * selection from the rendered element together with the text it was rendered from. Removing a mark
 * changes the stored note and not the view itself.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { annotatedLists } from '@/markdown_text/component_lists';
import { renderBuilders } from '../views/render_builders';
import { TutorMarkdown } from '../views/tutor_markdown';
import type { TutorMarkdownConfig } from '../views/tutor_markdown_config';
import { markBuilder } from './mark_view';
import { readNoteSelection } from './note_selection';
import styles from './note_views.module.css';
import { removeMark } from './remove_mark';
import { CustomTextSelectionControls } from './selection_controls';
import { SelectionToolbar } from './selection_toolbar';

interface InteractiveMarkdownProps {
  text: string;
  noteId: number;
}

/** A note in which text can be selected and marks can be removed. */
export function InteractiveMarkdown({ text, noteId }: InteractiveMarkdownProps) {
  const view = useRef<HTMLDivElement>(null);
  const shown = useRef(text);
  // The controls outlive a rendering, so their callback needs a ref to see later texts. A layout
  // effect sets it in the same commit as the new elements, before a selection event could pair
  // them with the old text.
  useLayoutEffect(() => {
    shown.current = text;
  }, [text]);
  // Built once, since the toolbar follows the selection anew whenever it gets other controls. The
  // first `noteId` stays in both objects, so another note needs another instance of the component.
  const [{ controls, config }] = useState(() => {
    const config: TutorMarkdownConfig = {
      ...annotatedLists,
      ...renderBuilders,
      markBuilder: markBuilder((...mark) => void removeMark(noteId, ...mark)),
      selectable: true,
    };
    const controls = new CustomTextSelectionControls(noteId, () => readNoteSelection(view.current, shown.current));
    return { controls, config };
  });
  return (
    <div className={styles.interactive}>
      <TutorMarkdown ref={view} text={text} config={config} />
      <SelectionToolbar controls={controls} />
    </div>
  );
}

const readingConfig: TutorMarkdownConfig = { ...annotatedLists, ...renderBuilders, markBuilder: markBuilder() };

/** A note set like a book. Its marks stay as they are. */
export function ReadingMarkdown({ text }: { text: string }) {
  // `void` keeps the promise from being returned to React, which takes a returned value for a
  // cleanup function.
  useEffect(() => void import('@fontsource-variable/noto-serif-sc'), []);
  return <TutorMarkdown text={text} config={readingConfig} className={styles.reading} />;
}
