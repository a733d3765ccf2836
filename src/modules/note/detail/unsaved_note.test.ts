/*
 * Tests with random but repeatable walks that typing, drafts, saves and changes from elsewhere
 * come together without loss or doubling. The first test drives note pages and compares them after
 * each step with a model of what is stored and what is shown. The second does the same for rich
 * text documents, whose drafts it opens itself. Within a test all seeds share one store, and each
 * seed saves a note of its own there. When a walk fails, the error names its seed and steps, so it
 * can be run again.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { randomNumbers } from '@/base/random_numbers';
import { Draft } from '@/core/drafts';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { changeMarks } from '@/data/note/note_marks';
import { NoteProvider } from '@/data/note/note_provider';
import { TagController } from '@/data/tag_controller';
import { createMarkup, MarkdownOperation, withoutMarks } from '@/markdown_text/markup_format';
import { writeMarkup } from '@/markdown_text/markup_writer';
import { joinDocuments } from '@/models/joined_documents';
import { NoteFormat } from '@/models/note_model';
import { richTextToPlain } from '@/models/rich_text';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { NoteController } from '../shared/note_controller';
import { EditedContent } from './edited_content';
import { noteJoins, textsOf } from './edited_note';
import { NoteDetailController } from './note_detail_controller';

let store: NoteProvider;
let library: NoteController;

beforeEach(async () => {
  // The pattern fits the error that #failToSave raises on purpose.
  const world = await testWorld({ stores: true, expectedErrors: /磁盘已满/ });
  store = world.find(NoteProvider);
  library = world.put(NoteController, new NoteController(store, world.find(TagController)));
});

async function openNote(noteId: number): Promise<{ page: PageHandle; controller: NoteDetailController }> {
  // The binding fills this in. The wait in this function tries again while the note is still null,
  // so callers get a controller whose note is loaded.
  let controller!: NoteDetailController;
  const page = navigator.to(
    {
      view: () => null,
      binding: (handle) => {
        controller = registry.put(NoteDetailController, new NoteDetailController(library, handle));
      },
    },
    { arguments: { noteId }, duration: 0 },
  );
  await vi.waitFor(() => expect(controller.note).not.toBeNull(), { interval: 1 });
  return { page, controller };
}

/**
 * The characters come from 3000 code points starting at 0x4e00, all of them ideographs. No full
 * stop, line break or list sign can turn up among them, so these can be used to find where a
 * sentence ends.
 */
const newWords = (chance: () => number, length: number) =>
  Array.from({ length }, () => String.fromCharCode(0x4e00 + Math.floor(chance() * 3000))).join('');
/**
 * Has 6 to 13 characters and a full stop, as the chance adds 0 to 7. At this length two equal
 * sentences are so unlikely that a text can be looked up by its words.
 */
const newSentence = (chance: () => number) => `${newWords(chance, 6 + Math.floor(chance() * 8))}。`;

/** The sentences that a student should find, as they were typed last, and which of them are marked. */
interface Expected {
  /**
   * The key is an id that stays the same when words are typed into the sentence.
   */
  sentences: Map<number, string>;
  title: string;
  /**
   * Leads from the piece of markup by which a mark is recognised to the id of its sentence.
   */
  marks: Map<string, number>;
}

/**
 * The maps are copied because the steps change them in place. Sharing them would let unsaved
 * typing slip into what is expected in the store.
 */
const copyOf = ({ sentences, title, marks }: Expected): Expected => ({
  sentences: new Map(sentences),
  title,
  marks: new Map(marks),
});

/** One student with one note, a text or a list, who writes, leaves, marks, saves and gives up as chance has it. */
class Walk {
  readonly steps: string[] = [];
  readonly #chance: () => number;
  readonly #isList: boolean;
  /**
   * The newest page is last, and only that one is typed in. Those below stay open on the same
   * note.
   */
  readonly #pages: { page: PageHandle; controller: NoteDetailController }[] = [];
  #noteId = 0;
  #nextId = 1;
  /**
   * What a reader of the store should find, without the text that isn't saved yet.
   */
  #stored: Expected = { sentences: new Map(), title: '原题', marks: new Map() };
  /**
   * What the student should see, with the unsaved changes. Saving copies it to #stored; cancelling
   * and giving up copy #stored back.
   */
  #shown: Expected = copyOf(this.#stored);

  constructor(seed: number) {
    this.#chance = randomNumbers(seed);
    // Odd seeds write running text and even ones a list, so both kinds get half of the walks.
    this.#isList = seed % 2 === 0;
  }

  async run(count: number): Promise<void> {
    const first = [1, 2, 3].map(() => this.#newSentence());
    this.#noteId = await store.saveNote(newNote({ title: '原题', content: first.map(({ text }) => text).join('') }));
    for (const { id, text } of first) this.#stored.sentences.set(id, text);
    // The copy made with the field was still empty, so it is made again now that the first three
    // sentences are known.
    this.#shown = copyOf(this.#stored);
    for (let step = 0; step < count; step++) {
      await this.#takeStep();
      await this.#check();
    }
    // Pages left open would go on living beside those of the next seed.
    for (const { page } of this.#pages) page.close();
  }

  get #top(): NoteDetailController | undefined {
    return this.#pages.at(-1)?.controller;
  }

  async #takeStep(): Promise<void> {
    const top = this.#top;
    // With no page open, nothing but opening one is possible, so no choice is made.
    if (!top) return this.#do('open', () => this.#open());
    // These are possible while reading and while editing. Marks and renames go straight to the
    // store, past the open page.
    const always = [
      ['leave', () => this.#leave()],
      ['mark', () => this.#mark()],
      ['rename', () => this.#rename()],
    ] as const;
    // Entered twice to weigh more: 2 of the 5 choices while reading start to edit.
    const reading = [
      ['edit', () => top.toggleEditingMode()],
      ['edit', () => top.toggleEditingMode()],
    ] as const;
    // With the three from above there are 16 choices, 2 of which type a new sentence.
    const editing = [
      ['type', () => this.#type(top)],
      ['type', () => this.#type(top)],
      ['type on', () => this.#typeOn(top)],
      ['delete', () => this.#delete(top)],
      ['title', () => this.#typeTitle(top)],
      ['save', () => this.#save(top)],
      ['save and type', () => this.#save(top, () => this.#type(top))],
      ['save, type and leave', () => this.#save(top, () => this.#typeAndLeave(top))],
      ['fail to save', () => this.#failToSave(top)],
      ['cancel', () => this.#cancel(top)],
      ['give up', () => this.#giveUp(top)],
      ['open again', () => this.#open()],
      ['end the process', () => this.#endProcess()],
    ] as const;
    await this.#do(
      ...this.#pick<readonly [string, () => unknown]>([...always, ...(top.isEditing ? editing : reading)]),
    );
  }

  async #do(name: string, step: () => unknown): Promise<void> {
    // The name is noted before the step runs, so a step that fails is the last one in the error
    // message.
    this.steps.push(name);
    await step();
  }

  async #open(): Promise<void> {
    this.#pages.push(await openNote(this.#noteId));
  }

  #leave(): void {
    this.#pages.pop()?.page.close();
  }

  #typeAndLeave(controller: NoteDetailController): void {
    this.#type(controller);
    this.#leave();
  }

  /** What was typed a moment ago has reached the disk. */
  #endProcess(): void {
    Draft.names('');
    while (this.#pages.length > 0) this.#leave();
  }

  /** As a question does that is answered while the student writes on. */
  async #mark(): Promise<void> {
    // A sentence gets at most one mark, so marks never overlap.
    const free = [...this.#stored.sentences].filter(([id]) => ![...this.#stored.marks.values()].includes(id));
    if (free.length === 0) return;
    const [sentence, whole] = this.#pick(free);
    // Cuts the list sign and the line break from "- 天地玄黄宇宙\n", which leaves "天地玄黄宇宙". Running text
    // loses its first two characters and the full stop: "天地玄黄宇宙。" leaves "玄黄宇宙".
    const text = whole.slice(2, -1);
    const operation = this.#pick([MarkdownOperation.highlight, MarkdownOperation.idea, MarkdownOperation.question]);
    const id = this.#nextId++;
    const markup = createMarkup(operation, operation === MarkdownOperation.idea ? `idea-${id}` : String(id));
    const mark = changeMarks((markdown) => {
      const start = markdown.indexOf(text);
      return writeMarkup(markdown, text, markup, { start, end: start + text.length });
    });
    // If the store made no change, the model must not expect a mark either.
    if (!(await store.updateNote(this.#noteId, mark))) return;
    const sign = markup.suffix || markup.prefix;
    this.#stored.marks.set(sign, sentence);
    // The sentence may be deleted in the unsaved text. Then the mark is expected only in the
    // stored text, and it shows again if the deletion is cancelled.
    if (this.#shown.sentences.has(sentence)) this.#shown.marks.set(sign, sentence);
  }

  /** As the model does with a new note. */
  async #rename(): Promise<void> {
    const title = `模型的题目${this.#nextId++}`;
    // A title the student has typed wins over the new one. The comparison has to come before
    // #stored.title changes, or the two would differ here each time.
    if (this.#shown.title === this.#stored.title) this.#shown.title = title;
    this.#stored.title = title;
    await store.updateNote(this.#noteId, (note) => note.copyWith({ title, keywords: [title] }));
  }

  #type(controller: NoteDetailController): void {
    const { id, text } = this.#newSentence();
    const others = [...this.#shown.sentences.values()];
    const field = new EditedContent(controller);
    // Without other sentences the new one goes to the start; #pick would have nothing to choose
    // from.
    const at = others.length === 0 ? 0 : field.marked.text.indexOf(this.#pick(others));
    const after = this.#chance() < 0.5 && others.length > 0;
    // Half of the time the place is just behind the end of the chosen sentence. One of 7
    // characters at 0 has its full stop at 6, so the new one goes in at 7. Otherwise it goes in
    // right before the chosen one.
    const place = after ? field.marked.text.indexOf(this.#isList ? '\n' : '。', at) + 1 : at;
    this.#change(field, place, place, text);
    this.#shown.sentences.set(id, text);
  }

  /** Puts some words into a sentence. */
  #typeOn(controller: NoteDetailController): void {
    if (this.#shown.sentences.size === 0) return;
    const [id, text] = this.#pick([...this.#shown.sentences]);
    // Gives 3 up to the length less 2, which for 7 characters is 3 to 5. A mark covers the
    // sentence from 2 up to its last sign, so the words always land inside the marked part and
    // never at its edge, where it would be open whether they belong to it.
    const within = 3 + Math.floor(this.#chance() * (text.length - 4));
    const words = newWords(this.#chance, 2);
    const field = new EditedContent(controller);
    const at = field.marked.text.indexOf(text) + within;
    this.#change(field, at, at, words);
    this.#shown.sentences.set(id, text.slice(0, within) + words + text.slice(within));
  }

  #delete(controller: NoteDetailController): void {
    if (this.#shown.sentences.size === 0) return;
    const [id, text] = this.#pick([...this.#shown.sentences]);
    const field = new EditedContent(controller);
    const at = field.marked.text.indexOf(text);
    this.#change(field, at, at + text.length, '');
    this.#shown.sentences.delete(id);
    // A mark goes with its sentence. Deleting from a map while looping over it is allowed.
    for (const [mark, sentence] of this.#shown.marks) if (sentence === id) this.#shown.marks.delete(mark);
  }

  #typeTitle(controller: NoteDetailController): void {
    this.#shown.title = `我的题目${this.#nextId++}`;
    controller.updateTitle(this.#shown.title);
  }

  async #save(controller: NoteDetailController, meanwhile = () => {}): Promise<void> {
    // Not awaited yet, so that `meanwhile` can type or leave the page while the save is under way.
    const saving = controller.saveChanges();
    // Without a change there is nothing to wait for.
    if (controller.isEditing) meanwhile();
    expect(await saving).toBe(true);
    // Copied after the wait, so a sentence typed in `meanwhile` is expected to be stored as well.
    this.#stored = copyOf(this.#shown);
  }

  async #failToSave(controller: NoteDetailController): Promise<void> {
    // The model stays as it is: after the failure the typed text must still be shown. The spy has
    // to go before the next step, which may write for real.
    const writing = vi.spyOn(store, 'updateNotes').mockRejectedValue(new Error('磁盘已满'));
    await controller.saveChanges();
    writing.mockRestore();
  }

  /** Only what was restored can be given up so. */
  #giveUp({ draft, show }: NoteDetailController): void {
    // For a draft that wasn't restored the step does nothing, though its name stands in the list.
    if (!draft!.isRestored) return;
    show(draft!.giveUp());
    // When it is taken back, #shown stays untouched, because all the text must return.
    if (draft!.isGivenUp && this.#chance() < 0.5) {
      this.steps.push('take back');
      show(draft!.takeBack());
    } else {
      this.#shown = copyOf(this.#stored);
    }
  }

  async #cancel(controller: NoteDetailController): Promise<void> {
    // Needs no copy, since the next assignment puts a new object into #shown and leaves this one
    // alone.
    const before = this.#shown;
    controller.cancelEditing();
    this.#shown = copyOf(this.#stored);
    const action = navigator.snackbars.at(-1)!.action;
    if (!action || this.#chance() < 0.5) return;
    this.steps.push('undo');
    action.onTap();
    // The undo doesn't take effect at once, and the check must not run before the page is editing
    // again.
    await vi.waitFor(() => expect(controller.isEditing).toBe(true), { interval: 1 });
    this.#shown = before;
  }

  /** Writes into the field, where no marks are seen. */
  #change(field: EditedContent, start: number, end: number, words: string): void {
    const { text } = field.marked;
    // The second argument is the position behind the new words: 2 words put in at 4 give 6.
    field.change(text.slice(0, start) + words + text.slice(end), start + words.length);
  }

  #newSentence(): { id: number; text: string } {
    const text = newSentence(this.#chance);
    // A list item swaps the full stop for a line break, so each sentence still ends with a sign of
    // its own.
    return { id: this.#nextId++, text: this.#isList ? `- ${text.slice(0, -1)}\n` : text };
  }

  #pick<T>(choices: readonly T[]): T {
    // An empty list would give undefined in spite of the type, so callers with a list that can be
    // empty look at its size first.
    return choices[Math.floor(this.#chance() * choices.length)]!;
  }

  /** All that was typed and not given up stands once where the student looks for it, and so do all marks. */
  async #check(): Promise<void> {
    const note = (await store.getNote(this.#noteId))!;
    const top = this.#top;
    const shows = () => {
      const isOpen = top?.isEditing;
      // While editing, the page's own fields are read. Otherwise a new draft under this key shows
      // what was left unsaved, joined with the note as it is stored now.
      const { initial } = isOpen
        ? { initial: null }
        : new Draft(`note/${this.#noteId}/edit/texts`, textsOf(note), noteJoins(note));
      const [title, content] = initial ? [initial.title, initial.content] : [top!.editedTitle, top!.editedContent];
      // The line break at the end lets the last list item be found, as its sentence includes one.
      const text = `${withoutMarks(content)}\n`;
      const sentences = [...this.#shown.sentences.values()];
      // Splitting gives 2 parts when the sentence stands there once, 1 when it is missing and 3
      // when it is doubled. The failure lists the sentences concerned.
      expect(sentences.filter((sentence) => text.split(sentence).length !== 2)).toEqual([]);
      // A line break more does no harm.
      expect(text.replaceAll('\n', '')).toHaveLength(sentences.join('').replaceAll('\n', '').length);
      expect(title).toBe(this.#shown.title);
      const marks = [...this.#shown.marks.keys()];
      expect(marks.filter((mark) => !content.includes(mark))).toEqual([]);
    };
    // Changes in the store reach an open page a little later, so the comparison is tried again for
    // up to half a second.
    await vi.waitFor(shows, { interval: 1, timeout: 500 });
  }
}

test('whatever the student does with a note, nothing that was typed or marked is lost or doubled', async () => {
  for (let seed = 1; seed <= 300; seed++) {
    const walk = new Walk(seed);
    // The error is wrapped to add seed and steps, and the cause keeps the comparison that failed.
    await walk.run(20).catch((error) => {
      throw new Error(`Walk ${seed}: ${walk.steps.join(', ')}`, { cause: error });
    });
  }
}, 60_000);

test('a rich text in its own page is joined with what was saved from other pages', async () => {
  const documentOf = (sentences: readonly string[]) => JSON.stringify([{ insert: `${sentences.join('')}\n` }]);
  // match gives null when there is no sentence, which can happen once all were deleted.
  const sentencesOf = (document: string): string[] => richTextToPlain(document).match(/[^。\n]+。/g) ?? [];
  for (let seed = 1; seed <= 100; seed++) {
    const chance = randomNumbers(seed);
    const steps: string[] = [];
    // Can also be the length itself, which puts the new sentence behind the last one.
    const place = (sentences: readonly string[]) => Math.floor(chance() * (sentences.length + 1));
    // toSpliced leaves the given array alone, so the new sentence can be found later by comparing
    // the two.
    const write = (sentences: readonly string[]) => sentences.toSpliced(place(sentences), 0, newSentence(chance));
    const content = documentOf([newSentence(chance), newSentence(chance)]);
    const noteId = await store.saveNote(newNote({ content, format: NoteFormat.richText }));
    const { page, controller } = await openNote(noteId);
    const expected = new Set(sentencesOf(content));
    // Opened anew in each step, so a draft left behind by the step before has to be joined with
    // the content as it is by now.
    const open = () =>
      new Draft(controller.documentDraft, { document: controller.editedContent }, { document: joinDocuments });
    for (let step = 0; step < 12; step++) {
      if (!controller.isEditing) controller.toggleEditingMode();
      // Kept from before the typing and before any change from elsewhere, as the save needs the
      // state that the typing started from.
      const before = controller.editedContent;
      const draft = open();
      const shown = sentencesOf(draft.initial.document);
      expect(new Set(shown), `${seed}: ${steps}`).toEqual(expected);
      // The sets above would hide a doubled sentence; the length shows it.
      expect(shown).toHaveLength(expected.size);
      let typed: readonly string[] = write(shown);
      expected.add(typed.find((sentence) => !shown.includes(sentence))!);
      if (chance() < 0.3) {
        // This may be the sentence just typed, so `expected` has to gain that one before it loses
        // this one.
        const deleted = typed[Math.floor(chance() * typed.length)]!;
        typed = typed.filter((sentence) => sentence !== deleted);
        expected.delete(deleted);
      }
      draft.keepNow({ document: documentOf(typed) });
      if (chance() < 0.5) {
        steps.push('elsewhere');
        // The stored text lacks what is only in the draft, so both sides now hold sentences that
        // the other doesn't know.
        const stored = sentencesOf((await store.getNote(noteId))!.content);
        const changed = write(stored);
        expected.add(changed.find((sentence) => !stored.includes(sentence))!);
        await store.updateNote(noteId, (note) => note.copyWith({ content: documentOf(changed) }));
        await vi.waitFor(() => expect(controller.note!.content).toBe(documentOf(changed)), { interval: 1 });
      }
      if (chance() < 0.5) {
        steps.push('save');
        // `typed` lacks a sentence added elsewhere in this step, yet `expected` has it, so the
        // save must join the two and not overwrite.
        expect(await controller.saveDocument(JSON.parse(documentOf(typed)), before)).toBe(true);
        draft.end();
      } else {
        // The draft isn't ended, so the next step has to find its text again.
        steps.push('leave');
      }
    }
    page.close();
  }
}, 60_000);
