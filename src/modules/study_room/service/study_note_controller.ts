import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { filter, firstValueFrom, map, merge, type Observable, timer } from 'rxjs';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { readInteger, readText, type ValueMap } from '@/models/map_values';
import { StudyRoomStatus } from '@/models/study_room_model';
import { AuthController } from '@/modules/account/auth_controller';
import { Haptics } from '@/platform/haptics';
import { BackendTime } from './backend_time';
import type { StudyNoteReceived, StudyNoteSent } from './study_events';
import { StudyRoomApiService } from './study_room_api_service';
import { StudyRoomSocketService } from './study_room_socket_service';

const longestNote = 50;
/** So many unread notes of other rooms stay: most rooms are never entered again. */
const mostElsewhere = 50;
/** Until a note without an answer counts as lost. */
const patience = 10_000;
const lostNote = '发送失败，请稍后重试';

/** What the backend answers to a note. */
type Outcome = 'sent' | 'refused' | 'none';

/** How many notes the student may still send in this cycle, as the backend last told. */
interface StudyNoteQuota {
  readonly roomStatus: string;
  readonly currentCycle: number;
  readonly remaining: number;
}

const readQuota = (map: ValueMap): StudyNoteQuota => ({
  roomStatus: readText(map, 'roomStatus'),
  currentCycle: readInteger(map, 'currentCycle'),
  remaining: readInteger(map, 'remaining'),
});

/** What the phone has received and the student not read: the application may end meanwhile, and nobody sends it again. */
const unreadNotes = () => new Draft<{ notes: readonly StudyNoteReceived[] }>('study-room/unread-notes', { notes: [] });

/** The short notes that members of a room pass to each other. */
export class StudyNoteController {
  static readonly lives = 'whilePagesUseIt';
  currentRoomId: string | null = null;
  noteQuota: StudyNoteQuota | null = null;
  /** Newest first. Whoever shows them takes them out. */
  receivedNotes: readonly StudyNoteReceived[] = [];
  /** The backend sends notes again after a gap in the connection. */
  #knownNotes = new Set<string>();
  #loads = 0;
  readonly #cleanups = new Cleanups();
  readonly #time = registry.find(BackendTime);
  readonly #socket = registry.find(StudyRoomSocketService);
  readonly #api = registry.find(StudyRoomApiService);
  readonly #account = registry.find(AuthController);

  constructor() {
    makeAutoObservable(this, { noteQuota: observableRef, receivedNotes: observableRef }, { autoBind: true });
  }

  onInit(): void {
    this.#cleanups.add(this.#socket.onNoteReceived.subscribe(this._onReceived));
    this.#cleanups.add(this.#socket.onNoteSent.subscribe(this._onSent));
    this.#cleanups.add(this.#socket.onNoteFailed.subscribe(({ error }) => tell(`发送失败: ${error}`)));
    // A new cycle may have begun during the gap.
    this.#cleanups.add(
      this.#socket.onConnectionStatusChanged.subscribe((status) => status === 'connected' && this.loadNoteQuota()),
    );
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** Until the quota is known, the backend alone decides. */
  get canSendNote(): boolean {
    if (!this.noteQuota) return true;
    return this.noteQuota.remaining > 0 && this.noteQuota.roomStatus === StudyRoomStatus.running;
  }

  async setCurrentRoom(roomId: string): Promise<void> {
    if (roomId !== this.currentRoomId) {
      this.currentRoomId = roomId;
      const unread = unreadNotes().initial.notes.filter((note) => note.roomId === roomId);
      this.receivedNotes = unread.map((note) => ({ ...note, timestamp: new Date(note.timestamp) }));
      this.#knownNotes = new Set(unread.map(({ noteId }) => noteId).filter(Boolean));
    }
    await this.beginCycle();
  }

  /** The quota belongs to a cycle. That of the last one, or of the time before the start, says nothing more. */
  beginCycle(): Promise<void> {
    this.noteQuota = null;
    return this.loadNoteQuota();
  }

  async loadNoteQuota(): Promise<void> {
    const roomId = this.currentRoomId;
    if (roomId === null) return;
    const load = ++this.#loads;
    const quota = await this.#api
      .getNoteQuota(roomId)
      .then(readQuota)
      .catch((error) => {
        log('⚠️ 加载小纸条限额失败: ', error);
        return null;
      });
    runInAction(() => {
      if (load === this.#loads) this.noteQuota = quota;
    });
  }

  /** Answers whether the backend has the note; otherwise the student has been told why not. */
  async sendNote(content: string, toUserId: string): Promise<boolean> {
    const { currentRoomId } = this;
    if (currentRoomId === null) {
      log('❌ 没有当前房间，无法发送小纸条');
      return false;
    }
    const refusal = this._refusal(content, toUserId);
    if (refusal) {
      tell(refusal);
      return false;
    }
    if (!this.#socket.sendNote(content, currentRoomId, toUserId)) {
      tell(lostNote);
      return false;
    }
    const answer = await this._answerFor(toUserId);
    if (answer === 'sent') registry.find(Haptics).tap('light');
    if (answer === 'none') {
      tell(lostNote);
      this.#socket.reconnect();
    }
    return answer === 'sent';
  }

  /** The notes have been shown. */
  takeOut(notes: readonly StudyNoteReceived[]): void {
    this._setReceived(this.receivedNotes.filter((note) => !notes.includes(note)));
  }

  private _setReceived(notes: readonly StudyNoteReceived[]): void {
    this.receivedNotes = notes;
    const unread = unreadNotes();
    const elsewhere = unread.initial.notes.filter(({ roomId }) => roomId !== this.currentRoomId);
    unread.keepNow({ notes: [...notes, ...elsewhere.slice(0, mostElsewhere)] });
  }

  private _answerFor(toUserId: string): Promise<Outcome> {
    const answers = (stream: Observable<{ toUserId: string | null }>, outcome: Outcome) =>
      stream.pipe(
        filter((answer) => answer.toUserId === null || answer.toUserId === toUserId),
        map(() => outcome),
      );
    const silence = timer(patience).pipe(map((): Outcome => 'none'));
    const { onNoteSent, onNoteFailed } = this.#socket;
    return firstValueFrom(merge(answers(onNoteSent, 'sent'), answers(onNoteFailed, 'refused'), silence));
  }

  private _refusal(content: string, toUserId: string): string | null {
    if (!this.canSendNote) return '当前无法发送小纸条（房间未开始或次数用完）';
    if (content.trim() === '') return '小纸条内容不能为空';
    if (content.length > longestNote) return `小纸条内容不能超过${longestNote}个字符`;
    return toUserId === this.#account.currentUser?.id ? '不能给自己发送小纸条' : null;
  }

  private _onReceived(note: StudyNoteReceived): void {
    if (this.#knownNotes.has(note.noteId)) return;
    if (note.noteId !== '') this.#knownNotes.add(note.noteId);
    this._setReceived([{ ...note, timestamp: this.#time.onPhone(note.timestamp) }, ...this.receivedNotes]);
    registry.find(Haptics).tap('medium');
  }

  private _onSent({ remaining }: StudyNoteSent): void {
    if (this.noteQuota) this.noteQuota = { ...this.noteQuota, remaining };
    // An answer that is on its way may not know of this note.
    void this.loadNoteQuota();
  }
}

const tell = (message: string) => navigator.snackbar('提示', message, { tone: 'error', once: true });
