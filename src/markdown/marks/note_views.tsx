import { observer } from 'mobx-react-lite';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { annotatedLists } from '@/markdown_text/component_lists';
import { usePage } from '@/widgets/navigation/page_context';
import { renderBuilders } from '../views/render_builders';
import { TutorMarkdown } from '../views/tutor_markdown';
import type { TutorMarkdownConfig } from '../views/tutor_markdown_config';
import { markBuilder } from './mark_view';
import { MarkdownContentController } from './markdown_content_controller';
import { markPassage, readNoteSelection } from './note_selection';
import styles from './note_views.module.css';
import { CustomTextSelectionControls } from './selection_controls';
import { SelectionToolbar } from './selection_toolbar';

interface InteractiveMarkdownProps {
  text: string;
  noteId: number;
}

/** A note in which text can be selected and marks can be removed. It shows what is stored, whoever changes it. */
export const InteractiveMarkdown = observer(({ text, noteId }: InteractiveMarkdownProps) => {
  const page = usePage();
  const view = useRef<HTMLDivElement>(null);
  const [{ note, controls, config }] = useState(() => {
    const note = page.scope.find(MarkdownContentController, noteId);
    const config: TutorMarkdownConfig = {
      ...annotatedLists,
      ...renderBuilders,
      markBuilder: markBuilder(note.removeMarkup),
      selectable: true,
    };
    const controls = new CustomTextSelectionControls(
      noteId,
      () => readNoteSelection(view.current, note.content),
      (...mark) => markPassage(note, ...mark),
    );
    return { note, controls, config };
  });
  const { isProcessing, content } = note;
  // Before the first painting, so that the text is there at once.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a text given while a mark was written is taken afterwards
  useLayoutEffect(() => note.follow(text, noteId), [note, text, noteId, isProcessing]);
  return (
    <div className={styles.interactive}>
      <TutorMarkdown ref={view} text={content} config={config} />
      <SelectionToolbar controls={controls} />
    </div>
  );
});

const readingConfig: TutorMarkdownConfig = { ...annotatedLists, ...renderBuilders, markBuilder: markBuilder() };

/** A note set like a book. Its marks stay as they are. */
export function ReadingMarkdown({ text }: { text: string }) {
  useEffect(() => void import('@fontsource-variable/noto-serif-sc'), []);
  return <TutorMarkdown text={text} config={readingConfig} className={styles.reading} />;
}
