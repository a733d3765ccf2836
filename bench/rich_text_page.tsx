/*
 * Shows a generated note in the application's `RichTextField` or, with `?bare`, in a plain Quill
 * editor. Each side imports its libraries when it is chosen, so neither page loads those of the
 * other, and gives back a function that draws a note into an element. `window.openNote` is set
 * after these imports, which keeps loading out of the measured time.
 */
import { flushSync } from 'react-dom';
import type { RichTextOperation } from '@/models/rich_text';

declare global {
  interface Window {
    /** Settles when a note that nobody has opened before is on the screen. */
    openNote(): Promise<void>;
  }
}

/** A note of 100 KB with 200 formulas, all of them new in every run. */
function createNote(run: number): RichTextOperation[] {
  const text = '函数的最值可以在驻点、不可导点和区间的端点处取得，求解时应当逐一比较。'.repeat(3);
  return Array.from({ length: 200 }, (_, index): RichTextOperation[] => {
    // In run 2, step 3 is \frac{x^2+2}{3}=\sqrt{3x}. The run number makes it differ from step 3 of
    // other runs, so a formula kept from an earlier note is of no use.
    const formula = `\\frac{x^2+${run}}{${index}}=\\sqrt{${index}x}`;
    return [
      { insert: `第${index}步：`, attributes: { bold: true } },
      { insert: text },
      { insert: index % 4 === 0 ? { latex: formula } : { 'latex-inline': formula } },
      index % 5 === 0 ? { insert: '\n', attributes: { list: 'bullet' } } : { insert: '\n' },
    ];
  }).flat();
}

type Open = (note: RichTextOperation[], host: HTMLElement) => void;

async function application(): Promise<Open> {
  const [{ createRoot }, { AppTheme }, { RichTextField }] = await Promise.all([
    import('react-dom/client'),
    import('@/widgets/theme/app_theme'),
    import('@/widgets/rich_text/rich_text_field'),
  ]);
  return (note, host) => {
    const view = (
      <AppTheme mode="light">
        <RichTextField content={note} isReadOnly />
      </AppTheme>
    );
    flushSync(() => createRoot(host).render(view));
  };
}

async function bareEditor(): Promise<Open> {
  const [{ default: Quill, Delta }, { default: katex }] = await Promise.all([
    import('quill'),
    import('katex'),
    import('katex/dist/katex.min.css'),
    import('quill/dist/quill.core.css'),
  ]);
  // Quill's formula looks for KaTeX in the window, so it has to be there before the first editor
  // is made.
  Object.assign(window, { katex });
  return (note, host) => {
    const document = new Delta();
    for (const { insert, attributes } of note) {
      // Quill has one kind of formula: both `latex` and `latex-inline` become `formula` with the
      // same source.
      document.insert(typeof insert === 'string' ? insert : { formula: Object.values(insert)[0] }, attributes);
    }
    new Quill(host, { readOnly: true }).setContents(document);
  };
}

const open = await (location.search === '?bare' ? bareEditor() : application());
let run = 0;

window.openNote = async () => {
  const host = document.createElement('div');
  document.body.replaceChildren(host);
  open(createNote(run++), host);
  // A timeout set within a frame runs after that frame's callbacks, which leaves the browser room
  // to lay out and paint the note first.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
};
