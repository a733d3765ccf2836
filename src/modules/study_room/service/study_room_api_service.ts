/*
 * Turns calls about study rooms into HTTP requests and their answers into models. A public method
 * describes its call as an `Operation`, builds the path with `pathOf`, and passes both through
 * `#get` or `#post` to `#run`. There the sign-in is checked, the request sent, the answer
 * unwrapped and read, and a failure translated into the operation's own code. Nothing is
 * remembered between calls, so they need no order among themselves.
 */
import { log } from '@/base/log';
import { ApiError } from '@/core/errors/api_error';
import { GlobalErrorHandler } from '@/core/errors/global_error_handler';
import { ApiClient } from '@/core/network/api_client';
import { ApiResponse, isObject } from '@/core/network/api_response';
import { type HttpResponse, TransportError } from '@/core/network/http_client';
import { registry } from '@/core/registry';
import { readRows } from '@/data/read_rows';
import type { ValueMap } from '@/models/map_values';
import { StudyMemberModel } from '@/models/study_member_model';
import { StudyRoomModel, StudyRoomVisibility } from '@/models/study_room_model';
import type { StudySchedule } from '@/models/study_schedule';
import { AuthController } from '@/modules/account/auth_controller';
import { readTimerEvent, type StudyTimerEvent } from './study_events';
import { readVoiceToken, type VoiceTokenResponse } from './voice_token_response';

interface NewStudyRoom {
  name: string | null;
  maxMembers: number;
  schedule: StudySchedule;
  visibility: StudyRoomVisibility;
}

export interface StudyRoomDetails {
  room: StudyRoomModel;
  members: StudyMemberModel[];
  /** Where the room stands. Not every backend tells. */
  timer: StudyTimerEvent | null;
}

/**
 * The order matters: the pair is spread into the constructor of `ApiError`.
 */
type Failure = readonly [code: string, message: string];

interface Operation<T> {
  /** Tags its log lines. */
  readonly name: string;
  /**
   * Runs inside the `try` of `#run`, so a reader may simply throw on data it can't use, and the
   * caller gets `failure`. Despite the type, the data can be a list.
   */
  readonly read: (data: ValueMap) => T;
  /** The student has not asked for it, and hears nothing of a sign-in that has ended. */
  readonly isQuiet?: boolean;
  /** Stands for whatever says nothing to a student. */
  readonly failure: Failure;
  /** What a refusal by HTTP status means here, if it means anything. */
  readonly refusal?: (status: number) => Failure | undefined;
}

const basePath = '/api/study-rooms';
const mostCycles = 6;
const asItIs = (data: ValueMap) => data;

/**
 * The backend's study rooms. Every failure is an `ApiError` whose code says what went wrong; whoever asked tells the
 * student, since a gap in the network must not lay a page over somebody who studies.
 */
export class StudyRoomApiService {
  static readonly lives = 'whilePagesUseIt';
  readonly #api = registry.find(ApiClient);
  readonly #account = registry.find(AuthController);

  getMyStudyRooms(): Promise<StudyRoomModel[]> {
    return this.#get(`${basePath}?filter=my`, {
      name: '获取自习室列表',
      failure: ['GET_ROOMS_FAILED', '获取自习室列表失败，请稍后重试'],
      // The cast in `#run` hides that a list arrives here. Anything else throws and surfaces as
      // GET_ROOMS_FAILED; entries that are no objects are dropped.
      read: (data) => {
        if (!Array.isArray(data)) throw new TypeError('The rooms must be a list');
        return readRows('study_rooms', data.filter(isObject), StudyRoomModel.fromJson);
      },
    });
  }

  async createStudyRoom({ name, maxMembers, schedule, visibility }: NewStudyRoom): Promise<StudyRoomModel> {
    const { focusMinutes, breakMinutes, cycles } = schedule;
    // Checked before anything is sent: 6 cycles pass, 7 reject with INVALID_CYCLES.
    if (cycles > mostCycles) throw new ApiError('INVALID_CYCLES', `学习周期数不能超过${mostCycles}个`);
    const body = {
      ...(name !== null && { name }),
      // Here the backend wants the choice's full name, everywhere else it writes "class".
      visibility: visibility === StudyRoomVisibility.classRoom ? 'classRoom' : visibility,
      maxMembers,
      schedule: { focusMinutes, breakMinutes, cycles },
    };
    return this.#post(basePath, body, {
      name: '创建自习室',
      failure: ['CREATE_ROOM_FAILED', '创建自习室失败，请稍后重试'],
      read: ({ room }) => StudyRoomModel.fromJson(room as ValueMap),
    });
  }

  async getStudyRoomDetails(roomId: string): Promise<StudyRoomDetails> {
    // `pathOf` throws at once on a bad id; in an async method that becomes a rejected promise, so
    // callers need only one way to catch.
    return this.#get(pathOf(roomId), {
      name: '获取房间详情',
      failure: ['GET_ROOM_DETAILS_FAILED', '获取房间详情失败，请稍后重试'],
      // The status isn't looked at, so `failure` is left for answers that arrive but can't be
      // read.
      refusal: () => ['ROOM_NOT_FOUND', '房间不存在或格式错误'],
      read: ({ room, members, timer }) => ({
        room: StudyRoomModel.fromJson(room as ValueMap),
        // The backend's own ids would take the place of other rows here.
        members: readRows('study_members', Array.isArray(members) ? members.filter(isObject) : [], (member) =>
          StudyMemberModel.fromJson({ ...member, id: null, roomId: member.roomId ?? roomId }),
        ),
        timer: isObject(timer) ? readTimerEvent('tick', timer) : null,
      }),
    });
  }

  /** The student's own record, with the key "member". */
  async getMyRoomInfo(roomId: string): Promise<ValueMap> {
    return this.#get(pathOf(roomId, 'my-info'), {
      name: '获取用户房间信息',
      failure: ['GET_MY_ROOM_INFO_FAILED', '获取用户房间信息失败，请稍后重试'],
      // A status outside this table gives undefined, and `#run` falls back to `failure`.
      refusal: (status) =>
        (({ 403: ['NOT_IN_ROOM', '您不在此房间中'], 404: ['ROOM_NOT_FOUND', '房间不存在'] }) as const)[status],
      read: asItIs,
    });
  }

  async joinStudyRoom(roomId: string, avatar?: { avatarType: string; avatarData: string }): Promise<StudyMemberModel> {
    return this.#post(pathOf(roomId, 'join'), avatar ?? {}, {
      name: '加入房间',
      failure: ['JOIN_ROOM_FAILED', '加入房间失败，请稍后重试'],
      read: StudyMemberModel.fromJson,
    });
  }

  startStudyRoom(roomId: string): Promise<StudyRoomModel> {
    return this.#change(roomId, 'start', '开始房间', ['START_ROOM_FAILED', '开始房间失败，请稍后重试']);
  }

  closeStudyRoom(roomId: string): Promise<StudyRoomModel> {
    return this.#change(roomId, 'close', '关闭房间', ['CLOSE_ROOM_FAILED', '关闭房间失败，请稍后重试']);
  }

  reactivateStudyRoom(roomId: string): Promise<StudyRoomModel> {
    const failure = ['REACTIVATE_ROOM_FAILED', '重新打开房间失败，请稍后重试'] as const;
    return this.#change(roomId, 'reactivate', '重新打开房间', failure);
  }

  async leaveStudyRoom(roomId: string): Promise<void> {
    // The answer is dropped, but `#run` still demands an object or a list as its data before the
    // leave counts as done.
    await this.#post(
      pathOf(roomId, 'leave'),
      {},
      {
        name: '退出房间',
        failure: ['LEAVE_ROOM_FAILED', '退出房间失败，请稍后重试'],
        isQuiet: true,
        read: asItIs,
      },
    );
  }

  async getNoteQuota(roomId: string): Promise<ValueMap> {
    return this.#get(pathOf(roomId, 'note-quota'), {
      name: '获取小纸条限额',
      failure: ['GET_NOTE_QUOTA_FAILED', '获取小纸条限额失败，请稍后重试'],
      read: asItIs,
    });
  }

  async getVoiceToken(roomId: string, cycleIndex: number): Promise<VoiceTokenResponse> {
    // Room "r7" in cycle 2 gives "room_r7_cycle_2". The id goes in as it is, while the path
    // carries it encoded.
    const body = { cycleIndex, channelName: `room_${roomId}_cycle_${cycleIndex}` };
    return this.#post(pathOf(roomId, 'voice-token'), body, {
      name: '获取语音Token',
      failure: ['VOICE_TOKEN_ERROR', '获取语音Token失败'],
      read: readVoiceToken,
    });
  }

  /**
   * Has to stay async: its three callers are not, and a throw from `pathOf` would otherwise reach
   * their callers synchronously.
   */
  async #change(roomId: string, action: string, name: string, failure: Failure): Promise<StudyRoomModel> {
    return this.#post(pathOf(roomId, action), {}, { name, failure, read: StudyRoomModel.fromJson });
  }

  #get<T>(path: string, operation: Operation<T>): Promise<T> {
    // Set after the spread, so reading is quiet whatever the operation says. This flag steers the
    // sign-in check; the one passed to the client is separate.
    return this.#run({ ...operation, isQuiet: true }, () => this.#api.get(path, { isQuiet: true }));
  }

  #post<T>(path: string, body: object, operation: Operation<T>): Promise<T> {
    // The client is told to be quiet here too, but a missing sign-in is still announced unless the
    // operation itself is quiet.
    return this.#run(operation, () => this.#api.post(path, body, { isQuiet: true }));
  }

  async #run<T>(operation: Operation<T>, send: () => Promise<HttpResponse>): Promise<T> {
    const { name, isQuiet, failure, refusal, read } = operation;
    // Comes before `send` is called, so nothing goes out without a sign-in. It stands outside the
    // `try` because it logs its own failure, which would otherwise be logged twice.
    await this.#checkPermissions(name, isQuiet);
    try {
      const { success, data, error, message } = ApiResponse.fromResponse(await send());
      // A reported success whose data is neither object nor list also counts as a failure. The
      // backend's `error` text wins over its `message`.
      if (!success || (!isObject(data) && !Array.isArray(data))) {
        throw new ApiError('API_ERROR', error ?? message ?? '操作失败');
      }
      return read(data as ValueMap);
    } catch (error) {
      log(`❌ [${name}] 失败: `, error);
      // Keeps its own code and text, including the API_ERROR thrown above.
      if (error instanceof ApiError) throw error;
      // Whatever else was thrown, such as a reader's TypeError, says nothing to a student.
      if (!(error instanceof TransportError)) throw new ApiError(...failure);
      // Without an answer the student reads what is wrong with the network.
      if (error.status === null) throw new ApiError(failure[0], error.message);
      // For `getMyRoomInfo`, 403 becomes NOT_IN_ROOM, while 500 isn't in its table and becomes
      // GET_MY_ROOM_INFO_FAILED.
      throw new ApiError(...(refusal?.(error.status) ?? failure));
    }
  }

  async #checkPermissions(name: string, isQuiet = false): Promise<void> {
    if (await this.#account.checkPermissionSilently()) return;
    log(`❌ [${name}] 用户未登录`);
    // The handler gets PERMISSION_DENIED, the caller PERMISSION_CHECK_FAILED. Quiet or not, the
    // method ends by throwing, so `#run` never goes on to send.
    if (!isQuiet) await GlobalErrorHandler.handleApiError(new ApiError('PERMISSION_DENIED', '需要登录才能执行此操作'));
    throw new ApiError('PERMISSION_CHECK_FAILED', '权限检查失败，请稍后重试');
  }
}

/** What a student typed is one part of the address and leads nowhere else. */
function pathOf(roomId: string, action?: string): string {
  if (roomId === '') throw new ApiError('INVALID_ROOM_ID', '房间ID不能为空');
  // Encoding leaves dots alone, and an address resolves ".." as a step upwards:
  // "/api/study-rooms/../join" would become "/api/join". A slash needs no such check, since "a/b"
  // is encoded to "a%2Fb".
  if (/^\.{1,2}$/.test(roomId)) throw new ApiError('ROOM_NOT_FOUND', '房间不存在');
  return [basePath, encodeURIComponent(roomId), ...(action ? [action] : [])].join('/');
}
