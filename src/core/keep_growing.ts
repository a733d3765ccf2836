import { reaction } from 'mobx';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { registry } from './registry';

/** In milliseconds. */
const interval = 3000;

/**
 * For an answer that grows, because the application may end at any moment: calls `keep` every few seconds and when the
 * application is hidden, until the returned function is called.
 */
export function keepGrowing(keep: () => void): () => void {
  const timer = setInterval(keep, interval);
  const lifecycle = registry.find(AppLifecycle);
  const stopListening = reaction(() => lifecycle.isInForeground, keep);
  return () => {
    clearInterval(timer);
    stopListening();
  };
}
