import { observer } from 'mobx-react-lite';
import type { NoteController } from '../../shared/note_controller';
import styles from './subject_bar_room.module.css';

/** Is as high as the subject bar that will stand here, so that no card moves away from the finger when it comes. */
export const SubjectBarRoom = observer(({ controller }: { controller: NoteController }) => {
  // Without notes there are no subjects to come.
  if (controller.list.hasLoaded && controller.list.isEmpty) return null;
  return (
    <div className={controller.isSubjectBarExpanded ? styles.expanded : styles.folded}>
      {controller.hasSubjectFailure ? (
        <button type="button" className={styles.retry} onClick={() => void controller.loadSubjects()}>
          学科导航加载失败，点击重试
        </button>
      ) : (
        <span className={styles.text}>正在加载学科导航...</span>
      )}
    </div>
  );
});
