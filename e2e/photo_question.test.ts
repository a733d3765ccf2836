import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { StreamAnswer } from '../server/controls';
import { Application } from './application';

const photo = fileURLToPath(new URL('../assets/public/images/userImage.png', import.meta.url));
const photoPath = '/api/llm/stream/multimodal-generation';

let app: Application;
let page: Page;
beforeAll(async () => {
  app = await Application.start();
  page = await app.openPhone({ number: '13800138000' });
});
afterAll(() => app?.close());
beforeEach(() => app.backend.controls.reset());

// A page that is still moving out lies below the one that took its place.
const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
const sheet = () => page.getByRole('dialog', { name: '题目解析' });
const question = () => app.backend.controls.requests.find(({ url }) => url === photoPath)!;

async function choosePhoto(open: () => Promise<void>): Promise<void> {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), open()]);
  await chooser.setFiles(photo);
  await button('完成').click();
}

/** From the note list to the open answer sheet. */
async function ask(answer: StreamAnswer, photos = 1): Promise<void> {
  app.backend.controls.answerStream({ when: '只要答案', ...answer });
  await button('拍一拍').click();
  await choosePhoto(() => page.getByRole('button', { name: '选择图片，AI帮你分析与解题' }).click());
  for (let count = 2; count <= photos; count++) await choosePhoto(() => button('继续添加').click());
  await button(`查看图片${photos}`).waitFor();
  await button('数学').click();
  await page.getByRole('textbox', { name: '提示词' }).fill('只要答案');
  await button('开始解题').click();
  await sheet().waitFor();
}

test.each([1, 3])('%i photos go out with subject and prompt, and the answer streams in', async (photos) => {
  await ask({ text: ['**答案** ', '$x=2$ 🎈'], chunkBytes: 1 }, photos);
  await sheet().getByText('分析完成，可生成笔记').waitFor();
  expect(await sheet().getByRole('article').innerText()).toMatch(/答案.*🎈/s);
  const [{ content }] = question().body.messages;
  const kinds = content.map((part: { image_url?: { url: string } }) => part.image_url?.url.split(';')[0] ?? 'text');
  expect(kinds).toEqual([...Array(photos).fill('data:image/png'), 'text']);
  expect(content.at(-1).text).toMatch(/只要答案.*数学教育专家/s);
  await button('关闭').click();
});

test.each<{ name: string; answer: StreamAnswer }>([
  { name: 'refuses', answer: { status: 401 } },
  { name: 'breaks off', answer: { text: ['前半段', '后半段'], breakAfter: 200 } },
])('a backend that $name gives no note', async ({ answer }) => {
  await ask(answer);
  await sheet().getByText('服务暂不可用').waitFor();
  expect(await button('生成笔记').count()).toBe(0);
  await button('关闭').click();
});

test('a silent backend is given up after a minute, and the request ends with the sheet', async () => {
  page = await app.openPhone({ number: '13900139000' });
  await page.clock.install();
  await ask({ silent: true });
  await sheet().getByText('正在分析').waitFor();
  await page.clock.fastForward(60_000);
  await sheet().getByText('分析超时，请重试...').waitFor();
  await button('关闭').click();
  await expect.poll(() => question().outcome).toBe('cancelled');
});
