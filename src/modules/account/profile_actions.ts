/*
 * Carries out what the student starts from the account pages: the search for a new version, the
 * sign-out, the contact to customer service and the change of the nickname. Outcomes are mostly
 * told in snackbars, and a failed search or a link that does not open is caught and logged here.
 * Signing out takes two calls in order: confirmLogout asks, and logout acts without asking again.
 */
import { log } from '@/base/log';
import { AppUpdateService } from '@/core/app_update_service';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { storedNow } from '@/core/stored_now';
import { isInShell } from '@/platform/in_shell';
import { LinkOpener } from '@/platform/link_opener';
import { findNewerPage } from '@/platform/offline';
import { confirm } from '@/widgets/dialogs';
import { promptText } from '@/widgets/prompt_text';
import type { AuthController } from './auth_controller';
import { maker } from './maker';
import { showSuccess } from './messages';
import { unsavedNames } from './unsaved_names';

/** Looks for a newer version and tells the student: of the package on a phone, and of the page in a browser. */
export async function checkForNewVersion(version: string): Promise<void> {
  const waiting = navigator.snackbar('检查更新', '正在检查最新版本...', { duration: 2000 });
  try {
    // Both searches keep the same contract: a text to show when something newer exists, null when
    // nothing does, and an exception when the search failed.
    const found = await (isInShell() ? findPackage() : findPage());
    waiting.close();
    if (found) navigator.snackbar('发现新版本', found, { tone: 'success', duration: 2000 });
    else navigator.snackbar('检查完成', `当前已是最新版本 v${version}`, { tone: 'success' });
  } catch (error) {
    log('❌ 检查新版本失败: ', error);
    waiting.close();
    navigator.snackbar('检查失败', '网络连接异常，请稍后重试', { tone: 'error' });
  }
}

async function findPackage(): Promise<string | null> {
  const updates = registry.find(AppUpdateService);
  const info = await updates.checkForUpdate({ forceCheck: true });
  // A missing answer can mean that nothing is newer or that the check failed. Without this line a
  // failure would be reported as the latest version already being installed.
  if (!info && updates.hasLastCheckFailed) throw new Error('The update service gave no answer');
  if (!info) return null;
  // The delay lets the message returned below appear first. The result is not awaited, so the
  // search ends before manualCheck begins.
  setTimeout(() => void updates.manualCheck(), 500);
  return `发现新版本 v${info.version}，即将显示更新页面`;
}

async function findPage(): Promise<string | null> {
  // Passed along so that a failed download gets its own message, apart from the one for a failed
  // search.
  const tellOfFailure = () =>
    navigator.snackbar('新版本没有下载成功', '请检查网络和手机的存储空间，现在的版本可以继续使用', { tone: 'error' });
  return (await findNewerPage(tellOfFailure)) ? '正在下载，稍后重新打开应用即可使用' : null;
}

/** Names what goes with the sign-out, since nobody else may find it here. */
export function confirmLogout(): Promise<boolean> {
  const unsaved = unsavedNames();
  const loss = unsaved.length > 0 ? `\n\n以下内容还没有保存，会一并删除：${unsaved.join('、')}。` : '';
  return confirm({
    title: '退出登录',
    text: `确定要退出登录吗？退出后将无法使用部分功能。${loss}`,
    confirmLabel: '确定退出',
    isDangerous: true,
  });
}

export async function logout(auth: AuthController): Promise<void> {
  if (await auth.logout()) {
    navigator.snackbar('退出成功', '您已成功退出登录', { tone: 'success', duration: 2000 });
  } else {
    // What is left would sign the student in again at the next start.
    navigator.snackbar('退出未完成', '未能清除本机保存的登录信息，请重启应用后再次退出', { tone: 'error' });
  }
}

export async function openCustomerService(): Promise<void> {
  const { customerService: address } = maker;
  const opener = registry.find(LinkOpener);
  // The order matters: isSample parses the address with new URL, which throws on malformed text,
  // and this line stands outside the try. It is only reached for an address that canOpen has
  // accepted.
  if (!opener.canOpen(address) || isSample(address)) {
    navigator.snackbar('暂时无法联系', '这个版本还没有设置客服地址，请向提供它的人反馈', { once: true });
    return;
  }
  try {
    // An answer of false is only logged; the student gets a message when open throws.
    log((await opener.open(address)) ? '✅ 已打开客服链接' : '⚠️ 未打开客服链接');
  } catch (error) {
    log('❌ 打开客服链接失败: ', error);
    navigator.snackbar('暂时无法联系', '客服页面没有打开，请稍后重试', { tone: 'error', once: true });
  }
}

/** Whoever deploys the application puts a real one in its place: no address under this domain leads anywhere. */
const isSample = (address: string) => new URL(address).hostname.endsWith('.example');

export async function editNickname(auth: AuthController): Promise<void> {
  if (!(await storedNow('nickname', auth))) return;
  await promptText({
    title: '编辑昵称',
    label: '昵称',
    hint: '请输入昵称',
    draft: new Draft('nickname', { text: auth.currentUser?.nickname ?? '' }),
    confirmLabel: '保存',
    maxLength: 20,
    // Returns true once the name is stored and otherwise the reason as a text. One character is
    // refused, two are enough.
    store: async (nickname) => {
      if (!nickname) return '昵称不能为空';
      if (nickname.length < 2) return '昵称长度至少2个字符';
      if (!(await auth.updateProfile({ nickname }))) return auth.error ?? '更新失败，请重试';
      showSuccess('昵称更新成功');
      return true;
    },
  });
}
