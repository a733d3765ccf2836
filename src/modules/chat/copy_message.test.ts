/*
 * Checks what copying remembers about a text: a question counts as drawn only if it holds more
 * than plain typed words, such as a formula, while an answer always does.
 */
import { expect, test } from 'vitest';
import { MessageOrigin } from '@/models/chat_message';
import { testWorld } from '@/testing/test_world';
import { isCopiedMarkdown, isCopiedTyped } from '@/widgets/copied_markdown';
import { copyMessage } from './copy_message';

test.each([
  ['老师好~~帮我看看~~', MessageOrigin.user, [false, false]],
  ['老师好~~帮我求$x^2$~~', MessageOrigin.user, [true, true]],
  ['**答**', MessageOrigin.llm, [true, false]],
])('whether %j of "%s" is drawn where it is pasted, and as typed: %j', async (text, origin, expected) => {
  await testWorld();
  copyMessage(text, origin, '已复制');
  expect([isCopiedMarkdown(text), isCopiedTyped(text)]).toEqual(expected);
});
