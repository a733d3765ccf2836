/** Milliseconds that the processor worked. Unlike the clock, it doesn't count what other programs do meanwhile. */
export function processorTime(run: () => void): number {
  const before = process.cpuUsage();
  run();
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 1000;
}
