import { reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { firstTap } from '@/base/first_tap';
import { log } from '@/base/log';
import { shuffled } from '@/base/shuffled';
import { registry } from '@/core/registry';
import { AuthController } from '@/modules/account/auth_controller';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { NoteController } from '../store/note_controller';
import { waitingNoteIds } from '../store/waiting_note';
import { finishWaitingNote } from './finish_note';

const interval = 10 * 60_000;

/**
 * Asks again about new notes of which the model could say nothing: after the start, after a sign-in, when the
 * network may be back and from time to time. No student waits for it or hears of it.
 */
export class WaitingNotes {
  static readonly lives = 'always';
  readonly #auth = registry.find(AuthController);
  readonly #asking = firstTap();
  readonly #cleanups = new Cleanups();

  onInit(): void {
    const timer = setInterval(this.finish, interval);
    this.#cleanups.add(() => clearInterval(timer));
    this.#cleanups.add(registry.find(AppLifecycle).onLostConnections(this.finish));
    // Among them are the notes that the end of the last run has interrupted. These are found before any is shown.
    const { list } = registry.find(NoteController);
    const isReady = () => this.#auth.isLoggedIn && list.hasLoaded;
    this.#cleanups.add(reaction(isReady, (ready) => void (ready && this.finish()), { fireImmediately: true }));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** One after the other, until one fails. Never fails itself. */
  readonly finish = async () => {
    await this.#asking(async () => {
      try {
        // In any order, so that one that always fails keeps no other waiting for good.
        for (const noteId of shuffled(waitingNoteIds())) {
          if (!this.#auth.isLoggedIn) return;
          await finishWaitingNote(noteId);
        }
      } catch (error) {
        log('⚠️ 笔记仍在等待元数据: ', error);
      }
    });
  };
}
