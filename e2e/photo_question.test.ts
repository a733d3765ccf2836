/*
 * Sends photographed questions to a scripted backend and follows the answer sheet through success,
 * a broken stream, refusal and silence. The answer is set first; then the helper ask goes from the
 * note list to the open sheet, and the test reads both the sheet and the recorded requests. The
 * first tests share one phone, so they close the sheet or go back when done, while the slow upload
 * takes a new phone.
 */
import { beforeAll, expect, test } from 'vitest';
import type { StreamAnswer } from '../server/controls';
import {
  app,
  button,
  choosePhoto,
  openPhone,
  type PhotoFile,
  page,
  photographQuestion,
  see,
  startApplication,
  waitInVain,
} from './roads';

const photoPath = '/api/llm/stream/multimodal-generation';

startApplication();
beforeAll(() => openPhone());

const sheet = () => page.getByRole('dialog', { name: '题目解析' });
const questions = () => app.backend.controls.requests.filter(({ url }) => url === photoPath);

/** From the note list to the open answer sheet. */
async function ask(answer: StreamAnswer, photos = 1, file?: PhotoFile): Promise<void> {
  // The answer is tied to the prompt typed below. A test may replace this condition, as its own
  // fields come later in the object.
  app.backend.controls.answerStream({ when: '只要答案', ...answer });
  await photographQuestion(file);
  // The first photo is already there, so three photos mean two rounds.
  for (let count = 2; count <= photos; count++) await choosePhoto(() => button('继续添加').click());
  await button(`查看图片${photos}`).waitFor();
  await button('数学').click();
  await page.getByRole('textbox', { name: '提示词' }).fill('只要答案');
  await button('开始解题').click();
  await sheet().waitFor();
}

test.each([1, 3])('%i photos go out with subject and prompt, and the answer streams in', async (photos) => {
  // One byte at a time cuts through characters: the balloon alone has four bytes in UTF-8. The
  // page must put them together before it shows them.
  await ask({ text: ['**答案** ', '$x=2$ 🎈'], chunkBytes: 1 }, photos);
  await sheet().getByText('分析完成，可生成笔记').waitFor();
  await expect.poll(() => sheet().getByRole('article').innerText()).toMatch(/答案.*🎈/s);
  const [{ content }] = questions()[0]!.body.messages;
  // An address such as "data:image/jpeg;base64,..." is cut at the semicolon. Three photos give
  // three times data:image/jpeg and then text, since the prompt comes last.
  const kinds = content.map((part: { image_url?: { url: string } }) => part.image_url?.url.split(';')[0] ?? 'text');
  expect(kinds).toEqual([...Array(photos).fill('data:image/jpeg'), 'text']);
  expect(content.at(-1).text).toMatch(/只要答案.*数学教育专家/s);
  await button('关闭').click();
});

test('what broke off stays, the same photo goes out again, and the answer becomes a note', async () => {
  await ask({ text: ['前半段', '后半段'], breakAfter: 200 });
  await sheet().getByText('回答不完整，已保留收到的部分').waitFor();
  await sheet().getByText('前半段').waitFor();
  await sheet().getByText('无法连接到服务器，请检查网络设置').waitFor();
  await expect.poll(() => button('生成笔记').count()).toBe(1);

  // Stops the retry inside the browser. The backend never records it, so the second recorded
  // question below is the one sent from the failure dialog.
  await page.route(`**${photoPath}`, (route) => route.abort());
  await sheet().getByRole('button', { name: '重试' }).click();
  const failure = page.getByRole('dialog', { name: '网络连接异常' });
  await failure.waitFor();
  await page.unroute(`**${photoPath}`);
  app.backend.controls.answerStream({ text: '完整的答案' });
  await failure.getByRole('button', { name: '重试' }).click();
  await sheet().getByText('分析完成，可生成笔记').waitFor();
  const [first, second] = questions();
  // Equal bodies mean that photo, subject and prompt went out unchanged.
  expect(second!.body).toEqual(first!.body);

  await button('生成笔记').click();
  await see('完整的答案');
  await expect.poll(() => sheet().count()).toBe(0);
  await button('返回').click();
});

test('a backend that refuses gives nothing to keep', async () => {
  await ask({ status: 401, times: 2 });
  await sheet().getByText('登录已过期，请重新登录').waitFor();
  expect(await button('生成笔记').count()).toBe(0);
  await button('关闭').click();
});

/** One that no format makes small. */
async function largePhoto(): Promise<Buffer> {
  const base64 = await page.evaluate(async () => {
    const image = new ImageData(800, 600);
    // Random colours hardly compress. Every fourth byte is the opacity and stays at 255.
    for (let at = 0; at < image.data.length; at++) image.data[at] = at % 4 === 3 ? 255 : Math.random() * 256;
    const canvas = document.createElement('canvas');
    Object.assign(canvas, { width: image.width, height: image.height });
    canvas.getContext('2d')!.putImageData(image, 0, 0);
    return canvas.toDataURL().split(',')[1]!;
  });
  return Buffer.from(base64, 'base64');
}

test('a silent backend is given up a minute after the upload, and the request ends with the sheet', async () => {
  await openPhone({ number: '13900139000' });
  const file = { name: '作业.png', mimeType: 'image/png', buffer: await largePhoto() };
  const network = await page.context().newCDPSession(page);
  // At 100,000 bytes a second the upload takes several real seconds, while the page's clock runs
  // far ahead.
  const speed = { latency: 0, downloadThroughput: -1, uploadThroughput: 100_000 };
  await network.send('Network.emulateNetworkConditions', { offline: false, ...speed });
  await page.clock.install();
  await ask({ silent: true }, 1, file);
  let seconds = 0;
  // Each round adds 50 seconds to the page's clock and one real second for the upload. More than
  // 100 means at least three rounds, or 150 seconds, without the sheet giving up: the minute may
  // count only from the end of the upload.
  for (; !questions()[0]?.body; seconds += 50) {
    await page.clock.runFor(50_000);
    await page.waitForTimeout(1000);
  }
  expect(seconds).toBeGreaterThan(100);
  expect(await sheet().getByRole('alert').count()).toBe(0);
  await waitInVain('分析超时，请重试...');
  await button('关闭').click();
  await expect.poll(() => questions()[0]!.outcome).toBe('cancelled');
});
