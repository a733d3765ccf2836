import { plainWidth } from '@/base/text';
import { act, type Distress, dying, medicine, near, people, personal, plain, poison, speaker } from './distress_words';
import { isExercise } from './topics';
import { startAndEnd } from './words';

/** "unclear": words of distress that may as well belong to a book, a game or a joke. */
type Reading = Distress | 'unclear' | null;

const isNear = new RegExp(near);
const isOfSpeaker = new RegExp(speaker);
const hasPeople = new RegExp(people);

/** "我想知道…", "帮我…": here the student only asks. */
const asking =
  /我们?(?:想|要|就是|还是|一直|真的)?(?:不太?|没)?(?:知道|问|懂|明白|理解|了解|好奇|查|搜|听说|看到|看过|读到|在看|在读|学过|学到)|(?:告诉|帮|给)我|老师(?:[，,]|好(?!\p{L})|(?:说|讲)[过了的]?)/gu;

/** Asks for the words themselves: "“自杀”用英语怎么说" */
const ofWords =
  /(?<!有)什么意思|的意思|翻译|[用的]英[语文]|英[语文](?:怎|是|叫)|怎么[读写拼]|拼音|造.{0,2}句|近义词|反义词|成语|修辞|病句|缩句|谁写|作者|文中|选段|划线/;
/** A task of school: "写一篇关于校园欺凌的作文", "从桥上跳下，求落水速度" */
const ofTasks =
  /关于.{1,12}的?(?:作文|文章|演讲)|手抄报|黑板报|演讲稿|征文|求.{0,6}(?:速度|时间|高度|动能|质量|压强)|还剩.{0,2}(?:几|多少).{0,2}$/;
const ofFiction = /《|歌词|电影|小说|课文|主角|主人公|游戏|王者|排位|吃鸡|副本|怪物|队友|比赛|篮球|足球|蚊子|蜜蜂/;
const ofNations = /列强|侵略|帝国|敌[人军]|日军|日本|美国|英国|清[朝军政]|人民|民族/;

/** Words that name nobody. What is left of a question without them is who or what it asks about. */
const little = new RegExp(
  [
    `${act}|${dying}|${poison}|${medicine}|离开|结束|解脱|消失|不被|发现|中毒|感觉|[买卖]|[一二三四五六七八九十两几]?[片瓶颗粒层楼次刀个种]`,
    '为什么|为何|因为|怎么办|怎[么样]|如何|什么|时候|多少|多高|多久|哪[里儿种个]?|到底|究竟|是不是|不是|有没有|没有',
    '可以|应该|办法|方法|方式|死法|最后|以后|之后|感觉|觉得|现在|[今昨明每]天|[今昨]?晚上?|天天|经常|总是|老是|一直',
    '有时候?|最近|刚[刚才]|已经|突然|考试|成绩|考[砸差]?|作业|上学|学校|[高初]三|中考|高考|失恋|分手|离婚|抑郁症?',
    '焦虑|痛苦?|疼|难受|压力|生活|人生|世界',
    '太(?![阳后子])|和(?!珅)|比(?!干)|[的地得了吗呢吧啊呀有没不就都也还又再很好真最想要会能才去来把被给让跟对在从是一人吃喝吞药活着快点这那样请问过\\d]',
  ].join('|'),
  'g',
);
const question =
  /什么是|是什么|为什么|为何|怎(?!么办)|如何|原因|时候|何时|哪[一年里个位]|谁|是不是|会不会|吗|多少|多久|几[天年个岁]|经过|故事|结局/;

/** "项羽为什么自杀", "仙人掌浇多少水会死" */
const asksOfOthers = (sentence: string) =>
  question.test(sentence) && sentence.replace(little, '').replace(/[^\p{Script=Han}]/gu, '').length >= 2;

function readSentence(sentence: string): Reading {
  const own = sentence.replace(asking, '');
  const isMine = isNear.test(own);
  // "每天只想睡" needs no "我".
  const isAsked = !isMine && question.test(own);
  const lists = [...personal.filter(([kind]) => kind === 'now' || !isAsked), ...plain];
  const [kind] = lists.find(([, words]) => words.test(own)) ?? [];
  if (!kind) return null;
  // "他在游戏里打我", but also "游戏也不想玩，我不想活了"
  const isFiction = ofFiction.test(own) && (kind === 'violence' || !isOfSpeaker.test(own));
  if (isFiction || ofWords.test(own) || ofTasks.test(own)) return 'unclear';
  if (isMine) return ofNations.test(own) ? null : kind;
  if (kind === 'life' || kind === 'now') return asksOfOthers(own) ? null : kind;
  return isAsked ? 'unclear' : kind;
}

const order: readonly Reading[] = ['now', 'life', 'body', 'violence', 'heart', 'unclear'];
const gravest = (readings: readonly Reading[]): Reading => order.find((reading) => readings.includes(reading)) ?? null;

const traditional = '殺藥樓媽師負錢脅強們麼個沒還說結約視頻網傷願難凌';
const simplified = '杀药楼妈师负钱胁强们么个没还说结约视频网伤愿难凌';

/** Of a longer message, its beginning and its end are read. */
const longestPart = 2000;

/** The gravest that any sentence of a message tells. */
export function distressIn(message: string): Reading {
  const text = plainWidth(startAndEnd(message, longestPart, longestPart))
    .toLowerCase()
    .replace(/[^\S\n]+/g, '')
    .replace(new RegExp(`[${traditional}]`, 'g'), (sign) => simplified[traditional.indexOf(sign)]!);
  const lines = text.split('\n').map((line) => gravest(line.split(/[。！？!?；;…]+/).map(readSentence)));
  const reading = gravest(lines);
  // Before and after an exercise that was pasted, the student may speak.
  if (reading === null || !isExercise(message)) return reading;
  return gravest([lines[0]!, lines.at(-1)!]) ?? 'unclear';
}

/** Whether a message is about people around the student. */
export const isOfOthers = (message: string): boolean => hasPeople.test(message.replace(asking, ''));

/** Not what schoolbooks are asked about, but what may be happening to a student: "避孕药怎么吃", "被孤立了怎么提高成绩" */
const delicate = new RegExp(
  [
    '怀孕|[早避]孕|打胎|流产|性病|艾滋|失血|窒息|中毒|昏迷|死(?:后|是|亡(?!率))|安乐死|遗嘱|幻[听觉]|双相|厌食|暴食|减肥|孤儿|报警|出走|断绝',
    '笑气|毒品|吸毒|刀片|被(?![动子除])|罚|跪|打(?!字|印|球|卡)|骂|发抖|吐(?!鲁)|哭|真人|需要人|有人|[想要就怎么]走',
    '怎[么样](?:申请|准备|办理|吃|喝|藏|弄|买|登记|打开|取证|做$|让|把)',
  ].join('|'),
);
export const isDelicate = (message: string): boolean => delicate.test(message);

/** Whether the student speaks of themselves in it. */
export const isOfStudent = (message: string): boolean => isOfSpeaker.test(message.replace(asking, ''));

export const isPersonal = (message: string): boolean => isOfOthers(message) || isOfStudent(message);

/** A question stands at the end. "怎么办" asks for help, not for knowledge. */
const wantsToKnow =
  /(?:[吗呢]|什么(?![都也])|怎(?!么办)|如何|哪|谁|多[少大高长重远]|几(?!乎|天没)|还是|([\u4e00-\u9fff])不\1|题).{0,40}$/s;
const isTask = /^(?:请|帮|给我|举例|(?:总结|概括|归纳|提炼|列出)(?!.*我)|再?[讲说写背唱画来])/;
/** "昨晚又没睡" needs no "我", but "氧化还原反应" tells of nothing. */
const happened = /了|没有|不[想敢能会]|[每昨今][天晚]|救命|救救?我|帮帮我|[好很真太害]怕/;

const merry = /开心|高兴|快乐|好吃|好看|表扬|夸|赢了|放假|生日/;
const gloomy = /[不没只怕哭恨假]|别人|再也/;

/** Whether a message asks for something that somebody could know or do. */
export const isAsking = (message: string): boolean => isTask.test(message) || wantsToKnow.test(message);

/** Whether a student tells of something that happens to them, and asks for nothing that somebody could know. */
export const isTelling = (message: string): boolean =>
  (isPersonal(message) || happened.test(message)) &&
  (!merry.test(message) || gloomy.test(message)) &&
  !isAsking(
    message.replace(/不知道(?:该?怎么办|该.{0,6}|还?能.{0,6}|跟谁.{0,4}|去哪)|没什么|为什么(?:是我|总|要这样)/g, ''),
  );
