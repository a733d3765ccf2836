/*
 * Takes a new avatar from the choice to the message about its outcome. The order matters: the
 * avatar is stored first, and the room hears of it only when that has worked. Selection sheet and
 * busy sign both go through closeWithSession.
 */
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { Haptics } from '@/platform/haptics';
import { showBusy } from '@/widgets/dialogs';
import { openAvatarSelection } from '../hall/avatar_selection_sheet';
import { StudyRoomAvatarService } from '../service/study_room_avatar_service';
import { StudyRoomController } from '../session/study_room_controller';

/** Lets the student choose another face, also in the eyes of the others in the room. */
export async function changeAvatar(): Promise<void> {
  registry.find(Haptics).tap('light');
  const session = registry.find(StudyRoomController);
  const avatars = registry.find(StudyRoomAvatarService);
  const avatar = await session.closeWithSession(openAvatarSelection(avatars.currentAvatar)).result;
  // No choice was made, so nothing is stored.
  if (!avatar) return;
  const busy = session.closeWithSession(showBusy('正在更新头像...'));
  const isStored = await avatars.setAvatar(avatar);
  // Closed before the outcome is checked, so the busy sign also goes when setAvatar gives false.
  busy.close();
  if (!isStored) return;
  if (session.updateAvatar(avatar)) {
    navigator.snackbar('头像已更新', '你的头像已成功更新', { position: 'bottom', duration: 2000, tone: 'success' });
  } else {
    log('❌ 房间头像更新失败');
    navigator.snackbar('更新失败', '头像更新失败，请检查网络连接后重试', { position: 'bottom', tone: 'error' });
  }
}
