/*
 * Starts a backend with test controls, leads one phone-sized page through a single session and
 * joins three screenshots into one WebP image. The answers that the notes and cards are made from
 * are set through `backend.controls` before the clicks that lead to them. Each step builds on the
 * one before: after signing in, the notes are made one by one through the interface, then the last
 * of them is opened and gets the cards. `take` collects the screenshots in `pictures`, whose order
 * is their order from left to right.
 */
import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { tsImport } from 'tsx/esm/api';
import { chromiumArguments, findChromium } from './chromium.mjs';
import { buildApplication } from './setup.mjs';

// Takes the README's picture from the running application: library, note and card test, side by side as on a phone. The
// result is committed; take it again after a change of looks: node scripts/take_picture.mjs

const notes = [
  {
    ...{ board: '折射角 &lt; 入射角', title: '光的折射', subject: '物理', keywords: ['折射角', '入射角', '光路可逆'] },
    text: '光从空气斜射入水中时，**折射角小于入射角**。\n\n1. 折射光线、入射光线和法线在同一平面内。\n2. 光路是可逆的。',
  },
  {
    ...{ board: '草 → 兔 → 狐', title: '食物链与能量流动', subject: '生物', keywords: ['生产者', '消费者', '分解者'] },
    text: '能量沿食物链**单向流动、逐级递减**，只有10%到20%传到下一个营养级。',
  },
  {
    ...{ board: '岳阳楼记', title: '岳阳楼记：名句', subject: '语文', keywords: ['范仲淹', '忧乐', '默写'] },
    text: '先天下之忧而忧，后天下之乐而乐。\n\n不以物喜，不以己悲。',
  },
  {
    ...{
      board: 'x² − 5x + 6 = 0',
      title: '一元二次方程的求根公式',
      subject: '数学',
      keywords: ['判别式', '求根公式', '配方法'],
    },
    text: `方程 $ax^2+bx+c=0$（$a\\neq0$）的根由系数决定：

$$x=\\frac{-b\\pm\\sqrt{b^2-4ac}}{2a}$$

## 判别式 $\\Delta=b^2-4ac$

| $\\Delta$ | 实数根 |
|---|---|
| 大于 0 | 两个不相等 |
| 等于 0 | 两个相等 |
| 小于 0 | 没有 |

**例** $x^2-5x+6=0$：$\\Delta=1$，所以 $x_1=2$，$x_2=3$。`,
  },
];

/**
 * Belongs to the last entry of `notes`, the one that is open when the cards are made. The wait for
 * "测试中 (1/2)" below counts on exactly two cards here.
 */
const cards = `#CARD-CHOICE 方程 $x^2-4x+4=0$ 的根的情况是？
A. 两个不相等的实数根
B. 两个相等的实数根
C. 没有实数根
D. 无法确定
#ANSWER: b

#CARD-QA
#Q: 判别式怎样计算？
#A: $\\Delta=b^2-4ac$`;

// With APPLICATION_FOLDER set, nothing is built and the backend serves that folder instead of
// `dist`.
if (!process.env.APPLICATION_FOLDER) await buildApplication();
const { createBackend } = await tsImport('../server/backend.ts', import.meta.url);
const staticFolder = process.env.APPLICATION_FOLDER ?? fileURLToPath(new URL('../dist', import.meta.url));
const backend = await createBackend({ staticFolder, testControls: true });
await backend.listen();
const browser = await chromium.launch({ executablePath: findChromium() ?? undefined, args: chromiumArguments() });
/**
 * Screenshots measure 390 × 1.5 = 585 by 844 × 1.5 = 1266 pixels, sizes that `sideBySide` repeats
 * as fixed numbers: change both together.
 */
const phone = await browser.newContext({
  ...{ viewport: { width: 390, height: 844 }, deviceScaleFactor: 1.5, hasTouch: true, isMobile: true },
  ...{ locale: 'zh-CN', timezoneId: 'Asia/Shanghai', reducedMotion: 'reduce', serviceWorkers: 'block' },
});
phone.setDefaultTimeout(15_000);
const page = await phone.newPage();
/**
 * Looks the button up anew at each use. The name must match as a whole, and of several matches the
 * last in the document counts.
 */
const button = (name) => page.getByRole('button', { name, exact: true }).last();
const pictures = [];
const take = async () => {
  // Messages go by themselves.
  await page.getByRole('status').last().locator('> *').waitFor({ state: 'detached' });
  // As text, because a Buffer can't be handed to `evaluate` as it is.
  pictures.push((await page.screenshot()).toString('base64'));
};

await signIn();
for (const note of notes) await photograph(note);
await take();
await button(notes.at(-1).title).click();
await button('编辑笔记').waitFor();
await page.waitForTimeout(1000);
await take();
backend.controls.answerStream({ when: 'Anki卡片', text: cards });
await button('Anki题卡').click();
await page.getByRole('dialog', { name: 'Anki题卡' }).getByRole('button', { name: '自动生成' }).click();
await button('生成题卡').click();
await button('保存').click();
await button('开始测试').click();
await page.getByText('测试中 (1/2)').last().waitFor();
await take();
writeFileSync(new URL('../assets/application.webp', import.meta.url), await sideBySide());
await browser.close();
await backend.close();

async function signIn() {
  const { accessToken, refreshToken } = backend.signIn('13800138000').tokens;
  // Storage belongs to an origin, so the page must be there before the tokens are written. An
  // image opens that origin without starting the application, which then finds them at its first
  // start.
  await page.goto(`${backend.url}/images/icon.svg`);
  await page.evaluate((tokens) => Object.assign(localStorage, tokens), {
    access_token: accessToken,
    refresh_token: refreshToken,
  });
  await page.goto(backend.url);
  await button('同意').click();
}

/** What a student would photograph: the words on a blackboard. */
async function blackboard(words) {
  const board = await browser.newPage({ viewport: { width: 800, height: 450 } });
  // The words go in as HTML, which is why a board in `notes` writes "&lt;" for "<".
  await board.setContent(
    `<body style="margin:0;height:100vh;display:grid;place-items:center;background:#2f5d4a;box-shadow:inset 0 0 0 18px #a9825a">
      <div style="font:italic 76px serif;color:#f4f4e8;transform:rotate(-3deg)">${words}</div>`,
  );
  return { name: 'board.png', mimeType: 'image/png', buffer: await board.screenshot() };
}

/**
 * `description` is what remains without board and text: title, subject and keywords.
 */
async function photograph({ board, text, ...description }) {
  backend.controls.answerStream({ when: 'image_url', text });
  backend.controls.answerStream({ when: '元数据', text: JSON.stringify(description) });
  await button('拍一拍').click();
  // The waiting begins before the click, since the event could otherwise pass unheard.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: '选择图片，AI帮你分析与解题' }).click(),
  ]);
  await chooser.setFiles(await blackboard(board));
  for (const name of ['完成', '开始解题', '生成笔记']) await button(name).click();
  await page.getByRole('heading', { name: description.title }).last().waitFor();
  await button('返回').click();
  await button(description.title).waitFor();
}

/** The only format in which so many words stay small is one that a canvas writes. */
async function sideBySide() {
  const sheet = await browser.newPage();
  const data = await sheet.evaluate(async (pictures) => {
    // Three pictures give a canvas of 3 × (585 + 45) + 45 = 1935 by 1266 + 2 × 45 = 1356 pixels,
    // with left edges at 45, 675 and 1305.
    const [width, height, gap] = [585, 1266, 45];
    const canvas = new OffscreenCanvas(pictures.length * (width + gap) + gap, height + 2 * gap);
    const context = canvas.getContext('2d');
    context.fillStyle = '#dfe4f2';
    context.fillRect(0, 0, canvas.width, canvas.height);
    for (const [index, picture] of pictures.entries()) {
      const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${picture}`)).blob());
      // Clips add up: without `save` and `restore` the second picture would be cut to the area of
      // the first as well, and vanish.
      context.save();
      context.beginPath();
      context.roundRect(gap + index * (width + gap), gap, width, height, 36);
      context.clip();
      context.drawImage(image, gap + index * (width + gap), gap);
      context.restore();
    }
    const blob = await canvas.convertToBlob({ type: 'image/webp', quality: 0.8 });
    // A blob can't leave the page, but a list of plain numbers can.
    return [...new Uint8Array(await blob.arrayBuffer())];
  }, pictures);
  return Buffer.from(data);
}
