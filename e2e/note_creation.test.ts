/*
 * Makes notes from typed text and from photos and checks that none is lost, whatever the backend
 * does with the request for title, keywords and subject. All tests share one phone and one
 * library, so each uses texts of its own to find its notes again. The page's clock is under the
 * tests' control, which lets them skip long waits instead of sitting through them.
 */
import { beforeAll, expect, test } from 'vitest';
import type { StreamAnswer } from '../server/controls';
import {
  app,
  button,
  editor,
  goBack,
  openPhone,
  page,
  photographNote,
  reload,
  startApplication,
  typeNote,
} from './roads';

startApplication();
beforeAll(async () => {
  await openPhone();
  await page.clock.install();
});

const roads = [
  { road: 'typed text', make: typeNote },
  { road: 'a photo', make: photographNote },
];

/**
 * Combined with the two roads this gives eight tests. Only the first answer is complete; the third
 * breaks off within the JSON, so no title can be expected from it.
 */
const backends: { backend: string; answer: StreamAnswer }[] = [
  { backend: 'answers', answer: { text: '{"title": "⭕ 圆", "keywords": ["面积"], "subject": "数学"}' } },
  { backend: 'refuses', answer: { status: 500 } },
  { backend: 'breaks off', answer: { text: ['{"title": "⭕', ' 圆"}'], breakAfter: 200 } },
  { backend: 'stays silent', answer: { silent: true } },
];

/**
 * The library is the first `main` in the document, while an opened note is looked for in the last.
 */
const inLibrary = (text: string) => page.getByRole('main').first().getByText(text).first().waitFor();

test.each(roads.flatMap((road) => backends.map((backend) => ({ ...road, ...backend }))))(
  '$road becomes a note when the backend $backend',
  async ({ road, make, backend, answer }) => {
    // For example "a photo refuses", which no other case shares.
    const text = `${road} ${backend}`;
    app.backend.controls.answerStream({ when: '元数据', ...answer });
    await make(text);
    await button('编辑笔记').waitFor();
    // Lets the wait for a silent backend run out, without 30 real seconds.
    if (answer.silent) await page.clock.fastForward(30_000);
    await page.getByRole('main').last().getByText(text).last().waitFor();
    if (make === photographNote) await page.getByRole('region', { name: '图片附件' }).last().waitFor();
    // Without a whole answer the note has to do with its own text, which was checked above.
    if (answer.text && !answer.breakAfter) await page.getByRole('heading', { name: '⭕ 圆' }).last().waitFor();
    await button('返回').click();
    await inLibrary(text);
  },
);

test.each(roads)('$road is finished after the application was closed too soon', async ({ road, make }) => {
  const text = `${road} 未完`;
  const { controls } = app.backend;
  controls.answerStream({ when: text, silent: true });
  await make(text);
  // The reload must come after the request has reached the backend, or the work would not be
  // interrupted halfway.
  await expect.poll(() => controls.requests.some(({ body }) => JSON.stringify(body ?? '').includes(text))).toBe(true);
  // Replaces the silent answer before the restart, so that the second attempt can succeed.
  controls.answerStream({ when: text, text: `{"title": "${road} 完成", "subject": "物理"}` });
  await reload();
  await inLibrary(text);
  await inLibrary(`${road} 完成`);
});

test('a note that was saved without a network gets its title and subject with it', async () => {
  // The page's code comes when it is first opened, and no service worker has it here.
  await typeNote('电流');
  await button('编辑笔记').waitFor();
  await button('返回').click();
  await button('记一记').click();
  await editor().fill('电阻越大，热量越多');
  await page.context().setOffline(true);
  await button('保存').click();
  await page.getByRole('heading', { name: '电阻越大，热量越多' }).last().waitFor();
  app.backend.controls.answerStream({ when: '电阻越大', text: '{"title": "焦耳定律", "subject": "物理"}' });
  await page.context().setOffline(false);
  // A whole class comes back together, so that each phone lets up to a minute pass by chance.
  const passTime = async () => {
    // Each poll moves the clock by 10 seconds and fires the timers due on the way, so a wait of a
    // minute takes about six polls.
    await page.clock.runFor(10_000);
    return page.getByRole('heading', { name: '焦耳定律' }).count();
  };
  await expect.poll(passTime).toBeGreaterThan(0);
  await button('追问').click();
  // The name of this button begins with the subject, which shows that 物理 was stored along with the
  // title.
  await page.getByRole('button', { name: /^物理自由讨论/ }).waitFor();
  await goBack();
  await button('返回').click();
});

test('a note of a photo is written on after a tap on its text', async () => {
  await photographNote('原文');
  await button('编辑笔记').click();
  await page.getByText('原文').last().click();
  await page.keyboard.type('2');
  await button('保存').click();
  // The tap may set the caret before, behind or between the two characters, and each place is
  // fine.
  await expect.poll(() => page.getByRole('main').last().textContent()).toMatch(/原文2|2原文|原2文/);
  await button('返回').click();
});

test('of five notes made of photos in a row, the library shows each once, the newest first', async () => {
  const texts = ['甲', '乙', '丙', '丁', '戊'].map((name) => `连拍${name}`);
  for (const text of texts) {
    await photographNote(text);
    await button('编辑笔记').waitFor();
    await button('返回').click();
    await inLibrary(text);
  }
  const cards = page.getByRole('article').filter({ hasText: '连拍' });
  // Waits for the list to settle at five. A note shown twice would make it six and fail.
  await expect.poll(() => cards.getByRole('heading').allTextContents()).toHaveLength(5);
  const shown = await cards.allTextContents();
  // Turns each card into the index of its text: 戊, made last, is 4 and has to come first.
  expect(shown.map((card) => texts.findIndex((text) => card.includes(text)))).toEqual([4, 3, 2, 1, 0]);
});
