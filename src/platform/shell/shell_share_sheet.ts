import { Directory, Filesystem } from '@capacitor/filesystem';
import { Share } from '@capacitor/share';
import { toBase64 } from '@/base/base64';
import { log } from '@/base/log';
import { type ShareAnswer, type SharedContent, ShareSheet } from '../share_sheet';

/** Other applications read what is shared from here, also a while after the sheet has closed. */
const place = { path: 'shared', directory: Directory.Cache, recursive: true };

/** What the plug-in says of a sheet that was closed, and of one that is still open. */
const closed = ['Share canceled', "Can't share while sharing is in progress"];

/** The phone's own sheet: the web view has none. */
export class ShellShareSheet extends ShareSheet {
  override async share({ files = [], ...content }: SharedContent): Promise<ShareAnswer> {
    try {
      // What was shared the last time has been read. The first time there is nothing.
      if (files.length > 0) await Filesystem.rmdir(place).catch(() => {});
      await Share.share({ ...content, files: await Promise.all(files.map(keep)), dialogTitle: '分享' });
      return 'done';
    } catch (error) {
      if (error instanceof Error && closed.includes(error.message)) return 'closed';
      log('❌ 分享失败: ', error);
      return 'refused';
    }
  }
}

async function keep(file: File): Promise<string> {
  const data = toBase64(new Uint8Array(await file.arrayBuffer()));
  return (await Filesystem.writeFile({ ...place, path: `${place.path}/${file.name}`, data })).uri;
}
