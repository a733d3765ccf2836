/*
 * Exercises the two sheets of the AI features: the one that streams a model's answer and the one
 * that collects photos and a prompt for a question. Most streaming tests use answer(), a stream
 * whose chunks, end and failure the test itself decides, so that each state of the sheet can be
 * looked at before the next one begins. Sheets are opened by function calls, operated through
 * their visible buttons, and judged by the result promise and by the offers to restore an unsaved
 * answer.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { signInFailure } from '@/ai/failure_texts';
import { textStream } from '@/ai/text_stream';
import { stoppable } from '@/base/stoppable';
import { AccountSession } from '@/core/account_session';
import { navigator } from '@/core/navigator';
import { PermissionDialogs } from '@/core/permission_service';
import { AppFiles } from '@/platform/files';
import { BrowserImageCodec, ImageCodec } from '@/platform/image_codec';
import { MemoryPhotoPicker } from '@/platform/memory_platform';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { AppPermissionDialogs } from '@/widgets/permission_dialogs';
import { openImageProcessing } from './image_processing_sheet';
import { openStreamingAnalysis, reopenStreamingAnalysis } from './streaming_analysis_bottom_sheet';
import { photoAnswers } from './unsaved_answers';

/**
 * Replaced before each test, so registrations and drafts of one test don't reach the next through
 * it.
 */
let world: TestScreen;
beforeEach(async () => {
  world = await testScreen({ expectedErrors: /流式响应出错/ });
  world.put(ImageCodec, new BrowserImageCodec());
  world.put(PermissionDialogs, new AppPermissionDialogs());
  world.show(<p>home</p>);
});

/**
 * Exact names keep a short label from also matching a longer one that contains it.
 */
const button = (name: string) => browser.getByRole('button', { name, exact: true });

/** A model answer that the test writes. */
function answer() {
  // The writable side queues chunks in order, so a test may write before the sheet has begun to
  // read.
  const source = new TransformStream<string, string>(undefined, { highWaterMark: 100 });
  const writer = source.writable.getWriter();
  let isLeft = false;
  async function* stream(signal: AbortSignal) {
    // The sheet's abort signal is the only thing that sets isLeft, which lets a test tell a
    // stopped request from one that ran to its end.
    signal.addEventListener('abort', () => {
      isLeft = true;
    });
    yield* source.readable;
  }
  // The writer's promises are dropped on purpose: they may settle only once the sheet reads, and
  // awaiting them could block the test. Aborting the writer makes the reading side throw, which is
  // how a broken connection looks to the sheet.
  return {
    stream: stoppable(stream),
    write: (text: string) => void writer.write(text),
    end: () => void writer.close(),
    fail: (reason: string) => void writer.abort(new Error(reason)),
    isLeft: () => isLeft,
  };
}

const texts = {
  ...{ title: '题目解析', statusText: '分析中...', emptyResultText: '未能获取分析结果', timeoutText: '分析超时' },
  ...{ errorPrefix: '分析出错', buttonText: '生成笔记', completedStatusText: '分析完成' },
};
const isKept = '回答不完整，已保留收到的部分';

test('an answer is shown as it comes, and handed over whole when the student takes it', async () => {
  const model = answer();
  const sheet = openStreamingAnalysis({ ...texts, start: () => model.stream });
  await expect.element(browser.getByText('正在分析')).toBeVisible();
  model.write('**惯');
  for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
  // The bold marker is still open here, and its asterisks must not flash up before the closing
  // pair arrives.
  expect(browser.getByRole('article').element().textContent).toMatch(/惯$/);
  expect(browser.getByRole('article').element().textContent).not.toContain('*');
  model.write('性**是');
  await expect.element(browser.getByText('惯性', { exact: true })).toBeVisible();
  await expect.element(browser.getByText('分析中...')).toBeVisible();
  expect(button('生成笔记').elements()).toHaveLength(0);
  model.write('性质');
  model.end();
  await expect.element(browser.getByText('分析完成')).toBeVisible();
  await button('生成笔记').click();
  // The result is the Markdown source and not the rendered text, closed by a blank line.
  expect(await sheet.result).toBe('**惯性**是性质\n\n');
});

// An answer can fail in two ways: the failure text arrives as an ordinary chunk, or the stream
// itself breaks. Both must end the same way.
test.each([
  ['服务暂不可用', (model: ReturnType<typeof answer>) => model.write('服务暂不可用')],
  ['分析出错: 断了', (model: ReturnType<typeof answer>) => model.fail('断了')],
])('%s takes nothing of what had arrived, and the same can be asked again', async (message, end) => {
  const models = [answer(), answer(), answer()];
  // A copy, because each start shifts one answer off while models is still needed to write to
  // them.
  const requests = [...models];
  const sheet = openStreamingAnalysis({ ...texts, start: async () => requests.shift()!.stream });
  models[0]!.write('前半段');
  await expect.element(browser.getByText('前半段')).toBeVisible();
  end(models[0]!);
  await expect.element(browser.getByRole('alert')).toHaveTextContent(message);
  await expect.element(browser.getByText('前半段')).toBeVisible();
  await expect.element(browser.getByText(isKept)).toBeVisible();
  // The sheet has to abort the request even where the failure came as plain text and the stream
  // was still open.
  await vi.waitFor(() => expect(models[0]!.isLeft()).toBe(true));

  // The second answer breaks off even earlier.
  await button('重试').click();
  await expect.element(browser.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(browser.getByText('前半段')).toBeVisible();
  models[1]!.write('前');
  await expect.element(browser.getByText('前', { exact: true })).toBeVisible();
  end(models[1]!);
  // The second try brought only 前, so the longer 前半段 of the first comes back.
  await expect.element(browser.getByText('前半段')).toBeVisible();
  await expect.element(button('生成笔记')).toBeVisible();

  await button('重试').click();
  models[2]!.write('前半段和');
  await expect.element(browser.getByText('前半段和')).toBeVisible();
  // This try fails too, but 前半段和 is longer than what was kept, so it becomes the text that can be
  // taken.
  end(models[2]!);
  await button('生成笔记').click();
  expect(await sheet.result).toBe('前半段和\n\n');
});

test('an answer that was not kept stays in the sheet', async () => {
  const model = answer();
  // The first confirmation reports that nothing was kept, the second that it was; only the second
  // may close the sheet.
  const onConfirm = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  const sheet = openStreamingAnalysis({ ...texts, start: () => model.stream, onConfirm });
  model.write('惯性');
  model.end();
  await button('生成笔记').click();
  await expect.element(button('生成笔记')).toBeEnabled();
  expect(sheet.isOpen).toBe(true);
  await button('生成笔记').click();
  expect(await sheet.result).toBe('惯性\n\n');
  expect(onConfirm).toHaveBeenCalledTimes(2);
});

test('an empty answer is a failure, and nothing can be taken', async () => {
  const model = answer();
  openStreamingAnalysis({ ...texts, start: () => model.stream });
  // Ends without a single chunk, which is no success even though the stream closed properly.
  model.end();
  await expect.element(browser.getByRole('alert')).toHaveTextContent('未能获取分析结果');
  expect(button('生成笔记').elements()).toHaveLength(0);
});

test('a minute without any progress is too long, but a late answer is welcome', async () => {
  // Only intervals are faked. The animation frames in settle and the waiting of the assertions
  // still need real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const model = answer();
  openStreamingAnalysis({ ...texts, start: () => model.stream });
  await expect.element(browser.getByText('正在分析')).toBeVisible();
  // Gives the chunk a frame to reach the sheet before the clock moves on.
  const settle = () => new Promise(requestAnimationFrame);
  // The upload gets on.
  for (const _ of [1, 2, 3]) {
    // Three rounds make 177 seconds, far beyond a minute, yet each empty chunk counts as progress
    // and starts the wait anew.
    vi.advanceTimersByTime(59_000);
    model.write('');
    await settle();
  }
  expect(browser.getByRole('alert').elements()).toHaveLength(0);
  vi.advanceTimersByTime(60_000);
  await expect.element(browser.getByRole('alert')).toHaveTextContent('分析超时');
  // The timeout only shows a message and leaves the request running, so text that comes later
  // takes the message away again.
  model.write('惯性');
  await expect.element(browser.getByText('惯性')).toBeVisible();
  expect(browser.getByRole('alert').elements()).toHaveLength(0);
  model.end();
  await expect.element(button('生成笔记')).toBeVisible();
});

test('closing the sheet ends the request, and the student can come back to each answer that was left', async () => {
  const models = [answer(), answer()];
  const requests = [...models];
  const onEnd = vi.fn();
  const open = () =>
    openStreamingAnalysis({ ...texts, start: () => requests.shift()!.stream, onConfirm: async () => true, onEnd });
  // Closed in the middle of its answer, while the second sheet below is closed after a complete
  // one; both must be offered again.
  const first = open();
  models[0]!.write('惯性');
  await expect.element(browser.getByText('惯性')).toBeVisible();
  first.close();
  await vi.waitFor(() => expect(models[0]!.isLeft()).toBe(true));
  await expect.element(browser.getByText('回答尚未保存')).toBeVisible();
  const second = open();
  models[1]!.write('质量');
  models[1]!.end();
  await expect.element(button('生成笔记')).toBeVisible();
  second.close();

  // Which answer is offered first is left open, so the texts are gathered and sorted before they
  // are compared.
  const found: (string | null)[] = [];
  const article = browser.getByRole('article');
  while (found.length < 2) {
    // Waits until the sheet before has gone, or its article would be taken for the restored one.
    await expect.element(article).not.toBeInTheDocument();
    await button('恢复').click();
    await expect.element(article).toBeVisible();
    found.push(article.element().textContent);
    // Closing with an unsaved answer is not yet the end: in the first round nothing has been
    // reported, in the second only the answer already taken.
    expect(onEnd).toHaveBeenCalledTimes(found.length - 1);
    await button('生成笔记').click();
  }
  expect(found.sort()).toEqual(['分析结果惯性', '分析结果质量']);
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalledTimes(2));
  expect(browser.getByText('回答尚未保存').elements()).toEqual([]);
});

test('an answer that is only there to be read is not offered again', async () => {
  const onEnd = vi.fn();
  // Without onConfirm there is nothing to save, so closing reports the end at once.
  const sheet = openStreamingAnalysis({ ...texts, start: () => textStream('惯性'), onEnd });
  await expect.element(browser.getByText('惯性')).toBeVisible();
  sheet.close();
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalled());
});

test('an unsaved answer keeps the most that had arrived, and only its last sheet offers it', async () => {
  photoAnswers.begin('', { photos: ['题.jpg'], prompt: '解题', mode: 'solve' });
  // Reads model when a sheet starts its request, so each round below gets the answer assigned
  // last.
  const entries = () =>
    photoAnswers.menuItems('', async (draft) =>
      reopenStreamingAnalysis({ ...texts, start: () => model.stream, onConfirm: async () => true, draft }),
    );
  let model = answer();
  const offer = browser.getByText('回答尚未保存');
  // The second round brings less than the first. The entry must go on showing 惯性是性质, the longest
  // text so far.
  for (const text of ['惯性是性质', '惯性']) {
    model = answer();
    await entries()[0]!.run();
    await button('重试').click();
    model.write(text);
    await expect.element(browser.getByText(text, { exact: true })).toBeVisible();
    await button('关闭').click();
    await expect.element(offer).toBeVisible();
    // Two sheets have been closed by the second round, but the newer offer replaces the older one
    // instead of joining it.
    expect(navigator.snackbars).toHaveLength(1);
    expect(entries()[0]!.text).toBe('刚刚 · 惯性是性质');
  }
  await button('恢复').click();
  await expect.element(browser.getByText('惯性是性质')).toBeVisible();
  await button('放弃').click();
  await expect.element(browser.getByRole('article')).not.toBeInTheDocument();
  // Discarding removes the menu entry together with the offer.
  expect([entries(), navigator.snackbars]).toEqual([[], []]);
});

test('where the backend has ended the sign-in, "重试" leads to the login, and who signs in there is answered', async () => {
  // Lets the test hold the login open and look at the sheet while the student is still away.
  const signIn = Promise.withResolvers<boolean>();
  const signInAgain = vi.fn(() => signIn.promise);
  world.put(AccountSession, { session: 1, signInAgain });
  // The first request gets the sign-in failure as its answer, the later ones a real text.
  const start = vi.fn(() => textStream('惯性')).mockReturnValueOnce(textStream(signInFailure));
  openStreamingAnalysis({ ...texts, start });
  await expect.element(browser.getByRole('alert')).toHaveTextContent(signInFailure);
  await button('重试').click();
  await expect.element(browser.getByRole('alert')).toHaveTextContent('请登录后重试');
  // The retry asked for a sign-in and has not sent a second request yet; that follows only after
  // the login succeeded.
  expect([signInAgain.mock.calls.length, start.mock.calls.length]).toEqual([1, 1]);
  signIn.resolve(true);
  await expect.element(browser.getByText('惯性')).toBeVisible();
});

test('the end of the answer stays in sight until the student scrolls up', async () => {
  const model = answer();
  openStreamingAnalysis({ ...texts, start: () => model.stream });
  const paragraphs = (from: number) =>
    Array.from({ length: 30 }, (_, index) => `第${from + index}段，物体保持原来的运动状态。`).join('\n\n');
  model.write(paragraphs(0));
  await expect.element(browser.getByText('第29段')).toBeInViewport();
  const scroller = browser.getByRole('article').element().parentElement!.parentElement!;
  // Scroll positions can be fractions of a pixel, so less than one pixel from the bottom counts as
  // the end.
  const seeEnd = () =>
    vi.waitFor(() => expect(scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop).toBeLessThan(1));
  await seeEnd();
  // Formulas that are drawn late take less room for a moment, and then more.
  const { style } = scroller.firstElementChild as HTMLElement;
  // With the overflow clipped, the height set below alone decides how far there is to scroll.
  style.overflow = 'clip';
  for (const height of ['1200px', '4000px']) {
    style.height = height;
    // Reading scrollHeight forces a layout, so the small height really takes effect before the
    // large one replaces it.
    expect(scroller.scrollHeight).toBeGreaterThan(0);
  }
  await seeEnd();
  style.height = '';
  await seeEnd();
  // Lets scrolling that is still under way finish, so that it can't undo the student's move to the
  // top.
  for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
  scroller.scrollTop = 0;
  // The scroll event comes with the next frame, and the sheet must have noticed it before more
  // text arrives.
  await new Promise(requestAnimationFrame);
  model.write(`\n\n${paragraphs(30)}`);
  model.end();
  await expect.element(button('生成笔记')).toBeVisible();
  // Nothing is supposed to happen, so the test leaves time for an unwanted scroll to show.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(scroller.scrollTop).toBe(0);
});

/**
 * Draws a small black picture, which convertToBlob encodes as PNG unless told otherwise.
 */
function photo(): Promise<Blob> {
  const canvas = new OffscreenCanvas(40, 30);
  canvas.getContext('2d')!.fillRect(0, 0, 40, 30);
  return canvas.convertToBlob();
}

test('the student completes a photographed question', async () => {
  const first = new Uint8Array(await (await photo()).arrayBuffer());
  const image = await world.find(AppFiles).writeTemporary(first, 'png');
  // One photo for each of the two rounds below.
  world.find(MemoryPhotoPicker).photos = [await photo(), await photo()];
  const onChange = vi.fn();
  const keep = async (image: string) => image;
  const options = { title: '解题分析', confirmText: '开始解题', showPromptInput: true, keep, onChange };
  const sheet = openImageProcessing({ ...options, images: [image] });
  // The only picture can't be removed, since a question needs at least one.
  expect(button('移除图片1').elements()).toHaveLength(0);
  for (const count of [2, 3]) {
    await button(count === 2 ? '继续添加' : '继续拍照').click();
    await button('完成').click();
    await expect.element(button(`查看图片${count}`)).toBeVisible();
    // The page that cut the photo is still moving out.
    await expect.element(button('完成')).not.toBeInTheDocument();
  }
  // Three pictures are the limit; removing one brings the button back.
  expect(button('继续添加').elements()).toHaveLength(0);
  await button('移除图片1').click();
  await expect.element(button('继续添加')).toBeVisible();

  await button('请用简单易懂的方式讲解').click();
  await button('数学').click();
  const prompt = browser.getByRole('textbox', { name: '提示词' });
  // Choosing a subject has cleared the suggestion picked before it.
  await expect.element(prompt).toHaveValue('');
  const label = button('请提供多种解法和证明方法');
  await label.click();
  await expect.element(label).toHaveAttribute('aria-pressed', 'true');
  await userEvent.type(prompt, '，要快 ');
  // A label is pressed only while the prompt is exactly its text.
  await expect.element(label).toHaveAttribute('aria-pressed', 'false');
  await button('开始解题').click();
  const context = await sheet.result;
  // The space typed at the end is gone from the prompt.
  expect(context).toMatchObject({ customPrompt: '请提供多种解法和证明方法，要快', subject: '数学' });
  expect(onChange).toHaveBeenLastCalledWith(context);
  expect(context!.imageFiles).toHaveLength(2);
  // The picture the sheet was opened with was the one removed, so the two added photos remain.
  expect(context!.imageFiles).not.toContain(image);

  const next = openImageProcessing({ ...options, images: [image], initialSubject: '天文', readOnlyImages: true });
  await expect.element(button('天文')).toHaveAttribute('aria-pressed', 'true');
  // A tap on the chosen subject takes the choice back, which gives null in the result below.
  await button('天文').click();
  expect(button('继续添加').elements()).toHaveLength(0);
  await button('开始解题').click();
  expect(await next.result).toEqual({ imageFiles: [image], customPrompt: '', subject: null });
});
