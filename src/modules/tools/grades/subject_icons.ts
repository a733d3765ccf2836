/*
 * Gives each well-known school subject its icon, looked up by the name of the tag.
 */
import Biotech from '@mui/icons-material/Biotech';
import Calculate from '@mui/icons-material/Calculate';
import Gavel from '@mui/icons-material/Gavel';
import HistoryEdu from '@mui/icons-material/HistoryEdu';
import Language from '@mui/icons-material/Language';
import MenuBook from '@mui/icons-material/MenuBook';
import Public from '@mui/icons-material/Public';
import School from '@mui/icons-material/School';
import Science from '@mui/icons-material/Science';
import Spa from '@mui/icons-material/Spa';
import type SvgIcon from '@mui/material/SvgIcon';

const icons: ReadonlyMap<string, typeof SvgIcon> = new Map([
  ['语文', MenuBook],
  ['数学', Calculate],
  ['英语', Language],
  ['物理', Science],
  ['化学', Biotech],
  ['生物', Spa],
  ['历史', HistoryEdu],
  ['地理', Public],
  ['政治', Gavel],
]);

/**
 * The whole name must match: 数学 finds its icon, while a subject the student has added, such as 信息,
 * gets the `School` icon instead of none.
 */
export const subjectIcon = (name: string) => icons.get(name) ?? School;
