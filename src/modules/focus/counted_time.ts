const second = 1000;
/** Timers stand still while the phone sleeps. A shorter gap is only a busy moment. */
const sleepGap = 3 * second;

/** What one tick of a second takes off a session when so many milliseconds have passed since the last one. */
export const countedTime = (elapsed: number): number => (elapsed >= sleepGap ? elapsed : second);
