import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { PhotoGallery } from '@/platform/photo_gallery';
import { ShareSheet } from '@/platform/share_sheet';
import type { StudyRoomReportData } from '../session/study_room_report_data';
import { drawSharePicture } from './share_picture';

/** Lets the student send the report as a picture; where the device can't, it is kept there. Never fails. */
export async function shareReport(report: StudyRoomReportData): Promise<void> {
  try {
    const name = `study_report_${clock.now().getTime()}.png`;
    const picture = new File([await drawSharePicture(report)], name, { type: 'image/png' });
    const content = { files: [picture], text: '我的学习成果分享 #晴窗手帐' };
    if ((await registry.find(ShareSheet).share(content)) === 'refused') await keep(picture);
  } catch (error) {
    log('❌ 分享失败: ', error);
    navigator.snackbar('分享失败', '无法生成分享图片，请稍后再试', { tone: 'error' });
  }
}

async function keep(picture: File): Promise<void> {
  try {
    const place = await registry.find(PhotoGallery).save(picture, picture.name);
    const title = place === 'gallery' ? '图片已保存到相册' : '图片已下载';
    navigator.snackbar(title, '当前设备无法直接分享，可以在其他应用中发送这张图片', { tone: 'success' });
  } catch (error) {
    tellFailure('分享失败', '', error);
  }
}
