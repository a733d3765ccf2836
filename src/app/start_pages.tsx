import { useState } from 'react';
import { describeError, isFileMissing, isStorageFull, reasonOf } from '@/base/log';
import { Patience } from '@/base/patience';
import styles from './start_pages.module.css';

/** Without its services no page could work, so this stands alone. */
export function StartFailure({ error }: { error: unknown }) {
  return (
    <main className={styles.page} role="alert">
      <h1>应用启动失败</h1>
      <p>{adviceFor(error)}您的笔记仍保存在本机上。</p>
      {/* Whoever is asked for help needs the error's own words. */}
      <pre>{isStorageFull(error) ? reasonOf(error) : describeError(error)}</pre>
      <button type="button" onClick={() => location.reload()}>
        重新启动
      </button>
    </main>
  );
}

function adviceFor(error: unknown): string {
  if (isFileMissing(error)) return '应用还没有加载完成，请检查网络连接。';
  return isStorageFull(error) ? '请清理手机的存储空间，然后重新启动。' : '请关闭后重新打开。';
}

/** At an address such as http://192.168.1.5 the browser keeps nothing. */
export function InsecureAddress() {
  return (
    <main className={styles.page} role="alert">
      <h1>请换一个地址打开</h1>
      <p>浏览器只允许以 https 开头的地址保存笔记。在运行本程序的电脑上，也可以打开 localhost。</p>
    </main>
  );
}

export function PrivateWindow() {
  return (
    <main className={styles.page} role="alert">
      <h1>请用普通窗口打开</h1>
      <p>在无痕窗口中，浏览器不保存笔记。如果这已经是普通窗口，请在浏览器的设置中允许网站保存数据。</p>
    </main>
  );
}

/** For the other tab, in milliseconds. */
const longestWait = 5000;

export function AlreadyOpen({ onTakeOver }: { onTakeOver: () => void }) {
  const [state, setState] = useState<'open' | 'asked' | 'silent'>('open');
  const takeOver = () => {
    onTakeOver();
    setState('asked');
    new Patience(longestWait, () => setState('silent'));
  };
  return (
    <main className={styles.page} role="alert">
      <h1>应用已在其他标签页中打开</h1>
      <p>{state === 'silent' ? '那个标签页没有响应，请手动关闭它' : '关闭那个标签页后'}，这里会自动继续。</p>
      <button type="button" disabled={state === 'asked'} onClick={takeOver}>
        在这里打开
      </button>
    </main>
  );
}
