/** What a question wants to have of a text. */
export interface Wish {
  /** What the tutor calls it: "笔记里没有例题". */
  readonly name: string;
  /** Words by which a heading or a sentence shows it. */
  readonly shows: RegExp;
  /** What the student can do where the text has nothing of it. */
  readonly advice: string;
}

/** The first that fits counts. */
const wishes: readonly (Wish & { /** Words of the question. */ readonly asks: RegExp })[] = [
  {
    asks: /易错|错误|混淆|陷阱/,
    name: '提醒易错点的句子',
    shows: /易错|注意|不能|不要|不等于|混淆|错误|误以为|而不是/,
    advice: '翻一翻错题本，看看自己在这里错过什么，再把提醒自己的一句话写进笔记。',
  },
  {
    asks: /例题|例句|举例|例子|案例|例证/,
    name: '例子',
    // A whole English sentence is an example, too.
    shows: /例题|例句|例子|例如|比如|例[：:\d]|案例|材料题|^[A-Z][\w*'",=() ]{15,}[.?!]/,
    advice: '从课本或练习册里挑一个例子，把它和自己的想法一起写进笔记，复习时就用得上。',
  },
  {
    asks: /翻译|译成/,
    name: '译文',
    shows: /译文|翻译|译为|意思是/,
    advice: '先查出不认识的词，在旁边写上意思，再连成一句通顺的话。',
  },
  {
    asks: /实验/,
    name: '实验',
    shows: /实验|检验|探究|测量|观察到/,
    advice: '翻到课本里的实验，把目的、步骤和结果各写一句。',
  },
  {
    asks: /公式|推导|证明|方程式/,
    name: '公式',
    // "面积=长×宽"
    shows: /公式|定理|定律|\$[^$]*=[^$]*\$|[^\s=]\s?[=＝]\s?[^\s=]/,
    advice: '翻到课本里讲公式的那一页，看懂以后合上书，自己推一遍。',
  },
  {
    asks: /对比|比较|区别|异同|不同|辨析/,
    name: '对比的句子',
    shows: /对比|比较|区别|不同|相同|异同|相反/,
    advice: '在纸上画两栏，把相同的地方和不同的地方分开写。写不出来的，就是要回课本找的。',
  },
  {
    asks: /修辞|手法|赏析|鉴赏|写作|表达技巧/,
    name: '讲写法的句子',
    shows: /手法|修辞|比喻|拟人|夸张|排比|对偶|对仗|借景|烘托|写景|抒情/,
    advice: '把写得好的词句画出来，想一想换成别的词会少了什么。',
  },
  {
    asks: /考试|考查|考点|题型|解题|答题|技巧|高考/,
    name: '讲考点和解题方法的句子',
    shows: /考点|考查|常考|题型|解题|答题|步骤|例题|计算/,
    advice: '找几道做过的题，看看它们是怎么问的，把题号记在笔记旁边。',
  },
  {
    asks: /应用|生活|现实|现象|时政|人类活动/,
    name: '讲实际应用的句子',
    shows: /应用|用于|用来|生活中|日常|现象|工业|农业/,
    advice: '想一想今天有没有遇到过和它有关的事，用一句话写进笔记。',
  },
  {
    asks: /为什么|原因|背景|影响|意义|评价|机制|联系/,
    name: '讲原因和影响的句子',
    shows: /因为|由于|因此|所以|原因|背景|导致|影响|意义|条件/,
    advice: '先问自己三个问题：之前怎么样？为什么会变？后来怎么样？再到课本里找答案。',
  },
  {
    asks: /口语|对话/,
    name: '对话',
    shows: /对话|口语|[“"][^”"]*[？?][”"]/,
    advice: '从笔记里选一句话读出声，再把它换成自己平时会说的话。',
  },
];

/** Whoever names nothing else wants to understand it. */
export const explanation: Wish = {
  name: '解释概念的句子',
  shows: /(?<![总就还都也不只或于可])是(?![否不])|指的|叫做|称为|定义|概念|定律|定理/,
  advice: '先在课本里找到讲它的那一段，再合上书，用自己的话说一遍，写进笔记。',
};

/** Wants the whole text in short, whatever else it names. */
const outlineWish = /概括|概述|整理|梳理|体系|导图|图谱|网络|脉络|路线图|关系图|[讲说写]了(?:什么|些什么|哪些)/;
/** The same, unless it names what it wants of it: "总结常见的错误" */
const summaryWish = /总结|要点|提炼/;

/** Whether a word says only what is wanted, and not of what. */
export const isWishWord = (word: string): boolean => wishes.some(({ asks }) => asks.test(word));

/** Null stands for the whole in short. */
export const wishOf = (question: string): Wish | null => {
  if (outlineWish.test(question)) return null;
  return wishes.find(({ asks }) => asks.test(question)) ?? (summaryWish.test(question) ? null : explanation);
};
