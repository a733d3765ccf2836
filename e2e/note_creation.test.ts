import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { StreamAnswer } from '../server/controls';
import { Application } from './application';

const photo = fileURLToPath(new URL('../assets/public/images/userImage.png', import.meta.url));

let app: Application;
beforeAll(async () => {
  app = await Application.start();
});
afterAll(() => app?.close());
afterEach(() => app.backend.controls.reset());

// A page that is still moving out lies below the one that took its place.
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();

async function writeNote(page: Page): Promise<void> {
  await button(page, '记一记').click();
  await page.locator('.ql-editor').click();
  await page.keyboard.type('圆的面积');
  await button(page, '保存').click();
}

async function photographNote(page: Page): Promise<void> {
  app.backend.controls.answerStream({ when: '"image_url"', text: '**答案** $S=\\pi r^2$' });
  await button(page, '拍一拍').click();
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: '选择图片，AI帮你分析与解题' }).click(),
  ]);
  await chooser.setFiles(photo);
  await button(page, '完成').click();
  await button(page, '开始解题').click();
  await button(page, '生成笔记').click();
}

const roads = [
  { road: 'typed text', make: writeNote, title: '圆的面积' },
  { road: 'a photo', make: photographNote, title: '解题分析笔记' },
];

const backends: { backend: string; answer: StreamAnswer; given?: string }[] = [
  {
    backend: 'answers',
    answer: { text: '{"title": "⭕ 圆", "keywords": ["面积"], "subject": "数学"}' },
    given: '⭕ 圆',
  },
  { backend: 'refuses', answer: { status: 500 } },
  { backend: 'breaks off', answer: { text: ['{"title": "⭕', ' 圆"}'], breakAfter: 200 } },
  { backend: 'stays silent', answer: { silent: true } },
];

const expectInLibrary = (page: Page, title: string) =>
  page.getByRole('heading', { name: title }).or(button(page, title)).first().waitFor();

test.each(roads.flatMap((road) => backends.map((backend) => ({ ...road, ...backend }))))(
  '$road becomes a note when the backend $backend',
  async ({ make, title, answer, given }) => {
    const page = await app.openPhone({ number: '13800138000' });
    if (answer.silent) await page.clock.install();
    app.backend.controls.answerStream({ when: '元数据', ...answer });
    await make(page);
    await page
      .getByRole('status', { name: '加载中' })
      .waitFor({ state: 'attached' })
      .catch(() => {});
    if (answer.silent) await page.clock.fastForward(30_000);
    await page.getByRole('heading', { name: given ?? title }).waitFor();
    await button(page, '返回').click();
    await expectInLibrary(page, given ?? title);
    await page.context().close();
  },
);

test.each(roads)('$road is in the library after the application was closed too soon', async ({ make, title }) => {
  const page = await app.openPhone({ number: '13800138000' });
  app.backend.controls.answerStream({ when: '元数据', silent: true });
  await make(page);
  await expect
    .poll(() => app.backend.controls.requests.some(({ body }) => JSON.stringify(body).includes('元数据')))
    .toBe(true);
  await page.reload();
  await expectInLibrary(page, title);
  await page.context().close();
});
