/*
 * Scripts the events of a backend and checks `DashScopeService` in both directions: which pieces
 * of text a reader gets from them, and which messages are sent for a conversation. The three
 * streams, for chat, for images and for reading text from photos, get the same events, because
 * they differ mainly in how they word a failure. The later tests look at `asked`, which records
 * each request with its road, to see what was cleaned, left out or put in another order.
 */
import { expect, test } from 'vitest';
import { lifeSign, signInRefused } from '@/core/network/event_stream';
import { ChatMessage, FileAttachment, ImageFileAttachment } from '@/models/chat_message';
import type { ValueMap } from '@/models/map_values';
import { collect, TestModel, textEvent } from '@/testing/test_model';
import { DashScopeService } from './dash_scope_service';
import { signInFailure } from './failure_texts';

/** A backend that answers with these events. */
function service(...events: ValueMap[]) {
  const model = new TestModel();
  model.answers = [events];
  return { gateway: new DashScopeService(model), asked: model.asked };
}

const question = [ChatMessage.user('什么是惯性？', [])];
const photo = new ImageFileAttachment({ name: 'a.png', mimeType: 'image/png', data: new Uint8Array([1, 2]) });
const recording = new FileAttachment({ name: 'a.m4a', mimeType: 'audio/mp4', data: new Uint8Array([1]) });

const unavailable = '服务暂不可用';
// `image` and `read` are given only where they differ from `chat`. A finish reason or an error
// ends the stream: the '！' after 'stop' and the '性' after an error never arrive. Failures come as
// a last piece of text and are not thrown. In the row with '1<', the '<' might begin a thinking
// tag, so it is held back and given out only when the stream ends.
test.each<{ events: ValueMap[]; chat: string[]; image?: string[]; read?: string[] }>([
  {
    events: [lifeSign, textEvent('惯'), textEvent(null), textEvent('性', 'stop'), textEvent('！')],
    chat: ['', '惯', '', '性'],
  },
  { events: [textEvent('惯'), textEvent('性', 'length')], chat: ['惯', '性', '回答太长，没有写完'] },
  { events: [textEvent('惯', 'content_filter')], chat: ['惯', '回答涉及敏感内容，没有写完'] },
  { events: [textEvent('惯', 'network_error')], chat: ['惯', '回答中断，没有写完'] },
  {
    events: [
      textEvent(
        [
          { type: 'thinking', text: '想' },
          { type: 'text', text: '惯' },
        ],
        'end_turn',
      ),
    ],
    chat: ['惯'],
  },
  {
    events: [textEvent('惯'), { error: true, message: '请求失败: 超时' }, textEvent('性')],
    chat: ['惯', '通义千问API请求失败: 请求失败: 超时'],
    image: ['惯', '千问多模态API请求失败: 请求失败: 超时'],
    read: ['惯', '千问OCR API请求失败: 请求失败: 超时'],
  },
  // Empty pieces tell that the model is still at it.
  { events: ['<thi', 'nk>想</', 'think>', '[DONE]', '惯'].map((text) => textEvent(text)), chat: ['', '', '', '惯'] },
  { events: [textEvent('1<'), signInRefused], chat: ['1', '<', signInFailure] },
  { events: [textEvent('惯'), signInRefused, textEvent('性')], chat: ['惯', signInFailure] },
  {
    events: [{ error: true, content: '抱歉，服务暂时不可用' }],
    chat: [' 抱歉，服务暂时不可用'],
    image: [`处理图像时出错: ${unavailable}`],
    read: ['抱歉，服务暂时不可用'],
  },
  {
    events: [{ error: false }],
    chat: ['AI无法回答你的问题，我们换一个话题吧'],
    image: [`处理图像时出错: ${unavailable}`],
    read: [''],
  },
  {
    events: [textEvent(5)],
    chat: ['通义千问API请求失败: 应用遇到意外问题'],
    image: ['千问多模态API请求失败: 应用遇到意外问题'],
    read: ['千问OCR API请求失败: 应用遇到意外问题'],
  },
])('$events is read as $chat', async ({ events, chat, image = chat, read = chat }) => {
  // One gateway serves all three streams in turn, so nothing of an unfinished tag or a failure may
  // carry over from one to the next.
  const { gateway } = service(...events);
  expect(await collect(gateway.generateTextStream(question))).toEqual(chat);
  expect(await collect(gateway.generateMultimodalStream(question))).toEqual(image);
  expect(await collect(gateway.extractTextFromImageStream(['/9j/'], '读'))).toEqual(read);
});

test('a text request says everything once, but always the newest question', async () => {
  const { gateway, asked } = service();
  const reply = ChatMessage.llm();
  reply.append(' a\n\n\n\nb\u0007\t ');
  // Messages are compared after trimming, so ' 继续 ' repeats the first one and is dropped, as is
  // the second `reply`. The last '继续' is a repetition too, but it is the newest question and
  // stays. The blank message goes, and so does the one with a recording, together with its text.
  // The system message keeps its place at the end, while `systemPrompt` goes to the front.
  const messages = [
    ChatMessage.user('继续', []),
    reply,
    ChatMessage.user(' 继续 ', []),
    ChatMessage.user('听录音', [recording]),
    ChatMessage.user('   ', []),
    reply,
    ChatMessage.user('继续', []),
    ChatMessage.system('用中文'),
  ];
  await collect(gateway.generateTextStream(messages, { systemPrompt: '简短' }));
  expect(asked).toEqual([
    {
      road: 'text',
      messages: [
        { role: 'system', content: '简短' },
        { role: 'user', content: '继续' },
        { role: 'assistant', content: 'a\n\nb' },
        { role: 'user', content: '继续' },
        { role: 'system', content: '用中文' },
      ],
    },
  ]);
});

test('a question with nothing but a recording is refused without a request', async () => {
  const { gateway, asked } = service();
  const messages = [ChatMessage.user('听录音', [recording])];
  // The refusal is an ordinary piece of the stream, so a caller that only catches errors would
  // take it for an answer.
  expect(await collect(gateway.generateTextStream(messages))).toEqual(['消息格式验证失败，请检查输入内容']);
  expect(asked).toEqual([]);
});

test('an image anywhere makes the request one with images, which stand before the text', async () => {
  const { gateway, asked } = service();
  // Here the text beside a recording survives, because the photo in the same message can be sent:
  // only the recording is left out. A message with just a photo gets no empty text part, and one
  // with neither disappears.
  const messages = [
    ChatMessage.user('看图', [recording, photo]),
    ChatMessage.user('', [photo]),
    ChatMessage.user('', []),
  ];
  // The caller uses the text method; the photos alone move the request to the 'image' road.
  await collect(gateway.generateTextStream(messages));
  const image = { type: 'image_url', image_url: { url: 'data:image/png;base64,AQI=' } };
  expect(asked).toEqual([
    {
      road: 'image',
      messages: [
        { role: 'user', content: [image, { type: 'text', text: '看图' }] },
        { role: 'user', content: [image] },
      ],
    },
  ]);
});

test('photos are labelled by what they are', async () => {
  const { gateway, asked } = service();
  // Only base64 data is handed over, without a type, so the label has to come from how the data
  // begins. All photos share one message, in the given order, with the instruction last.
  await collect(gateway.extractTextFromImageStream(['iVBORw0KGgoAAAA', '/9j/4AAQ'], '读'));
  const urls = ['data:image/png;base64,iVBORw0KGgoAAAA', 'data:image/jpeg;base64,/9j/4AAQ'];
  const images = urls.map((url) => ({ type: 'image_url', image_url: { url } }));
  expect(asked[0]!.messages).toEqual([{ role: 'user', content: [...images, { type: 'text', text: '读' }] }]);
});

// The promise resolves even when the request fails. Thoughts alone count as no answer, and a
// failure replaces what came before it: '摘' is not part of the last result.
test.each([
  [[textEvent('摘'), textEvent('要')], '摘要'],
  [[], '生成内容失败，请重试。'],
  [[textEvent('<think>想')], '生成内容失败，请重试。'],
  [[textEvent('摘'), { error: true, message: '断了' }], '通义千问API请求失败: 断了'],
])('the whole answer of %j is %s', async (events, answer) => {
  expect(await service(...events).gateway.generateText(question)).toBe(answer);
});
