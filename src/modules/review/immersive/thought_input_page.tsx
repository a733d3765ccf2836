import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { Draft } from '@/core/drafts';
import { navigator, type PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppPage } from '@/widgets/app_page';
import { LoadingState } from '@/widgets/loading_state';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { savedByKey } from '@/widgets/navigation/use_save_key';
import { ImmersiveReviewController } from './immersive_review_controller';
import styles from './thought_input_page.module.css';

/** Takes down a thought about the note that is being reviewed. */
const ThoughtInputPage = observer(() => {
  const review = useService(ImmersiveReviewController);
  return review.isLoading && !review.currentNote ? <LoadingState /> : <ThoughtEditor review={review} />;
});

function ThoughtEditor({ review }: { review: ImmersiveReviewController }) {
  const page = usePage();
  const [draft] = useState(() => new Draft(`note/${review.currentNote?.id}/thought`, { text: '' }));
  const [text, setText] = useState(draft.initial.text);
  const [isSaving, setSaving] = useState(false);
  const save = async () => {
    if (!text) return;
    setSaving(true);
    const isSaved = await review.saveThought(text, draft.name);
    setSaving(false);
    if (isSaved) {
      draft.end();
      page.close();
      navigator.snackbar('提示', '想法保存成功');
    } else {
      navigator.snackbar('保存失败', '想法未能保存，请重试', { tone: 'error' });
    }
  };
  return (
    <AppPage
      title="记录想法"
      isFixed
      actions={
        <Button loading={isSaving} onClick={save} {...savedByKey}>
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
        readOnly={isSaving}
        onChange={({ target }) => {
          setText(target.value);
          draft.keep(() => ({ text: target.value }));
        }}
      />
    </AppPage>
  );
}

export const page: PageDefinition = {
  view: ThoughtInputPage,
  binding: (handle) => {
    if (registry.isRegistered(ImmersiveReviewController)) return;
    registry.put(ImmersiveReviewController, new ImmersiveReviewController(handle));
  },
};
