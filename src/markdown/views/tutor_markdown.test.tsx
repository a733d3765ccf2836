/*
 * Checks in a browser page how Markdown answers are drawn, read out, loaded and copied. The tests
 * wrap a text with answer(), which adds the theme and the question-and-answer style, or mount
 * TutorMarkdown directly where the config or the surroundings matter. The formula renderer is
 * loaded once before them all, and a test world is set up before each; the clipboard test puts its
 * own AppClipboard into it.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { baseLists } from '@/markdown_text/component_lists';
import { notes } from '@/markdown_text/school_notes';
import { AppClipboard } from '@/platform/clipboard';
import { copySelection } from '@/testing/paste';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { loadFormulaRenderer } from '@/widgets/katex/formula';
import { AppTheme } from '@/widgets/theme/app_theme';
import { MarkdownStyleProvider } from '../markdown_style_provider';
import { TutorMarkdown } from './tutor_markdown';

let world: TestWorld;

beforeAll(async () => {
  // Some tests read the drawn formulas right after rendering, without waiting, so the renderer has
  // to be there beforehand.
  await loadFormulaRenderer();
});
beforeEach(async () => {
  world = await testWorld();
});

const answer = (text: string) => (
  <AppTheme mode="light">{MarkdownStyleProvider.buildQuestionAnswerMarkdown(text)}</AppTheme>
);

test('while an answer streams in only its last paragraph is drawn again', async () => {
  const latexBuilder = vi.fn((formula: string) => formula);
  // One object for all renders: a new config each time would draw every paragraph again and spoil
  // the counts.
  const config = { ...baseLists, latexBuilder };
  const start = '- 设 $a$\n- 则 $b$\n\n所以 $c$';
  const screen = await render(<TutorMarkdown text={start} config={config} />);
  for (let length = 1; length < 9; length++) {
    await screen.rerender(<TutorMarkdown text={start + '成立。\n\n因此 $d$'.slice(0, length)} config={config} />);
  }
  const drawn = latexBuilder.mock.calls.map(([formula]) => formula);
  expect(drawn.filter((formula) => formula === 'a' || formula === 'b')).toEqual(['a', 'b']);
  // Once at the start and once for each of the three signs "成立。" that join its paragraph. The line
  // breaks and the next paragraph add no call, and the loop ends before $d$ begins.
  expect(drawn.filter((formula) => formula === 'c')).toHaveLength(4);
});

test('notes of all subjects fit on a phone, with every formula drawn', async () => {
  for (const [subject, text] of Object.entries(notes)) {
    const screen = await render(answer(text));
    expect(screen.container.scrollWidth, subject).toBeLessThanOrEqual(390);
    // A backslash command or a dollar sign in the text would mean that a formula was left as
    // source.
    expect(screen.container.textContent, subject).not.toMatch(/\\[a-z(]|\$/);
    await screen.unmount();
  }
});

test('a formula that nobody can read shows its source, a number stands behind the formula', async () => {
  const screen = await render(answer('$\\nonsense$ 与 $$a\\tag{2}$$'));
  await expect.element(screen.getByText('\\nonsense')).toBeVisible();
  expect(screen.getByRole('img').element().textContent).toContain('(2)');
});

test('units stand upright, with powers too, and a percent sign hides nothing', async () => {
  const screen = await render(answer('$N=20\\,\\text{N}$，$3\\text{m/s^2}$，$50%$'));
  // KaTeX sets variables in this class, so the quantity N belongs here, but not the unit N or m/s.
  const italic = [...screen.container.querySelectorAll('.mathnormal')].map(({ textContent }) => textContent);
  expect(italic).toEqual(['N']);
  // In TeX a bare percent sign starts a comment, which would swallow what follows it.
  expect(screen.container.textContent).toContain('50%');
});

test('a table is read out with the names of its columns, and without the line below them', async () => {
  const screen = await render(answer('| 力 | 单位 |\n|---|---|\n| F | 牛顿 |'));
  await expect.element(screen.getByRole('columnheader', { name: '单位' })).toBeVisible();
  // The row for the dashes carries aria-hidden, and getByRole passes over it.
  expect(
    screen
      .getByRole('row')
      .elements()
      .map((row) => row.textContent),
  ).toEqual(['力单位', 'F牛顿']);
});

test('pictures are loaded only from the open web, and without a referrer', async () => {
  const text = ['/a.png', 'data:image/png,a', 'file:///a', 'javascript:1', 'http:a', 'https://a.invalid/b.png']
    .map((address) => `![x](${address})`)
    .join('\n');
  const screen = await render(answer(text));
  const images = [...screen.container.querySelectorAll('img')];
  // The other five addresses yield no img element at all; "http:a" fails for want of its two
  // slashes.
  expect(images.map(({ src, referrerPolicy }) => [src, referrerPolicy])).toEqual([
    ['https://a.invalid/b.png', 'no-referrer'],
  ]);
});

test('a picture in a long text is loaded when it is seen', async () => {
  const picture = '![x](https://a.invalid/b.png)';
  const screen = await render(answer([picture, ...Array.from({ length: 50 }, () => '一段')].join('\n\n')));
  // A name under .invalid never resolves, so this icon proves that the lazy image was really
  // requested and failed.
  await expect.element(screen.getByTestId('ImageNotSupportedOutlinedIcon')).toBeVisible();
});

test('text from a note never becomes part of the page', async () => {
  const text = '<img src=x onerror=alert(1)>\n# <b onclick=alert(1)>甲</b><b>乙</b>\n$\\href{javascript:alert(1)}{乙}$';
  const screen = await render(answer(text));
  expect(screen.container.querySelector('img, b, a')).toBeNull();
  // The bare b tag around 乙 loses its tags and is drawn without a b element; the one with an
  // attribute stays visible as text.
  expect(screen.container.textContent).toContain('<b onclick=alert(1)>甲</b>乙');
});

test('code is copied by its button, which says so for two seconds', async () => {
  const write = vi.fn(async () => {});
  world.put(AppClipboard, { write, read: async () => null });
  const screen = await render(
    <AppTheme mode="light">
      <TutorMarkdown text={'```js\nlet a;\n```'} />
    </AppTheme>,
  );
  await screen.getByRole('button', { name: 'Copy code' }).click();
  expect(write).toHaveBeenCalledWith('let a;');
  await expect.element(screen.getByText('Copied!')).toBeVisible();
  // Waits until the timer in CodeField has brought the first label back.
  await expect.element(screen.getByText('Copy code')).toBeVisible();
});

test('what reaches beyond an answer is left to the browser, which copies all of it', async () => {
  const { container } = await render(
    <AppTheme mode="light">
      <TutorMarkdown text="1. 甲" />
      <button type="button" style={{ userSelect: 'none' }}>
        重试
      </button>
      <TutorMarkdown text="乙" />
    </AppTheme>,
  );
  const find = (text: string) => document.evaluate(`.//text()[.='${text}']`, container).iterateNext()!;
  const copyUpTo = async (text: string, offset: number) => {
    document.getSelection()!.setBaseAndExtent(find('甲'), 0, find(text), offset);
    const copied = new Promise((resolve) => {
      // The listener must stand before the copy is made. On the document it runs after the
      // answer's own handler, so defaultPrevented tells whether that one took over.
      document.addEventListener('copy', (event) => resolve(event.defaultPrevented), { once: true });
    });
    await copySelection();
    return (await copied) ? 'the answer' : 'all';
  };
  expect(await copyUpTo('甲', 1)).toBe('the answer');
  // At offset 0 the selection touches the second answer but holds none of its characters, so the
  // first still copies alone.
  expect(await copyUpTo('乙', 0)).toBe('the answer');
  expect(await copyUpTo('乙', 1)).toBe('all');
});
