/*
 * Damages the application's stored files or takes away its space, and checks that the notes
 * survive and that the student is told what was lost. The tests share one phone and run in order:
 * the two notes written at the start are looked for again after each blow. Damage is done from
 * inside the browser while the application is not open, and the free space is set through the
 * browser's debugging session.
 */
import { beforeAll, expect, test } from 'vitest';
import {
  app,
  button,
  describeNote,
  openLastingPhone,
  page,
  photographQuestion,
  reload,
  see,
  startApplication,
  typeNote,
  writeNote,
} from './roads';

startApplication();
beforeAll(async () => {
  // A private window counts the space for its files in another way.
  await openLastingPhone();
  for (const title of ['惯性', '浮力']) await writeNote(title);
});

/** The names of all databases stand there a second time, for when one is damaged. */
async function readNames(): Promise<string> {
  const folder = await navigator.storage.getDirectory();
  return (await (await folder.getFileHandle('databases.names')).getFile()).text();
}

/** Ends the application, writes garbage over a part of a database's file, and starts the application again. */
async function damage(database: string, from: number, to: number): Promise<void> {
  await expect.poll(() => page.evaluate(readNames)).toContain(database);
  // A bare image has the same origin, so the files stay within reach while the application has
  // ended.
  await page.goto(`${app.backend.url}/images/icon.svg`);
  await page.evaluate(
    async ({ database, from, to }) => {
      let folder = await navigator.storage.getDirectory();
      for (const name of ['.databases', '.opaque']) folder = await folder.getDirectoryHandle(name);
      for await (const handle of folder.values()) {
        const file = await (handle as FileSystemFileHandle).getFile();
        // The file is recognised by the path at its start. The zero byte closes the name, so a
        // longer name with the same beginning does not match.
        if (!(await file.slice(0, 512).text()).startsWith(`/${database}\0`)) continue;
        // Yields the same garbage in each run: 0, 138, 25 and so on. The end is cut to the size of
        // the file, which lets a caller pass a huge number for "to the end".
        const data = Uint8Array.from({ length: Math.min(to, file.size) - from }, (_, index) => (index * 7919) % 251);
        for (;;) {
          try {
            // Keeps the bytes outside the range; otherwise the file would start out empty.
            const writer = await (handle as FileSystemFileHandle).createWritable({ keepExistingData: true });
            await writer.write({ type: 'write', position: from, data });
            return await writer.close();
          } catch {
            // The application's worker still holds the file for a moment.
            await new Promise((resolve) => setTimeout(resolve, 100));
          }
        }
      }
      throw new Error(`No file holds ${database}`);
    },
    { database, from, to },
  );
  await page.goto(app.backend.url);
}

const notice = () => page.getByText('部分数据已损坏，已恢复能读取的内容');

async function expectNotes(): Promise<void> {
  for (const title of ['惯性', '浮力']) await button(title).waitFor();
  await button('惯性').click();
  await see('惯性的内容');
  await button('返回').click();
}

test('all notes can be read when the reviews are lost, and the student is told', async () => {
  // Overwrites everything but the first 4096 bytes, where the name stands.
  await damage('memory_health.db', 4096, Number.MAX_SAFE_INTEGER);
  await notice().waitFor();
  await expectNotes();
});

test('a damaged head of the notes costs nothing, a damaged header is told', async () => {
  await damage('notes.db', 0, 4096);
  await expectNotes();
  expect(await notice().count()).toBe(0);
  // Bytes 4096 to 4195, a hundred in all. The file is found by the name in its head, so the head
  // overwritten before must have been restored by now.
  await damage('notes.db', 4096, 4196);
  await notice().waitFor();
  await expectNotes();
  // After the recovery, the notes must also take in new ones.
  await writeNote('动能');
});

test('on a full phone a note is kept without its photo, and the student reads why', async () => {
  // Grains that no format makes small.
  const [width, header] = [1000, 54];
  const photo = Buffer.alloc(header + 3 * width * width);
  photo.write('BM');
  // The fields of a BMP header, written after the letters BM: size, offset 54 of the pixels, 40
  // for the second header, width and height. The last one packs two 16-bit values, 1 plane and 24
  // bits per pixel. A row has 3000 bytes, a multiple of four, and needs no padding.
  const fields = Uint32Array.of(photo.length, 0, header, 40, width, width, 1 + (24 << 16));
  photo.set(new Uint8Array(fields.buffer), 2);
  for (let index = header; index < photo.length; index++) photo[index] = Math.random() * 256;

  app.backend.controls.answerStream({ when: '只要答案', text: '答案是二' });
  describeNote({ title: '方程', subject: '数学' });
  // The photo has 450 kB: there is room for it, but not for the copy that stays.
  await setFreeSpace(650_000);
  await photographQuestion({ name: 'photo.bmp', mimeType: 'image/bmp', buffer: photo });
  await page.getByRole('textbox', { name: '提示词' }).fill('只要答案');
  await button('开始解题').click();
  await see('分析完成，可生成笔记');
  await button('生成笔记').click();
  await see('保存图片失败：手机存储空间不足');
  await page.getByRole('heading', { name: '方程' }).last().waitFor();
  await button('返回').click();
  await button('方程').waitFor();
  await page.getByText('保存图片失败').waitFor({ state: 'hidden' });

  await setFreeSpace(0);
  await typeNote('长'.repeat(50_000));
  await see('保存笔记失败：手机存储空间不足');
  await reload();
  await expectNotes();
});

/**
 * The browser takes a total, so the space in use is added: with 2,000,000 bytes used, 650,000 free
 * ones need a quota of 2,650,000.
 */
async function setFreeSpace(bytes: number): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const { origin } = new URL(app.backend.url);
  const { usage } = await session.send('Storage.getUsageAndQuota', { origin });
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + bytes });
}
