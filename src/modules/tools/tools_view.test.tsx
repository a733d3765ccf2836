/*
 * Tests the tools page with the real navigator, first for two calculators open one above the
 * other, then for taps on the privacy button just after a page has closed.
 */
import { expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { testScreen } from '@/testing/test_screen';
import { page } from './tools_view';

const button = (name: string) => screen.getByRole('button', { name, exact: true });
const result = (text: string) => screen.getByRole('status').getByText(text, { exact: true });

test('a calculator opened in a study room leads back there, and that of the drawer goes on', async () => {
  const world = await testScreen({ stores: true, pages: { '/tools': page } });
  world.show(<page.view />);
  await button('计算器').click();
  await button('7').click();
  await button('加').click();

  // The first calculator stays below with "7 +" entered.
  world.show(<>自习室</>);
  const room = navigator.topPage;
  navigator.toNamed('/tools', { arguments: { fromStudyRoom: true, initialToolIndex: 2 } });
  await expect.element(button('返回')).toBeVisible();
  await expect.element(screen.getByRole('navigation')).not.toBeInTheDocument();
  await button('5').click();
  await button('平方').click();
  await button('等于').click();
  await expect.element(result('25')).toBeVisible();
  await button('返回').click();
  await expect.poll(() => navigator.topPage).toBe(room);

  room!.close();
  await expect.poll(() => navigator.entries.length).toBe(1);
  await button('8').click();
  await button('等于').click();
  // 7 + 8 = 15, so the sum begun before the study room is still there, and the 25 of the other
  // calculator has not got into it.
  await expect.element(result('15')).toBeVisible();
});

test('a second tap on "完成" does not reach the eye that takes its place', async () => {
  const world = await testScreen({ stores: true, pages: { '/tools': page } });
  world.show(<page.view />);
  await button('记成绩').click();
  // Only the clock of performance is faked, so that waiting for elements still works.
  vi.useFakeTimers({ toFake: ['performance'] });
  world.show(<>登记成绩</>).close();
  await expect.element(button('显示成绩')).toBeVisible();
  const tap = () =>
    button('显示成绩')
      .element()
      .dispatchEvent(new PointerEvent('click', { bubbles: true, cancelable: true, pointerType: 'touch' }));
  // The button waits for 500 ms: the tap at 450 is dropped, the one at 550 counts. The dropped tap
  // doesn't start the wait again.
  vi.advanceTimersByTime(450);
  tap();
  vi.advanceTimersByTime(100);
  await expect.element(button('显示成绩')).toBeVisible();
  tap();
  await expect.element(button('隐藏成绩')).toBeVisible();
});
