import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { isForWord } from '@/platform/composed_word';
import { useFieldHeight } from '@/widgets/use_field_height';
import styles from './editable_sections.module.css';
import type { NoteDetailController } from './note_detail_controller';

/** A title has one line, however long, so that Enter ends it. */
export const EditableNoteTitleWidget = observer(({ controller }: { controller: NoteDetailController }) => {
  const field = useRef<HTMLTextAreaElement>(null);
  useFieldHeight(field);
  return (
    <textarea
      ref={field}
      translate="no"
      data-shown="as-typed"
      // biome-ignore lint/a11y/noAutofocus: the student has just asked to edit the note
      autoFocus
      rows={1}
      className={styles.title}
      aria-label="标题"
      placeholder="添加标题..."
      autoCapitalize="sentences"
      enterKeyHint="done"
      value={controller.editedTitle}
      onFocus={({ target }) => {
        if (target.selectionEnd === 0) target.setSelectionRange(target.value.length, target.value.length);
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || isForWord(event.nativeEvent)) return;
        event.preventDefault();
        event.currentTarget.blur();
      }}
      onChange={(event) => controller.updateTitle(event.target.value.replace(/\n+/g, ' '))}
    />
  );
});
