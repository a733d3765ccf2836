import { clock } from '@/base/clock';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';

/** Beside the pictures of the notes themselves. */
export const photoFolders = ['flashcard_images', 'image_content'] as const;

/** Copies a photo that goes with its sheet to where it stays; gives the path of the copy. */
export async function keepPhoto(photo: string, folder: (typeof photoFolders)[number], noteId: number): Promise<string> {
  const files = registry.find(AppFiles);
  const suffix = Math.floor(Math.random() * 10_000);
  const path = `documents/${folder}/${folder}_${noteId}_${clock.now().getTime()}${suffix}.jpg`;
  await files.write(path, await files.read(photo));
  return path;
}

/** When `keepPhoto` made the copy; null for any other file. */
export function timeOfPhoto(name: string): number | null {
  const time = /^(?:flashcard_images|image_content)_\d+_(\d{13})\d{1,4}\.jpg$/.exec(name)?.[1];
  return time ? Number(time) : null;
}
