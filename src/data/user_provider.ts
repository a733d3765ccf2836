import type { Observable } from 'rxjs';
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { ApiClient } from '@/core/network/api_client';
import { registry } from '@/core/registry';
import { UserModel } from '@/models/user_model';
import { type DatabaseExecutor, DatabaseFactory, type Row } from '@/platform/database/database';
import { DatabaseSchemaManager } from './database_schema_manager';
import { MainDbService } from './main_db_service';

/** The store of the student's own record. Of several students of one phone, the last to sign in is the current one. */
export class UserProvider extends MainDbService {
  constructor(
    factory = registry.find(DatabaseFactory),
    private readonly _api = registry.find(ApiClient),
  ) {
    super(factory);
  }

  override async createTables(database: DatabaseExecutor): Promise<void> {
    await super.createTables(database);
    await DatabaseSchemaManager.ensureUserTableExists(database);
  }

  /** Stores what the backend has sent, in place of any record with the same id or phone. */
  saveUser(user: UserModel): Promise<UserModel> {
    return this.write('❌ 保存用户失败: ', (transaction) => writeUser(transaction, user));
  }

  /** Changes nickname and avatar here, then in the backend. Fails with "用户不存在" when there is no such record. */
  async updateUser(user: UserModel): Promise<UserModel> {
    const changed = user.copyWith({ updatedAt: clock.now() });
    const { id, nickname, avatar } = changed;
    const values = { nickname, avatar, updated_at: localIso(changed.updatedAt!), is_synced: 0 };
    await this.write('❌ 更新用户失败: ', async (transaction) => {
      const count = await transaction.update('User', values, { where: 'id = ?', whereArgs: [id] });
      if (count === 0) throw new Error('用户不存在');
    });
    await this.#syncUserToBackend(changed);
    return changed;
  }

  async deleteUser(id: string): Promise<void> {
    await this.tryWrite('❌ 删除用户失败: ', 0, (transaction) =>
      transaction.delete('User', { where: 'id = ?', whereArgs: [id] }),
    );
  }

  getCurrentUser(): Promise<UserModel | null> {
    return this.attempt('❌ 获取当前用户失败: ', null, readCurrent);
  }

  /** The current student, or null, now and after every change. */
  onCurrentUser(): Observable<UserModel | null> {
    return this.createUpdateStream(() => this.getCurrentUser());
  }

  async updateLastLoginTime(id: string): Promise<void> {
    const now = localIso(clock.now());
    const values = { last_login_at: now, updated_at: now };
    await this.tryWrite('❌ 更新最后登录时间失败: ', 0, (transaction) =>
      transaction.update('User', values, { where: 'id = ?', whereArgs: [id] }),
    );
  }

  /**
   * Brings the record up to date with the backend. Gives null, and stores nothing, when that fails or when by the time of
   * the answer the student has changed the record, or another one or none is signed in.
   */
  syncUserFromBackend(): Promise<UserModel | null> {
    return this.attempt('❌ 从后端同步用户信息异常: ', null, async (database) => {
      const before = await readCurrent(database);
      const { data: user, error } = await this._api.getCurrentUser({ isQuiet: true });
      if (!user) {
        log(`⚠️ 从后端获取用户信息失败: ${error}`);
        return null;
      }
      const stored = await database.transaction(async (transaction) => {
        const current = await readCurrent(transaction);
        const isSame = (['id', 'nickname', 'avatar'] as const).every((name) => current?.[name] === before?.[name]);
        return isSame ? writeUser(transaction, user) : null;
      });
      if (stored) this.triggerUpdate();
      return stored;
    });
  }

  #syncUserToBackend({ id, nickname, avatar }: UserModel): Promise<void> {
    return this.attempt('❌ 同步用户信息到后端异常: ', undefined, async (database) => {
      const { success, error } = await this._api.updateProfile({ nickname, avatar }, { isQuiet: true });
      if (success) await database.update('User', { is_synced: 1 }, { where: 'id = ?', whereArgs: [id] });
      else log(`⚠️ 同步用户信息到后端失败: ${error}`);
    });
  }
}

async function writeUser(database: DatabaseExecutor, user: UserModel): Promise<UserModel> {
  const now = clock.now();
  // The backend's times keep its form, which ends in "Z".
  const textOf = (time: Date | null) => time?.toISOString() ?? localIso(now);
  const row: Row = {
    id: user.id,
    phone: user.phone,
    nickname: user.nickname,
    avatar: user.avatar,
    created_at: textOf(user.createdAt),
    updated_at: localIso(now),
    last_login_at: textOf(user.lastLoginAt),
    is_synced: 1,
  };
  await database.insert('User', row, 'replace');
  return user.copyWith({ updatedAt: now, lastLoginAt: user.lastLoginAt ?? now });
}

/** The stored times are local or, with a "Z", universal, so they are compared as moments and not as texts. */
async function readCurrent(database: DatabaseExecutor): Promise<UserModel | null> {
  const [row] = await database.query('User', { orderBy: "julianday(last_login_at, 'utc') DESC", limit: 1 });
  return row ? userFromMap(row) : null;
}

function userFromMap({ id, phone, nickname, avatar, ...times }: Row): UserModel {
  const { created_at: createdAt, updated_at: updatedAt, last_login_at: lastLoginAt } = times;
  return UserModel.fromJson({ id, phone, nickname, avatar, createdAt, updatedAt, lastLoginAt });
}
