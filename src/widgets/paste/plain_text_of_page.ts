import { markdownOf, questionOf, readableTextOf } from './document_of_page';
import { readPastedPage } from './pasted_page';

interface PlainText {
  readonly text: string;
  readonly saysMore: boolean;
  readonly hasLostPictures: boolean;
}

const writers = { 'as-markdown': markdownOf, 'as-question': questionOf, 'as-typed': readableTextOf };

/** How the text of a field is shown later. */
export type ShownAs = keyof typeof writers;

/** A page for a field without formats. */
export function plainTextOfPage(html: string, text: string, shownAs: ShownAs): PlainText {
  const { lines, ...others } = readPastedPage(html, text);
  return { ...others, text: writers[shownAs](lines) };
}
