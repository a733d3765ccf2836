/*
 * Puts the caret into the middle of a long Markdown text and lets a benchmark type there, either
 * in the app's note page or, with `?bare`, in a plain text area. For the app it registers stubs
 * around a single note, opens that note's page and clicks its way into edit mode. Both ways end in
 * a text area, so focusing and typing are the same code for both.
 */
import { NEVER } from 'rxjs';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { ReviewService } from '@/data/review/review_service';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { TagController } from '@/data/tag_controller';
import { NoteModel } from '@/models/note_model';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { page as notePage } from '@/modules/note/detail/note_detail_view';
import { NoteController } from '@/modules/note/shared/note_controller';
import { memoryPlatform } from '@/platform/memory_platform';
import { showPages } from './phone_screen';

declare global {
  interface Window {
    /** Types into the middle of the text, one character after the other. */
    typeKeys(): void;
  }
}

const paragraph = '函数的最值可以在驻点、不可导点和区间的端点处取得，**求解时**应当逐一比较。\n\n';
/**
 * Rounding up keeps the paragraphs whole and the text at 100,000 characters or slightly more.
 */
const text = paragraph.repeat(Math.ceil(100_000 / paragraph.length));

/** The note's own page, in edit mode. */
async function openNote(): Promise<HTMLTextAreaElement> {
  const time = new Date();
  const note = new NoteModel({ id: 1, title: '最值', content: text, createTime: time, updateTime: time });
  // Gives the same note for whatever id is asked. `NEVER` neither emits nor completes, so no
  // change from outside disturbs the typing.
  const library = { noteProvider: { getNote: async () => note }, onNote: () => NEVER };
  for (const [key, ability] of memoryPlatform()) registry.put(key, ability);
  registry.put(NoteController, library as unknown as NoteController);
  registry.put(ReviewService, new ReviewService(null as never));
  registry.put(NoteSupplementProvider, { createUpdateStream: () => NEVER } as unknown as NoteSupplementProvider);
  registry.put(FocusAssistantController, { hasTimeLeft: false } as never);
  registry.put(TagController, { allTags: [] } as never);
  // The page is chosen before `showPages` puts anything on the screen, and the two taps then need
  // its buttons.
  navigator.to(notePage, { arguments: { noteId: 1 } });
  showPages();
  await tap('编辑笔记');
  await tap('编辑');
  return document.querySelector<HTMLTextAreaElement>('textarea[aria-label="正文"]')!;
}

async function tap(label: string): Promise<void> {
  // A fixed wait gives the button time to appear. If it is still absent, the click throws and
  // `typeKeys` is never set. The label has to match in full, so '编辑' doesn't find '编辑笔记'.
  await new Promise((resolve) => setTimeout(resolve, 300));
  document.querySelector<HTMLElement>(`button[aria-label="${label}"]`)!.click();
}

function openBareField(): HTMLTextAreaElement {
  const field = document.body.appendChild(document.createElement('textarea'));
  field.style.cssText = 'width: 390px; height: 700px; font: 17px/1.6 Roboto, sans-serif';
  field.value = text;
  return field;
}

const field = location.search === '?bare' ? openBareField() : await openNote();
field.focus();
const middle = text.length / 2;
// Equal ends set a caret and select nothing, so typing replaces no text.
field.setSelectionRange(middle, middle);

window.typeKeys = () => {
  for (let count = 0; count < 20; count++) {
    // Unlike setting `value`, this edits as a key press would: it fires input events and moves the
    // caret on. Each call therefore goes on where the last one stopped and leaves the text 20
    // characters longer.
    document.execCommand('insertText', false, '字');
    // Has the text laid out, as it is before the next key.
    field.getBoundingClientRect();
  }
};
