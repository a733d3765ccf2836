/*
 * Walks through signing in and out, the student's own page and the failures on the way, as a
 * student would on the screen. The helpers build on each other: signIn opens the login page,
 * askForCode enters the number and solves the puzzle, and typeCode enters the code. All tests
 * share one backend, so each uses phone numbers of its own, apart from 13800138001, and settings
 * are put back after each test. Lost connections are played by routes in the browser, refusals by
 * answers set in the backend.
 */
import { afterEach, expect, test } from 'vitest';
import {
  app,
  button,
  endAndReopen,
  goBack,
  openLastingPhone,
  openMainPage,
  openPhone,
  page,
  reload,
  startApplication,
} from './roads';

// No pause between two codes, because several tests ask for a second one right away.
startApplication({ smsPauseSeconds: 0 });
afterEach(async () => {
  await app.closePhones();
  app.backend.settings.smsPauseSeconds = 0;
});

/**
 * Pages below the current one may hold the same text unseen, so only visible matches count. If
 * none appears in time, the test fails.
 */
const see = (text: string) => page.getByText(text, { exact: true }).filter({ visible: true }).first().waitFor();

type Pointer = 'finger' | 'mouse' | 'keys';

/** Drags the piece into its gap, with the finger or with the mouse, or moves it by keys. */
async function solvePuzzle(pointer: Pointer = 'mouse'): Promise<void> {
  const gap = page.getByRole('dialog').locator('svg > path[transform]');
  // The first number in the transform is the gap's distance from the left, in the units of the
  // drawing.
  const place = Number((await gap.getAttribute('transform'))!.match(/[\d.]+/)![0]);
  if (pointer === 'keys') {
    await page.locator('[aria-label="拖动滑块完成验证"]').focus();
    // One press is reckoned as two units, so a gap at 90 takes 45 presses, and Enter hands the
    // answer in.
    for (let steps = Math.round(place / 2); steps > 0; steps--) await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Enter');
    return;
  }
  const slider = page.locator('.MuiSlider-root');
  // Waits until the dialog has come to rest.
  await slider.hover();
  const { x, y, width, height } = (await slider.boundingBox())!;
  // The whole width of the slider stands for 250 units. With a slider 300 pixels wide, a gap at
  // 100 means a way of 120 pixels, gone in two halves along its middle.
  const way = [0, 0.5, 1].map((part) => ({ x: x + (part * place * width) / 250, y: y + height / 2 }));
  if (pointer === 'mouse') {
    await page.mouse.move(way[0]!.x, way[0]!.y);
    await page.mouse.down();
    for (const point of way) await page.mouse.move(point.x, point.y);
    await page.mouse.up();
    return;
  }
  // Playwright's own touchscreen can only tap, so the drag is sent as Chromium's raw touch events.
  const touch = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints });
  await send('touchStart', [way[0]!]);
  for (const point of way) await send('touchMove', [point]);
  // The list holds the fingers still on the glass, so it is empty at the end.
  await send('touchEnd', []);
}

/** From the open login page to the page of the code. */
async function askForCode(number: string, pointer?: Pointer): Promise<void> {
  await page.getByLabel('手机号').last().fill(number);
  await button('获取验证码').click();
  const consent = page.getByRole('button', { name: '同意并登录' });
  // With the box unticked, the click above brings up the question for consent, and agreeing there
  // goes on to the puzzle. A box that is still ticked from an earlier request skips it.
  if (!(await page.getByRole('checkbox').isChecked())) await consent.click();
  await solvePuzzle(pointer);
}

/** The first box has the focus by itself. Before a click, the driver could scroll a page that still moves out of sight. */
async function typeCode(): Promise<void> {
  await page.locator('[aria-label="验证码第1位"]:focus').waitFor();
  await page.keyboard.type('123456');
}

/**
 * Begins on the page 我的, signed out, and ends there signed in.
 */
async function signIn(number: string): Promise<void> {
  // A page that is still moving out lies below the new one.
  await page.getByText('点击登录').last().click();
  await askForCode(number);
  await typeCode();
  await see('已登录');
}

test('from the first start to signed in and out again, though the application is killed after each step', {
  timeout: 120_000,
}, async () => {
  await openLastingPhone({ number: null });
  await openMainPage('我的');
  await page.getByText('点击登录').click();
  await askForCode('13800138001', 'finger');
  await see('138 0013 8001');
  // A mistyped number is corrected.
  await goBack();
  await askForCode('13800138000', 'finger');
  await see('138 0013 8000');
  // A wrong code first. That typeCode works after it also shows that the focus returns to the
  // first box.
  await page.keyboard.type('000000');
  await see('验证码错误');
  await typeCode();
  await see('已登录');
  await endAndReopen();
  await openMainPage('我的');
  await see('已登录');
  // The request is never answered. Signing out must show on the screen all the same, and must
  // still hold after the restart.
  await page.route('**/api/auth/logout', () => {});
  await button('退出登录').click();
  await button('确定退出').click();
  await see('点击登录');
  await endAndReopen();
  await openMainPage('我的');
  await see('点击登录');
});

test('picture, subjects and documents are reached from the page of the student', async () => {
  await openPhone({ number: '13800138001' });
  await openMainPage('我的');
  await page.getByText('我的信息').click();
  await button('更换头像').click();
  // Waited for before the click, since the event could otherwise pass unheard.
  const chooser = page.waitForEvent('filechooser');
  await button('相册').click();
  await (await chooser).setFiles('assets/public/images/userImage.png');
  await button('完成').click();
  await see('头像更新成功');
  await button('返回').click();
  // The picture chosen is a PNG, but it is shown as a JPEG held in the page itself.
  await page.locator('img[src^="data:image/jpeg;base64,"]').last().waitFor();

  await page.getByText('学科管理').click();
  await page.getByRole('tab', { name: '自定义学科' }).click();
  // 数学 is refused. 日语 is typed with spaces around it and accepted, and the steps below find it
  // without them.
  for (const name of ['数学', ' 日语 ']) {
    await page.getByLabel('新学科的名称').fill(name);
    await button('添加').click();
    await see(name === '数学' ? '添加标签失败' : '标签添加成功');
  }
  await page.getByLabel('选择日语').check();
  await button('删除1项').click();
  await see('确定要删除标签"日语"吗？');
  await button('删除').click();
  await see('暂无自定义学科');
  await button('返回').click();

  // Set before the agreement opens, which must then come in dark colours.
  await page.emulateMedia({ colorScheme: 'dark' });
  await page.getByText('用户服务协议').click();
  const agreement = page.frameLocator('iframe');
  await agreement.getByRole('heading', { name: '用户服务协议' }).waitFor();
  // It may load nothing from its own server, so its style comes with it.
  expect(await agreement.locator('html').evaluate((root) => getComputedStyle(root).backgroundColor)).toBe(
    'rgb(17, 19, 24)',
  );
});

test('a second student of the same phone sees nothing of the first', async () => {
  await openPhone({ number: '13700137000' });
  await openMainPage('我的');
  await page.getByText('我的信息').click();
  await page.getByText('未设置').click();
  await page.getByRole('textbox', { name: '昵称' }).fill('小红');
  await button('保存').click();
  await see('昵称更新成功');

  // The first student's sign-in is ended elsewhere, so nobody signs out here.
  app.backend.controls.answerJson('/api/user/me', { status: 401, times: 2 });
  // With the renewal refused as well, the old sign-in cannot be saved and the page offers to sign
  // in again.
  app.backend.controls.answerJson('/api/auth/smart-refresh', { status: 401 });
  await reload();
  await openMainPage('我的');
  await signIn('13700137001');
  await see('用户');
  // Without the backend, the page can show only what the phone has kept, and that must be the
  // second student's.
  await page.route('**/api/**', (route) => route.abort());
  await reload();
  await openMainPage('我的');
  await see('用户');
  // This count does not wait, so it comes after the page is known to be drawn.
  expect(await page.getByText('小红').count()).toBe(0);
});

test('what goes wrong on the way is said, and the way goes on', async () => {
  await openPhone({ number: null });
  await openMainPage('我的');
  await page.route('**/api/**', (route) => route.abort());
  const newVersion = (answer: string | null) =>
    page.route('**/offline_worker.js', (route) => (answer === null ? route.abort() : route.fulfill({ body: answer })));
  // The check for a new version asks for this script. Cut off, it fails; served as it is, nothing
  // is new; with another file name in its list, a new version is announced.
  await newVersion(null);
  await page.getByText('版本更新').click();
  await see('检查失败');
  await page.unroute('**/offline_worker.js');
  await page.getByText('版本更新').click();
  await page.getByText('当前已是最新版本').waitFor();
  await newVersion('const files = ["/assets/index-new.js"]');
  await page.getByText('版本更新').click();
  await see('发现新版本');
  await page.getByText('点击登录').click();
  await askForCode('13600136000');
  await page.getByText('验证码可能未发送至').waitFor();
  await see('无法连接到服务器，请检查网络设置');
  await page.unroute('**/api/**');

  // The message arrives, but the answer to the request is lost.
  await button('返回').click();
  // From here on the backend refuses a second code within 30 seconds.
  app.backend.settings.smsPauseSeconds = 30;
  await page.route('**/api/user/send-verification-code', async (route) => {
    // The backend really handles the request and only its answer is dropped, so it counts a code
    // as sent though the phone knows nothing of it. The next request therefore meets the pause.
    await route.fetch();
    await route.abort();
  });
  await askForCode('13600136000');
  await page.getByLabel('验证码第1位').waitFor();
  await page.unroute('**/api/user/send-verification-code');
  await button('返回').click();
  await askForCode('13600136000');
  await page
    .getByText(/验证码发送过于频繁，请\d+秒后再试/)
    .last()
    .waitFor();
  // Matches 10s to 29s, so the countdown must have begun from the rest of the pause that the
  // backend named.
  await button(/^[12]\ds$/).waitFor();

  // The student leaves the page before the answer to the login is there.
  let answer = () => {};
  // Holds the login back before it reaches the backend. Once the request is there, answer becomes
  // the function that lets it go.
  await page.route('**/api/user/login', async (route) => {
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    await route.continue();
  });
  await typeCode();
  await button('返回').click();
  await page.getByRole('textbox', { name: '手机号' }).waitFor();
  await button('返回').click();
  await see('点击登录');
  // Let go only after the student is back on the first page, which must change to signed in by
  // itself.
  answer();
  await see('已登录');
});

test('nothing is said of a code that was not sent, and a login whose answer is lost is repeated with its code', async () => {
  await openPhone({ number: null });
  await openMainPage('我的');
  await page.getByText('点击登录').click();
  // Eleven digits, but still refused as a phone number.
  await page.getByLabel('手机号').last().fill('12345678901');
  await button('获取验证码').click();
  await see('请输入正确的手机号码');
  await page.getByLabel('手机号').last().fill('13300133000');
  await page.mouse.move(200, 300);
  // A sideways swipe over the width of the screen leads to the page of the code, though none was
  // asked for.
  await page.mouse.wheel(390, 0);
  await see('请先返回上一页获取验证码');
  await button('返回').click();
  await askForCode('13300133000');
  await page.getByText('已发送至').waitFor();

  await page.route('**/api/user/login', async (route) => {
    // The login succeeds in the backend, which has then seen the code once, while the phone is
    // told of a lost connection.
    await route.fetch();
    await route.abort();
  });
  await typeCode();
  await see('网络连接异常');
  await button('检查网络').click();
  await see('无法连接到服务器，请检查网络设置');
  await page.unroute('**/api/user/login');
  // Sends the code that is still in the boxes. The backend must accept it a second time.
  await button('登录').click();
  await see('已登录');
});

test('a sign-in leads on to what asked for it', async () => {
  await openPhone({ number: null });
  await button('问一问').click();
  await see('登录后即可向AI提问');
  // By keys alone, so the puzzle can also be solved without a pointer.
  await askForCode('13400134000', 'keys');
  await typeCode();
  await page.getByRole('heading', { name: 'AI陪读' }).waitFor();
  // Its own page is gone from the way back.
  await button('返回').click();
  await button('问一问').waitFor();
});

test('a sign-in that the backend ends is renewed above the page where it was missed', async () => {
  await openPhone({ number: '13500135000' });
  await openMainPage('我的');
  await page.getByText('我的信息').click();
  await page.getByText('未设置').click();
  await page.getByRole('textbox', { name: '昵称' }).fill('小刚');
  // The refusal is told by the code in the body.
  const expired = { success: false, code: 'INVALID_AUTH_STATE', message: '登录已过期' };
  app.backend.controls.answerJson('/api/user/profile', { body: expired });
  await button('保存').click();
  await button('重新登录').click();
  await askForCode('13500135000');
  await typeCode();
  // The name is not typed again: the page stayed open below the login and must have kept it.
  await button('保存').click();
  await see('昵称更新成功');
  await button('返回').click();
  await see('小刚');
});
