import { action, makeObservable, observableRef } from 'mobx';

export interface SnackbarOptions {
  position?: 'top' | 'bottom';
  duration?: number;
  tone?: 'plain' | 'success' | 'warning' | 'error';
  action?: { label: string; onTap: () => void };
}

export interface Snackbar extends Required<Omit<SnackbarOptions, 'action'>> {
  readonly id: number;
  readonly title: string;
  readonly message: string;
  readonly action: SnackbarOptions['action'];
  close(): void;
}

/** Short texts for the student, the one on the screen first. */
export class Snackbars {
  waiting: readonly Snackbar[] = [];
  private _nextId = 1;

  constructor() {
    makeObservable<this, '_remove'>(this, { waiting: observableRef, show: action, clear: action, _remove: action });
  }

  show(title: string, message: string, options: SnackbarOptions = {}): Snackbar {
    const id = this._nextId++;
    const snackbar: Snackbar = {
      id,
      title,
      message,
      position: options.position ?? 'top',
      duration: options.duration ?? 3000,
      tone: options.tone ?? 'plain',
      action: options.action,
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
