import { action, makeObservable, observableRef } from 'mobx';
import type { ReactNode } from 'react';

export interface SnackbarOptions {
  position?: 'top' | 'bottom';
  duration?: number;
  tone?: 'plain' | 'success' | 'warning' | 'error';
  /** In place of a tone: a text on this colour, behind a sign. */
  look?: { color: string; icon: ReactNode };
  action?: { label: string; onTap: () => void };
  /** Says nothing while the same message is still there: quick thumbs and failing writes would leave a queue. */
  once?: boolean;
}

export interface Snackbar extends Required<Omit<SnackbarOptions, 'action' | 'look' | 'once'>> {
  readonly id: number;
  readonly title: string;
  readonly message: string;
  readonly action: SnackbarOptions['action'];
  readonly look: SnackbarOptions['look'];
  close(): void;
}

/** Short texts for the student, the one on the screen first. */
export class Snackbars {
  waiting: readonly Snackbar[] = [];
  #nextId = 1;

  constructor() {
    makeObservable<this, '_remove'>(this, { waiting: observableRef, show: action, clear: action, _remove: action });
  }

  show(title: string, message: string, options: SnackbarOptions = {}): Snackbar {
    const same = options.once && this.waiting.find((other) => other.message === message);
    if (same) return same;
    const id = this.#nextId++;
    const snackbar: Snackbar = {
      id,
      title,
      message,
      position: options.position ?? 'top',
      duration: options.duration ?? 3000,
      tone: options.tone ?? 'plain',
      action: options.action,
      look: options.look,
      close: () => this._remove(id),
    };
    this.waiting = [...this.waiting, snackbar];
    return snackbar;
  }

  clear(): void {
    this.waiting = [];
  }

  private _remove(id: number): void {
    this.waiting = this.waiting.filter((other) => other.id !== id);
  }
}
