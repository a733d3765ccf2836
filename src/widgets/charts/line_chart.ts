import { lazyChart } from './lazy_chart';

/** Lines over places that are equally far apart. A single place stands in the middle. */
export const LineChart = lazyChart(
  async () => (await import('./line_plot')).LinePlot,
  ({ lines }) => lines.every(({ values }) => values.length === 0),
);
