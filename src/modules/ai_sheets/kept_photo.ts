import { clock } from '@/base/clock';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';

/** Copies a photo that goes with its sheet to where the note's own pictures stay; gives the path of the copy. */
export async function keepPhoto(
  photo: string,
  folder: 'flashcard_images' | 'image_content',
  noteId: number,
): Promise<string> {
  const files = registry.find(AppFiles);
  const suffix = Math.floor(Math.random() * 10_000);
  const path = `documents/${folder}/${folder}_${noteId}_${clock.now().getTime()}${suffix}.jpg`;
  await files.write(path, await files.read(photo));
  return path;
}
