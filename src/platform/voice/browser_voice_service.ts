import { type VoiceEngine, type VoiceListener, VoiceService } from './voice_engine';

/** An engine weighs as much as the rest of a page, so it comes with the first conversation. */
export class BrowserVoiceService extends VoiceService {
  override async open(appId: string, backend: string, listener: VoiceListener): Promise<VoiceEngine> {
    if (appId === 'local') {
      const { LocalVoiceEngine } = await import('./local_voice_engine');
      return new LocalVoiceEngine(backend, listener);
    }
    const { RemoteVoiceEngine } = await import('./remote_voice_engine');
    return new RemoteVoiceEngine(appId, listener);
  }
}
