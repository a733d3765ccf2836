import { observer } from 'mobx-react-lite';
import { isForWord } from '@/platform/composed_word';
import styles from './editable_sections.module.css';
import { GrowingField } from './growing_field';
import type { NoteDetailController } from './note_detail_controller';

/** A title has one line, however long, so that Enter ends it. */
export const EditableNoteTitleWidget = observer(({ controller }: { controller: NoteDetailController }) => (
  <GrowingField
    // The student has just asked to edit the note.
    autoFocus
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
));
