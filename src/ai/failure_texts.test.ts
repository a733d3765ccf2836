/*
 * Two tables pin how failure texts are told from an answer's own words, and what a student is
 * shown of them.
 */
import { expect, test } from 'vitest';
import { isModelFailureText, reasonOfFailure } from './failure_texts';

// Blanks around a text do not matter, as the first two rows show. The quoted sentence is an
// answer: it neither equals a failure text nor begins like one.
test.each([
  [' 服务暂不可用', true],
  [' 抱歉，服务暂时不可用', true],
  ['AI无法回答你的问题，我们换一个话题吧', true],
  ['错误：base64Images 不能为空', true],
  ['生成内容失败，请重试。', true],
  ['通义千问API请求失败: 超时', true],
  ['千问多模态API请求失败: 超时', true],
  ['千问OCR API请求失败: 超时', true],
  ['处理图像时出错: 请求失败: 超时', true],
  ['生成文本时出错: 超时', true],
  ['消息格式验证失败，请检查输入内容', true],
  ['无法解析图像内容', true],
  ['很抱歉，您的问题涉及敏感内容。让我们聊聊其他话题吧！', true],
  ['如果页面写着“服务暂不可用”，请稍后再试。', false],
  ['', false],
])('%s → %s', (chunk, isFailure) => {
  expect(isModelFailureText(chunk)).toBe(isFailure);
});

// The first row loses two technical beginnings in turn. A rest without Chinese, or with a status
// code, becomes the general text.
test.each([
  ['处理图像时出错: SSE流处理异常: 无法连接到服务器，请检查网络设置', '无法连接到服务器，请检查网络设置'],
  ['通义千问API请求失败: "content" is no text', '服务暂不可用'],
  ['通义千问API请求失败: 请求失败: 服务器响应异常(502)', '服务暂不可用'],
  ['通义千问API请求失败: 请求失败: 智能刷新响应格式错误', '服务暂不可用'],
  ['通义千问API请求失败: 服务器返回错误状态码: 204', '服务暂不可用'],
  ['AI无法回答你的问题，我们换一个话题吧', 'AI无法回答你的问题，我们换一个话题吧'],
])('a student reads of %s: %s', (failure, reason) => {
  expect(reasonOfFailure(failure)).toBe(reason);
});
