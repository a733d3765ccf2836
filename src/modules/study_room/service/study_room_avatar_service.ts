import { makeObservable, observableRef, runInAction } from 'mobx';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AvatarModel, defaultAvatar } from '@/models/avatar_model';
import { Preferences } from '@/platform/preferences';

const key = 'study_room_avatar';

/** Remembers the avatar under which the student sits in study rooms. The backend learns it with each join. */
export class StudyRoomAvatarService {
  static readonly lives = 'always';
  currentAvatar: AvatarModel;
  readonly #preferences = registry.find(Preferences);

  constructor() {
    this.currentAvatar = this.#readAvatar();
    makeObservable(this, { currentAvatar: observableRef });
  }

  /** Answers whether the avatar is stored. If not, the student has been told and keeps the former one. */
  async setAvatar(avatar: AvatarModel): Promise<boolean> {
    const former = this.#preferences.getString(key);
    try {
      this.#preferences.setString(key, JSON.stringify(avatar.toJson()));
      await this.#preferences.saved();
    } catch (error) {
      log('保存头像失败: ', error);
      if (former === null) this.#preferences.remove(key);
      else this.#preferences.setString(key, former);
      navigator.snackbar('设置失败', '头像设置失败，请重试', { tone: 'error', duration: 2000 });
      return false;
    }
    runInAction(() => {
      this.currentAvatar = avatar;
    });
    return true;
  }

  #readAvatar(): AvatarModel {
    const text = this.#preferences.getString(key);
    if (text === null) return defaultAvatar;
    try {
      return AvatarModel.fromJson(JSON.parse(text));
    } catch (error) {
      log('读取头像失败: ', error);
      return defaultAvatar;
    }
  }
}
