import { clock } from '@/base/clock';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { photoFolders, timeOfPhoto } from '@/modules/ai_sheets/kept_photo';
import { photoAnswers } from '@/modules/ai_sheets/unsaved_answers';
import { photosOfUnsavedCards } from '@/modules/flashcard/create/unsaved_cards';
import { AppFiles } from '@/platform/files';

/** What is made of a photo may take the student a while. */
const longestWork = 86_400_000;

/**
 * Deletes the photos whose notes, cards and pages are gone. Several cards may share one, so none goes with its card.
 * Nothing is deleted while the records can't be read.
 */
export async function removeLostPhotos(): Promise<void> {
  const files = registry.find(AppFiles);
  const latest = clock.now().getTime() - longestWork;
  const isOld = (name: string) => (timeOfPhoto(name) ?? latest) < latest;
  const photos = await Promise.all(
    photoFolders.map(async (folder) =>
      (await files.list(`documents/${folder}`)).filter(isOld).map((name) => `documents/${folder}/${name}`),
    ),
  );
  if (photos.flat().length === 0) return;
  // What is unsaved comes first: read last, it could have been stored in between, and would be in neither.
  const used = new Set([
    ...photosOfUnsavedCards(),
    ...photoAnswers.all().flatMap(({ initial }) => initial.photos),
    ...(await registry.find(NoteSupplementProvider).getPhotos()),
    ...(await registry.find(NoteProvider).getAttachedFiles()),
  ]);
  for (const photo of photos.flat()) if (!used.has(photo)) await files.delete(photo);
}
