import { firstTap } from '@/base/first_tap';
import { registry } from '@/core/registry';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { confirm } from '@/widgets/dialogs';

interface DeletionQuestion {
  title: string;
  text: string;
  noteIds: readonly number[];
}

const asking = firstTap();

/** Asks whether the notes shall go, and names the cards and mistakes that go with them. Only the first of several taps asks. */
export async function confirmNoteDeletion({ title, text, noteIds }: DeletionQuestion): Promise<boolean> {
  const isSure = await asking(async () => {
    const also = whatElseGoes(await registry.find(FlashcardProvider).countCardsOfNotes(noteIds));
    return confirm({ title, text: text + also, confirmLabel: '删除', isDangerous: true });
  });
  return isSure ?? false;
}

function whatElseGoes(counts: { cards: number; mistakes: number } | null): string {
  if (!counts) return '\n同时会删除笔记的所有题卡。';
  const { cards, mistakes } = counts;
  const ofThem = mistakes > 0 ? `（其中${mistakes}道在错题本中）` : '';
  return cards > 0 ? `\n同时会删除${cards}张题卡${ofThem}。` : '';
}
