import { io, type Socket } from 'socket.io-client';
import { log } from '@/base/log';
import { levelInterval, type VoiceEngine, type VoiceListener, type VoicePass } from './voice_engine';

/** Names its call, since what is left of an earlier one may still be on its way. Older phones name none. */
type Signal = { call?: string } & ({ description: RTCSessionDescriptionInit } | { candidate: RTCIceCandidateInit });

/** What counts as a voice and not as the noise of a room. */
const quiet = 15;

/** Connects each two phones by themselves; the backend only passes their signals. */
export class LocalVoiceEngine implements VoiceEngine {
  #microphone: MediaStreamTrack | null = null;
  #socket: Socket | null = null;
  #isHeard = false;
  #loudest: string | null = null;
  #ownId = '';
  #ownLevel: LevelMeter | null = null;
  readonly #others = new Map<string, Peer>();
  readonly #sound = new AudioContext();
  readonly #timer: ReturnType<typeof setInterval>;
  readonly #backend: string;
  readonly #listener: VoiceListener;

  constructor(backend: string, listener: VoiceListener) {
    this.#backend = backend;
    this.#listener = listener;
    this.#timer = setInterval(() => this.#reportLevels(), levelInterval);
  }

  async startCapture(): Promise<void> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    this.#microphone = stream.getAudioTracks()[0]!;
    this.#ownLevel = new LevelMeter(this.#sound, stream);
  }

  async join({ token, uid }: VoicePass): Promise<void> {
    this.#ownId = uid;
    const pass = { token };
    const transports = ['websocket', 'polling'];
    const socket = io(`${this.#backend}/voice`, { auth: pass, forceNew: true, transports, tryAllTransports: true });
    this.#socket = socket;
    // After any other end it comes back by itself.
    socket.on('disconnect', (reason) => reason === 'io server disconnect' && this.#listener.onEnded());
    socket.on('members', ({ members }: { members: string[] }) => this.#onMembers(members));
    // Whoever comes calls.
    socket.on('joined', ({ member }: { member: string }) => this.#connect(member));
    socket.on('left', ({ member }: { member: string }) => this.#remove(member));
    socket.on('signal', ({ from, data }: { from: string; data: Signal }) => this.#onSignal(from, data));
    await new Promise<void>((resolve, reject) => {
      socket.once('members', () => resolve());
      socket.once('connect_error', reject);
    });
    // After a gap the backend may want the student no more; a mere failure is tried again.
    socket.on('connect_error', () => socket.active || this.#listener.onEnded());
  }

  async publish(isHeard: boolean): Promise<void> {
    this.#isHeard = isHeard;
    await Promise.all([...this.#others.values()].map((peer) => peer.send(this.#voice)));
  }

  async renewToken(token: string): Promise<void> {
    if (!this.#socket) return;
    // The next connection needs it, too.
    this.#socket.auth = { token };
    this.#socket.emit('renew', token);
  }

  reconnect(): void {
    this.#socket?.disconnect().connect();
  }

  async close(): Promise<void> {
    this.#microphone?.stop();
    clearInterval(this.#timer);
    this.#socket?.disconnect();
    for (const peer of this.#others.values()) peer.close();
    this.#others.clear();
    if (this.#sound.state !== 'closed') await this.#sound.close();
  }

  get #voice(): MediaStreamTrack | null {
    return this.#isHeard ? this.#microphone : null;
  }

  /** Also after a gap, when all connections are made anew. */
  #onMembers(members: readonly string[]): void {
    for (const member of [...this.#others.keys()]) if (!members.includes(member)) this.#remove(member);
    for (const member of members) this.#call(member);
  }

  #call(member: string): void {
    this.#connect(member, crypto.randomUUID()).begin(() => this.#call(member));
  }

  /** Of two phones only the one that came last calls: each of two calls at once would end the other. */
  #onSignal(from: string, signal: Signal): void {
    const known = this.#others.get(from);
    const isCall = 'description' in signal && signal.description.type === 'offer';
    if (isCall && known?.isCaller) return;
    const peer = isCall ? this.#connect(from, signal.call) : known;
    if (signal.call === undefined || signal.call === peer?.call) peer?.take(signal);
  }

  #connect(member: string, call?: string): Peer {
    const isNew = !this.#others.has(member);
    this.#others.get(member)?.close();
    const peer = new Peer(
      call,
      this.#sound,
      () => this.#voice,
      (data) => this.#socket?.emit('signal', { to: member, data }),
    );
    this.#others.set(member, peer);
    if (isNew) this.#listener.onJoined(member);
    return peer;
  }

  #remove(member: string): void {
    this.#others.get(member)?.close();
    if (this.#others.delete(member)) this.#listener.onLeft(member);
  }

  #reportLevels(): void {
    const levels = new Map([...this.#others].map(([member, peer]) => [member, peer.level]));
    const own = this.#ownLevel?.read() ?? 0;
    this.#listener.onOwnLevel(own);
    this.#listener.onLevels(levels);
    const [loudest] = [...levels, [this.#ownId, own] as const].sort(([, a], [, b]) => b - a);
    const speaker = loudest && loudest[1] > quiet ? loudest[0] : null;
    if (speaker !== null && speaker !== this.#loudest) this.#listener.onActiveSpeaker(speaker);
    this.#loudest = speaker;
  }
}

/** One call between this phone and another. */
class Peer {
  isCaller = false;
  readonly call: string | undefined;
  readonly #connection = new RTCPeerConnection();
  readonly #player = new Audio();
  readonly #sound: AudioContext;
  readonly #voice: () => MediaStreamTrack | null;
  readonly #signal: (signal: Signal) => void;
  #meter: LevelMeter | null = null;
  /** Signals are answered one after the other: a candidate means nothing before the description. */
  #work: Promise<unknown> = Promise.resolve();

  constructor(
    call: string | undefined,
    sound: AudioContext,
    voice: () => MediaStreamTrack | null,
    signal: (signal: Signal) => void,
  ) {
    this.call = call;
    this.#sound = sound;
    this.#voice = voice;
    this.#signal = signal;
    this.#connection.onicecandidate = ({ candidate }) => candidate && signal({ call, candidate: candidate.toJSON() });
    this.#connection.ontrack = ({ track }) => this.#hear(new MediaStream([track]));
  }

  get level(): number {
    return this.#meter?.read() ?? 0;
  }

  /** A call that has broken off doesn't come back by itself. */
  begin(onBroken: () => void): void {
    this.isCaller = true;
    this.#connection.onconnectionstatechange = () => this.#connection.connectionState === 'failed' && onBroken();
    this.#do(async () => {
      this.#connection.addTransceiver('audio', { direction: 'sendrecv' });
      await this.send(this.#voice());
      await this.#describe();
    });
  }

  take(signal: Signal): void {
    this.#do(async () => {
      if ('candidate' in signal) {
        await this.#connection.addIceCandidate(signal.candidate);
        return;
      }
      await this.#connection.setRemoteDescription(signal.description);
      if (signal.description.type !== 'offer') return;
      for (const transceiver of this.#connection.getTransceivers()) transceiver.direction = 'sendrecv';
      await this.send(this.#voice());
      await this.#describe();
    });
  }

  /** Silence is no track at all: a muted phone sends nothing. */
  async send(track: MediaStreamTrack | null): Promise<void> {
    await Promise.all(this.#connection.getSenders().map((sender) => sender.replaceTrack(track)));
  }

  close(): void {
    this.#connection.close();
    this.#player.srcObject = null;
  }

  async #describe(): Promise<void> {
    await this.#connection.setLocalDescription();
    this.#signal({ call: this.call, description: this.#connection.localDescription!.toJSON() });
  }

  #do(step: () => Promise<void>): void {
    this.#work = this.#work.then(step).catch((error) => {
      if (this.#connection.signalingState !== 'closed') log('⚠️ 语音连接失败: ', error);
    });
  }

  #hear(stream: MediaStream): void {
    // A stream that nothing plays is silent for the meter, too.
    this.#player.srcObject = stream;
    this.#player.play().catch((error) => log('⚠️ 无法播放同学的声音: ', error));
    this.#meter = new LevelMeter(this.#sound, stream);
  }
}

/** How loud a stream was since the last look: a shorter window would look at single moments and miss most sounds. */
class LevelMeter {
  readonly #analyser: AnalyserNode;
  readonly #samples: Float32Array<ArrayBuffer>;

  constructor(sound: AudioContext, stream: MediaStream) {
    this.#analyser = new AnalyserNode(sound, { fftSize: 32_768 });
    this.#samples = new Float32Array(this.#analyser.fftSize);
    sound.createMediaStreamSource(stream).connect(this.#analyser);
  }

  read(): number {
    this.#analyser.getFloatTimeDomainData(this.#samples);
    const power = this.#samples.reduce((sum, sample) => sum + sample * sample, 0) / this.#samples.length;
    return Math.min(255, Math.sqrt(power) * 255);
  }
}
