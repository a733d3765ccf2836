/*
 * Lets the user pick one mastery level from the controller's list, or clear the one picked before.
 * Both ways run through the same function, which sets the filter and closes the dialog, so there
 * is no separate confirmation. The choice lives on the controller and not in the dialog.
 */
import CheckCircle from '@mui/icons-material/CheckCircle';
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { navigator, type OverlayHandle } from '@/core/navigator';
import type { TagModel } from '@/models/tag_model';
import { DialogFrame } from '@/widgets/dialogs';
import type { NoteController } from '../../shared/note_controller';
import styles from './mastery_filter_dialog.module.css';

/**
 * Serves as the visible heading and as the label of the overlay, so the two cannot drift apart.
 */
const title = '掌握程度筛选';

export function showMasteryFilterDialog(controller: NoteController): void {
  navigator.dialog((dialog) => <MasteryFilterDialog controller={controller} dialog={dialog} />, { label: title });
}

const MasteryFilterDialog = observer(
  ({ controller, dialog }: { controller: NoteController; dialog: OverlayHandle }) => {
    // A tag filters by that level and null removes the filter. The button that passes null is
    // rendered only while a level is selected.
    const choose = (tag: TagModel | null) => {
      controller.filterByMastery(tag);
      dialog.close();
    };
    return (
      <DialogFrame
        title={title}
        actions={controller.selectedMastery && <Button onClick={() => choose(null)}>清除筛选</Button>}
      >
        <div className={styles.levels}>
          {controller.masteryTags.map((tag) => {
            // Compared through the tag's own equals rather than by identity, so the mark does not
            // require both to be the same object. The selected level is null while none is chosen.
            const isSelected = tag.equals(controller.selectedMastery);
            return (
              <button
                key={tag.id}
                type="button"
                aria-pressed={isSelected}
                className={styles.level}
                onClick={() => choose(tag)}
              >
                {tag.name}
                {isSelected ? (
                  <CheckCircle className={styles.state} />
                ) : (
                  <RadioButtonUnchecked className={styles.state} />
                )}
              </button>
            );
          })}
        </div>
      </DialogFrame>
    );
  },
);
