import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteAttachmentModel } from '@/models/note_attachment_model';
import { AppFiles, MemoryFiles } from '@/platform/files';
import { AppTheme } from '../theme/app_theme';
import { NoteImageGalleryWidget } from './note_image_gallery_widget';

const gif = Uint8Array.from(atob('R0lGODlhAQABAIAAAP///wAAACwAAAAAAQABAAACAkQBADs='), (character) =>
  character.charCodeAt(0),
);
const attachment = (id: number, storedPath: string | null) =>
  new NoteAttachmentModel({ id, noteId: 1, name: `${id}.gif`, mimeType: 'image/gif', storedPath });
const pictures = (count: number) => Array.from({ length: count }, (_, id) => attachment(id, `note_1/${id}.gif`));
const show = (attachments: NoteAttachmentModel[]) =>
  render(
    <AppTheme mode="light">
      <NoteImageGalleryWidget attachments={attachments} />
    </AppTheme>,
  );
const opened = vi.spyOn(navigator, 'to').mockReturnValue({} as never);

beforeEach(async () => {
  registry.reset();
  const files = registry.put(AppFiles, new MemoryFiles());
  for (const picture of pictures(20)) await files.write(picture.getFullFilePath(), gif);
  opened.mockClear();
});

test.each([
  [0, 0, null],
  [1, 1, null],
  [3, 3, null],
  [9, 9, null],
  [10, 9, '+2'],
  [20, 9, '+12'],
])('%i pictures take %i cells', async (count, cells, more) => {
  await show(pictures(count));
  expect(page.getByRole('button', { name: /^查看图片/ }).all()).toHaveLength(cells);
  expect(page.getByRole('heading').query()?.textContent).toBe(count > 1 ? `${count}张图片附件` : undefined);
  expect(page.getByRole('button', { name: '查看全部图片' }).query()?.textContent ?? null).toBe(more);
});

test('the cell for the rest opens the first picture', async () => {
  await show(pictures(10));
  await page.getByRole('button', { name: '查看全部图片' }).click();
  const [, options] = opened.mock.lastCall!;
  expect(options?.arguments).toBe('documents/note_attachments/note_1/0.gif');
});

test('a picture without a stored file says so and opens nothing', async () => {
  await show([attachment(1, null)]);
  await expect.element(page.getByText('加载失败')).toBeVisible();
  expect(page.getByRole('button').query()).toBeNull();
});
