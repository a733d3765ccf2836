import { clock } from '@/base/clock';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';

/** Beside the pictures that are copied for a note, or among them. */
export const photoFolders = ['flashcard_images', 'image_content', 'note_attachments/photos'] as const;

/**
 * Copies a temporary photo to where it stays, and gives the path of the copy; one that stays already is not copied. The
 * note may still have to be made.
 */
export async function keepPhoto(photo: string, folder: (typeof photoFolders)[number], noteId = 0): Promise<string> {
  if (photo.startsWith('documents/')) return photo;
  const files = registry.find(AppFiles);
  const suffix = Math.floor(Math.random() * 10_000);
  const name = `${folder.split('/').at(-1)}_${noteId}_${clock.now().getTime()}${suffix}.jpg`;
  const path = `documents/${folder}/${name}`;
  await files.write(path, await files.read(photo));
  return path;
}

/** When `keepPhoto` made the copy; null for any other file. */
export function timeOfPhoto(name: string): number | null {
  const time = /^[a-z_]+_\d+_(\d{13})\d{1,4}\.jpg$/.exec(name)?.[1];
  return time ? Number(time) : null;
}
