/*
 * Keeps a dialog open until the student agrees to the terms. Agreement is stored in the
 * preferences, which are checked before the dialog is shown. Refusal swaps its content for a
 * farewell and then asks the platform to close the application; the dialog itself stays open
 * beneath that, so the only way on leads back to the question.
 */
import { useState } from 'react';
import { log } from '@/base/log';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { DocumentService } from '@/modules/about/document_service';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { Preferences } from '@/platform/preferences';
import { useService } from '@/widgets/navigation/page_context';
import styles from './consent_dialog.module.css';

const agreedKey = 'agreed_privacy_policy';
/**
 * In milliseconds; gives the farewell time to be drawn before the application closes.
 */
const delay = 200;

/**
 * Shared by all calls, so a repeated call finds the open dialog instead of stacking a second one.
 */
let shown: OverlayHandle | null = null;

/** Asks for consent until it is given, in one dialog at a time. */
export function askForConsent(): void {
  if (shown?.isOpen || registry.find(Preferences).getBool(agreedKey)) return;
  // Can't be dismissed, as closing it without an answer would let the student pass without
  // consent.
  shown = navigator.dialog((dialog) => <ConsentDialog dialog={dialog} />, {
    dismissible: false,
    label: '用户服务协议与隐私政策',
  });
}

function ConsentDialog({ dialog }: { dialog: OverlayHandle }) {
  const preferences = useService(Preferences);
  const lifecycle = useService(AppLifecycle);
  const documents = useService(DocumentService);
  const agree = () => {
    try {
      // If storing fails, the error is logged and the dialog closes all the same, so a full or
      // blocked storage doesn't lock the student out. The answer then isn't kept for later.
      preferences.setBool(agreedKey, true);
    } catch (error) {
      log('保存同意状态失败: ', error);
    }
    dialog.close();
  };
  const [hasRefused, setRefused] = useState(false);
  const leave = () => {
    // The farewell comes first, because closing may have no effect, as with a browser tab; the
    // student then has a text to read and a way back.
    setRefused(true);
    setTimeout(() => lifecycle.close(), delay);
  };
  if (hasRefused) {
    return (
      <div className={styles.card}>
        <h2>下次再见</h2>
        <p>你没有同意协议，晴窗手帐不会开始使用。现在可以关闭这个页面；改变主意时，再看一次协议即可。</p>
        <div className={styles.actions}>
          <button type="button" className={styles.agree} onClick={() => setRefused(false)}>
            重新查看
          </button>
        </div>
      </div>
    );
  }
  return (
    <div className={styles.card}>
      <h2>晴窗手帐欢迎你！</h2>
      <p>
        按照相关法律法规，我们制定了
        <button type="button" className={styles.link} onClick={() => documents.showTermsOfService()}>
          《晴窗手帐用户服务协议》
        </button>
        和
        <button type="button" className={styles.link} onClick={() => documents.showPrivacyPolicy()}>
          《晴窗手帐隐私政策》
        </button>
        ，以便帮助你了解：我们如何收集、使用、及存储个人信息，以及你享有的相关权利。请你在开始使用我们的服务前，务必仔细阅读上述协议内容，尤其是加粗等标志性内容。
        <br />
        我们将严格按照上述协议为你提供服务，保护你的信息安全。
      </p>
      <div className={styles.actions}>
        <button type="button" onClick={leave}>
          不同意并退出
        </button>
        <button type="button" className={styles.agree} onClick={agree}>
          同意
        </button>
      </div>
    </div>
  );
}
