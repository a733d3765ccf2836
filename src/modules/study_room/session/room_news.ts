import { navigator } from '@/core/navigator';
import type { Snackbar, SnackbarOptions } from '@/core/snackbars';
import type { StudyMemberEvent } from '../service/study_events';

/**
 * Tells the student what happens in the room. Each news takes the place of the last: eight friends who come at once
 * would cover the way back for long.
 */
export class RoomNews {
  #last: Snackbar | null = null;

  tellOfStart(): void {
    this.#tell('🎯 开始学习', '自习开始了，我们保持专注', '#2E7D32');
  }

  tellOfFailedStart(): void {
    this.#show('开始失败', '无法开始学习，请检查网络连接后重试', { tone: 'error' });
  }

  tellOfReopening(): void {
    this.#tell('🔄 房间重新开放', '房主重新激活了房间', '#1565C0');
  }

  tellOfMember({ type, nickname, avatarType, avatarData, reason }: StudyMemberEvent): void {
    if (!nickname) return;
    if (type === 'joined') {
      this.#tell('👋 新成员加入', `${nickname} 加入了房间`, '#1565C0');
    } else if (type === 'left') {
      const why = reason === 'disconnected' ? '网络断开' : '主动离开';
      this.#tell('👋 成员离开', `${nickname} 已离开房间 (${why})`, '#B45309');
    } else {
      const isEmoji = avatarType?.toLowerCase() === 'emoji';
      this.#tell('🎭 头像更新', isEmoji ? `${nickname} ${avatarData}` : `${nickname} 更换了头像`, '#9C27B0');
    }
  }

  #tell(title: string, text: string, color: string): void {
    this.#show(title, text, { duration: 2000, look: { color, icon: null } });
  }

  #show(title: string, text: string, options: SnackbarOptions): void {
    this.#last?.close();
    this.#last = navigator.snackbar(title, text, options);
  }
}
