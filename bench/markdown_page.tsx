import type { ReactElement } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';

declare global {
  interface Window {
    /**
     * Shows the texts one after the other; more will follow if the last one `isGrowing`. The total includes laying out and
     * painting, all in milliseconds.
     */
    showTexts(
      texts: readonly string[],
      options?: { isGrowing: boolean },
    ): Promise<{ scripting: number; total: number }>;
  }
}

async function application(): Promise<(text: string, isGrowing: boolean) => ReactElement> {
  const [{ MarkdownStyleProvider }, { loadFormulaRenderer }] = await Promise.all([
    import('@/markdown/markdown_style_provider'),
    import('@/widgets/katex/formula'),
  ]);
  await loadFormulaRenderer();
  return (text, isGrowing) => MarkdownStyleProvider.buildQuestionAnswerMarkdown(text, { isGrowing });
}

async function yardstick(name: 'BlockwiseMarkdown' | 'WholeMarkdown'): Promise<(text: string) => ReactElement> {
  const { [name]: Yardstick } = await import('./markdown_yardstick');
  return (text) => <Yardstick text={text} />;
}

// One font for Chinese and Latin: in a line without an end that changes its font every few characters, the browser's own
// layout takes time with the square of the length, also in a plain element.
document.body.style.fontFamily = '"Noto Sans CJK SC"';

const wanted = location.search.slice(1);
const isYardstick = wanted === 'BlockwiseMarkdown' || wanted === 'WholeMarkdown';
const view = await (isYardstick ? yardstick(wanted) : application());
const root = createRoot(document.body.appendChild(document.createElement('div')));

window.showTexts = async (texts, { isGrowing } = { isGrowing: false }) => {
  const start = performance.now();
  let scripting = 0;
  for (const text of texts) {
    const begin = performance.now();
    flushSync(() => root.render(view(text, isGrowing || text !== texts.at(-1))));
    scripting += performance.now() - begin;
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  }
  return { scripting, total: performance.now() - start };
};
