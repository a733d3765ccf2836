/*
 * Shows a newer build with its texts and two stores, and sends the student to the one tapped.
 * `followUpdates` registers the dialogs, then starts the check; `open` puts `UpdateDialog` on the
 * screen through the navigator. A tap on a store either warns that there is no link and leaves the
 * dialog open, or closes it and hands the link to `openStore`.
 */
import Apps from '@mui/icons-material/Apps';
import ChevronRight from '@mui/icons-material/ChevronRight';
import Store from '@mui/icons-material/Store';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { log } from '@/base/log';
import { AppUpdateService, UpdateDialogs, type UpdateInfo } from '@/core/app_update_service';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { LinkOpener } from '@/platform/link_opener';
import { useService } from '../navigation/page_context';
import styles from './update_dialog.module.css';

/** Offers a newer build. A forced one leaves the screen only by the way to a store. */
function UpdateDialog({ info, dialog }: { info: UpdateInfo; dialog: OverlayHandle }) {
  const updates = useService(AppUpdateService);
  const opener = useService(LinkOpener);
  // Called while drawing, it returns the handler for the tap. A store missing from `marketLinks`
  // arrives as `null` too, by way of `??`.
  const goTo = (store: string, link: string | null) => () => {
    if (link === null) {
      navigator.snackbar('链接错误', `未找到${store}的有效下载链接`, { tone: 'warning' });
      return;
    }
    // Closing does not wait for the store, so a link that fails is reported by a snackbar and not
    // in the dialog.
    dialog.close();
    // Nothing awaits this promise: `openStore` catches what the opener throws, so a failed link
    // does not become an unhandled rejection.
    void openStore(opener, link);
  };
  return (
    <div className={styles.dialog}>
      <div className={styles.header}>
        <h2 className={styles.title}>{info.forceUpdate ? '发现重要更新' : '发现新版本'}</h2>
        <span className={styles.version}>v{info.version}</span>
      </div>
      <div className={styles.content}>
        {info.description && <p>{info.description}</p>}
        {info.changelog && <p>{info.changelog}</p>}
        {info.forceUpdate && <p className={styles.warning}>此版本包含重要安全更新，需要立即升级</p>}
      </div>
      <div className={styles.stores}>
        <StoreRow
          icon={<Store />}
          title="腾讯应用宝"
          text="去腾讯应用宝更新"
          onTap={goTo('腾讯应用宝', info.marketLinks.qq ?? null)}
        />
        <StoreRow
          icon={<Apps />}
          title="统一应用商店"
          text="去小米、vivo、oppo、华为应用市场更新"
          onTap={goTo('应用商店', info.url)}
        />
      </div>
      {!info.forceUpdate && (
        <div className={styles.actions}>
          <Button
            color="inherit"
            onClick={() => {
              updates.ignoreThisUpdate();
              dialog.close();
            }}
          >
            忽略此版本
          </Button>
          <Button onClick={() => dialog.close()}>稍后提醒</Button>
        </div>
      )}
    </div>
  );
}

function StoreRow(props: { icon: ReactNode; title: string; text: string; onTap: () => void }) {
  return (
    <button type="button" className={styles.store} onClick={props.onTap}>
      <span className={styles.sign}>{props.icon}</span>
      <span className={styles.names}>
        {props.title}
        <small>{props.text}</small>
      </span>
      <ChevronRight color="disabled" />
    </button>
  );
}

async function openStore(opener: LinkOpener, link: string): Promise<void> {
  try {
    // Thrown inside the `try`, so a refused link ends in the same log entry and message as one
    // that fails to open.
    if (!opener.canOpen(link)) throw new Error('无法启动链接');
    await opener.open(link);
  } catch (error) {
    log('❌ 打开链接失败: ', error);
    navigator.snackbar('打开失败', '无法打开应用市场，请手动搜索应用名称更新', { tone: 'warning' });
  }
}

/** Asks for newer builds from now on, and offers them. */
export async function followUpdates(): Promise<void> {
  // Registered before the check begins, so the dialogs are in place once there is something to
  // offer.
  registry.put(UpdateDialogs, new AppUpdateDialogs(), { permanent: true });
  await registry.find(AppUpdateService).silentCheck();
}

export class AppUpdateDialogs extends UpdateDialogs {
  override open(info: UpdateInfo) {
    // With `forceUpdate` true, `dismissible` is false and the row of buttons for waiting or
    // ignoring is not drawn either.
    return navigator.dialog((dialog) => <UpdateDialog info={info} dialog={dialog} />, {
      dismissible: !info.forceUpdate,
      label: '发现新版本',
    });
  }
}
