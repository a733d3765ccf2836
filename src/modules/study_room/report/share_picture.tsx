import { toBlob } from 'html-to-image';
import { QRCodeSVG } from 'qrcode.react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { AppConfig, ownAddressNotice } from '@/core/app_config';
import { registry } from '@/core/registry';
import type { StudyRoomReportData } from '../session/study_room_report_data';
import { ReportLetter } from './report_letter';
import paper from './report_letter.module.css';
import { pictureTexts } from './report_texts';
import styles from './share_picture.module.css';

function SharePicture({ report }: { report: StudyRoomReportData }) {
  const { isLocalSetup, appDownloadUrl: address } = registry.find(AppConfig);
  const action = isLocalSetup ? '打开' : '下载';
  const notice = ownAddressNotice(address);
  return (
    // The picture is drawn apart from the page, and without the language its lines would break elsewhere.
    <div lang="zh-CN" className={styles.picture}>
      <div className={`${paper.paper} ${styles.sheet}`}>
        <ReportLetter texts={pictureTexts(report)} />
        <div className={styles.brand}>
          <p>
            <strong>📱 {action}晴窗手帐</strong>
            {notice ?? '与更多伙伴一起学习'}
          </p>
          {!notice && (
            <figure>
              <QRCodeSVG value={address} size={70} />
              <figcaption>扫码{action}</figcaption>
            </figure>
          )}
        </div>
      </div>
    </div>
  );
}

/** Draws the report beside the screen, three pixels for each point. */
export async function drawSharePicture(report: StudyRoomReportData): Promise<Blob> {
  const place = document.createElement('div');
  place.className = styles.place!;
  document.body.append(place);
  const root = createRoot(place);
  try {
    flushSync(() => root.render(<SharePicture report={report} />));
    await Promise.all([document.fonts.ready, place.querySelector('img')!.decode()]);
    const picture = await toBlob(place.firstElementChild as HTMLElement, { pixelRatio: 3, skipFonts: true });
    if (!picture) throw new Error('The picture has no data');
    return picture;
  } finally {
    root.unmount();
    place.remove();
  }
}
