/*
 * Draws the MUI day calendar inside a localization provider of its own, so it needs none around
 * it.
 */
import { AdapterDateFns } from '@mui/x-date-pickers/AdapterDateFns';
import { DateCalendar, type DateCalendarProps } from '@mui/x-date-pickers/DateCalendar';
import { LocalizationProvider } from '@mui/x-date-pickers/LocalizationProvider';
import { zhCN as texts } from '@mui/x-date-pickers/locales';
import { zhCN } from 'date-fns/locale/zh-CN';
import styles from './month_calendar.module.css';

const { localeText } = texts.components.MuiLocalizationProvider.defaultProps;
/**
 * A copy, since the imported zhCN object is shared with other users of date-fns; 0 stands for
 * Sunday.
 */
const sundayFirst = { ...zhCN, options: { ...zhCN.options, weekStartsOn: 0 as const } };

/** A month to choose a day from. Weeks start on Sunday. */
export function MonthCalendar({ className = '', ...props }: DateCalendarProps) {
  // Props are spread first: the caller's other slotProps survive, but its calendarHeader is
  // replaced.
  return (
    <LocalizationProvider dateAdapter={AdapterDateFns} adapterLocale={sundayFirst} localeText={localeText}>
      <DateCalendar
        {...props}
        className={`${styles.calendar} ${className}`}
        slotProps={{ ...props.slotProps, calendarHeader: { format: 'yyyy年M月' } }}
      />
    </LocalizationProvider>
  );
}
