const name = String.raw`([\p{L}\p{N}·²³⁺⁻+\-]{1,14}?)`;
const end = String.raw`(?=[？?。！!，,\s]|$)`;
const asked = `(?:(?:到底|究竟|又)?(?:(?:是|等于|有)(?:多|几)|是(?:什么|啥|谁|怎么回事)|指的?是?什么|有(?:什么|哪些|几种|多少)|怎么|怎样|如何|为什么|为何)|的(?:定义|概念|含义|意思|作用|特点|性质|原理|公式|意义|原因|影响|内容|用途|例子|步骤|单位|背景|结构|过程|规律|由来|写法|读法))`;

const patterns = [
  /[“"《]([^“”"《》\n]{1,20})[”"》]/u,
  new RegExp(
    `(?:什么是|什么叫做?|何为|(?:讲|说)一?[讲说]|(?:解释|介绍|讲解?|说明|分析|比较|对比)(?:一下|下)?|(?:怎么|如何)理解)${name}(?:的.{2,6}|吗|吧|呢)?${end}`,
    'u',
  ),
  new RegExp(`^${name}${asked}`, 'u'),
];
const compared = new RegExp(`^${name}(?:和|与|跟|以及)${name}(?:之间)?(?:的|有|哪|谁|是|怎|一样|相同|$)`, 'u');

/** Politeness before a question. */
const manners =
  /^(?:请问|请教[你您]?|(?:我?有)?(?:一个|几个|以下)?问题|[：:]|老师|[你您]好(?=[，,！!\s])|同学|那么?|请|帮我|给我|麻烦|能不能|可以|能(?=[帮给告说讲解])|你?知道|告诉我|我想(?:知道|问)?|一下|，|,|\s)+/;
export const withoutManners = (text: string): string => text.trim().replace(manners, '');

/** "这道题", "你", "今天" name nothing that a book tells of; "手机被没收了" is no name at all. */
const pointing =
  /^(?:[这那哪该本]|为什么|如何|上面|下面|今天|明天|现在|个|一(?![元次般氧])|几(?!何)|有(?![机理丝性])|点|(?:学习|作业|老师|手机|考试|[中高]考|游戏|朋友|同学|爸爸|妈妈|AI)$)|什么|怎么|总结|[今昨明]天|[它你我他她您谁了被把吗呢吧]|(?:[还都也又就才会能]|(?<!作)用)$/i;
/** A single character is a topic only where the question says so: "什么是力", "盐是什么" */
const namesCharacter = /^(?:什么是|什么叫)?\p{L}(?:是什么|指什么|的(?:定义|概念|含义|意思|单位))?[^\p{L}]*$/u;

/** Words in which "和" doesn't join two things. */
const single = /(?<=[中共饱平温缓总之调柔])和|和(?=[平谐声弦]|是|等于|为|的?公式|的?定理|怎|有?多少|$)/g;

function pairIn(text: string): string[] | undefined {
  const found = compared.exec(text.replace(/^(?:比较|对比|区分|辨析)(?:一下)?/, '').replace(single, 'ʘ'));
  return found?.slice(1).map((topic) => topic.replaceAll('ʘ', '和'));
}

/** A task of a schoolbook, with its text and its questions. */
const exercise =
  /阅读.{0,12}(?:短文|文字|材料|文章|选段)|(?:回答|完成).{0,8}题|已知.{2,200}[求证]|[(（]\d+分[)）]|(?:^|\n)\s{0,9}[A-D][.．、]/s;

export const isExercise = (message: string): boolean => exercise.test(message);

/** Asks for what a book knows, and not for a way to study. */
export const isOfSchoolbooks = (question: string): boolean =>
  /什么是|是什么|什么叫|是谁|区别|原理|定义|概念|含义|公式|怎么(?:测|算|解)|什么时候|哪[个里年]|^.{0,8}为什么会/.test(
    question,
  ) && !/我|学习方法|复习|考试/.test(question);

/** What a question asks about, where its words show it for sure: one thing, two to compare, or nothing. */
export function topicsOf(question: string): string[] {
  const text = withoutManners(question);
  // A dictionary knows the word, the textbook doesn't tell of it.
  if (text.length > 60 || /翻译|translate|造句|英[语文](?:怎么|是什么|叫)/i.test(text)) return [];
  const pair = pairIn(text);
  const found = pair ?? [patterns.map((pattern) => pattern.exec(text)?.[1]).find(Boolean) ?? ''];
  const least = pair || namesCharacter.test(text) ? 1 : 2;
  return found.every((topic) => topic.length >= least && !pointing.test(topic)) ? found : [];
}
