// Leaves the databases as they are after some use of the application.
import { NoteProvider } from '@/data/note/note_provider';
import { NoteFormat, NoteModel } from '@/models/note_model';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { MemoryFiles } from '@/platform/files';
import { BrowserPreferences } from '@/platform/preferences';

const notes = 500;

const preferences = await BrowserPreferences.open();
// Otherwise the question for it would lie above the notes.
preferences.setBool('agreed_privacy_policy', true);
await preferences.saved();

const store = new NoteProvider(new BrowserDatabaseFactory(), new MemoryFiles());
for (let number = notes; number > 0; number--) {
  const time = new Date(Date.now() - number * 60_000);
  await store.saveNote(
    new NoteModel({
      title: `第${number}篇笔记`,
      content: '函数的最值可以在驻点、不可导点和区间的端点处取得，求解时应当逐一比较。\n\n'.repeat(20),
      format: NoteFormat.markdown,
      keywords: ['函数', '最值'],
      createTime: time,
      updateTime: time,
    }),
  );
}
await store.close();
sessionStorage.setItem('newestNote', '第1篇笔记');
document.body.innerHTML = '<button>记一记</button>第1篇笔记';
