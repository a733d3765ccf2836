import { Observable } from 'rxjs';
import { log } from '@/base/log';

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

const language = 'zh-CN';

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

/** Whether the application runs in the shell of an Android phone, whose web view recognises no speech. */
export const isInShell = () => 'androidBridge' in globalThis;

/** Gives the whole module: a promise of the plug-in itself would ask it for an ability called "then". */
export const speechPlugin = () => import('@capacitor-community/speech-recognition');

/** How the plug-in says that it was willing but heard nothing. */
const silence = ['No match', 'No speech input'];

/** The phone's own recogniser. It gives the text in one piece, at the end. */
export class ShellSpeechRecognition extends SpeechRecognition {
  override async isAvailable(): Promise<boolean> {
    const { SpeechRecognition: plugin } = await speechPlugin();
    return (await plugin.available()).available;
  }

  override listen(): Observable<string> {
    return new Observable((listener) => {
      this.#start().then(
        (text) => {
          listener.next(text);
          listener.complete();
        },
        (error) => listener.error(error),
      );
      return () => this.stop();
    });
  }

  override stop(): void {
    // The plug-in answers this call only when it fails.
    const stopping = speechPlugin().then(({ SpeechRecognition: plugin }) => plugin.stop());
    stopping.catch((error) => log('⚠️ 语音识别未能停止: ', error));
  }

  async #start(): Promise<string> {
    const { SpeechRecognition: plugin } = await speechPlugin();
    try {
      // With partial results it would tell of no failure.
      const { matches } = await plugin.start({ language, maxResults: 1, partialResults: false, popup: false });
      return matches?.[0] ?? '';
    } catch (error) {
      if (error instanceof Error && silence.includes(error.message)) return '';
      throw error;
    }
  }
}
