/*
 * Shows a finished share in a bottom sheet: a QR code, the link, the access code and the expiry,
 * with buttons to copy them or to pass an invitation on. `openShareBottomSheet` opens the sheet
 * and ties it to the student's stay, and the component does the rest from the `ShareData` it was
 * given. Passing on tries the system's share sheet first and falls back to the clipboard.
 */
import AccessTime from '@mui/icons-material/AccessTime';
import ContentCopy from '@mui/icons-material/ContentCopy';
import Link from '@mui/icons-material/Link';
import LockOutlined from '@mui/icons-material/LockOutlined';
import Share from '@mui/icons-material/Share';
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { QRCodeSVG } from 'qrcode.react';
import { type ReactNode, useState } from 'react';
import { firstTap } from '@/base/first_tap';
import { ownAddressNotice } from '@/core/app_config';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { ShareData } from '@/models/share_data';
import { ShareSheet } from '@/platform/share_sheet';
import { copyText } from '@/widgets/copy_text';
import { SheetHeader } from '@/widgets/sheet_header';
import styles from './share_bottom_sheet.module.css';
import { formatExpiry, invitationText } from './statistics_share';

/** Shows the link until the student closes it or leaves: its access code is for nobody else who uses this phone. */
export function openShareBottomSheet(share: ShareData, sharerName: string | null): void {
  // `||` and not `??`, so an empty nickname becomes 我 as well as a missing one. The inner `sheet`
  // is the handle passed to the content, which lets the header close it.
  const sheet = navigator.sheet(
    (sheet) => <ShareBottomSheet share={share} sharerName={sharerName || '我'} sheet={sheet} />,
    { label: '数据分享' },
  );
  const leaving = registry.find(EventService).on(StudentLeftEvent, () => sheet.close());
  // The result settles however the sheet was closed, so the subscription doesn't outlive it and
  // pile up with each opening.
  void sheet.result.then(() => leaving.unsubscribe());
}

interface ShareBottomSheetProps {
  share: ShareData;
  sharerName: string;
  sheet: OverlayHandle;
}

function ShareBottomSheet({ share, sharerName, sheet }: ShareBottomSheetProps) {
  const { shareUrl, passcode, qrCodeData, expiresAt } = share;
  // Kept in the sheet, so the code is hidden again each time it is opened.
  const [isCodeShown, setCodeShown] = useState(false);
  // `firstTap` is passed, not called: React runs it for the initial state and keeps the one guard
  // it returns. A call in the component's body would make a new guard for each render, and it
  // would forget the tap in progress.
  const [sharing] = useState(firstTap);
  const shareToSystem = async () => {
    const text = invitationText(share, sharerName);
    const answer = await registry.find(ShareSheet).share({ title: `${sharerName}的学习数据分享`, text });
    // Where the student shared or closed the system's sheet, nothing is copied. After a refusal
    // the hint to paste follows only if copying worked, since otherwise there is nothing to paste.
    if (answer !== 'refused' || !(await copy(text))) return;
    navigator.snackbar('分享内容已复制', '请粘贴到其他应用进行分享', { tone: 'warning' });
  };
  // The mask is four asterisks whatever the code's length, and the copy button gets the real code
  // beside it. If `ownAddressNotice` has something to say about the link, that replaces the
  // invitation to scan.
  return (
    <>
      <SheetHeader icon={<Share />} title="数据分享" sheet={sheet} />
      <div className={styles.content}>
        <figure className={styles.code}>
          <QRCodeSVG value={qrCodeData} size={160} title="二维码" />
          <figcaption>{ownAddressNotice(shareUrl) ?? '扫描二维码访问我的学习数据'}</figcaption>
        </figure>
        <div className={styles.access}>
          <AccessItem icon={<Link />} label="分享链接" value={shareUrl} copied={shareUrl} />
          <AccessItem
            icon={<LockOutlined />}
            label="访问口令"
            value={isCodeShown ? passcode : '****'}
            copied={passcode}
          >
            <IconButton
              aria-label={isCodeShown ? '隐藏访问口令' : '显示访问口令'}
              onClick={() => setCodeShown(!isCodeShown)}
            >
              {isCodeShown ? <VisibilityOffOutlined /> : <VisibilityOutlined />}
            </IconButton>
          </AccessItem>
          <AccessItem icon={<AccessTime />} label="有效期至" value={formatExpiry(expiresAt)} />
        </div>
        <Button variant="contained" size="large" startIcon={<Share />} onClick={() => void sharing(shareToSystem)}>
          分享到
        </Button>
      </div>
    </>
  );
}

interface AccessItemProps {
  icon: ReactNode;
  label: string;
  value: string;
  /** What a button copies, whether or not it is shown. */
  copied?: string;
  children?: ReactNode;
}

/**
 * Without `copied` there is no button, as for the expiry. The test is against undefined, so the
 * shown value never decides about it.
 */
function AccessItem({ icon, label, value, copied, children }: AccessItemProps) {
  return (
    <div>
      {icon}
      <dl className={styles.texts}>
        <dt>{label}</dt>
        <dd>{value}</dd>
      </dl>
      {children}
      {copied !== undefined && (
        <IconButton aria-label={`复制${label}`} onClick={() => void copy(copied)}>
          <ContentCopy />
        </IconButton>
      )}
    </div>
  );
}

/**
 * Used by the rows and by the fallback in `shareToSystem`, which needs the returned outcome.
 */
const copy = (text: string) => copyText(text, '已复制到剪贴板', { position: 'top', tone: 'success' });
