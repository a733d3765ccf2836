/*
 * Shows the gallery on a test screen and checks what a student can press there. A fresh screen
 * before each test gets twenty picture files in memory, under the paths that the attachments of
 * pictures() lead to, so ids 0 to 19 count as stored. The tests cover the number of cells, the
 * button for the rest and a picture without a file.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { NoteAttachmentModel } from '@/models/note_attachment_model';
import { MemoryFiles } from '@/platform/files';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { NoteImageGalleryWidget } from './note_image_gallery_widget';

const gif = Uint8Array.from(atob('R0lGODlhAQABAIAAAP///wAAACwAAAAAAQABAAACAkQBADs='), (character) =>
  character.charCodeAt(0),
);
const attachment = (id: number, storedPath: string | null) =>
  new NoteAttachmentModel({ id, noteId: 1, name: `${id}.gif`, mimeType: 'image/gif', storedPath });
const pictures = (count: number) => Array.from({ length: count }, (_, id) => attachment(id, `note_1/${id}.gif`));
const show = (attachments: NoteAttachmentModel[]) => world.show(<NoteImageGalleryWidget attachments={attachments} />);
let world: TestScreen;

beforeEach(async () => {
  world = await testScreen();
  const files = world.find(MemoryFiles);
  for (const picture of pictures(20)) await files.write(picture.getFullFilePath(), gif);
});

// With 10 pictures nine cells are drawn, and the ninth lies under the button: pictures 9 and 10
// are the two that +2 speaks of. With 20 it is 20 - 9 + 1 = 12.
test.each([
  [0, 0, null],
  [1, 1, null],
  [3, 3, null],
  [9, 9, null],
  [10, 9, '+2'],
  [20, 9, '+12'],
])('%i pictures take %i cells', (count, cells, more) => {
  show(pictures(count));
  // The button 查看全部图片 is not counted, because the pattern wants 图片 directly after 查看.
  expect(page.getByRole('button', { name: /^查看图片/ }).all()).toHaveLength(cells);
  expect(page.getByRole('heading').query()?.textContent).toBe(count > 1 ? `${count}张图片附件` : undefined);
  expect(page.getByRole('button', { name: '查看全部图片' }).query()?.textContent ?? null).toBe(more);
});

test('the cell for the rest opens the first picture', async () => {
  show(pictures(10));
  const opened = vi.spyOn(navigator, 'to');
  await page.getByRole('button', { name: '查看全部图片' }).click();
  const [, options] = opened.mock.lastCall!;
  expect(options?.arguments).toBe('documents/note_attachments/note_1/0.gif');
});

test('a picture without a stored file says so and opens nothing', async () => {
  show([attachment(1, null)]);
  await expect.element(page.getByText('加载失败')).toBeVisible();
  expect(page.getByRole('button').query()).toBeNull();
});
