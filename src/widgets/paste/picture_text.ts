interface PictureText {
  readonly text: string;
  /** Whether the text says all that the picture showed. */
  readonly isWhole: boolean;
}

/** What stays of a picture in a text: the sign that it draws, or what it shows, in brackets. */
export function readPictureText(picture: HTMLImageElement): PictureText {
  const text = picture.alt.trim();
  // The box of a task is read from its item.
  if (isInvisible(picture) || picture.closest('[role=checkbox]')) return { text: '', isWhole: true };
  if (isSign(text)) return { text, isWhole: true };
  const isTelling = text !== '' && text.length <= longestDescription && !meaningless.test(text);
  return { text: isTelling ? `[${text}]` : '', isWhole: false };
}

/** Pages count their readers by pictures of one pixel. */
const isInvisible = (picture: HTMLImageElement) =>
  [picture.getAttribute('width'), picture.getAttribute('height')].some((size) => /^[01](?:px)?$/.test(size ?? ''));

/** "△", "∠A", "km", "sinα", "😀", "[微笑]", or a rare character. Words describe a picture. */
const isSign = (text: string) =>
  /^\[\p{L}{1,6}\]$/u.test(text) ||
  (/^.{1,8}$/u.test(text) && !/\p{Script=Han}{2}|\p{Ll}{3}/u.test(text.replace(/sin|cos|tan|log|lim/g, '')));

const longestDescription = 40;

/** Names of files, and what programs write when nobody has said anything. */
const meaningless =
  /\.(?:png|jpe?g|gif|webp|svg|bmp)\b|^(?:img|image|pic|picture|photo|图片|图像|插图|配图|在这里插入图片描述)[\s\d_-]*$|^https?:/i;
