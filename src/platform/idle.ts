/**
 * Waits until the application has nothing better to do, one second at most, and gives the milliseconds that are free
 * then: longer work in one go would be felt under a moving finger.
 */
export function idleTime(): Promise<number> {
  return new Promise((resolve) => {
    if (typeof requestIdleCallback === 'undefined') setTimeout(resolve, 0, 10);
    else requestIdleCallback((deadline) => resolve(deadline.timeRemaining()), { timeout: 1000 });
  });
}
