/*
 * Draws the menu of an immersive review: buttons to leave and to see the summary, and below them a
 * panel with the position in the review and the actions for the current note. The state lives in
 * the ImmersiveReviewController that is handed down as `review`; the parts observe it, and their
 * buttons call its methods or open a dialog, a drawer or a page. The ref of the rating button
 * comes from the caller and passes through `Actions` to the DOM button.
 */
import Add from '@mui/icons-material/Add';
import ArrowBack from '@mui/icons-material/ArrowBack';
import ArrowBackIos from '@mui/icons-material/ArrowBackIosNew';
import ArrowForwardIos from '@mui/icons-material/ArrowForwardIos';
import AutoGraph from '@mui/icons-material/AutoGraph';
import CheckCircle from '@mui/icons-material/CheckCircle';
import FormatListBulleted from '@mui/icons-material/FormatListBulleted';
import FormatSize from '@mui/icons-material/FormatSize';
import Remove from '@mui/icons-material/Remove';
import StyleOutlined from '@mui/icons-material/StyleOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import { observer } from 'mobx-react-lite';
import type { ReactNode, Ref } from 'react';
import { navigator } from '@/core/navigator';
import { DialogFrame } from '@/widgets/dialogs';
import { usePage } from '@/widgets/navigation/page_context';
import type { ImmersiveReviewController } from './immersive_review_controller';
import { rateNote } from './mastery_dialog';
import { showNoteFlashcards } from './note_flashcards';
import { openReviewList } from './review_list_drawer';
import styles from './review_menu.module.css';

interface ReviewProps {
  review: ImmersiveReviewController;
}

interface ReviewMenuProps extends ReviewProps {
  /** The button that rates the note. */
  ratingButton: Ref<HTMLButtonElement>;
}

/** Lies below the screen until it is called. */
export const ReviewMenu = observer(({ review, ratingButton }: ReviewMenuProps) => {
  const { showBottomMenu } = review;
  const page = usePage();
  // The menu stays mounted while it is hidden, so the ref of the rating button is already set when
  // `useMenuKeys` checks it before opening. `inert` keeps the hidden buttons from taking focus or
  // clicks. Clicks in the panel stop there and don't reach the click handlers of the elements
  // around the menu.
  return (
    <div className={styles.menu} inert={!showBottomMenu} data-shown={showBottomMenu || undefined}>
      <div className={styles.above}>
        <IconButton aria-label="退出复习" title="退出复习" onClick={() => void page.back()}>
          <ArrowBack />
        </IconButton>
        <IconButton aria-label="复习总结" title="复习总结" onClick={() => navigator.toNamed('/review_summary')}>
          <AutoGraph />
        </IconButton>
      </div>
      <div className={styles.panel} onClick={(event) => event.stopPropagation()}>
        <Position review={review} />
        <Actions review={review} ratingButton={ratingButton} />
      </div>
    </div>
  );
});

const Position = observer(({ review }: ReviewProps) => {
  // `switchToNote` is taken off the controller and called on its own, so it must not depend on
  // being called as a method of `review`.
  const { currentImmersiveIndex: index, switchToNote } = review;
  // The index counts from 0 and the display from 1: at index 1 of 5 notes the text reads 2 / 5 and
  // the bar stands at 40. The buttons are disabled at index 0 and at index 4, which keeps the
  // steps inside the list.
  const { length } = review.immersiveNotes;
  return (
    <>
      <div className={styles.count}>
        {index + 1} / {length}
      </div>
      <div className={styles.position}>
        <IconButton size="small" aria-label="上一条" disabled={index === 0} onClick={() => switchToNote(index - 1)}>
          <ArrowBackIos fontSize="inherit" />
        </IconButton>
        <LinearProgress variant="determinate" value={((index + 1) / length) * 100} aria-label="复习进度" />
        <IconButton
          size="small"
          aria-label="下一条"
          disabled={index === length - 1}
          onClick={() => switchToNote(index + 1)}
        >
          <ArrowForwardIos fontSize="inherit" />
        </IconButton>
      </div>
    </>
  );
});

const Actions = observer(({ review, ratingButton }: ReviewMenuProps) => {
  const note = review.currentNote;
  // Without a note there is no rating button either, so its ref is empty and `useMenuKeys` lets
  // Enter pass.
  if (!note) return null;
  // A reviewed note can be rated again: its button changes the label and turns pale but stays
  // enabled.
  const isReviewed = review.isNoteReviewCompleted(note);
  return (
    <div className={styles.actions}>
      <Action
        ref={ratingButton}
        label={isReviewed ? '重新评价' : '完成'}
        isPale={isReviewed}
        onTap={() => void rateNote(review, note)}
      >
        <CheckCircle />
      </Action>
      <Action label="字体" onTap={() => showFontSizeDialog(review)}>
        <FormatSize />
      </Action>
      <Action label="题卡" isDisabled={!review.noteHasFlashcards} onTap={() => void showNoteFlashcards(note.id!)}>
        <StyleOutlined />
      </Action>
      <Action label="列表" onTap={openReviewList}>
        <FormatListBulleted />
      </Action>
    </div>
  );
});

interface ActionProps {
  /**
   * Arrives as an ordinary prop and is set on the button itself. Only the rating action passes
   * one.
   */
  ref?: Ref<HTMLButtonElement>;
  label: string;
  /**
   * Gives the look of a disabled action while the button still takes taps.
   */
  isPale?: boolean;
  isDisabled?: boolean;
  onTap: () => void;
  children: ReactNode;
}

/**
 * Pale and disabled actions share one mark for the styles. `|| undefined` leaves the attribute out
 * altogether, where false would be written as the text "false".
 */
const Action = ({ ref, label, isPale, isDisabled, onTap, children }: ActionProps) => (
  <button
    ref={ref}
    type="button"
    className={styles.action}
    data-pale={isPale || isDisabled || undefined}
    disabled={isDisabled}
    onClick={onTap}
  >
    {children}
    {label}
  </button>
);

/**
 * The button only closes the dialog. There is nothing to confirm, since the buttons inside call
 * the controller at each tap.
 */
const showFontSizeDialog = (review: ImmersiveReviewController) =>
  navigator.dialog(
    (dialog) => (
      <DialogFrame title="调节字体大小" actions={<Button onClick={() => dialog.close()}>确定</Button>}>
        <FontSize review={review} />
      </DialogFrame>
    ),
    { label: '调节字体大小' },
  );

/**
 * An observer of its own, so the number follows `review.fontSize` while the dialog stays open.
 * Both methods are handed over as click handlers: they run without `review` as `this` and get the
 * event as an argument.
 */
const FontSize = observer(({ review }: ReviewProps) => (
  <div className={styles.fontSize}>
    <IconButton aria-label="减小字体" onClick={review.decreaseFontSize}>
      <Remove />
    </IconButton>
    <output>{review.fontSize}</output>
    <IconButton aria-label="增大字体" onClick={review.increaseFontSize}>
      <Add />
    </IconButton>
  </div>
));
