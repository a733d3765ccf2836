import { makeAutoObservable, observableStruct } from 'mobx';
import { BehaviorSubject, switchMap } from 'rxjs';
import { registry } from '@/core/registry';
import { NoteSupplementProvider, type NoteSupplements } from '@/data/supplement/note_supplement_provider';
import { SupplementCardType, SupplementItem } from './supplement_item';

const pageSize = 10;

/** The supplements below a note, as its store has them. Of a long list only the beginning is read. */
export class NoteSupplementSystemController {
  /** The newest first, a page more than is shown; null until they are read. */
  supplementItems: readonly SupplementItem[] | null = null;
  hasFailed = false;
  shownCount = pageSize;
  readonly #store = registry.find(NoteSupplementProvider);
  readonly #limit = new BehaviorSubject(2 * pageSize);

  constructor(readonly noteId: number) {
    // A change elsewhere brings the same list again, which draws nothing anew.
    makeAutoObservable(this, { noteId: false, supplementItems: observableStruct }, { autoBind: true });
  }

  get shownItems(): readonly SupplementItem[] {
    return this.supplementItems?.slice(0, this.shownCount) ?? [];
  }

  get hasMore(): boolean {
    return this.supplementItems !== null && this.supplementItems.length > this.shownCount;
  }

  showMore(): void {
    this.shownCount += pageSize;
    this.#limit.next(this.shownCount + pageSize);
  }

  /** Follows the store until the answer is called. */
  follow(): () => void {
    const supplements = this.#limit.pipe(
      switchMap((limit) =>
        this.#store.createUpdateStream(() => this.#store.getAllNoteSupplements(this.noteId, limit), this._fail),
      ),
    );
    const following = supplements.subscribe(this._show);
    return () => following.unsubscribe();
  }

  readAgain(): void {
    this.#store.triggerUpdate();
  }

  private _fail(): void {
    this.hasFailed = true;
  }

  private _show({ inspirations, questions, flashcards, imageContents }: NoteSupplements): void {
    const items = [...inspirations, ...questions, ...flashcards, ...imageContents].map(
      (data) => new SupplementItem(data),
    );
    this.supplementItems = items.sort((one, other) => placeOf(other) - placeOf(one));
    this.hasFailed = false;
  }
}

/** An idea comes up again when it is changed, everything else stays where it was made. */
function placeOf({ type, updateTime, createTime }: SupplementItem): number {
  return (type === SupplementCardType.inspiration ? updateTime : createTime).getTime();
}
