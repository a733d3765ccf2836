import { expect, onTestFinished, test, vi } from 'vitest';
import { LocalVoiceEngine } from './local_voice_engine';
import type { VoiceListener } from './voice_engine';

interface Signal {
  to: string;
  data: object;
}

/** The backend's channel, as the phones reach it. */
const lines = vi.hoisted(() => new Map<string, EventTarget>());
let signals = 0;
let isOld = false;
/** Milliseconds. */
const wayOfSignals = 50;

vi.mock('socket.io-client', () => ({
  io: (_address: string, { auth }: { auth: { token: string } }) => {
    const line = new EventTarget();
    lines.set(auth.token, line);
    const on = (event: string, handle: (payload: unknown) => void) =>
      line.addEventListener(event, (message) => handle((message as CustomEvent).detail));
    const emit = (_event: string, { to, data }: Signal) => {
      signals++;
      const sent = isOld ? { ...data, call: undefined } : data;
      tell(to, 'signal', { from: auth.token, data: sent }, wayOfSignals);
    };
    return { on, once: on, emit, disconnect: () => lines.delete(auth.token) };
  },
}));

function tell(phone: string, event: string, detail: object, delay = 0): void {
  setTimeout(() => lines.get(phone)?.dispatchEvent(new CustomEvent(event, { detail })), delay);
}

/** For the first time, or after a gap. */
function connect(phone: string): void {
  const others = [...lines.keys()].filter((other) => other !== phone);
  for (const other of others) for (const event of ['left', 'joined']) tell(other, event, { member: phone });
  tell(phone, 'members', { members: others });
}

test.each([{ manner: 'with named calls' }, { manner: 'as older phones and backends send signals' }])(
  'two phones that come back at once have one call, $manner',
  async ({ manner }) => {
    isOld = manner.includes('older');
    const calls: RTCPeerConnection[] = [];
    class Call extends RTCPeerConnection {
      constructor() {
        super();
        calls.push(this);
      }
    }
    vi.stubGlobal('RTCPeerConnection', Call);
    onTestFinished(() => void vi.unstubAllGlobals());
    const open = () =>
      calls.filter(({ signalingState }) => signalingState !== 'closed').map((call) => call.connectionState);
    const listener = new Proxy({} as VoiceListener, { get: () => () => {} });
    for (const phone of ['a', 'b']) {
      const engine = new LocalVoiceEngine('', listener);
      onTestFinished(() => engine.close());
      const joining = engine.join({ appId: '', channelName: '', token: phone, uid: phone });
      connect(phone);
      await joining;
    }
    await expect.poll(open).toEqual(['connected', 'connected']);
    for (const [first, second] of [
      ['a', 'b'],
      ['b', 'a'],
    ] as const) {
      const before = signals;
      connect(first);
      // The first one's call is on its way.
      await vi.waitUntil(() => signals > before, { interval: 1 });
      connect(second);
      await expect.poll(open, { interval: 5 }).not.toContain('connected');
      await expect.poll(open).toEqual(['connected', 'connected']);
    }
  },
);
