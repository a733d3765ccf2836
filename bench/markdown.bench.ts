// The Markdown views against react-markdown, block by block, with its table and formula plug-ins, on the same texts.

import { truncateMarkdown } from '@/markdown_text/truncate_markdown';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { readSolvedProblem } from '@/modules/supplement/photos/photo_answer_texts';
import { mendFormula } from '@/widgets/katex/mend_formula';
import { report } from './compare';
import { inParts, measureInTurns, measureProcessor, type OpenPage, withPage } from './page';
import { schoolText } from './school_text';

/** A text as it stands on the screen after each of its pieces has arrived. */
const arriving = (text: string, pieces: number) =>
  Array.from({ length: pieces }, (_, index) => text.slice(0, Math.ceil((text.length * (index + 1)) / pieces)));

/** Openings that never end. Read carelessly, each of them searches the rest of the text. */
const hostileParts = ['![', '[a](', '**~~a', '_', '$', '\\(', '> ', '|a|\n', '【[1', '`a` ', '- ', 'q^1^a'];

interface Comparison {
  name: string;
  limit: number;
  figure: 'scripting' | 'total';
  yardstick: 'BlockwiseMarkdown' | 'WholeMarkdown';
  texts: string[];
}

async function compare(openPage: OpenPage, { name, limit, figure, yardstick, texts }: Comparison) {
  const { own, other } = await measureInTurns(inParts(texts), async (view) => {
    const page = await openPage('showTexts', view === 'own' ? '' : `?${yardstick}`);
    return {
      page,
      async measure(texts, isLast) {
        const times = await page.evaluate(([texts, isLast]) => window.showTexts(texts, { isGrowing: !isLast }), [
          texts,
          isLast,
        ] as const);
        return times[figure];
      },
    };
  });
  report(name, limit, own, other);
}

/** In proportion to the length, twice the text takes twice the time; what grows with its square takes four times. */
async function compareLengths(openPage: OpenPage, name: string, part: string) {
  const [half, whole] = [50_000, 100_000].map((length) => [part.repeat(length / part.length)]);
  const measure = async (texts: string[]) => {
    const page = await openPage('showTexts');
    const time = await measureProcessor(page, () => page.evaluate((texts) => window.showTexts(texts), texts));
    await page.close();
    return time;
  };
  const shorter = await measure(half!);
  const longer = await measure(whole!);
  report(name, 3, longer, shorter, 'half of it');
}

/** What reads texts of the model and of students without showing them, with the signs that it looks for. */
const readers: [name: string, parts: string[], read: (text: string) => unknown][] = [
  ["a photo's answer", ['-', '_', '=', '#'], (text) => readSolvedProblem(`【题目】${text}x【解题】${text}`)],
  ['a supplement', ['[', '!['], (text) => truncateMarkdown(text, 120)],
  ['an idea', ['@'], (content) => new InspirationModel({ ...idea, content }).extractReferencedNotesFromContent()],
  ['a formula', ['\\tag{'], (text) => mendFormula(text, true)],
];
const idea = { noteId: 1, category: InspirationCategory.noteIdea };

for (const [name, parts, read] of readers) {
  for (const part of parts) {
    const [half, whole] = [50_000, 100_000].map((length) => {
      const text = part.repeat(length / part.length);
      const time = () => {
        const start = performance.now();
        for (let round = 0; round < 20; round++) read(text);
        return performance.now() - start;
      };
      return Math.min(...Array.from({ length: 15 }, time));
    });
    report(`20 times 100 KB of ${JSON.stringify(part)} in ${name}`, 3, whole!, half!, 'half of it');
  }
}

const compareViews = async (openPage: OpenPage): Promise<void> => {
  await compare(openPage, {
    name: 'scripting while an answer of 10 KB arrives in 500 pieces',
    limit: 0.3,
    figure: 'scripting',
    yardstick: 'BlockwiseMarkdown',
    texts: arriving(schoolText(10_000), 500),
  });
  await compare(openPage, {
    name: 'showing a note of 100 KB',
    limit: 1,
    figure: 'total',
    yardstick: 'WholeMarkdown',
    texts: [schoolText(100_000)],
  });
  await compareLengths(openPage, '100 KB of school notes', schoolText(5_000));
  for (const part of hostileParts) await compareLengths(openPage, `100 KB of ${JSON.stringify(part)}`, part);
};

// An answer grows from frame to frame.
await withPage('markdown_page.tsx', compareViews, { isPaced: true });
