import { log } from '@/base/log';

/** Has the browser keep what pages load on demand, so that it is there when the network isn't. */
export async function fetchParts(): Promise<void> {
  try {
    const parts: string[] = await (await fetch('/parts.json')).json();
    // One after the other: nothing that the student asks for meanwhile has to wait.
    for (const part of parts) await (await fetch(`/${part}`, { priority: 'low' })).arrayBuffer();
  } catch (error) {
    log('⚠️ 预加载未完成: ', error);
  }
}
