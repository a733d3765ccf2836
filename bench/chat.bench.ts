// An answer that grows in the chat, below a long conversation, against the same answer in a bare Markdown view.
import { report } from './compare';
import { inParts, measureInTurns, measureProcessor, type OpenPage, withPage } from './page';
import { schoolText } from './school_text';

/**
 * Neighbouring pieces share a rounded-up border, so joined again they give the text without a gap
 * or an overlap: 10 characters in 4 pieces are cut at 0, 3, 5, 8 and 10.
 */
const cut = (text: string, count: number) => {
  const place = (index: number) => Math.ceil((text.length * index) / count);
  return Array.from({ length: count }, (_, index) => text.slice(place(index), place(index + 1)));
};
/**
 * Makes 100 texts of 50 answers, with a question before each. Questions stand at even indexes,
 * which `openChat` relies on to tell the two apart.
 */
const conversation = cut(schoolText(50_000), 50).flatMap((answer, index) => [`第${index + 1}个问题`, answer]);
const answer = cut(schoolText(10_000), 500);

async function compareWithBareView(openPage: OpenPage): Promise<void> {
  const { own, other } = await measureInTurns(inParts(answer), async (view) => {
    const page = await openPage('growAnswer', view === 'own' ? '' : '?bare');
    await page.evaluate((texts) => window.openChat(texts), conversation);
    // Leaves work that opening the chat has set off a second to finish, before the first piece is
    // measured.
    await page.waitForTimeout(1000);
    return {
      page,
      measure: (pieces, isLast) =>
        measureProcessor(page, () =>
          page.evaluate(([pieces, isLast]) => window.growAnswer(pieces, isLast), [pieces, isLast] as const),
        ),
    };
  });
  report('an answer of 10 KB in 500 pieces, below 100 messages', 1.5, own, other, 'bare view');
}

await withPage('chat_page.tsx', compareWithBareView, { isPaced: true });
