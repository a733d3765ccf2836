import { log } from '@/base/log';
import { isCopiedMarkdown, isCopiedTyped } from '../copied_markdown';
import { isTooLong, readData, tellLostPictures } from './pasted_data';
import type { ShownAs } from './plain_text_of_page';
import { printedSigns, withUsualSigns } from './printed_signs';

type Field = HTMLInputElement | HTMLTextAreaElement;

const reader = () => import('./plain_text_of_page');
const markdownReader = () => import('@/markdown_text/markdown_plain_text');
const typedReader = () => import('@/markdown_text/typed_text');

/**
 * Fields without formats take the plain text of the clipboard, in which 10³ is 103, and a formula is in pieces. As long
 * as this is followed, all of them get what the page beside it says. Gives the function that ends it.
 */
export function followPastes(): () => void {
  const load = ({ target }: FocusEvent) => {
    // The reader is there before the student has found the button.
    if (isTextField(target)) reader().catch(() => {});
  };
  const ended = new AbortController();
  const { signal } = ended;
  document.addEventListener('focusin', load, { signal });
  document.addEventListener('paste', (event) => takeIn(event, event.clipboardData), { signal });
  document.addEventListener('beforeinput', takeFromKeyboard, { signal });
  document.addEventListener('dragover', allowFiles, { signal });
  document.addEventListener('drop', takeDrop, { signal });
  return () => ended.abort();
}

function takeIn(event: Event, data: DataTransfer | null): void {
  const { target: field } = event;
  if (event.defaultPrevented || !data || !isTextField(field) || field.readOnly || field.disabled) return;
  const pasted = readData(data);
  const { html = '', text = '' } = pasted ?? {};
  if (pasted && !html && !printedSigns.test(text) && !isSource(field, text)) return;
  event.preventDefault();
  if (pasted) void insert(field, html, text);
}

/** Keyboards type what is on the clipboard that they have of their own. */
function takeFromKeyboard(event: InputEvent): void {
  const { target, inputType, data, isComposing } = event;
  if (inputType !== 'insertText' || isComposing || !data || !printedSigns.test(data) || !isTextField(target)) return;
  event.preventDefault();
  document.execCommand('insertText', false, withUsualSigns(data));
}

const holdsFiles = ({ dataTransfer }: DragEvent) => dataTransfer?.types.includes('Files') ?? false;

function allowFiles(event: DragEvent): void {
  if (holdsFiles(event)) event.preventDefault();
}

function takeDrop(event: DragEvent): void {
  const { target: field, dataTransfer, clientX, clientY } = event;
  if (!event.defaultPrevented && isTextField(field) && !holdsFiles(event)) {
    const place = document.caretPositionFromPoint?.(clientX, clientY);
    takeIn(event, dataTransfer);
    if (event.defaultPrevented && place?.offsetNode === field) field.setSelectionRange(place.offset, place.offset);
  } else if (!event.defaultPrevented && holdsFiles(event)) {
    // The browser would leave the application, and show the file in its place.
    event.preventDefault();
    tellLostPictures();
  }
}

async function insert(field: Field, html: string, text: string): Promise<void> {
  let shown = withUsualSigns(text);
  try {
    const { plainTextOfPage } = await reader();
    const page = html ? plainTextOfPage(html, text, shownAs(field)) : null;
    if (page?.hasLostPictures) tellLostPictures();
    if (page && (page.saysMore || !shown.trim())) shown = page.text;
    else if (isSource(field, text)) {
      const markdown = isCopiedTyped(text) ? (await typedReader()).typedToMarkdown(text) : text;
      shown = (await markdownReader()).markdownToPlainText(markdown);
    }
  } catch (error) {
    // Without the reader the student still gets what any field would take.
    log('⚠️ 无法读取粘贴的网页内容: ', error);
  }
  field.focus();
  // Its page may have closed meanwhile.
  if (document.activeElement !== field || !shown || isTooLong(shown.length)) return;
  // As if it were typed: a change that the browser doesn't make itself breaks what it undoes and redoes.
  if (field instanceof HTMLInputElement) document.execCommand('insertText', false, shown.replace(/\s*\n\s*/g, ' '));
  else document.execCommand('insertHTML', false, asHtml(shown));
}

/** The field takes only the text of it, and that at once; typed, thousands of lines would take it ten seconds. */
function asHtml(text: string): string {
  const escaped = text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replace(/\r?\n/g, '<br>');
  // The last break of all shows nothing.
  return escaped.endsWith('<br>') ? `${escaped}<br>` : escaped;
}

/** In one line, and where a field says so, a text stays as it was typed: nobody draws its formulas. */
function shownAs(field: Field): ShownAs {
  if (field instanceof HTMLInputElement) return 'as-typed';
  return (field.dataset.shown as ShownAs | undefined) ?? 'as-markdown';
}

/** What this application has copied as Markdown, where the student would see its signs. */
const isSource = (field: Field, text: string) => shownAs(field) === 'as-typed' && isCopiedMarkdown(text);

function isTextField(target: EventTarget | null): target is Field {
  return (
    target instanceof HTMLTextAreaElement ||
    (target instanceof HTMLInputElement && /^(?:text|search)$/.test(target.type))
  );
}
