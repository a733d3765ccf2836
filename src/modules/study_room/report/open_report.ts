import { navigator, type PageHandle } from '@/core/navigator';
import type { StudyRoomReportData } from '../session/study_room_report_data';
import { page as reportPage } from './report_page';

/**
 * Opens the report in place of the study page; without one, above what is open. It is part of what its session has
 * loaded, since a session may end without a network.
 */
export function openReport(report: StudyRoomReportData, page: PageHandle | null): void {
  navigator.to(reportPage, { arguments: report, replace: page ?? undefined });
}
