import Home from '@mui/icons-material/Home';
import Share from '@mui/icons-material/Share';
import Button from '@mui/material/Button';
import { useState } from 'react';
import { navigator, type PageDefinition, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { Haptics } from '@/platform/haptics';
import { useBackGuard, usePage } from '@/widgets/navigation/page_context';
import type { StudyRoomReportData } from '../session/study_room_report_data';
import { ReportLetter } from './report_letter';
import paper from './report_letter.module.css';
import styles from './report_page.module.css';
import { pageTexts } from './report_texts';
import { shareReport } from './share_report';

const motto = '学而时习之，不亦说乎。今日之学，明日之用，愿共勉之！';

/** The end of every study session. */
function StudyRoomReportPage() {
  const report = usePage().arguments as StudyRoomReportData;
  const [isSharing, setSharing] = useState(false);
  useBackGuard(goHome);

  const share = async () => {
    setSharing(true);
    registry.find(Haptics).tap('light');
    await shareReport(report);
    setSharing(false);
  };
  return (
    <div className={styles.page}>
      <main className={styles.content}>
        <article className={`${paper.paper} ${styles.sheet}`}>
          <ReportLetter texts={pageTexts(report)} motto={motto} />
        </article>
      </main>
      <footer className={styles.actions}>
        <Button variant="outlined" size="large" startIcon={<Share />} loading={isSharing} onClick={() => void share()}>
          分享
        </Button>
        <Button variant="contained" size="large" startIcon={<Home />} onClick={goHome}>
          返回首页
        </Button>
      </footer>
    </div>
  );
}

/** Nothing leads back into a session that is over. */
function goHome(): boolean {
  registry.find(Haptics).tap('selection');
  navigator.toNamed('/', { replace: 'all' });
  return false;
}

export const page: PageDefinition<PageHandle<unknown, StudyRoomReportData>> = { view: StudyRoomReportPage };
