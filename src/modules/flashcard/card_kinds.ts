import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import QuestionAnswerOutlined from '@mui/icons-material/QuestionAnswerOutlined';
import TextFields from '@mui/icons-material/TextFields';
import type SvgIcon from '@mui/material/SvgIcon';
import { FlashcardType } from '@/models/flashcard_model';

export interface CardKind {
  readonly type: FlashcardType;
  readonly name: string;
  /** For texts, icons and tints; any CSS colour. */
  readonly color: string;
  readonly Icon: typeof SvgIcon;
}

const purple = 'light-dark(#9c27b0, #ce93d8)';

/** The kinds that the model writes from a text, in the order in which they are offered and shown. */
export const modelCardKinds: readonly CardKind[] = [
  { type: FlashcardType.fillInBlank, name: '填空题', color: 'light-dark(#1565c0, #64b5f6)', Icon: TextFields },
  {
    type: FlashcardType.multipleChoice,
    name: '选择题',
    color: 'light-dark(#2e7d32, #81c784)',
    Icon: CheckCircleOutlined,
  },
  { type: FlashcardType.questionAnswer, name: '问答题', color: purple, Icon: QuestionAnswerOutlined },
];

/** Cards that are just being made. */
export const newCardKinds: readonly CardKind[] = [
  { type: FlashcardType.manualEntry, name: '图片题', color: purple, Icon: QuestionAnswerOutlined },
  ...modelCardKinds,
];

const photoCards = { type: FlashcardType.manualEntry, name: '我拍的', Icon: ImageOutlined };

/** Cards that a student has: those from photos are their own. */
export const savedCardKinds: readonly CardKind[] = [{ ...photoCards, color: '#ff8a65' }, ...modelCardKinds];

/** The same in the lists of all notes' cards. */
export const libraryCardKinds: readonly CardKind[] = [
  { ...photoCards, color: 'light-dark(#ff6f00, #ffa040)' },
  ...modelCardKinds,
];
