import { atMost } from '@/base/at_most';

const heic = /^.{4}ftyp(?:hei|hev|mif1|msf1)/s;
const otherPictures = /^(?:\xff\xd8|.PNG|GIF8|RIFF|BM|.{4}ftyp|$)/s;
const instead = '打开它截屏后选择截图';
const needsNetwork = '读取 HEIC 图片的组件需要联网下载，请稍后重试';

/** For workers. The errors say what a student can do about a picture that can't be read. */
export async function decodeImage(image: Blob): Promise<ImageBitmap> {
  try {
    return await createImageBitmap(image);
  } catch (cause) {
    const head = new TextDecoder('latin1').decode(await image.slice(0, 12).arrayBuffer());
    if (heic.test(head)) return decodeHeic(image);
    if (otherPictures.test(head)) throw damaged(image, cause);
    throw new Error(`${nameOf(image)}不是能读取的图片，请${instead}`, { cause });
  }
}

/** In pixels. Each takes forty bytes for a moment, and a phone that lacks them ends the application. */
const heicLimit = 64_000_000;

/** Many phones store photos so, and no Chromium reads them. What does is large, so it comes only with such a photo. */
async function decodeHeic(image: Blob): Promise<ImageBitmap> {
  if ((await heicPixels(image)) > heicLimit) throw new Error(`${nameOf(image)}太大，请${instead}`);
  const loading = import('heic-to/csp').catch((cause: unknown) => {
    throw new Error(needsNetwork, { cause });
  });
  const decoder = await atMost(120_000, loading, null);
  if (!decoder) throw new Error(needsNetwork);
  try {
    return await decoder.heicTo({ blob: image, type: 'bitmap' });
  } catch (cause) {
    throw damaged(image, cause);
  }
}

/** The file tells its size near its beginning, and beside it those of the tiles that it is made of. */
async function heicPixels(image: Blob): Promise<number> {
  const head = await image.slice(0, 65_536).arrayBuffer();
  const view = new DataView(head);
  const sizes = new TextDecoder('latin1').decode(head).matchAll(/ispe.{12}/gs);
  return Math.max(0, ...Array.from(sizes, ({ index }) => view.getUint32(index + 8) * view.getUint32(index + 12)));
}

const damaged = (image: Blob, cause: unknown) => new Error(`${nameOf(image)}已损坏，请换一张，或${instead}`, { cause });

const nameOf = (image: Blob) => (image instanceof File && image.name ? `“${image.name}”` : '这个文件');
