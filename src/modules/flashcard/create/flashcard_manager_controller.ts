import { SummaryGenerator, wholeCards } from '@/ai/prompts/summary_generator';
import { QwenProvider } from '@/ai/qwen_provider';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { FlashcardParserUtil, type GeneratedCards } from '@/models/flashcard_parser_util';
import { TagCategory, type TagModel } from '@/models/tag_model';
import { keepGrowingCards } from './unsaved_cards';

/** What the prompt calls the kinds. */
const kindWords: Record<FlashcardType, string> = {
  [FlashcardType.fillInBlank]: 'cloze',
  [FlashcardType.multipleChoice]: 'multipleChoice',
  [FlashcardType.questionAnswer]: 'qa',
  [FlashcardType.manualEntry]: 'ma',
};

/** Has the flashcards of one note written, and keeps them. */
export class FlashcardManagerController {
  readonly #cards = registry.find(FlashcardProvider);
  readonly #notes = registry.find(NoteProvider);

  constructor(readonly noteId: number) {}

  /** Cards about the passage, or about the note as it is now. None when the model gives none, for whatever reason. */
  async generateCards(
    types: readonly FlashcardType[],
    passage?: string,
    onBrokenOff?: () => void,
  ): Promise<GeneratedCards> {
    const text = passage || (await this.#notes.getNoteContent(this.noteId, { includeAll: true }));
    if (!text?.trim()) {
      log('⚠️ 生成题卡失败: 无法获取笔记内容');
      return { cards: [], unread: 0 };
    }
    const generator = new SummaryGenerator(registry.find(QwenProvider));
    const words = types.map((type) => kindWords[type]);
    let arrived = '';
    const onGrown = (answer: string) => {
      arrived = answer;
    };
    const read = (answer: string) => FlashcardParserUtil.parseGeneratedAnkiResponse(answer, this.noteId);
    const stopKeeping = keepGrowingCards(this.noteId, () => read(wholeCards(arrived)));
    try {
      return read(await generator.generateCombinedAnkiQuestions(text, words, { onGrown, onBrokenOff }));
    } finally {
      stopKeeping();
    }
  }

  /** Stores all of the new cards under the note's subject and gives their ids, or stores none and gives no id. */
  async saveCards(cards: readonly FlashcardModel[], ...drafts: DraftName[]): Promise<number[]> {
    const subject = await this.findSubject();
    // Lists go by time. With one time for all, the cards stay in their order.
    const now = clock.now();
    const common = { createTime: now, updateTime: now, subjectTagId: subject?.id };
    const added = cards.map((card) => new FlashcardModel({ ...card, ...common }));
    return this.#cards.saveFlashcards(added, ...drafts);
  }

  /** The newest change first. Fails when they can't be read. */
  loadSavedCards(): Promise<FlashcardModel[]> {
    return this.#cards.getNoteFlashcards(this.noteId);
  }

  deleteCard(id: number): Promise<boolean> {
    return this.#cards.deleteFlashcard(id);
  }

  /** False once it is deleted. */
  async hasNote(): Promise<boolean> {
    return (await this.#notes.getLostNoteIds([this.noteId])).length === 0;
  }

  /** Nothing waits for the subject: a note that can't be read has none. */
  async findSubject(): Promise<TagModel | null> {
    try {
      const note = await this.#notes.getNote(this.noteId);
      return note?.tags.find(({ category }) => category === TagCategory.subject) ?? null;
    } catch (error) {
      log('⚠️ 获取笔记学科标签信息失败: ', error);
      return null;
    }
  }
}
