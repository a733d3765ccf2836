import type { Observable } from 'rxjs';
import { clock } from '@/base/clock';
import { MainDbService } from '@/data/main_db_service';
import { readRows } from '@/data/read_rows';
import { StudyMemberModel } from '@/models/study_member_model';
import { StudyRoomModel } from '@/models/study_room_model';
import type { DatabaseExecutor } from '@/platform/database/database';

/**
 * What the phone remembers of the student's study rooms, for the time without a network. The backend owns them, so a
 * write that fails is logged and stops nobody.
 */
export class StudyRoomProvider extends MainDbService {
  saveRoom(room: StudyRoomModel): Promise<void> {
    return this.saveRooms([room]);
  }

  /**
   * They stand before all others in the student's list, in this order. With a user's id they are that student's: the
   * backend knows also of rooms joined on another phone.
   */
  saveRooms(rooms: readonly StudyRoomModel[], userId?: string): Promise<void> {
    return this.#keep('❌ 保存自习室失败: ', async (transaction) => {
      const now = clock.now().getTime();
      for (const [index, room] of rooms.entries()) {
        const row = room.copyWith({ updatedAt: new Date(now - index) }).toDatabaseMap();
        await transaction.insert('study_rooms', row, 'replace');
        if (!userId) continue;
        const member = new StudyMemberModel({ roomId: room.roomId, userId });
        await transaction.insert('study_members', member.toDatabaseMap(), 'ignore');
      }
    });
  }

  saveMembers(members: readonly StudyMemberModel[]): Promise<void> {
    return this.#keep('❌ 保存自习室成员失败: ', async (transaction) => {
      for (const member of members) await transaction.insert('study_members', member.toDatabaseMap(), 'replace');
    });
  }

  /** Null when the phone doesn't know it. */
  getRoom(roomId: string): Promise<StudyRoomModel | null> {
    return this.attempt('❌ 获取自习室失败: ', null, async (database) => {
      const rows = await database.query('study_rooms', { where: 'room_id = ?', whereArgs: [roomId] });
      return readRows('study_rooms', rows, StudyRoomModel.fromDatabaseMap)[0] ?? null;
    });
  }

  /** The rooms that the student owns or has joined, last saved first. */
  getMyRooms(userId: string): Promise<StudyRoomModel[]> {
    return this.attempt('❌ 获取我的自习室列表失败: ', [], async (database) => {
      const rows = await database.rawQuery(
        `SELECT * FROM study_rooms
         WHERE owner_id = ?1 OR room_id IN (SELECT room_id FROM study_members WHERE user_id = ?1)
         ORDER BY updated_at DESC`,
        [userId],
      );
      return readRows('study_rooms', rows, StudyRoomModel.fromDatabaseMap);
    });
  }

  onMyRooms(userId: string): Observable<StudyRoomModel[]> {
    return this.createUpdateStream(() => this.getMyRooms(userId));
  }

  async #keep(failure: string, run: (transaction: DatabaseExecutor) => Promise<void>): Promise<void> {
    await this.write(failure, run).catch(() => {});
  }
}
