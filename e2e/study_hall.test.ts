/*
 * Lets one phone, the friend's, join by a pasted invitation, run into a closed room and ask for a
 * report that does not come in time. The owner has no phone and acts through `send`, which also
 * makes the friend's moves that the phone is not to know of. Seats and room states are read back
 * from the backend, messages and buttons from the page.
 */
import { expect, onTestFinished, test } from 'vitest';
import { Network } from './network';
import { app, button, goBack, openPhone, page, see, send, startApplication } from './roads';

// A minute of the schedule lasts 0.2 seconds, so five minutes of focus are over after one second.
startApplication({ studyMinuteSeconds: 0.2 });

const path = '/api/study-rooms';
const [owner, friend] = ['13800138009', '13800138000'];

test('a pasted invitation leads into its room; from a closed one nothing is left that could lock the phone', async () => {
  const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 1 };
  const { room } = await send(owner, 'POST', path, { name: '晨读', maxMembers: 3, schedule });
  const members = async () => (await send(owner, 'GET', `${path}/${room.roomId}`)).members.length;
  await openPhone({ number: friend, permissions: ['clipboard-read', 'clipboard-write'] });
  await button('自习室').click();
  // The number stands in lower case in the middle of other text, so the phone has to find it there
  // before it can join.
  const invitation = `小明同学邀请你一起自习了！\n\n房间号：${room.roomId.toLowerCase()}\n\n打开「晴窗手帐」APP，输入房间号一起自习吧！`;
  await page.evaluate((text) => navigator.clipboard.writeText(text), invitation);
  await button('粘贴').click();
  await button('加入').click();
  await see('晨读');
  await expect.poll(members).toBe(2);
  await button('返回').click();
  await expect.poll(members).toBe(1);
  // The message of the first entry must be gone, because its absence is what the check after the
  // refused entry relies on.
  await page.getByText('已加入房间').waitFor({ state: 'detached' });

  // Whose phone was lost at the end has kept the seat.
  await send(friend, 'POST', `${path}/${room.roomId}/join`, {});
  await send(owner, 'POST', `${path}/${room.roomId}/close`, {});
  await button('自习室').click();
  await page.getByRole('textbox', { name: '自习室号', exact: true }).fill(` ${room.roomId.toLowerCase()} `);
  await button('加入').click();
  await see('该自习室已被房主关闭，无法加入');
  expect(await page.getByText('已加入房间').count()).toBe(0);
  await send(owner, 'POST', `${path}/${room.roomId}/reactivate`, {});
  // The friend had joined again by request. One member after the reopening means that this seat
  // did not outlast the refused entry.
  await expect.poll(members).toBe(1);
});

test('a report that comes late lies over nothing that the student has opened since', async () => {
  const schedule = { focusMinutes: 5, breakMinutes: 5, cycles: 1 };
  const { room } = await send(owner, 'POST', path, { name: '晚自习', maxMembers: 3, schedule });
  await send(friend, 'POST', `${path}/${room.roomId}/join`, {});
  await send(owner, 'POST', `${path}/${room.roomId}/start`, {});
  const status = async () => (await send(owner, 'GET', `${path}/${room.roomId}`)).room.status;
  await expect.poll(status, { timeout: 5000 }).toBe('finished');
  // Only the phone is given this address, so it can be cut off on its own.
  const network = await Network.to(app.backend.url);
  onTestFinished(() => network.close());
  await openPhone({ number: friend, address: network.address });
  await button('自习室').click();
  await page.getByPlaceholder('输入自习室号').fill(room.roomId);
  await button('加入').click();
  await button('查看报告').waitFor();
  // The silence begins before the tap, so the report is still being waited for when the student
  // goes back and opens a tool.
  network.become('silent');
  await button('查看报告').click();
  await goBack();
  await button('记一记').click();
  // The student waits no longer than this for what the backend says of the room.
  await page.waitForTimeout(6000);
  expect(await page.getByText('学习总结').count()).toBe(0);
});
