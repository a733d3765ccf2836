/*
 * Holds the questions offered about a note or a passage selected in it: one list per school
 * subject, one for review notes and one for the rest. The entries are plain data; menuItems
 * filters a list by place, keeps its order and turns what remains into menu items. menuOf chooses
 * the list: a tag name containing 复习 or 考试 gets reviewMenu before any subject is looked up, then
 * subjectMenus is searched for the exact name, and generalMenu takes what is left. The Map icon is
 * imported as MapIcon because subjectMenus needs the built-in Map constructor.
 */
import AccountBalance from '@mui/icons-material/AccountBalance';
import AccountTreeOutlined from '@mui/icons-material/AccountTreeOutlined';
import Architecture from '@mui/icons-material/Architecture';
import AutoStories from '@mui/icons-material/AutoStories';
import Biotech from '@mui/icons-material/Biotech';
import Calculate from '@mui/icons-material/Calculate';
import Cases from '@mui/icons-material/Cases';
import Chat from '@mui/icons-material/Chat';
import ChatBubbleOutlineOutlined from '@mui/icons-material/ChatBubbleOutlineOutlined';
import CompareArrows from '@mui/icons-material/CompareArrows';
import ContentCut from '@mui/icons-material/ContentCut';
import DeviceHub from '@mui/icons-material/DeviceHub';
import Edit from '@mui/icons-material/Edit';
import EnergySavingsLeaf from '@mui/icons-material/EnergySavingsLeaf';
import FactCheck from '@mui/icons-material/FactCheck';
import FormatListBulleted from '@mui/icons-material/FormatListBulleted';
import Functions from '@mui/icons-material/Functions';
import HandymanOutlined from '@mui/icons-material/HandymanOutlined';
import HistoryEdu from '@mui/icons-material/HistoryEdu';
import InsertChart from '@mui/icons-material/InsertChart';
import Insights from '@mui/icons-material/Insights';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import MapIcon from '@mui/icons-material/Map';
import MedicalServicesOutlined from '@mui/icons-material/MedicalServicesOutlined';
import MenuBook from '@mui/icons-material/MenuBook';
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import NaturePeople from '@mui/icons-material/NaturePeople';
import Opacity from '@mui/icons-material/Opacity';
import OpenInFull from '@mui/icons-material/OpenInFull';
import Policy from '@mui/icons-material/Policy';
import PrecisionManufacturing from '@mui/icons-material/PrecisionManufacturing';
import Psychology from '@mui/icons-material/Psychology';
import Public from '@mui/icons-material/Public';
import Quiz from '@mui/icons-material/Quiz';
import RecordVoiceOver from '@mui/icons-material/RecordVoiceOver';
import RoomPreferences from '@mui/icons-material/RoomPreferences';
import School from '@mui/icons-material/School';
import Science from '@mui/icons-material/Science';
import SnippetFolder from '@mui/icons-material/SnippetFolder';
import Spa from '@mui/icons-material/Spa';
import Style from '@mui/icons-material/Style';
import Summarize from '@mui/icons-material/Summarize';
import Terrain from '@mui/icons-material/Terrain';
import TextFormat from '@mui/icons-material/TextFormat';
import Timeline from '@mui/icons-material/Timeline';
import Translate from '@mui/icons-material/Translate';
import WarningAmber from '@mui/icons-material/WarningAmber';
import WbIncandescent from '@mui/icons-material/WbIncandescent';
import type SvgIcon from '@mui/material/SvgIcon';
import type { AiQuestionTemplate } from '@/ai/prompts/ai_question_template';

/**
 * Both fields are exceptions to a default, so most entries leave the options out. Without `only`,
 * menuItems falls back to the current place and the entry passes its filter for notes and
 * selections alike. `wording` is handed on unchanged and does not replace the template: the item
 * keeps its own template, and needsInput is still decided by that.
 */
interface EntryOptions {
  /** Where the entry is offered, if not everywhere. */
  only?: 'selection' | 'note';
  /**
   * The subject's words for the entry's own template would ask something else than the entry promises. It takes those
   * for this template, or the general words for its own.
   */
  wording?: AiQuestionTemplate | 'general';
}

/** Title, template, icon, and the line below the title, in which X stands for what the question is about. */
type QuestionMenuEntry = readonly [string, AiQuestionTemplate, typeof SvgIcon, string, EntryOptions?];
/**
 * The order of the entries is the order of the resulting items, and each list closes with
 * freetalk, the one template that sets needsInput. A template may occur twice in a list, as apply
 * does for mathematics and chemistry, so it does not identify an entry. In a subtitle only the
 * first X is replaced: 深入理解X的数学概念与定理 becomes 深入理解所选内容的数学概念与定理 for a selection and has 笔记内容 in that
 * position for a note.
 */
export type QuestionMenu = readonly QuestionMenuEntry[];

/**
 * A note gets all ten entries, a selection eight. On a note apply stands twice, first for
 * derivations and proofs and then for transfer to other settings. The second takes the general
 * words, since the subject's words for apply belong to the first; without that option both would
 * ask with the same wording.
 */
const math: QuestionMenu = [
  ['概念精讲', 'explain', AutoStories, '深入理解X的数学概念与定理'],
  ['解题思维训练', 'expand', Psychology, '破解X的思维方法与关键点'],
  ['常见错误分析', 'example', Calculate, '预防X相关题目的常见错误与陷阱'],
  ['题型分析', 'compare', CompareArrows, 'X主要考察点及易错、易混的题型分析'],
  ['解题技巧总结', 'summarize', RoomPreferences, '分析X常用解题技巧与方法归纳'],
  ['公式推导与证明', 'apply', Functions, '详解X的推导过程与证明方法'],
  ['知识结构化', 'knowledgePoints', FormatListBulleted, '将X整理为体系化的知识网络'],
  ['数学知识图谱', 'mindMap', AccountTreeOutlined, '构建X的知识体系与联系', { only: 'note' }],
  ['知识迁移应用', 'apply', SnippetFolder, '探索X在其他场景的应用', { only: 'note', wording: 'general' }],
  ['数学自由讨论', 'freetalk', ChatBubbleOutlineOutlined, '围绕X自由提问'],
];

/**
 * Several templates serve a purpose here that their names do not suggest: knowledgePoints stands
 * for derivations and summarize for physics in daily life. Whoever changes the subject's words for
 * a template has to look at the title it carries in this list. The mindMap entry is for selections
 * only, so a note gets eight of the nine.
 */
const physics: QuestionMenu = [
  ['概念解析', 'explain', LightbulbOutlined, '深入讲解X的物理概念与原理'],
  ['公式推导与证明', 'knowledgePoints', CompareArrows, '详解X中的物理公式推导过程'],
  ['出题形式分析', 'expand', School, '分析X在考试中常见出题形式与解法'],
  ['典型例题', 'example', Science, '通过例题掌握X的解题方法'],
  ['实验设计与分析', 'apply', PrecisionManufacturing, '剖析X相关的物理实验原理与步骤'],
  ['物理模型解析', 'mindMap', DeviceHub, '分析X中的物理模型及应用', { only: 'selection' }],
  ['易错点分析', 'compare', ContentCut, '识别X中的常见物理概念混淆与计算错误'],
  ['生活中的物理', 'summarize', WbIncandescent, '探索X在日常生活中的应用实例'],
  ['物理自由讨论', 'freetalk', ChatBubbleOutlineOutlined, '围绕X提出物理问题'],
];

/**
 * Two entries depend on each other through their wording. 生活中的化学 has the template apply but takes
 * the subject's words for compare, because those for apply serve the experiments above it. 概念辨析,
 * whose template is compare, therefore falls back to the general words. Changing one of the two
 * options alone would make a title promise something other than what is asked.
 */
const chemistry: QuestionMenu = [
  ['概念解析', 'explain', Science, '深入讲解X的化学原理和概念'],
  ['知识体系化', 'knowledgePoints', FormatListBulleted, '将X整理为系统的化学知识结构'],
  ['反应机理分析', 'example', Opacity, '解析X中的化学反应原理与机制'],
  ['概念辨析', 'compare', CompareArrows, '辨析X中易混淆的化学概念和反应', { wording: 'general' }],
  ['考点剖析', 'expand', School, '分析X相关的典型考点和解题方法'],
  ['实验设计与分析', 'apply', Biotech, '设计验证X的实验方案及数据分析'],
  ['微观结构-宏观性质', 'summarize', Architecture, '分析X中物质的微观结构与宏观性质的关系'],
  ['反应路线图', 'mindMap', AccountTreeOutlined, '构建X相关的化学反应路线与转化关系', { only: 'selection' }],
  ['生活中的化学', 'apply', EnergySavingsLeaf, '探索X在日常生活与工业应用中的实例', { wording: 'compare' }],
  ['化学自由讨论', 'freetalk', ChatBubbleOutlineOutlined, '围绕X提出化学问题'],
];

/**
 * Notes and selections get eight entries each, but not the same eight: apply is offered for a
 * selection only and summarize for a note only. Here summarize stands for molecular mechanisms
 * rather than a summary, so its title and subtitle say what the template name does not.
 */
const biology: QuestionMenu = [
  ['概念解析', 'explain', Spa, '从分子到系统层次解析X的生物概念'],
  ['知识体系化', 'knowledgePoints', FormatListBulleted, '将X整理为结构化生物学知识网络'],
  ['结构功能关系', 'compare', CompareArrows, '分析X中生物结构与功能的对应关系'],
  ['实验解析', 'example', Biotech, '解析X相关的生物学实验设计与结果'],
  ['生物过程图解', 'mindMap', AccountTreeOutlined, '图解X涉及的生物过程和调控机制'],
  ['考点分析', 'expand', School, '解析X的常见考查方式和答题策略'],
  ['生活中的生物学', 'apply', MedicalServicesOutlined, '联系X在日常生活中的应用与实例', { only: 'selection' }],
  ['分子机制解析', 'summarize', Summarize, '深入解析X的分子水平调控机制', { only: 'note' }],
  ['生物自由讨论', 'freetalk', ChatBubbleOutlineOutlined, '围绕X提出生物学问题'],
];

/**
 * Rhetoric and summary are tied to a selected passage, the literary background to the whole note.
 * That leaves eight entries for a selection and seven for a note.
 */
const chinese: QuestionMenu = [
  ['文本解读', 'explain', MenuBookOutlined, '深入解析X的思想内涵和表达特点'],
  ['知识点提取', 'knowledgePoints', FormatListBulleted, '系统整理X的语文知识要点'],
  ['文学赏析鉴赏', 'example', TextFormat, '从多角度鉴赏X的艺术价值'],
  ['修辞手法分析', 'compare', Style, '解析X中的修辞手法和表达技巧', { only: 'selection' }],
  ['内容概括', 'summarize', Summarize, '准确概括X的主要内容和中心思想', { only: 'selection' }],
  ['文学文化背景', 'mindMap', AccountTreeOutlined, '解析X的文学史定位与文化背景', { only: 'note' }],
  ['写作指导', 'apply', Edit, '基于X提供针对性的写作指导'],
  ['考点解析', 'expand', School, '剖析X相关的考查方式与答题策略'],
  ['语文自由讨论', 'freetalk', ChatBubbleOutlineOutlined, '围绕X提出语文学习问题'],
];

/**
 * Three subtitles contain no X and name the place themselves, 所选内容 or 笔记, so the replacement in
 * menuItems leaves them as they are. Each of them is bound to that place by `only`; lifting the
 * restriction means putting an X into the text as well. A selection gets five entries and a note
 * six. Compare and mindMap are not offered at all.
 */
const english: QuestionMenu = [
  ['语法解析', 'explain', Translate, '解析X中的英语语法要点'],
  ['例句生成', 'example', RecordVoiceOver, '基于X生成例句和用法示例'],
  ['词汇整理', 'knowledgePoints', FormatListBulleted, '整理X中的重要词汇和短语'],
  ['口语表达', 'apply', Chat, '将所选内容转化为日常口语表达', { only: 'selection' }],
  ['主题总结', 'summarize', Summarize, '总结笔记中的英语主题和要点', { only: 'note' }],
  ['考点分析', 'expand', School, '分析笔记内容相关的英语考点', { only: 'note' }],
  ['自由提问', 'freetalk', ChatBubbleOutlineOutlined, '围绕X提出英语问题'],
];

/**
 * A selection is offered its position in the course of history through expand; a note gets the
 * network of events and the closing assessment instead. That makes seven entries for a selection
 * and eight for a note.
 */
const history: QuestionMenu = [
  ['历史解析', 'explain', HistoryEdu, '系统解析X的史实、背景与意义'],
  ['历史线索梳理', 'knowledgePoints', FactCheck, '系统梳理X的历史发展脉络与关键节点'],
  ['史料解读', 'example', MenuBook, '结合历史材料深入分析X的历史内涵'],
  ['历史比较分析', 'compare', CompareArrows, '多维度比较X与相关历史事件的异同'],
  ['历史价值探讨', 'apply', AutoStories, '分析X的借鉴意义和应用价值'],
  ['历史纵横联系', 'expand', Timeline, '分析X在历史长河中的位置和联系', { only: 'selection' }],
  ['历史事件关系图', 'mindMap', AccountTreeOutlined, '创建X相关的历史事件关系网络', { only: 'note' }],
  ['历史评价与意义', 'summarize', Summarize, '总结X的历史地位与历史意义', { only: 'note' }],
  ['历史自由讨论', 'freetalk', ChatBubbleOutlineOutlined, '围绕X提出历史问题'],
];

/**
 * The template knowledgePoints stands for answering methods here and mindMap for geographical
 * processes, so neither title follows from its template. With mindMap kept for selections and
 * summarize for notes, each place gets eight of the nine entries.
 */
const geography: QuestionMenu = [
  ['地理概念解析', 'explain', Public, '深入解析X的地理概念和原理'],
  ['答题方法指导', 'knowledgePoints', FormatListBulleted, '针对X提供高效的地理解题方法与技巧'],
  ['典型案例分析', 'example', Terrain, '通过实例理解X的地理规律和现象'],
  ['区域对比分析', 'compare', CompareArrows, '对比分析X涉及的不同区域特征与差异'],
  ['人地关系解析', 'apply', NaturePeople, '分析X中的人类活动与地理环境的相互关系'],
  ['地理过程解析', 'mindMap', Architecture, '剖析X涉及的地理过程与形成机制', { only: 'selection' }],
  ['区域特征总结', 'summarize', MapIcon, '概括X中区域的主要特征与发展规律', { only: 'note' }],
  ['地理图表解读', 'expand', InsertChart, '解读并分析X相关的地理图表和数据'],
  ['地理自由讨论', 'freetalk', ChatBubbleOutlineOutlined, '围绕X提出地理问题'],
];

/**
 * Reached under two tag names, 政治 and 思想政治, which share this one array, so an edit shows under
 * both. Each place gets seven entries: cases and question types for a selection, the structure of
 * ideas and the core views for a note. The subtitle of 案例解析 has no X and speaks of 所选理论, which
 * fits only while the entry stays limited to selections.
 */
const politics: QuestionMenu = [
  ['理论解析', 'explain', AccountBalance, '深入解析X的政治概念与理论'],
  ['知识体系构建', 'knowledgePoints', FormatListBulleted, '将X整理为结构化的政治理论体系'],
  ['观点对比分析', 'compare', CompareArrows, '比较X中的不同理论观点与立场'],
  ['时政热点联系', 'apply', Policy, '将X与当前时事热点结合分析'],
  ['案例解析', 'example', Cases, '运用所选理论分析典型社会现象与案例', { only: 'selection' }],
  ['题型解析', 'expand', Insights, '分析X在考试中的出题形式与解题策略', { only: 'selection' }],
  ['思想脉络梳理', 'mindMap', AccountTreeOutlined, '构建X中政治概念与理论的逻辑关系', { only: 'note' }],
  ['主题观点提炼', 'summarize', Summarize, '提炼X中的核心观点与价值判断', { only: 'note' }],
  ['政治自由讨论', 'freetalk', ChatBubbleOutlineOutlined, '围绕X提出政治学习问题'],
];

/** For notes that are kept for reviews and exams. */
export const reviewMenu: QuestionMenu = [
  ['考点整理', 'knowledgePoints', FormatListBulleted, '整理X中的重要考点'],
  ['要点总结', 'summarize', Summarize, '简明扼要总结X的核心要点'],
  ['题型解析', 'example', Quiz, '分析X相关的典型题型'],
  ['易错点分析', 'expand', WarningAmber, '分析X中的常见易错点'],
  ['知识结构图', 'mindMap', AccountTreeOutlined, '生成复习内容的结构化思维导图', { only: 'note' }],
  ['自由提问', 'freetalk', ChatBubbleOutlineOutlined, '围绕X提出复习问题'],
];

/** For all other notes. */
export const generalMenu: QuestionMenu = [
  ['整理知识要点', 'knowledgePoints', FormatListBulleted, '将选中内容整理为结构化知识点', { only: 'selection' }],
  ['解释所选内容', 'explain', MenuBookOutlined, '获取概念说明或深入解析', { only: 'selection' }],
  ['举例说明', 'example', LightbulbOutlined, '通过实例理解选中内容', { only: 'selection' }],
  ['实际应用', 'apply', HandymanOutlined, '了解选中内容的应用场景', { only: 'selection' }],
  ['知识拓展', 'expand', OpenInFull, '获取更广泛的相关知识', { only: 'selection' }],
  ['自由提问', 'freetalk', ChatBubbleOutlineOutlined, '针对所选内容提出问题', { only: 'selection' }],
  ['整理笔记知识要点', 'knowledgePoints', FormatListBulleted, '将笔记内容整理为结构化知识点', { only: 'note' }],
  ['整理笔记思维导图', 'mindMap', AccountTreeOutlined, '生成笔记内容的思维导图', { only: 'note' }],
  ['总结笔记内容', 'summarize', Summarize, '提炼笔记的关键要点', { only: 'note' }],
  ['拓展笔记内容', 'expand', OpenInFull, '获取更广泛的相关知识', { only: 'note' }],
  ['自由提问', 'freetalk', ChatBubbleOutlineOutlined, '针对笔记内容提出问题', { only: 'note' }],
];

/** By the name of the subject's tag. */
export const subjectMenus = new Map<string, QuestionMenu>([
  ['数学', math],
  ['物理', physics],
  ['化学', chemistry],
  ['生物', biology],
  ['语文', chinese],
  ['英语', english],
  ['历史', history],
  ['地理', geography],
  ['政治', politics],
  ['思想政治', politics],
]);
