import { reaction } from 'mobx';
import { ModelRest } from '@/ai/model_rest';
import { Cleanups } from '@/base/cleanups';
import { inOrder } from '@/base/in_order';
import { log } from '@/base/log';
import { shuffled } from '@/base/shuffled';
import { registry } from '@/core/registry';
import { AuthController } from '@/modules/account/auth_controller';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { NoteController } from '../shared/note_controller';
import { hasFailed, mayAskAgain, waitingNoteIds } from '../shared/waiting_note';
import { finishWaitingNote } from './finish_note';

const interval = 10 * 60_000;

/** A whole class comes back to its network in the same moment. */
const longestDelay = 60_000;

/**
 * Asks again about new notes of which the model could say nothing: after the start, after a sign-in, when the
 * network may be back and from time to time. No student waits for it or hears of it.
 */
export class NoteRetries {
  static readonly lives = 'always';
  readonly #auth = registry.find(AuthController);
  readonly #lifecycle = registry.find(AppLifecycle);
  readonly #rest = registry.find(ModelRest);
  readonly #inOrder = inOrder();
  readonly #cleanups = new Cleanups();
  #delay: ReturnType<typeof setTimeout> | undefined;

  onInit(): void {
    const timer = setInterval(this.finish, interval);
    this.#cleanups.add(() => clearInterval(timer));
    this.#cleanups.add(() => clearTimeout(this.#delay));
    this.#cleanups.add(this.#lifecycle.onLostConnections(this.finish));
    // Among them are the notes that the end of the last run has interrupted. These are found before any is shown.
    const { list } = registry.find(NoteController);
    const isReady = () => this.#auth.isLoggedIn && list.hasLoaded;
    this.#cleanups.add(reaction(isReady, (ready) => void (ready && this.finish()), { fireImmediately: true }));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** At once about notes that nothing has failed for, soon about the others. Never fails. */
  readonly finish = async () => {
    this.#delay ??= setTimeout(() => {
      this.#delay = undefined;
      void this.#ask((noteId) => hasFailed(noteId) && mayAskAgain(noteId));
    }, Math.random() * longestDelay);
    await this.#ask((noteId) => !hasFailed(noteId));
  };

  /** One after the other, until the model can't be asked. */
  #ask(isDue: (noteId: number) => boolean): Promise<void> {
    return this.#inOrder(async () => {
      try {
        // In any order, so that one that always fails keeps no other waiting for good.
        for (const noteId of shuffled(waitingNoteIds())) {
          if (!this.#auth.isLoggedIn || !this.#lifecycle.isInForeground || !this.#rest.isOver) return;
          if (isDue(noteId) && !(await finishWaitingNote(noteId))) return;
        }
      } catch (error) {
        log('⚠️ 等待元数据的笔记无法读取: ', error);
      }
    });
  }
}
