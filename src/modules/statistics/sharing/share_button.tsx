/*
 * A button that asks for a share link and opens the sheet with it at a fitting moment. A tap
 * stores the answer in `made` together with the student who asked. An effect waits until this page
 * is on top, then empties `made` and opens the sheet, provided the same student is still signed
 * in.
 */
import Share from '@mui/icons-material/Share';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { navigator } from '@/core/navigator';
import type { ShareData } from '@/models/share_data';
import { AuthController } from '@/modules/account/auth_controller';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { openShareBottomSheet } from './share_bottom_sheet';
import { createShare, generateShareTitle } from './statistics_share';

/** Makes a link to the student's figures and shows it. Who leaves the screen meanwhile doesn't want it any more. */
export const ShareButton = observer(() => {
  const page = usePage();
  const auth = useService(AuthController);
  const [isBusy, setBusy] = useState(false);
  const [made, setMade] = useState<{ share: ShareData; studentId: string | null } | null>(null);
  // A link that comes late covers no dialog that the student has opened since.
  const isOnTop = navigator.top === page;

  useEffect(() => {
    if (!made || !isOnTop) return;
    // Emptied before the check, so a link is shown at most once and one for another student is
    // dropped, which also frees the button.
    setMade(null);
    const { currentUser } = auth;
    if (currentUser && currentUser.id === made.studentId) openShareBottomSheet(made.share, currentUser.nickname);
  }, [made, isOnTop, auth]);

  const signIn = async () => {
    // Goes through `share` again, which checks the sign-in anew and takes the new student's id.
    if (await auth.signInFirst('登录后即可分享学习数据')) await share();
  };
  const share = async () => {
    if (!auth.isLoggedIn) {
      const action = { label: '去登录', onTap: () => void signIn() };
      navigator.snackbar('需要登录', '请先登录后再分享数据', { action });
      return;
    }
    // Taken before the wait; afterwards someone else may be signed in.
    const studentId = auth.currentUser!.id;
    setBusy(true);
    const share = await createShare(generateShareTitle());
    // Without a share this stores a falsy value, so the button is free again. With one, `made`
    // keeps it loading until the effect has run, even after `isBusy` ends.
    setMade(share && { share, studentId });
    setBusy(false);
  };
  return (
    <IconButton color="inherit" title="分享统计数据" loading={isBusy || made !== null} onClick={share}>
      <Share />
    </IconButton>
  );
});
