import type { AnswerEnd } from '@/models/answer_piece';

/** The backend has ended the sign-in. Asking again would bring the same; only the login helps. */
export const signInFailure = '登录已过期，请重新登录';

/** The model, or whoever watches over it, wants nothing to do with the question. */
export const refusalFailure = '很抱歉，您的问题涉及敏感内容。让我们聊聊其他话题吧！';

const tooLongFailure = '内容太长，AI读不完';

/** Stands before the reason where no model has taken the question. */
export const unaskedBeginning = 'AI没有收到问题: ';

/** What a student reads when the question itself is not taken, by the backend's code for it. */
export const objectionFailures: ReadonlyMap<unknown, string> = new Map([
  ['CONTENT_REFUSED', refusalFailure],
  ['CONTENT_TOO_LONG', tooLongFailure],
]);

/** What a student reads when the model has ended its answer too early. */
export const cutOffFailures: Readonly<Record<AnswerEnd, string | null>> = {
  whole: null,
  tooLong: '回答太长，没有写完',
  refused: '回答涉及敏感内容，没有写完',
  broken: '回答中断，没有写完',
};

const wholeTexts = new Set<string | null>([
  signInFailure,
  ...objectionFailures.values(),
  ...Object.values(cutOffFailures),
  '服务暂不可用',
  '抱歉，服务暂时不可用',
  'AI无法回答你的问题，我们换一个话题吧',
  '错误：base64Images 不能为空',
  '生成内容失败，请重试。',
  '请先登录后再使用此功能。',
  '抱歉，无法生成解题思路分析，请稍后再试。',
  '抱歉，无法生成题目分析，请稍后再试。',
]);

const beginnings = [
  unaskedBeginning,
  '通义千问API请求失败',
  '千问多模态API请求失败',
  '千问OCR API请求失败',
  '处理图像时出错: ',
  '生成文本时出错:',
  '消息格式验证失败',
  '无法解析图像内容',
];

/** Failures arrive among the chunks of a model answer. This tells them from the answer's own text. */
export function isModelFailureText(chunk: string): boolean {
  return wholeTexts.has(chunk.trim()) || beginnings.some((beginning) => chunk.trimStart().startsWith(beginning));
}

/** Asking the same again would bring the same. */
const lastingFailures = new Set<string | null>([
  refusalFailure,
  tooLongFailure,
  cutOffFailures.tooLong,
  cutOffFailures.refused,
]);

/** What comes of asking again, for whatever does so without being told by the student. */
export type Prospect =
  /** The question has not reached the model, and has cost nothing. */
  | 'unasked'
  /** Another time there may be an answer. */
  | 'open'
  | 'hopeless';

/** A gateway without a backend behind it answers with such a status. */
const noBackend = /请求失败: (?:无法连接到服务器|服务器响应异常\(50[23]\))/;

export function prospectAfter(failure: string): Prospect {
  if (failure === signInFailure || failure.startsWith(unaskedBeginning) || noBackend.test(failure)) return 'unasked';
  return lastingFailures.has(failure) ? 'hopeless' : 'open';
}

/** Whether the model, or whoever watches over it, has objected to what was asked or to its answer. */
export const isRefusal = (failure: string | null): boolean =>
  failure === refusalFailure || failure === cutOffFailures.refused;

/** Whether the question is not taken, at least not together with what was said before it. */
export const isObjection = (failure: string | null): boolean => isRefusal(failure) || failure === tooLongFailure;

/** The way to the model was broken, or too many were on it. */
const troubleOnTheWay = /: (?:请求失败|SSE流处理异常): (?!服务器响应异常\((?:4\d\d|500)\))|超时|正忙/;

/** Whether the reason may lie in what was asked. It would then spoil each question that comes with it. */
export const mayLieInQuestion = (failure: string): boolean =>
  prospectAfter(failure) !== 'unasked' && !troubleOnTheWay.test(failure);

const technicalBeginnings =
  /^(?:(?:AI没有收到问题|通义千问API请求失败|千问多模态API请求失败|千问OCR API请求失败|处理图像时出错|请求失败|SSE流处理异常): )+/;

const forProgrammers = /异常\(\d+\)$|状态码|格式错误$/;

/** What a failure text tells a student: without the names of what failed inside, and never a text for programmers. */
export function reasonOfFailure(failure: string): string {
  const reason = failure.trim().replace(technicalBeginnings, '');
  return /\p{Script=Han}/u.test(reason) && !forProgrammers.test(reason) ? reason : '服务暂不可用';
}

/** Whether the phone had no way to the backend. */
export const isUnreachable = (reason: string): boolean => reason.includes('无法连接到服务器');
