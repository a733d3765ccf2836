import { navigator } from '@/core/navigator';

export interface PastedData {
  html?: string;
  text?: string;
}

/** What is pasted or dropped, or null for what no field takes: the student has then been told. */
export function readData(data: DataTransfer): PastedData | null {
  const html = data.getData('text/html');
  const text = data.getData('text/plain') || data.getData('text/uri-list');
  if (data.files.length === 0 || html) return isTooLong(text.length) ? null : { html, text };
  tellLostPictures();
  return null;
}

/** Longer than any chapter of a book. With more, a phone would stand still. */
const longestText = 300_000;

/** The student is told. */
export function isTooLong(length: number): boolean {
  if (length > longestText) tell('内容太长，请分几次粘贴');
  return length > longestText;
}

/** One message for all of them. */
export function tellLostPictures(): void {
  tell('文字里放不了图片，图片已略过');
}

const tell = (message: string) => navigator.snackbar('提示', message, { position: 'bottom', duration: 3000 });
