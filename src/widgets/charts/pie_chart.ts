import { lazyChart } from './lazy_chart';

/** The parts of a whole as a ring, with their names and counts below it. */
export const PieChart = lazyChart(
  async () => (await import('./pie_plot')).PiePlot,
  ({ parts }) => parts.size === 0,
);
