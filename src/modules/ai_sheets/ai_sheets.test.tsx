import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { stoppable } from '@/base/stoppable';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';
import { BrowserImageCodec, ImageCodec } from '@/platform/image_codec';
import { type MemoryPhotoPicker, memoryPlatform } from '@/platform/memory_platform';
import { PhotoPicker } from '@/platform/photo_picker';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';
import { openImageProcessing } from './image_processing_sheet';
import { openStreamingAnalysis } from './streaming_analysis_bottom_sheet';

beforeEach(async () => {
  navigator.reset();
  registry.reset();
  registry.put(ImageCodec, new BrowserImageCodec(), { permanent: true });
  for (const [key, ability] of memoryPlatform()) registry.put(key, ability, { permanent: true });
  navigator.attach([], { onBack: () => {}, setDepth: () => {} });
  navigator.to({ view: () => <p>home</p> });
  await render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );
});

const button = (name: string) => browser.getByRole('button', { name, exact: true });

/** A model answer that the test writes. */
function answer() {
  const source = new TransformStream<string, string>(undefined, { highWaterMark: 100 });
  const writer = source.writable.getWriter();
  let isLeft = false;
  async function* stream(signal: AbortSignal) {
    signal.addEventListener('abort', () => {
      isLeft = true;
    });
    yield* source.readable;
  }
  return {
    stream: stoppable(stream),
    write: (text: string) => void writer.write(text),
    end: () => void writer.close(),
    fail: (reason: string) => void writer.abort(new Error(reason)),
    isLeft: () => isLeft,
  };
}

const texts = {
  ...{ title: '题目解析', statusText: '分析中...', timeoutMilliseconds: 60_000, emptyResultText: '未能获取分析结果' },
  ...{ timeoutText: '分析超时', errorPrefix: '分析出错', buttonText: '生成笔记', completedStatusText: '分析完成' },
};

test('an answer is shown as it comes, and handed over whole when the student takes it', async () => {
  const model = answer();
  const sheet = openStreamingAnalysis({ ...texts, stream: model.stream });
  await expect.element(browser.getByText('正在分析')).toBeVisible();
  model.write('**惯');
  for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
  expect(browser.getByRole('article').element().textContent).toContain('**惯');
  model.write('性**是');
  await expect.element(browser.getByText('惯性', { exact: true })).toBeVisible();
  await expect.element(browser.getByText('分析中...')).toBeVisible();
  expect(button('生成笔记').elements()).toHaveLength(0);
  model.write('性质');
  model.end();
  await expect.element(browser.getByText('分析完成')).toBeVisible();
  await button('生成笔记').click();
  expect(await sheet.result).toBe('**惯性**是性质\n\n');
});

test.each([
  ['服务暂不可用', (model: ReturnType<typeof answer>) => model.write('服务暂不可用')],
  ['分析出错: 断了', (model: ReturnType<typeof answer>) => model.fail('断了')],
])('%s ends the answer: nothing can be taken', async (message, end) => {
  const model = answer();
  const sheet = openStreamingAnalysis({ ...texts, stream: model.stream });
  model.write('前半段');
  await expect.element(browser.getByText('前半段')).toBeVisible();
  end(model);
  await expect.element(browser.getByText(message)).toBeVisible();
  expect(browser.getByText(/前半段|正在分析|分析中|分析完成/).elements()).toHaveLength(0);
  expect(button('生成笔记').elements()).toHaveLength(0);
  await vi.waitFor(() => expect(model.isLeft()).toBe(true));
  await button('关闭').click();
  expect(await sheet.result).toBeUndefined();
});

test('an empty answer is a failure, and one that comes too late can be read but not taken', async () => {
  const empty = answer();
  const first = openStreamingAnalysis({ ...texts, stream: empty.stream });
  empty.end();
  await expect.element(browser.getByText('未能获取分析结果')).toBeVisible();
  first.close();

  const late = answer();
  openStreamingAnalysis({ ...texts, timeoutMilliseconds: 50, stream: late.stream });
  await expect.element(browser.getByText('分析超时')).toBeVisible();
  late.write('惯性');
  await expect.element(browser.getByText('惯性')).toBeVisible();
  late.end();
  await vi.waitFor(() => expect(late.isLeft()).toBe(true));
  expect(browser.getByText('分析完成').elements()).toHaveLength(0);
  expect(button('生成笔记').elements()).toHaveLength(0);
});

test('closing the sheet ends the request', async () => {
  const model = answer();
  const sheet = openStreamingAnalysis({ ...texts, stream: model.stream });
  model.write('惯性');
  await expect.element(browser.getByText('惯性')).toBeVisible();
  sheet.close();
  await vi.waitFor(() => expect(model.isLeft()).toBe(true));
});

test('the end of the answer stays in sight until the student scrolls up', async () => {
  const model = answer();
  openStreamingAnalysis({ ...texts, stream: model.stream });
  const paragraphs = (from: number) =>
    Array.from({ length: 30 }, (_, index) => `第${from + index}段，物体保持原来的运动状态。`).join('\n\n');
  model.write(paragraphs(0));
  await expect.element(browser.getByText('第29段')).toBeInViewport();
  const scroller = browser.getByRole('article').element().parentElement!;
  await vi.waitFor(() => expect(scroller.scrollTop).toBe(scroller.scrollHeight - scroller.clientHeight));
  scroller.scrollTop = 0;
  await new Promise(requestAnimationFrame);
  model.write(`\n\n${paragraphs(30)}`);
  model.end();
  await expect.element(button('生成笔记')).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(scroller.scrollTop).toBe(0);
});

async function photo(name: string) {
  const canvas = new OffscreenCanvas(40, 30);
  canvas.getContext('2d')!.fillRect(0, 0, 40, 30);
  return { name, type: 'image/png', bytes: new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer()) };
}

test('the student completes a photographed question', async () => {
  const { bytes } = await photo('first.png');
  const image = await registry.find(AppFiles).writeTemporary(bytes, 'png');
  (registry.find(PhotoPicker) as MemoryPhotoPicker).photos = [await photo('second.png'), await photo('third.png')];
  const options = { title: '解题分析', confirmText: '开始解题', showPromptInput: true };
  const sheet = openImageProcessing({ ...options, images: [image] });
  expect(button('移除图片1').elements()).toHaveLength(0);
  for (const count of [2, 3]) {
    await button(count === 2 ? '继续添加' : '继续拍照').click();
    await button('完成').click();
    await expect.element(button(`查看图片${count}`)).toBeVisible();
    // The page that cut the photo is still moving out.
    await expect.element(button('完成')).not.toBeInTheDocument();
  }
  expect(button('继续添加').elements()).toHaveLength(0);
  await button('移除图片1').click();
  await expect.element(button('继续添加')).toBeVisible();

  await button('请用简单易懂的方式讲解').click();
  await button('数学').click();
  const prompt = browser.getByRole('textbox', { name: '提示词' });
  await expect.element(prompt).toHaveValue('');
  const label = button('请提供多种解法和证明方法');
  await label.click();
  await expect.element(label).toHaveAttribute('aria-pressed', 'true');
  await userEvent.type(prompt, '，要快 ');
  await expect.element(label).toHaveAttribute('aria-pressed', 'false');
  await button('开始解题').click();
  const context = await sheet.result;
  expect(context).toMatchObject({ customPrompt: '请提供多种解法和证明方法，要快', subject: '数学' });
  expect(context!.imageFiles).toHaveLength(2);
  expect(context!.imageFiles).not.toContain(image);

  const next = openImageProcessing({ ...options, images: [image], initialSubject: '天文', readOnlyImages: true });
  await expect.element(button('天文')).toHaveAttribute('aria-pressed', 'true');
  await button('天文').click();
  expect(button('继续添加').elements()).toHaveLength(0);
  await button('开始解题').click();
  expect(await next.result).toEqual({ imageFiles: [image], customPrompt: '', subject: null });
});
