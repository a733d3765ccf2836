import { expect, test } from 'vitest';
import { button, openPhone, page, see, send, startApplication } from './roads';

startApplication();

const path = '/api/study-rooms';
const [owner, friend] = ['13800138009', '13800138000'];

test('a pasted invitation leads into its room; from a closed one nothing is left that could lock the phone', async () => {
  const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 1 };
  const { room } = await send(owner, 'POST', path, { name: '晨读', maxMembers: 3, schedule });
  const members = async () => (await send(owner, 'GET', `${path}/${room.roomId}`)).members.length;
  await openPhone({ number: friend, permissions: ['clipboard-read', 'clipboard-write'] });
  await button('自习室').click();
  const invitation = `小明同学邀请你一起自习了！\n\n房间号：${room.roomId.toLowerCase()}\n\n打开「晴窗手帐」APP，输入房间号一起自习吧！`;
  await page.evaluate((text) => navigator.clipboard.writeText(text), invitation);
  await button('粘贴').click();
  await button('加入').click();
  await see('晨读');
  await expect.poll(members).toBe(2);
  await button('返回').click();
  await expect.poll(members).toBe(1);
  await page.getByText('已加入房间').waitFor({ state: 'detached' });

  // Whose phone was lost at the end has kept the seat.
  await send(friend, 'POST', `${path}/${room.roomId}/join`, {});
  await send(owner, 'POST', `${path}/${room.roomId}/close`, {});
  await button('自习室').click();
  await page.getByPlaceholder('输入自习室号').fill(` ${room.roomId.toLowerCase()} `);
  await button('加入').click();
  await see('该自习室已被房主关闭，无法加入');
  expect(await page.getByText('已加入房间').count()).toBe(0);
  await send(owner, 'POST', `${path}/${room.roomId}/reactivate`, {});
  await expect.poll(members).toBe(1);
});
