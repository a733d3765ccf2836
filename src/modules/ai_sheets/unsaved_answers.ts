import SaveOutlined from '@mui/icons-material/SaveOutlined';
import { cutText } from '@/base/text';
import { TimeFormatter } from '@/base/time_texts';
import type { DraftName } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';
import { markdownToPlainText } from '@/markdown_text/markdown_plain_text';
import { openConfirmation } from '@/widgets/dialogs';
import type { PhotoMode } from './photo_modes';

/** What has arrived of an answer. */
interface Answer {
  text: string;
  /** The answer had come to its end. */
  isWhole: boolean;
}

/**
 * Lasts from the question until something is made of the answer or the student gives it up, whatever becomes of its
 * sheet and of the process.
 */
export type UnsavedAnswer<Question extends object = object> = Draft<Question & Answer>;

/** More of them would bury the newest, and fill the phone with photos. */
const most = 20;

/** Those to one kind of question. The place begins their names: with `note/<id>/` they end with the note. */
export class UnsavedAnswers<Question extends object> {
  constructor(
    private readonly _kind: string,
    private readonly _nothing: Question,
    /** By these words the student tells them apart. */
    private readonly _describe: (answer: Question & Answer) => string,
  ) {}

  /**
   * To be asked before another one is begun: the student is told when the oldest has to go for it, and can look at that
   * instead. Answers whether to go on.
   */
  async makeRoom(place: string, reopen: (answer: UnsavedAnswer<Question>) => unknown): Promise<boolean> {
    const oldest = this.#newestFirst(place)[most - 1];
    if (!oldest) return true;
    const goesOn = await openConfirmation({
      title: '未保存的解答已满',
      text: `最多保留 ${most} 条。继续提问会删除最早的一条：${this.#textOf(oldest)}`,
      confirmLabel: '删除并继续',
      cancelLabel: '查看最早的',
      isDangerous: true,
    }).result;
    if (goesOn === false) reopen(oldest);
    return goesOn ?? false;
  }

  begin(place: string, question: Partial<Question>): UnsavedAnswer<Question> {
    for (const oldest of this.#newestFirst(place).slice(most - 1)) oldest.end();
    const name = Draft.newName(place + this._kind);
    this.open(name).keepNow({ ...this._nothing, ...question, text: '', isWhole: false });
    return this.open(name);
  }

  /** As it was left the last time. */
  open(name: DraftName): UnsavedAnswer<Question> {
    return new Draft<Question & Answer>(name, { ...this._nothing, text: '', isWhole: false });
  }

  /** For a ready-made question, which nobody misses as long as it has no answer. */
  endUnanswered(answer: UnsavedAnswer<Question>): void {
    if (!this.open(answer.name).initial.text) answer.end();
  }

  /** Of all places. */
  all(): UnsavedAnswer<Question>[] {
    return Draft.names('')
      .filter((name) => name.startsWith(this._kind) || name.includes(`/${this._kind}`))
      .map((name) => this.open(name));
  }

  /** The entries of a menu that lead back to them. */
  menuItems(place: string, reopen: (answer: UnsavedAnswer<Question>) => Promise<unknown>) {
    return this.#newestFirst(place).map((answer) => ({
      Icon: SaveOutlined,
      title: '未保存的解答',
      text: this.#textOf(answer),
      run: () => reopen(answer),
    }));
  }

  #newestFirst(place: string): UnsavedAnswer<Question>[] {
    return Draft.offered(place + this._kind)
      .sort()
      .reverse()
      .map((name) => this.open(name));
  }

  #textOf({ name, initial }: UnsavedAnswer<Question>): string {
    const time = new Date(Number(name.split('/').at(-1)));
    return `${TimeFormatter.formatTimeAgo(time)} · ${cutText(this._describe(initial), 20, '...')}`;
  }
}

interface AskedPhotos {
  /** Where they are kept. */
  photos: readonly string[];
  /** Empty until the model is asked. */
  prompt: string;
  mode: PhotoMode;
  /** What the student has chosen and typed so far; only the prompt counts later. */
  subject: string | null;
  wish: string;
}

export type UnsavedPhotoAnswer = UnsavedAnswer<AskedPhotos>;

export const photoAnswers = new UnsavedAnswers<AskedPhotos>(
  'photo-answer/',
  { photos: [], prompt: '', mode: 'solve', subject: null, wish: '' },
  ({ text, wish }) => markdownToPlainText(cutText(text, 500)).replace(/\s+/g, ' ').trim() || wish || '还没有解答',
);
