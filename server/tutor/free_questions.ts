import { hashOf } from '@/base/text';
import { practiceTutorSays } from '@/models/practice_tutor';
import { careAnswer } from './care';
import { answerFrom } from './note_answers';
import { studyTips } from './study_tips';
import { sumAnswer } from './sums';
import { isOfSchoolbooks, topicsOf } from './topics';
import { numberedList } from './words';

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
    /^(?:你好|您好|嗨|哈喽|hi|hello|hey|在吗|在不在|早上好|下午好|晚上好|早|晚安)[^\p{L}]*$/iu,
    `你好！我还没有连上真正的 AI，很多问题答不了。${abilities}`,
  ],
  [/^(?:请问)?你(?:是|叫|会|能|可以|有什么)/, `我是这个应用自带的，还没有连上真正的 AI。${abilities}\n\n${connecting}`],
  [/(?:连|接).{0,5}(?:AI|模型)/i, connecting],
  [
    /^(?:你|我看你)?(?:[真好太大是个]|就是|这个)*(?:笨蛋?|傻.?|蠢货?|猪|白痴|废物|垃圾|没用|智障|滚蛋?|闭嘴|讨厌)(?:了|啊|死了)?[^\p{L}]*$/u,
    `没帮上你，对不起。我还没有连上真正的 AI，很多问题答不了。${abilities}`,
  ],
  [
    /我.{0,6}(?:好|真|太|很|是不是)(?:笨|傻|没用|差劲)/,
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
    /好累|太累|很累|难过|伤心|想哭|心情不好|孤单|不想(?:去)?上学|(?:骂我|我.{0,4}被.{0,4}骂)/,
    '这样的时候谁都会有。先歇一会儿，喝口水，出去走一走。心里难受的话，和家人、朋友或老师说一说，会好一些。',
  ],
  [/^(?:谢谢|多谢|感谢|辛苦了|thank)(?!.*的)/i, '不客气！学累了就歇一会儿。'],
  [/^(?:再见|拜拜|bye)/i, '再见！明天接着学。'],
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

/** "帮我总结下面这段话：…" brings its own text. */
const withText = /^([^\n：:]{2,60})[：:\n]\s*([\s\S]{40,})$/;

/** A question in the chat. Without a model there is no knowledge to answer from: it says so, and helps on. */
export function freeAnswer(question: string): string {
  const known = careAnswer(question) ?? sumAnswer(question);
  if (known) return known;
  const [, task, text] = withText.exec(question) ?? [];
  if (text) return answerFrom(text, task!, '这段文字里');
  // In a longer one the same words may stand for anything.
  const asked = question.length <= longestTalk ? question : '';
  const spoken = talk.find(([asks]) => asks.test(asked))?.[1];
  // "压力和压强有什么区别？" asks for no way to bear the pressure.
  const tip = isOfSchoolbooks(asked) ? undefined : studyTips.find(({ asks }) => asks.test(asked))?.answer;
  return practiceTutorSays(spoken ?? tip ?? withoutKnowledge(asked));
}

function withoutKnowledge(question: string): string {
  const [one, other] = topicsOf(question);
  if (!one) return `我还没有连上真正的 AI，这个还帮不上忙。${abilities}`;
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
export function followUps(question: string): string {
  const others = studyTips.filter(({ asks }) => !asks.test(question)).map((tip) => tip.question);
  const start = hashOf(question) % others.length;
  // Whoever is in distress is not asked to study on.
  const chosen = careAnswer(question) ? [studyTips[0]!.question] : [...others.slice(start), ...others].slice(0, 3);
  return `\n\n---\n### 你可能想继续了解：\n${numberedList(chosen)}`;
}
