/*
 * Gives the name and icon under which questions of one template are shown, from a fixed table with
 * a fallback for templates that it doesn't list.
 */
import AccountTree from '@mui/icons-material/AccountTree';
import CompareArrows from '@mui/icons-material/CompareArrows';
import Explore from '@mui/icons-material/Explore';
import Extension from '@mui/icons-material/Extension';
import HelpOutlineOutlined from '@mui/icons-material/HelpOutlineOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import Quiz from '@mui/icons-material/Quiz';
import type SvgIcon from '@mui/material/SvgIcon';

interface QuestionGroup {
  name: string;
  /**
   * Capitalised because JSX would take a lower-case name for an HTML tag.
   */
  Icon: typeof SvgIcon;
}

/** By the template that the model was asked with. */
const groups: Readonly<Record<string, [string, typeof SvgIcon]>> = {
  explain: ['解释概念', InfoOutlined],
  example: ['举例说明', LightbulbOutlined],
  apply: ['实际应用', Extension],
  compare: ['对比分析', CompareArrows],
  expand: ['知识拓展', Explore],
  quiz: ['生成习题', Quiz],
  mindMap: ['思维导图', AccountTree],
  knowledgePoints: ['知识点', HelpOutlineOutlined],
  summarize: ['要点总结', HelpOutlineOutlined],
  freetalk: ['自由提问', HelpOutlineOutlined],
  unknown: ['其他问题', HelpOutlineOutlined],
};

export function questionGroup(template: string): QuestionGroup {
  // A template without an entry is shown by its own key with the question mark icon. An empty one
  // has to be turned into 'unknown' by the caller.
  const [name, Icon] = groups[template] ?? [template, HelpOutlineOutlined];
  return { name, Icon };
}
