import type { OverlayHandle } from '../navigator';

export interface ErrorAction {
  label: string;
  /** Runs once the page has been told to close. */
  onTap?: () => void;
}

export interface ErrorPageData {
  title: string;
  message: string;
  icon: 'login' | 'lock' | 'offline' | 'error';
  color: 'orange' | 'grey' | 'red';
  primary: ErrorAction;
  secondary?: ErrorAction;
}

/** Draws an error page over the whole application. */
export abstract class ErrorPages {
  abstract open(page: ErrorPageData): OverlayHandle;
}
