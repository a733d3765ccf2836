/*
 * Shows the notes of the running review in a drawer, with a progress ring above a virtual list.
 * Everything is read from the ImmersiveReviewController of the page context, so the drawer keeps
 * no state of its own and is drawn again when the observed review changes. A tap on an entry moves
 * the review to that place and closes the drawer.
 */
import AssignmentTurnedInOutlined from '@mui/icons-material/AssignmentTurnedInOutlined';
import CheckCircle from '@mui/icons-material/CheckCircle';
import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import { cutText } from '@/base/text';
import { wholePercent } from '@/base/whole_percent';
import { navigator, type OverlayHandle } from '@/core/navigator';
import type { NoteModel } from '@/models/note_model';
import { plainTextOf } from '@/models/note_text';
import { EmptyState } from '@/widgets/empty_state';
import { VirtualList } from '@/widgets/list/virtual_list';
import { useService } from '@/widgets/navigation/page_context';
import { SheetHeader } from '@/widgets/sheet_header';
import { ImmersiveReviewController } from './immersive_review_controller';
import styles from './review_list_drawer.module.css';

const previewLength = 40;

/** Lists the notes of the running review beside it. */
export const openReviewList = () =>
  navigator.drawer((drawer) => <ReviewListDrawer drawer={drawer} />, { label: '待复习笔记' });

const ReviewListDrawer = observer(({ drawer }: { drawer: OverlayHandle }) => {
  const review = useService(ImmersiveReviewController);
  // The index marks the current entry and is also where the list starts, so a long review opens at
  // the note being read.
  const { immersiveNotes, currentImmersiveIndex } = review;
  return (
    <div className={styles.drawer}>
      <SheetHeader title="待复习笔记" sheet={drawer} />
      <Progress reviewed={review.reviewedNotes.length} total={immersiveNotes.length} />
      {immersiveNotes.length === 0 ? (
        <EmptyState icon={<AssignmentTurnedInOutlined />} title="已完成所有复习" />
      ) : (
        <VirtualList items={immersiveNotes} keyOf={(note) => note.id!} startAt={currentImmersiveIndex}>
          {(note, index) => (
            <button
              type="button"
              className={styles.entry}
              aria-current={index === currentImmersiveIndex || undefined}
              onClick={() => {
                // The place in the list is the place in `immersiveNotes`, because the list gets
                // that array as it is. Sorting or filtering it for display would make a tap switch
                // to the wrong note.
                review.switchToNote(index);
                drawer.close();
              }}
            >
              <span className={styles.number}>{index + 1}</span>
              <span className={styles.texts}>
                <span translate="no" className={styles.title}>
                  {note.title}
                </span>
                <span className={styles.preview}>{previewOf(note)}</span>
              </span>
              {index === currentImmersiveIndex && <CheckCircle />}
            </button>
          )}
        </VirtualList>
      )}
    </div>
  );
});

function Progress({ reviewed, total }: { reviewed: number; total: number }) {
  // Without notes the division would give NaN, so the ring stands at 0. Otherwise the share goes
  // in as a fraction: 3 of 4 notes pass 0.75.
  const percent = total === 0 ? 0 : wholePercent(reviewed / total);
  return (
    <div className={styles.progress}>
      <div className={styles.ring}>
        <CircularProgress variant="determinate" value={100} className={styles.track} size={48} aria-hidden />
        <CircularProgress variant="determinate" value={percent} size={48} aria-label="复习进度" />
        <span>{percent}%</span>
      </div>
      <div>
        <strong>
          已复习 {reviewed}/{total} 笔记
        </strong>
        <p>{percent === 100 ? '已完成所有复习!' : '继续努力，完成今日复习'}</p>
      </div>
    </div>
  );
}

function previewOf(note: NoteModel): string {
  // Trimming comes before cutting, so that blank space at the start takes none of the preview's
  // length.
  return cutText(plainTextOf(note).trim(), previewLength, '...');
}
