/** A small lesson for each subject. The built-in tutor cannot look at photos and works with these in their place. */
export interface Sample {
  /**
   * Compared as a whole with the subject in a photo prompt and counted as a word in a text, so it
   * must be spelled as the prompts spell it.
   */
  subject: string;
  emoji: string;
  /** Words that give the subject away. */
  signs: RegExp;
  title: string;
  points: string[];
  question: string;
  steps: string[];
  /**
   * Has no full stop at its end, since the cards add one and the solution sets it in bold.
   */
  answer: string;
  knowledge: string[];
  /**
   * LaTeX without dollar signs, because the notes put $$ around it. Where it is left out, the
   * notes have no formula section.
   */
  formula?: string;
}

/**
 * The order matters in two ways: when two subjects score the same, the earlier one wins, and
 * photos without a known subject pick a lesson by its index. Each pattern in signs needs the g
 * flag, because its matches are counted; without it, match would stop at the first one and many
 * signs would weigh no more than one. These patterns are shared between calls, which works with
 * match, as it starts from the beginning each time, while test or exec would go on from the last
 * position.
 */
export const samples: Sample[] = [
  {
    subject: '数学',
    emoji: '📐',
    signs:
      /数学|方程|函数|几何|三角形|数列|概率|不等式|导数|向量|因式|分数(?!线)|分母|[约通]分|小数|百分数|整数|因数|倍数|周长|长方|正方/g,
    title: '一元二次方程',
    points: [
      '一般形式是 $ax^2+bx+c=0$，其中 $a$ 不为零。',
      '判别式 $b^2-4ac$ 决定实数根的个数。',
      '能因式分解时，先分解往往更快。',
    ],
    question: '解方程 $x^2-5x+6=0$。',
    steps: ['把左边分解为 $(x-2)(x-3)$。', '两个因式的积为零，所以至少有一个因式为零。'],
    answer: '$x=2$ 或 $x=3$',
    knowledge: ['因式分解', '一元二次方程'],
    formula: 'x=\\frac{-b\\pm\\sqrt{b^2-4ac}}{2a}',
  },
  {
    subject: '物理',
    emoji: '🚀',
    signs: /物理|速度|加速度|牛顿|外力|电流|电压|能量|压强|浮力|引力|斥力|光的|惯性/g,
    title: '匀加速直线运动',
    points: [
      '速度随时间均匀增加：$v=v_0+at$。',
      '位移公式是 $s=v_0t+\\frac{1}{2}at^2$。',
      '加速度的方向与合外力的方向相同。',
    ],
    question: '汽车由静止开始以 $2\\ \\mathrm{m/s^2}$ 的加速度直线行驶，第 5 秒末的速度是多少？',
    steps: ['由静止开始，所以初速度为零。', '代入公式：$v=at=2\\times5$。'],
    answer: '$10\\ \\mathrm{m/s}$',
    knowledge: ['匀加速直线运动', '速度公式'],
    formula: 'v=v_0+at',
  },
  {
    subject: '化学',
    emoji: '🧪',
    // Those of fractions are another "分子", and "心酸" is no acid.
    signs:
      /化学|反应|氧化|元素|(?<!分[母数].{0,20})分子(?!.{0,20}分[母数])|原子|离子|溶液|(?<![心辛鼻])酸(?![甜楚痛疼奶菜了])|碱(?!基)|催化|配平|沉淀|[A-Z][a-z]?\d?O\d/g,
    title: '化学方程式的计算',
    points: [
      '反应前后原子的种类和数目不变。',
      '先配平方程式，再列出质量之比。',
      '氢气、氧气和水的质量之比是 $4:32:36$。',
    ],
    question: '4 克氢气在足量的氧气中完全燃烧，生成多少克水？',
    steps: ['写出并配平方程式。', '氢气与水的质量之比是 $4:36$。'],
    answer: '36 克',
    knowledge: ['质量守恒定律', '化学方程式'],
    formula: '2H_2+O_2\\xrightarrow{\\text{点燃}}2H_2O',
  },
  {
    subject: '生物',
    emoji: '🌱',
    signs: /生物|细胞|DNA|碱基|染色体|光合|呼吸作用|基因|遗传|植物|动物|叶绿体|生态/g,
    title: '光合作用',
    points: [
      '光反应在类囊体薄膜上进行，产生氧气。',
      '暗反应在叶绿体基质中进行，合成有机物。',
      '光照、二氧化碳浓度和温度都影响光合作用的强度。',
    ],
    question: '光合作用的光反应在叶绿体的哪个部位进行？',
    steps: ['光反应需要吸收光能的色素。', '这些色素分布在类囊体薄膜上。'],
    answer: '类囊体薄膜',
    knowledge: ['光反应', '叶绿体的结构'],
  },
  {
    subject: '历史',
    emoji: '🏯',
    signs: /历史|朝代|公元|皇帝|战争|革命|变法|秦朝|汉朝|唐朝|条约/g,
    title: '秦的统一',
    points: ['公元前 221 年，秦完成统一，建立中央集权的国家。', '秦统一了文字、货币和度量衡。', '秦在地方推行郡县制。'],
    question: '秦统一后在地方推行什么制度？',
    steps: ['秦废除分封，由朝廷任免地方官员。', '地方分为郡和县两级。'],
    answer: '郡县制',
    knowledge: ['中央集权', '郡县制'],
  },
  {
    subject: '地理',
    emoji: '🌏',
    signs: /地理|气候|季风|地形|河流|经度|纬度|板块|降水|洋流/g,
    title: '季风气候',
    points: [
      '夏季风从海洋吹来，湿润多雨。',
      '冬季风从大陆吹来，寒冷干燥。',
      '海陆热力性质的差异是季风形成的主要原因。',
    ],
    question: '我国东部为什么夏季多雨？',
    steps: ['夏季陆地升温快，形成低气压。', '风从海洋吹向陆地。'],
    answer: '夏季风从海洋带来丰富的水汽',
    knowledge: ['季风', '海陆热力性质差异'],
  },
  {
    subject: '政治',
    emoji: '⚖️',
    signs: /政治|哲学|宪法|法律|经济|矛盾|量变|公民|权利|价值规律|商品/g,
    title: '量变与质变',
    points: [
      '事物的发展从量变开始。',
      '量变是质变的必要准备，质变是量变的必然结果。',
      '做事要重视积累，也要抓住时机。',
    ],
    question: '“不积跬步，无以至千里”说明了什么道理？',
    steps: ['跬步的积累是量变。', '到达千里是质变。'],
    answer: '量变是质变的必要准备',
    knowledge: ['量变', '质变'],
  },
  {
    subject: '语文',
    emoji: '📖',
    // Laws and treaties are named like books.
    signs: /语文|修辞|诗|散文|文言|作者|比喻|夸张|段落|作文|课文|字词|成语|《[^》\n]{1,12}(?<!法|典|条约|协定|宣言)》/g,
    title: '夸张的手法',
    points: ['夸张是有意扩大或缩小事物的特征。', '“飞流直下三千尺”用数字突出瀑布的高。', '先点明手法，再说明效果。'],
    question: '“飞流直下三千尺”运用了什么修辞手法？',
    steps: ['三千尺不是实际的高度。', '诗人有意扩大，突出瀑布的气势。'],
    answer: '夸张',
    knowledge: ['修辞手法', '古诗鉴赏'],
  },
  {
    subject: '英语',
    emoji: '🔤',
    // Sentences, and words with their meanings: "protect v. 保护", "protect 保护"
    signs:
      /英语|语法|单词|时态|(?<![A-Za-z])[A-Za-z]{3,20} [a-z]{1,20} [a-z]|(?<![A-Za-z])(?:n|v[ti]?|ad[jv]|prep|conj)\. ?(?=[一-龥])|^[a-z]{3,20} (?=[一-龥])/gm,
    title: '现在完成时',
    points: [
      '构成是 have 或 has 加过去分词。',
      'since 后面接时间点，for 后面接一段时间。',
      '例句：I have lived here since 2010.',
    ],
    question: '填空：I ____ (live) here since 2010.',
    steps: ['since 2010 表示从过去一直持续到现在。', '主语是 I，用 have 加过去分词。'],
    answer: 'have lived',
    knowledge: ['现在完成时', '过去分词'],
  },
];

/** Words such as "化学能" stand in the texts of other subjects, too. */
const otherMeanings =
  /化学(?:能|反应|键|变化|性质|物质)|物理(?:变化|性质|治疗|学家)|数学家|历史(?:上|悠久)|地理(?:位置|条件)|生物(?:圈|钟|体)/g;

/** The subject that a text names, or else the one that it speaks of most. The offered ones may be the student's own. */
export function subjectOf(
  text: string,
  offered: readonly string[] = [],
): Pick<Sample, 'subject' | 'emoji'> | undefined {
  // Only the count of names uses the shortened text. “化学反应” doesn't name chemistry here, but below
  // it still counts as two of its signs, “化学” and “反应”.
  const ownNames = text.replace(otherMeanings, '');
  // Splitting at a name gives one piece more than the name occurs: “数学和数学” falls into three
  // pieces, so it counts 2. Names of one character, and empty ones, count 0, as they would turn up
  // within other words. The offered names stand first and so win a tie; one that is also in the
  // samples is counted twice over, but this changes nothing, since the first entry is taken.
  const named = mostFrequent([...offered, ...samples.map(({ subject }) => subject)], (name) =>
    name.length > 1 ? ownNames.split(name).length - 1 : 0,
  );
  // A single mention of a name outweighs any number of signs. A subject that has no lesson, such
  // as one of the student's own, gets the plain note emoji.
  if (named) return samples.find(({ subject }) => subject === named) ?? { subject: named, emoji: '📝' };
  // “细胞的呼吸作用” names no subject but has two signs of biology and none of the others. Where no sign
  // is found at all, the result is undefined, and the caller has to bring its own default.
  return mostFrequent(samples, ({ signs }) => text.match(signs)?.length ?? 0);
}

/**
 * Counts of 0, 2 and 2 give the second entry, as indexOf finds the first of equals. If nothing was
 * counted, or there are no entries, where Math.max gives -Infinity, the result is undefined and
 * not an arbitrary first entry.
 */
function mostFrequent<T>(entries: readonly T[], count: (entry: T) => number): T | undefined {
  const counts = entries.map(count);
  const most = Math.max(...counts);
  return most > 0 ? entries[counts.indexOf(most)] : undefined;
}
