import { Observable } from 'rxjs';

/** Turns what the student says into text. */
export abstract class SpeechRecognition {
  abstract isAvailable(): Promise<boolean>;
  /**
   * Gives all that was heard so far, each time that grows. It completes after `stop`, or when a long pause is taken for
   * the end, and fails when the recogniser refuses. Who unsubscribes breaks it off.
   */
  abstract listen(): Observable<string>;
  /** Ends listening; what was said last is still recognised. */
  abstract stop(): void;
}

export const language = 'zh-CN';

interface BrowserRecogniser {
  lang: string;
  continuous: boolean;
  interimResults: boolean;
  onresult: (event: { results: ArrayLike<ArrayLike<{ transcript: string }>> }) => void;
  onerror: (event: { error: string }) => void;
  onend: () => void;
  start(): void;
  stop(): void;
  abort(): void;
}

declare global {
  interface Window {
    webkitSpeechRecognition?: new () => BrowserRecogniser;
  }
}

export class BrowserSpeechRecognition extends SpeechRecognition {
  #recogniser: BrowserRecogniser | null = null;

  override async isAvailable(): Promise<boolean> {
    return window.webkitSpeechRecognition !== undefined;
  }

  override listen(): Observable<string> {
    return new Observable((listener) => {
      const recogniser = new window.webkitSpeechRecognition!();
      this.#recogniser = recogniser;
      Object.assign(recogniser, { lang: language, continuous: true, interimResults: true });
      recogniser.onresult = ({ results }) => {
        const pieces = Array.from(results, ({ 0: best }) => best!.transcript);
        // On phones each longer guess comes as a result of its own.
        listener.next(pieces.filter((piece, index) => !pieces[index + 1]?.startsWith(piece)).join(''));
      };
      recogniser.onerror = ({ error }) => {
        if (error !== 'no-speech') listener.error(new Error(error));
      };
      recogniser.onend = () => listener.complete();
      recogniser.start();
      return () => recogniser.abort();
    });
  }

  override stop(): void {
    this.#recogniser?.stop();
  }
}
