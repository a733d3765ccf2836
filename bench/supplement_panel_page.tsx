/*
 * Saves one note with 10 supplements and one with 300, registers the providers they were saved
 * through, and offers a function that opens either note and closes it again. The observer is set
 * up before the page opens, and the page is gone before the function ends, so that each run starts
 * from a host without articles. Only the counts 10 and 300 are known.
 */
import { flushSync } from 'react-dom';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import { ReviewService } from '@/data/review/review_service';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { writeInspiration, writeQuestion } from '@/data/supplement/note_supplements';
import { TagController } from '@/data/tag_controller';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { NoteFormat, NoteModel } from '@/models/note_model';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { page as notePage } from '@/modules/note/detail/note_detail_view';
import { NoteController } from '@/modules/note/shared/note_controller';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { AppFiles, MemoryFiles } from '@/platform/files';
import { memoryPlatform } from '@/platform/memory_platform';
import { showPages } from './phone_screen';

declare global {
  interface Window {
    /** Opens the note with so many supplements, until its text and the first of them are drawn. */
    openNoteWith(count: number): Promise<void>;
  }
}

const text = '函数的最值可以在驻点、不可导点和区间的端点处取得，**求解时**应当逐一比较，例如 $f(x)=x^2$。\n\n';
const factory = new BrowserDatabaseFactory();
const files = new MemoryFiles();
const notes = new NoteProvider(factory, files);
const supplements = new NoteSupplementProvider(factory, files, new FlashcardProvider(factory, notes));

/**
 * Every third supplement, beginning with the first, is an inspiration and the others are
 * questions: 10 make 4 and 6, 300 make 100 and 200.
 */
async function saveNote(count: number): Promise<number> {
  const time = new Date();
  const fields = { title: '最值', content: text.repeat(20), format: NoteFormat.markdown };
  const noteId = (await notes.saveNote(new NoteModel({ ...fields, createTime: time, updateTime: time })))!;
  // One transaction for all of them, so SQLite commits once and not for every supplement.
  await (await supplements.ready).transaction(async (transaction) => {
    for (let index = 0; index < count; index++) {
      const idea = { noteId, content: `第${index}个想法`, category: InspirationCategory.noteIdea };
      const question = { noteId, question: `第${index}个问题`, answer: text.repeat(15) };
      if (index % 3 === 0) await writeInspiration(transaction, new InspirationModel(idea));
      else
        await writeQuestion(transaction, new QuestionModel({ ...question, category: QuestionCategory.noteQuestion }));
    }
  });
  return noteId;
}

const noteIds = new Map([
  [10, await saveNote(10)],
  [300, await saveNote(300)],
]);

// The platform's own files are left out, because the pages must work on the same ones that the
// notes were saved with.
for (const [key, ability] of memoryPlatform()) if (key !== AppFiles) registry.put(key, ability);
registry.put(AppFiles, files);
registry.put(NoteProvider, notes);
registry.put(NoteSupplementProvider, supplements);
registry.put(ReviewService, new ReviewService(null as never));
registry.put(FocusAssistantController, { hasTimeLeft: false } as FocusAssistantController);
registry.put(NoteController, new NoteController(notes, new TagController(new TagProvider(factory))));
const host = showPages();
// An empty page below, so that closing the note leaves nothing with an article on the screen.
navigator.to({ view: () => null });

/** Frames would be too coarse a measure. */
const firstCard = () =>
  new Promise<void>((resolve) => {
    // Looks only after a change. An article that is already there goes unnoticed until something
    // else moves, so this must be called before the page is opened.
    new MutationObserver((_, observer) => {
      if (!host.querySelector('article')) return;
      observer.disconnect();
      resolve();
    }).observe(host, { childList: true, subtree: true });
  });

window.openNoteWith = async (count) => {
  // Begun before the navigation, or a page that is drawn at once could be missed and the wait
  // would never end.
  const isShown = firstCard();
  const page = navigator.to(notePage, { arguments: { noteId: noteIds.get(count)! } });
  await isShown;
  // Has it laid out, as for the next frame.
  host.getBoundingClientRect();
  // React applies the removal before this returns, so the check below sees the document as it is
  // after closing.
  flushSync(() => page.close());
  // An article left behind would end the next wait at once, and the time measured would mean
  // nothing.
  if (host.querySelector('article')) throw new Error('The note is still open');
};
