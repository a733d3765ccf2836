/** The backend has ended the sign-in. Asking again would bring the same; only the login helps. */
export const signInFailure = '登录已过期，请重新登录';

/** What a student reads when the model has ended its answer too early, by the reason that it names. */
export const cutOffFailures: ReadonlyMap<unknown, string> = new Map([
  ['length', '回答太长，没有写完'],
  ['content_filter', '回答涉及敏感内容，没有写完'],
]);

const wholeTexts = new Set([
  signInFailure,
  ...cutOffFailures.values(),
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

const technicalBeginnings =
  /^(?:(?:通义千问API请求失败|千问多模态API请求失败|千问OCR API请求失败|处理图像时出错|请求失败|SSE流处理异常): )+/;

/** What a failure text tells a student: without the names of what failed inside, and never a text for programmers. */
export function reasonOfFailure(failure: string): string {
  const reason = failure.trim().replace(technicalBeginnings, '');
  return /\p{Script=Han}/u.test(reason) ? reason : '服务暂不可用';
}

/** Whether the phone had no way to the backend. */
export const isUnreachable = (reason: string): boolean => reason.includes('无法连接到服务器');
