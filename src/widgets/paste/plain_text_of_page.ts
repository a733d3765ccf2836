import { markdownOf, readableTextOf } from './document_of_page';
import { readPastedPage } from './pasted_page';

interface PlainText {
  readonly text: string;
  readonly saysMore: boolean;
  readonly hasLostPictures: boolean;
}

/** A page for a field without formats: as Markdown or, where that isn't drawn, in one readable line. */
export function plainTextOfPage(html: string, { isDrawn }: { isDrawn: boolean }): PlainText {
  const { lines, ...others } = readPastedPage(html);
  return { ...others, text: isDrawn ? markdownOf(lines) : readableTextOf(lines) };
}
