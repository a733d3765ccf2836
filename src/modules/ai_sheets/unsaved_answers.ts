import SaveOutlined from '@mui/icons-material/SaveOutlined';
import { cutText } from '@/base/text';
import { TimeFormatter } from '@/base/time_texts';
import { Draft } from '@/core/drafts';
import { markdownToPlainText } from '@/markdown_text/markdown_plain_text';
import type { PhotoMode } from './photo_modes';

/** A question about photos, and what has arrived of its answer. */
interface PhotoAnswer {
  /** Where they are kept. */
  photos: readonly string[];
  prompt: string;
  mode: PhotoMode;
  text: string;
  /** The answer had come to its end. */
  isWhole: boolean;
}

/**
 * Lasts from the question until something is made of the answer or the student gives it up, whatever becomes of its
 * sheet and of the process.
 */
export type UnsavedAnswer = Draft<PhotoAnswer>;

/** More of them would bury the newest, and fill the phone with photos. */
const most = 20;

const kind = 'photo-answer/';
const open = (name: string): UnsavedAnswer =>
  new Draft<PhotoAnswer>(name, { photos: [], prompt: '', mode: 'solve', text: '', isWhole: false });

/** The newest first. The place begins their names: with `note/<id>/` they end with the note. */
const unsavedAnswers = (place: string) =>
  Draft.names(place + kind)
    .sort()
    .reverse()
    .map(open);

export function newUnsavedAnswer(place: string, asked: Pick<PhotoAnswer, 'photos' | 'prompt' | 'mode'>): UnsavedAnswer {
  for (const oldest of unsavedAnswers(place).slice(most - 1)) oldest.end();
  const name = Draft.newName(place + kind);
  open(name).keepNow({ ...asked, text: '', isWhole: false });
  return open(name);
}

/** Of all places. */
export const allUnsavedAnswers = (): UnsavedAnswer[] =>
  Draft.names('')
    .filter((name) => name.startsWith(kind) || name.includes(`/${kind}`))
    .map(open);

/** The entries of a menu that lead back to them. */
export const unsavedAnswerItems = (place: string, reopen: (answer: UnsavedAnswer) => Promise<void>) =>
  unsavedAnswers(place).map((answer) => ({
    Icon: SaveOutlined,
    title: '未保存的解答',
    text: describe(answer),
    run: () => reopen(answer),
  }));

function describe({ name, initial: { text } }: UnsavedAnswer): string {
  const time = new Date(Number(name.split('/').at(-1)));
  const beginning = markdownToPlainText(cutText(text, 500)).replace(/\s+/g, ' ').trim();
  return `${TimeFormatter.formatTimeAgo(time)} · ${cutText(beginning, 20, '...') || '还没有解答'}`;
}
