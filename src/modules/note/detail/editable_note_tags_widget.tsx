/*
 * Shows a note's subject and its level of mastery side by side, each as a chip or, where there is
 * none, as a button to choose one. Choosing happens in dialogs and removing in the controller; the
 * observer then shows what the edited tags have become.
 */
import { observer } from 'mobx-react-lite';
import { TagCategory, type TagModel } from '@/models/tag_model';
import { Chip } from '@/widgets/chips';
import styles from './editable_sections.module.css';
import type { NoteDetailController } from './note_detail_controller';
import { masteryColor, showMasterySelectionDialog, showSubjectSelectionDialog } from './tag_dialogs';

export const EditableNoteTagsWidget = observer(({ controller }: { controller: NoteDetailController }) => {
  // The first tag of a category counts. Tags of other categories, such as custom ones, don't
  // appear here.
  const find = (category: TagCategory) => controller.editedTags.find((tag) => tag.category === category);
  const subject = find(TagCategory.subject);
  const mastery = find(TagCategory.mastery);
  return (
    <section>
      <h2 className={styles.heading}>标签</h2>
      <div className={`${styles.box} ${styles.halves}`}>
        <Half
          label="学科"
          hint="+ 选择学科"
          tag={subject}
          onTap={() => showSubjectSelectionDialog(controller)}
          onRemove={controller.removeTag}
        />
        <Half
          label="掌握程度"
          hint="+ 选择程度"
          tag={mastery}
          color={mastery && masteryColor(mastery)}
          onTap={() => showMasterySelectionDialog(controller)}
          onRemove={controller.removeTag}
        />
      </div>
    </section>
  );
});

interface HalfProps {
  label: string;
  hint: string;
  tag: TagModel | undefined;
  /**
   * Left out for subjects, and undefined as long as no level is chosen.
   */
  color?: string;
  onTap: () => void;
  /**
   * The controller's `removeTag` is passed as it is, so it must work without being called on the
   * controller.
   */
  onRemove: (tag: TagModel) => void;
}

/**
 * A tap on the chip opens the same dialog as the empty button, so a tag can be exchanged without
 * removing it first.
 */
function Half({ label, hint, tag, color, onTap, onRemove }: HalfProps) {
  return (
    <div className={styles.half}>
      <small>{label}</small>
      {tag ? (
        <Chip color={color} onTap={onTap} onRemove={() => onRemove(tag)}>
          {tag.name}
        </Chip>
      ) : (
        <button type="button" className={styles.add} onClick={onTap}>
          {hint}
        </button>
      )}
    </div>
  );
}
