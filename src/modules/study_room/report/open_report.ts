import { navigator } from '@/core/navigator';
import type { ReportOpener } from '../session/study_room_controller';
import { page as reportPage } from './report_page';

/** The report is part of what its session has loaded, since a session may end without a network. */
export const openReport: ReportOpener = (report, page) => {
  navigator.to(reportPage, { arguments: report, replace: page ?? undefined });
};
