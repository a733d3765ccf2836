/*
 * Maps a subject's name to the colour and icon that stand for it in lists of cards. The name is
 * looked up as it is, and one without an entry, an empty one included, gets a shared grey look, so
 * callers never have to handle a missing result.
 */
import AccountBalanceOutlined from '@mui/icons-material/AccountBalanceOutlined';
import BiotechOutlined from '@mui/icons-material/BiotechOutlined';
import CalculateOutlined from '@mui/icons-material/CalculateOutlined';
import CategoryOutlined from '@mui/icons-material/CategoryOutlined';
import HistoryEdu from '@mui/icons-material/HistoryEdu';
import Language from '@mui/icons-material/Language';
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import Public from '@mui/icons-material/Public';
import Science from '@mui/icons-material/Science';
import ScienceOutlined from '@mui/icons-material/ScienceOutlined';
import type SvgIcon from '@mui/material/SvgIcon';

interface SubjectLook {
  readonly color: string;
  readonly Icon: typeof SvgIcon;
}

/**
 * The keys must equal the names that are looked up, character for character: 数学 finds its entry,
 * while 高中数学 gets the shared look.
 */
const looks: ReadonlyMap<string, SubjectLook> = new Map([
  ['语文', { color: '#f06292', Icon: MenuBookOutlined }],
  ['数学', { color: '#64b5f6', Icon: CalculateOutlined }],
  ['英语', { color: '#ffb74d', Icon: Language }],
  ['物理', { color: '#4db6ac', Icon: ScienceOutlined }],
  ['化学', { color: '#9575cd', Icon: Science }],
  ['生物', { color: '#81c784', Icon: BiotechOutlined }],
  ['历史', { color: '#ba68c8', Icon: HistoryEdu }],
  ['地理', { color: '#4dd0e1', Icon: Public }],
  ['政治', { color: '#ff8a65', Icon: AccountBalanceOutlined }],
]);

/**
 * One object for all other names, so two such subjects look alike.
 */
const otherSubject: SubjectLook = { color: '#90a4ae', Icon: CategoryOutlined };

/** How the lists of cards show a subject. Those without a look of their own share one. */
export const subjectLook = (name: string): SubjectLook => looks.get(name) ?? otherSubject;
