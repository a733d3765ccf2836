/*
 * Lets the student write down a thought about the note under review and stores it through the
 * ImmersiveReviewController. The binding at the end makes sure that such a controller is
 * registered. The typed text lives in a draft named after the note, and the page closes only when
 * a save has succeeded, so a failed one leaves the text in the field.
 */
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { navigator, type PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { InspirationModel } from '@/models/inspiration_model';
import { AppPage } from '@/widgets/app_page';
import { LoadingState } from '@/widgets/loading_state';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { savedByKey } from '@/widgets/navigation/use_save_key';
import { useTypedText } from '@/widgets/use_typed_text';
import { ImmersiveReviewController } from './immersive_review_controller';
import styles from './thought_input_page.module.css';

/** Takes down a thought about the note that is being reviewed. */
const ThoughtInputPage = observer(() => {
  const review = useService(ImmersiveReviewController);
  // The editor waits for the note while the review is loading, because the name of its draft
  // contains the note's id.
  return review.isLoading && !review.currentNote ? <LoadingState /> : <ThoughtEditor review={review} />;
});

const ThoughtEditor = observer(({ review }: { review: ImmersiveReviewController }) => {
  const page = usePage();
  const { draft, text, type, save } = useTypedText(`note/${review.currentNote?.id}/thought`, { isProse: true });
  // Keeps the thought that a save has made and hands it to the next save as `made`. A ref is
  // enough, as nothing drawn depends on it.
  const thought = useRef<InspirationModel | null>(null);
  const submit = async () => {
    // An empty text is not sent, and a second tap during a save starts no other one.
    if (!text || draft.isSaving) return;
    const isSaved = await save(async (text) => {
      // Emptied while it was being stored.
      if (!text) return false;
      // Null means that nothing was stored. The message is shown here, and the false result keeps
      // the page open.
      const made = await review.saveThought(text, { made: thought.current, draft: draft.name });
      if (made) thought.current = made;
      else navigator.snackbar('保存失败', '想法未能保存，请重试', { tone: 'error' });
      return made !== null;
    });
    if (!isSaved) return;
    page.close();
    navigator.snackbar('提示', '想法保存成功');
  };
  return (
    <AppPage
      title="记录想法"
      isFixed
      actions={
        <Button loading={draft.isSaving} onClick={submit} {...savedByKey}>
          保存
        </Button>
      }
    >
      <textarea
        translate="no"
        data-shown="as-typed"
        className={styles.field}
        placeholder="写下你的想法..."
        aria-label="想法"
        value={text}
        onChange={({ target }) => type(target.value)}
      />
    </AppPage>
  );
});

export const page: PageDefinition = {
  view: ThoughtInputPage,
  binding: (handle) => {
    // Opened from a running review, the page shares its controller and with it the current note.
    // Only without one does it make its own, tied to this page's handle.
    if (registry.isRegistered(ImmersiveReviewController)) return;
    registry.put(ImmersiveReviewController, new ImmersiveReviewController(handle));
  },
};
