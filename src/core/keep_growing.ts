import { reaction } from 'mobx';
import { firstTap } from '@/base/first_tap';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { Preferences } from '@/platform/preferences';
import { registry } from './registry';

/** In milliseconds. */
const interval = 500;

/**
 * For an answer that grows, because the application may end at any moment: calls `keep` twice a second, though never
 * faster than the phone can write, and when the application is hidden, until the returned function is called.
 */
export function keepGrowing(keep: () => unknown): () => void {
  const unlessBusy = firstTap();
  const keepAndWait = async () => {
    await keep();
    // What is kept as a draft lies there. A failure is in the log already.
    await registry
      .find(Preferences)
      .saved()
      .catch(() => {});
  };
  const timer = setInterval(() => void unlessBusy(keepAndWait), interval);
  const lifecycle = registry.find(AppLifecycle);
  const stopListening = reaction(
    () => lifecycle.isInForeground,
    () => void keep(),
  );
  return () => {
    clearInterval(timer);
    stopListening();
  };
}
