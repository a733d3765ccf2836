/*
 * Asks for a rating in a dialog, stores it through the review controller and confirms it in a
 * snackbar. The rating chosen in the dialog carries its level to the controller and its colour,
 * icon and feedback to the snackbar. The note is fixed when the dialog opens, so swiping meanwhile
 * does not change what is rated.
 */
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import ChevronRight from '@mui/icons-material/ChevronRight';
import Refresh from '@mui/icons-material/Refresh';
import ThumbUpOutlined from '@mui/icons-material/ThumbUpOutlined';
import TrendingUp from '@mui/icons-material/TrendingUp';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { navigator } from '@/core/navigator';
import { MasteryLevel } from '@/models/mastery';
import type { NoteModel } from '@/models/note_model';
import { tellOfUnsavedRating } from '../unsaved_rating';
import type { ImmersiveReviewController } from './immersive_review_controller';
import styles from './mastery_dialog.module.css';

interface Rating {
  level: MasteryLevel;
  color: string;
  icon: ReactNode;
  title: string;
  hint: string;
  /** Said when the rating is stored. */
  feedback: string;
}

/**
 * The dialog lists them in this order and uses the level as React key, so a level may occur only
 * once.
 */
const ratings: readonly Rating[] = [
  {
    level: MasteryLevel.excellent,
    color: '#43a047',
    icon: <CheckCircleOutlined />,
    title: '完全掌握',
    hint: '复习间隔将延长',
    feedback: '很棒！我们将安排下次复习',
  },
  {
    level: MasteryLevel.good,
    color: '#2196f3',
    icon: <ThumbUpOutlined />,
    title: '基本掌握',
    hint: '复习间隔不变',
    feedback: '不错！继续保持',
  },
  {
    level: MasteryLevel.moderate,
    color: '#fb8c00',
    icon: <TrendingUp />,
    title: '有些模糊',
    hint: '复习间隔将缩短',
    feedback: '已规划近期复习',
  },
  {
    level: MasteryLevel.poor,
    color: '#f44336',
    icon: <Refresh />,
    title: '需要重学',
    hint: '将很快再次复习',
    feedback: '已安排重点复习',
  },
];

/** Asks how well the note is remembered, and reviews it so. Whatever is on screen by then, the rating is this note's. */
export async function rateNote(review: ImmersiveReviewController, note: NoteModel): Promise<void> {
  // Undefined when the dialog is closed without a choice, as 取消 does. Nothing is stored or said
  // then.
  const rating = await askForRating(note);
  if (!rating) return;
  // False means not stored, though the review has gone on to the next note all the same. The
  // message is then the only sign of it.
  if (!(await review.completeImmersiveReview(note, rating.level))) {
    tellOfUnsavedRating();
    return;
  }
  const { color, icon, feedback } = rating;
  // Read after the rating is complete, because rating the last note closes the page and turns
  // isOpen to false.
  const { isOpen, reviewController } = review;
  // The summary is offered only once the review is closed. After the last note of the day the
  // snackbar stays 5000 ms with its button; between two notes it stays 1500 ms without one.
  const isDayDone = !isOpen && reviewController.reviewService.shouldShowSummary;
  navigator.snackbar('已完成复习', feedback, {
    // While the review goes on, the buttons for the next note lie at the bottom.
    position: isOpen ? 'top' : 'bottom',
    duration: isDayDone ? 5000 : 1500,
    look: { color, icon },
    action: isDayDone ? { label: '复习总结', onTap: () => navigator.toNamed('/review_summary') } : undefined,
  });
}

const askForRating = (note: NoteModel): Promise<Rating | undefined> =>
  navigator.dialog<Rating>(
    (dialog) => (
      <div className={styles.dialog}>
        <h2>本次复习掌握情况</h2>
        <p translate="no" className={styles.note}>
          {note.title}
        </p>
        {ratings.map((rating) => (
          <button key={rating.level} type="button" className={styles.rating} onClick={() => dialog.close(rating)}>
            <span style={{ color: rating.color }}>{rating.icon}</span>
            <span className={styles.texts}>
              <strong>{rating.title}</strong>
              <small>{rating.hint}</small>
            </span>
            <ChevronRight />
          </button>
        ))}
        <Button onClick={() => dialog.close()}>取消</Button>
      </div>
    ),
    { label: '本次复习掌握情况' },
  ).result;
