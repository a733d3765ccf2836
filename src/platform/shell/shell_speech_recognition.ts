import { SpeechRecognition as recogniser } from '@capgo/capacitor-speech-recognition';
import { Observable } from 'rxjs';
import { log } from '@/base/log';
import { language, SpeechRecognition } from '../speech_recognition';

/** How the plug-in says that it was willing but heard nothing. */
const silence = ['No match', 'No speech input', 'Recognition stopped before final results were produced.'];

/** The phone's own recogniser: the web view has none. It gives the text in one piece, at the end. */
export class ShellSpeechRecognition extends SpeechRecognition {
  override async isAvailable(): Promise<boolean> {
    return (await recogniser.available()).available;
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
    recogniser.stop().catch((error) => log('⚠️ 语音识别未能停止: ', error));
  }

  async #start(): Promise<string> {
    try {
      // With partial results it would tell of no failure.
      const { matches } = await recogniser.start({ language, maxResults: 1, partialResults: false, popup: false });
      return matches?.[0] ?? '';
    } catch (error) {
      if (error instanceof Error && silence.includes(error.message)) return '';
      throw error;
    }
  }
}
