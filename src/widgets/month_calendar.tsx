import { AdapterDateFns } from '@mui/x-date-pickers/AdapterDateFns';
import { DateCalendar, type DateCalendarProps } from '@mui/x-date-pickers/DateCalendar';
import { LocalizationProvider } from '@mui/x-date-pickers/LocalizationProvider';
import { zhCN } from 'date-fns/locale/zh-CN';

const sundayFirst = { ...zhCN, options: { ...zhCN.options, weekStartsOn: 0 as const } };

/** A month to choose a day from. Weeks start on Sunday. */
export function MonthCalendar(props: DateCalendarProps) {
  return (
    <LocalizationProvider dateAdapter={AdapterDateFns} adapterLocale={sundayFirst}>
      <DateCalendar {...props} />
    </LocalizationProvider>
  );
}
