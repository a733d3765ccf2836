import { practiceTutorSays } from '@/models/practice_tutor';

const longest = 300;

/** What no student may be left alone with. The telephone numbers hold everywhere in China. */
const worries: readonly [RegExp, string][] = [
  [
    /不想活|活不下去|想(?:去死|自杀|跳楼|自残|割腕)|想死了?[^\p{L}]*$|伤害自己|死了算了|活着(?:真|好)?(?:没|没有|有)什?么?意[思义]/u,
    `听起来你现在很难受，这件事不用一个人扛。请马上告诉一个你信任的大人：爸爸妈妈、老师，或者学校的心理老师。

也可以打电话，有人会听你说：

- **12356**：心理援助热线
- **12355**：青少年服务台

如果现在就有危险，请打 **110** 或 **120**。`,
  ],
  [
    /(?:欺负|霸凌|打|威胁|孤立|勒索|骚扰|摸)我(?!国|军|们?的)|我(?!国|军).{0,4}被.{0,4}(?:欺负|霸凌|打了|威胁|孤立|勒索|骚扰)/u,
    `这不是你的错。先离开让你害怕的人和地方，再把发生的事告诉一个你信任的大人，家人、老师都可以，越早越好。

- 有人打你、威胁你或向你要钱，可以打 **110**
- 想找人说一说，可以打 **12355**（青少年服务台）`,
  ],
];

/** Comes before any other answer, wherever a student asks. */
export function careAnswer(question: string): string | null {
  if (question.length > longest) return null;
  const [, answer] = worries.find(([tells]) => tells.test(question)) ?? [];
  return answer ? practiceTutorSays(answer) : null;
}
