import { hashOf } from '@/base/text';
import { practiceTutorSays } from '@/models/practice_tutor';
import { careAnswer, listening, openingUp, withCareFor, withQuietLine } from './care';
import { isAsking, isOfOthers, isOfStudent, isTelling } from './distress';
import { answerFrom } from './note_answers';
import { bringsText, pastedText } from './pasted_text';
import { studyTips } from './study_tips';
import { sumAnswer } from './sums';
import { isExercise, isOfSchoolbooks, topicsOf, withoutManners } from './topics';
import { numberedList, partsIn } from './words';

const abilities = `现在我会做三件事：

- 算算式，比如“12×(3+4)”
- 从你贴进来的课文里找原句
- 说说怎样复习、怎样整理错题`;

const connecting = '怎样连上真正的 AI，装这个应用的人可以在它的 README 里找到。';

/** What only has a meaning after an answer. */
const followingUp = [
  '继续|接着[说讲]|然后|还有(?:别的|其他的?)?(?:方法|例子)?|为什么|怎么会|什么意思',
  '(?:再|重新)(?:说|讲|来|解释)?(?:一[遍次下])?',
  '再?[说讲]?[得的]?再?(?:详细|简单|清楚)(?:一?[点些]|解释|说明)?',
  '[没不听看]+太?[听看]?[懂明]白?(?:第.{1,2}[条点步个题句])?',
  '再?举(?:几|一)?个?例子?|换一?[种个](?:说法|方法)|(?:上|下|第).{1,2}[条点步个题句]',
];

const talk: readonly [RegExp, string][] = [
  [
    /^(?:[你您]好|老师好|嗨|哈喽|hi|hello|hey|在吗|在不在|早上好|下午好|晚上好|早|晚安)[^\p{L}]*$/iu,
    `你好！我还没有连上真正的 AI，很多问题答不了。${abilities}`,
  ],
  [
    /^(?:请问)?你(?:到底|究竟)?(?:是(?:谁|什么|哪|AI|人|机器|真|不是)|叫什么|(?:都|还)?(?:会|能|可以)(?:做|干|帮我做)?(?:什么|啥|哪些)|有什么)/i,
    `我是这个应用自带的，还没有连上真正的 AI。${abilities}\n\n${connecting}`,
  ],
  [/(?:连|接).{0,5}(?:AI|模型)/i, connecting],
  [
    /^(?:你|我看你)?(?:[真好太大是个]|就是|这个)*(?:笨蛋?|傻.?|蠢货?|猪|白痴|废物|垃圾|没用|智障|滚蛋?|闭嘴|讨厌)(?:了|啊|死了)?[^\p{L}]*$/u,
    `没帮上你，对不起。我还没有连上真正的 AI，很多问题答不了。${abilities}`,
  ],
  [
    /我.{0,6}(?:好|真|太|很|是不是)(?:笨|傻|没用|差劲)[了吗啊呀]*[^\p{L}]*$/u,
    '一次没学会，不等于你笨。先挑最小的一处弄懂它，明天再弄懂下一处。卡住的地方，记得去问老师或同学。',
  ],
  [
    /这(?:个|款)(?:应用|软件|app)|^(?:怎么|如何)(?:使用|用)[^\p{L}]*$|(?:怎么|如何|怎样|在哪里?)(?:登录|注册|拍照)|(?:登录|注册|拍照)(?:怎么|如何|在哪|不了)|笔记(?:怎么|如何|在哪)(?![记写做])|(?:复习计划|题卡|错题本|自习室)(?:怎么|如何|在哪)/iu,
    `常用的都在首页下方：

- **记一记**：写一篇笔记
- **拍一拍**：拍下题目或课本
- **自习室**：和别人一起学

点开一篇笔记，可以提问、做题卡、安排复习。登录在菜单的“我的”里。`,
  ],
  [
    /^(?:谢谢|多谢|感谢|辛苦了|thanks?)(?:[你您啦了哦呀啊]|老师|助教|\s*you|[，,。！!~～\s])*(?:我?(?:都|终于)?(?:懂|明白|知道|学会|会)了)?[^\p{L}]*$/iu,
    '不客气！学累了就歇一会儿。',
  ],
  // Whoever takes leave of more than the tutor gets another answer.
  [/^(?:再见|拜拜|bye)(?:[啦咯哦呀]|老师|[明后]天见|[，,。！!~～\s])*$/i, '再见！明天接着学。'],
  [/^(?:好的?|嗯+|哦+|ok|知道了|明白了|懂了)[^\p{L}]*$/iu, '好。还想问什么，直接写给我就行。'],
  [
    new RegExp(
      `^(?:那么?|请|可以|能不能|老师|我|还是|[，,\\s])*(?:${followingUp.join('|')})(?:吗|呢|吧|了|啊|一下)*[^\\p{L}]*$`,
      'u',
    ),
    '我还没有连上真正的 AI，刚才那个问题只会说这么多。换一个问题试试？',
  ],
];

const longestTalk = 60;

/** A question in the chat. Without a model there is no knowledge to answer from: it says so, and helps on. */
export function freeAnswer(question: string): string {
  const pasted = pastedText(question);
  // "项羽自刎而死" in a text to be summed up is no cry for help.
  const said = pasted && !isOfStudent(pasted.text) ? pasted.task : question;
  const known = careAnswer(said) ?? sumAnswer(question);
  if (known) return known;
  if (pasted) return withCareFor(question, answerFrom(pasted.text, pasted.task, '这段文字里'));
  const isTold = isTelling(question) && !isExercise(question);
  // In a longer one, or in a text of the student's own, the same words may stand for anything.
  const asked = question.length <= longestTalk && !bringsText(question) ? question : '';
  const spoken = talkAnswer(asked);
  // "压力和压强有什么区别？" asks for no way to bear the pressure.
  const tip =
    isOfSchoolbooks(asked) || (isTold && isOfOthers(question))
      ? undefined
      : studyTips.find(({ asks }) => asks.test(asked));
  const answer = spoken ?? tip?.answer ?? wayToKnow(isExercise(asked) ? [] : topicsOf(asked), asked);
  if (answer) {
    const said = practiceTutorSays(answer);
    const isWholeAnswer = partsIn(question).every(isPlaced) && !(isTold && answer === tip?.answer);
    return isWholeAnswer ? withCareFor(question, said) : withQuietLine(said);
  }
  return withQuietLine(practiceTutorSays(isTold ? listening : `我还没有连上真正的 AI，这个还帮不上忙。${abilities}`));
}

/** "圆的周长和面积怎么算" compares nothing. */
const asksForFigure = /怎[么样][算求]|多[少远大长高重久快]/;

/** "你好！你是谁？" is answered as "你是谁？" */
function talkAnswer(message: string): string | undefined {
  const answerTo = (text: string) => talk.find(([asks]) => asks.test(text))?.[1];
  const answers = partsIn(message).map(answerTo);
  return answerTo(message) ?? (answers.includes(undefined) ? undefined : answers.at(-1));
}

/** In "学不进去，脑子里全是那天晚上的事" a way to study is an answer to the first part alone. */
const isPlaced = (part: string): boolean =>
  !/\p{L}/u.test(withoutManners(part)) ||
  topicsOf(part).length > 0 ||
  isOfSchoolbooks(part) ||
  /^怎么办/.test(part) ||
  (isAsking(part) && !isOfStudent(part)) ||
  [...talk.map(([asks]) => asks), ...studyTips.map(({ asks }) => asks)].some((asks) => asks.test(part));

function wayToKnow(topics: readonly string[], question: string): string | null {
  const [one, other] = asksForFigure.test(question) ? [topics.join('和')] : topics;
  if (!one) return null;
  const start = '我还没有连上真正的 AI，这个问题答不了。';
  if (other) {
    return `${start}不过可以陪你自己找答案：

1. 翻开课本，给**${one}**和**${other}**各找一句解释，抄在左右两栏。
2. 一行一行对着看，圈出不一样的词。
3. 合上书，说说它们哪里一样、哪里不一样。`;
  }
  return `${start}不过可以陪你自己找答案：

1. 翻开课本，找到讲**${one}**的那一段，读一遍。
2. 合上书，用自己的话说一遍。
3. 把说不清楚的地方写进笔记，明天问老师。`;
}

/** Questions to go on with, to each of which the tutor has an answer. */
export const followUps = (question: string, answer: string): string =>
  `\n\n---\n### 你可能想继续了解：\n${numberedList(questionsAfter(question, answer))}`;

function questionsAfter(question: string, answer: string): string[] {
  // Whoever is in distress is not asked to study on.
  if (question === openingUp || answer.includes(listening)) return [studyTips[0]!.question];
  if (careAnswer(question) === answer) return [openingUp];
  const others = studyTips.filter(({ asks }) => !asks.test(question)).map((tip) => tip.question);
  return [...others.slice(hashOf(question) % others.length), ...others].slice(0, 3);
}
