/*
 * Renders one line chart and rerenders it with other values, so that the empty text, the placing
 * of dots and labels, and the tooltip are checked in turn. Positions are compared in real pixels,
 * as loose ranges within a box of 300 by 200.
 */
import { expect, test } from 'vitest';
import { page as browser } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AppTheme } from '../theme/app_theme';
import { LineChart } from './line_chart';

const chart = (values: number[], max = 99.5) => (
  <AppTheme mode="light">
    <div data-testid="chart" style={{ width: 300, height: 200 }}>
      <LineChart
        lines={[{ name: '成绩', color: 'blue', values }]}
        dots={values.map((value) => ({ value, color: 'blue' }))}
        // The scale has its labels also where it ends between two whole numbers.
        max={max}
        scale={{ step: 50, unit: '%' }}
        labels={values.map((_, index) => `第${index + 1}次`)}
        tooltipOf={(index) => `${values[index]}分`}
      />
    </div>
  </AppTheme>
);

test('a chart stands with no value, with one and with many, and tells what is touched', async () => {
  const { rerender } = await render(chart([]));
  await expect.element(browser.getByText('暂无数据')).toBeVisible();

  await rerender(chart([50]));
  await expect.element(browser.getByText('50%')).toBeVisible();
  await expect.element(browser.getByText('第1次')).toBeVisible();
  // The end 99.5 is rounded up to 100, so 50 lies halfway: 8 px above and 26 below leave 166,
  // which puts the centre near 91.
  const middle = document.querySelector('circle')!.getBoundingClientRect();
  expect(middle.x).toBeGreaterThan(100);
  expect(middle.x).toBeLessThan(200);
  expect(middle.y).toBeGreaterThan(60);
  expect(middle.y).toBeLessThan(120);

  await rerender(chart([0, 0], 0));
  await expect.element(browser.getByText('第2次')).toBeVisible();
  // With a max of 0 the axis still reaches to 1, so zeros lie on the ground, near 174.
  expect(document.querySelector('circle')!.getBoundingClientRect().y).toBeGreaterThan(160);

  await rerender(chart([60, 90, 75]));
  await expect.element(browser.getByText('第3次')).toBeVisible();
  // Nearest to the last of three places, hence index 2 and its 75.
  await browser.getByTestId('chart').hover({ position: { x: 270, y: 100 } });
  await expect.element(browser.getByText('75分')).toBeVisible();
});
