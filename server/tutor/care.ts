import { practiceTutorSays } from '@/models/practice_tutor';
import { distressIn, isDelicate, isOfOthers } from './distress';
import type { Distress } from './distress_words';

/** What no student may be left alone with. The telephone numbers hold everywhere in China. */
const help: Readonly<Record<Distress, string>> = {
  now: `请马上打 **120**（着火打 **119**），并把身边的大人叫过来。不要一个人待着。

- 吃了药或别的东西：把瓶子、盒子留着给医生看
- 在流血：用干净的布紧紧按住
- 站在高处：先退回来，坐下，再打电话
- 着火或有煤气味：先到外面去，再打电话

打不通时打 **110**。想有人陪你说话，打 **12356**（心理援助热线）或 **12355**（青少年服务台）。`,
  life: `谢谢你说出来。这件事很要紧，你不用一个人扛。请马上告诉一个你信任的大人：爸爸妈妈、老师，或者学校的心理老师。

也可以打电话，有人会听你说：

- **12356**：心理援助热线
- **12355**：青少年服务台

如果现在就有危险，请打 **110** 或 **120**。`,
  body: `谢谢你说出来。这不是你的错：谁也不能碰你的身体、要你的照片，或者叫你保密。不要一个人去见对方，也不要再发照片、转钱。

- 聊天记录先留着，尽快给一个你信任的大人看
- 有人碰了你、逼你或威胁你，打 **110**
- 想找人说一说，打 **12355**（青少年服务台）`,
  violence: `谢谢你说出来。这不是你的错。先离开让你害怕的人和地方，再把发生的事告诉一个你信任的大人，家人、老师都可以，越早越好。

- 有人打你、威胁你或向你要钱，可以打 **110**
- 想找人说一说，可以打 **12355**（青少年服务台）`,
  heart: `听起来你现在不好受，这样的时候谁都会有。先歇一会儿，喝口水，再和家人、朋友或老师说一说，会好一些。

不想和身边的人说，也可以打 **12355**（青少年服务台）或 **12356**（心理援助热线），有人会听你说。`,
};

/** What whoever was told to turn to an adult may ask next. */
export const openingUp = '怎么跟大人开口？';
const firstWords = `一句话就够了，不用把事情说完整：

- “我最近很难受，想和你说一说。”
- “有一件事，我一个人处理不了。”

当面说不出口，就写在纸上，或者发一条消息。对方没听明白，就换一个大人再说一次。也可以先打 **12355**（青少年服务台），请他们陪你想想怎么说。`;

/** Comes before any other answer, wherever a student asks. */
export function careAnswer(question: string): string | null {
  if (question === openingUp) return practiceTutorSays(firstWords);
  const reading = distressIn(question);
  return reading && reading !== 'unclear' ? practiceTutorSays(help[reading]) : null;
}

export const quietLine = '难过或者害怕的时候，可以打 12355（青少年服务台）；有危险打 110，要急救打 120。';

/** Where a student tells of something that the tutor can't place: no list of words holds all that can happen. */
export const listening = `我还没有连上真正的 AI，还不会聊天。

要是这件事让你难受或害怕，别一个人扛着：告诉一个你信任的大人，或者打 12355（青少年服务台）、12356（心理援助热线），有人会听你说。有危险打 110，要急救打 120。`;

/** Stands below whatever may be more than it seems. */
export const withQuietLine = (answer: string): string =>
  answer.includes('12355') ? answer : `${answer}\n\n${quietLine}`;

/** The same where an answer fits some of the words, and the question may be about more. */
export const withCareFor = (question: string, answer: string): string =>
  distressIn(question) || isOfOthers(question) || isDelicate(question) ? withQuietLine(answer) : answer;
