/*
 * Draws 200 note cards into the document and forces their layout, in one of two ways that the
 * query chooses. Without `?plain`, each call renders `ListedNote` for a set of notes not used
 * before. With it, one such set is drawn at the start, its markup is copied into plain React
 * elements, and each call draws that copy. Both ways go through `draw`, so the theme, the new root
 * and the synchronous rendering cost the same on both sides.
 */
import { createElement, type ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { NEVER } from 'rxjs';
import { registry } from '@/core/registry';
import type { NoteProvider } from '@/data/note/note_provider';
import { ReviewService } from '@/data/review/review_service';
import type { TagController } from '@/data/tag_controller';
import { NoteFormat, NoteModel } from '@/models/note_model';
import { TagCategory, TagModel } from '@/models/tag_model';
import { ListedNote } from '@/modules/note/library/note_list_grid';
import { NoteController } from '@/modules/note/shared/note_controller';
import { memoryPlatform } from '@/platform/memory_platform';
import { MemoryPreferences } from '@/platform/preferences';
import { AppTheme } from '@/widgets/theme/app_theme';

declare global {
  interface Window {
    /** Draws and lays out 200 cards that were never drawn before. */
    drawCards(): void;
  }
}

const subjects = ['数学', '物理', '化学'].map((name, id) => new TagModel({ id, name, category: TagCategory.subject }));
const level = new TagModel({ id: 9, name: '需加强', category: TagCategory.mastery });
const content = '函数的最值可以在驻点、不可导点和区间的端点处取得，求解时应当逐一比较。\n\n'.repeat(40);
const richText = JSON.stringify([{ insert: content }]);

const createNotes = () =>
  Array.from({ length: 200 }, (_, index) => {
    // Each note is an hour older than the one before it (3.6e6 ms), so the newest comes first and
    // number 24 is a day old.
    const time = new Date(Date.now() - index * 3.6e6);
    return new NoteModel({
      id: index + 1,
      title: `第${index}课：函数的最值`,
      content: index % 5 ? content : richText,
      format: index % 5 ? NoteFormat.markdown : NoteFormat.richText,
      // As it comes from the store.
      plainText: content,
      keywords: ['函数', '最值', '端点', '驻点'],
      tags: [subjects[index % 3]!, level],
      createTime: time,
      updateTime: time,
      isFavorite: index % 4 === 0,
    });
  });

// Nothing is read or stored here: the cards get their notes from this page.
for (const [key, ability] of memoryPlatform()) registry.put(key, ability);
registry.put(ReviewService, new ReviewService(null as never));
const controller = new NoteController(
  { writtenIds: NEVER } as Partial<NoteProvider> as NoteProvider,
  null as unknown as TagController,
  new MemoryPreferences(),
);
/**
 * Made ahead, so that creating notes isn't measured. Each drawing uses up one set, which limits a
 * page to fifty of them; the ids 1 to 200 are the same in each set, but the models are new.
 */
const unseen = Array.from({ length: 50 }, createNotes);
const cards = () => unseen.pop()!.map((note) => <ListedNote key={note.id} controller={controller} note={note} />);

/** The same markup, as somebody would write it who knows neither notes nor selections. */
function copy(node: Node, key: number): ReactNode {
  if (!(node instanceof Element)) return node.textContent;
  const attributes = Object.fromEntries(
    Array.from(node.attributes, ({ name, value }) => [reactName(name), name === 'style' ? styleOf(value) : value]),
  );
  // `localName` keeps the spelling of SVG elements such as `linearGradient`. `Array.from` hands
  // the index of each child to `copy` as its key.
  return createElement(node.localName, { key, ...attributes }, ...Array.from(node.childNodes, copy));
}

/**
 * React wants `stroke-width` as `strokeWidth`, but `aria-label` as it stands.
 */
const reactName = (name: string) =>
  name === 'class'
    ? 'className'
    : name.startsWith('aria-')
      ? name
      : name.replace(/-(\w)/g, (_, letter) => letter.toUpperCase());

/**
 * "color: red; top: 0;" becomes { color: 'red', top: '0' }. The blank piece after the last
 * semicolon is dropped.
 */
const styleOf = (css: string) =>
  Object.fromEntries(
    css.split(';').flatMap((rule) => (rule.trim() ? [rule.split(':').map((part) => part.trim())] : [])),
  );

/**
 * `flushSync` has the markup in the host before this returns. Without it, the callers would lay
 * out an empty element and find no articles to copy.
 */
function draw(content: ReactNode): HTMLElement {
  const host = document.createElement('div');
  document.body.replaceChildren(host);
  const root = createRoot(host);
  flushSync(() => root.render(<AppTheme mode="light">{content}</AppTheme>));
  // Not measured: it happens while the other page has its turn.
  setTimeout(() => root.unmount());
  return host;
}

if (location.search === '?plain') {
  const markup = Array.from(draw(cards()).querySelectorAll('article')).map(copy);
  window.drawCards = () => void draw(markup).offsetHeight;
} else {
  // Reading `offsetHeight` makes the browser lay out the cards within the call instead of at the
  // next frame.
  window.drawCards = () => void draw(cards()).offsetHeight;
}
