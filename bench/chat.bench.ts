// An answer that grows in the chat, below a long conversation, against the same answer in a bare Markdown view.
import { measureProcessor, type OpenPage, withPage } from './page';
import { schoolText } from './school_text';

const limit = 1.5;
const rounds = 5;

const cut = (text: string, count: number) => {
  const place = (index: number) => Math.ceil((text.length * index) / count);
  return Array.from({ length: count }, (_, index) => text.slice(place(index), place(index + 1)));
};
const conversation = cut(schoolText(50_000), 50).flatMap((answer, index) => [`第${index + 1}个问题`, answer]);
const answer = cut(schoolText(10_000), 500);

async function measure(openPage: OpenPage, query: string): Promise<number> {
  const page = await openPage('growAnswer', query);
  await page.evaluate((texts) => window.openChat(texts), conversation);
  await page.waitForTimeout(1000);
  const time = await measureProcessor(page, () => page.evaluate((pieces) => window.growAnswer(pieces), answer));
  await page.close();
  return time;
}

async function compareWithBareView(openPage: OpenPage): Promise<void> {
  const times: Record<string, number[]> = { '': [], '?bare': [] };
  for (let round = 0; round < rounds; round++) {
    for (const [query, list] of Object.entries(times)) list.push(await measure(openPage, query));
  }
  const [own, bare] = Object.values(times).map((list) => list.sort((a, b) => a - b)[rounds >> 1]!);
  const ratio = own! / bare!;
  console.log(
    `${ratio <= limit ? '✓' : '✗'} an answer of 10 KB in 500 pieces, below 100 messages: ${ratio.toFixed(2)} ` +
      `(at most ${limit}); ${own!.toFixed(0)} ms, bare view ${bare!.toFixed(0)} ms`,
  );
}

await withPage('chat_page.tsx', compareWithBareView, { isPaced: true });
