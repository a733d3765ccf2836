import { toBase64 } from '@/base/base64';
import type { ModelMessage, ModelMessagePart } from '@/core/network/api_client';
import { type Attachment, type ChatMessage, FileAttachment, MessageOrigin } from '@/models/chat_message';

const roles = {
  [MessageOrigin.user]: 'user',
  [MessageOrigin.system]: 'system',
  [MessageOrigin.llm]: 'assistant',
} as const;

const isImage = (attachment: Attachment): attachment is FileAttachment =>
  attachment instanceof FileAttachment && attachment.mimeType.startsWith('image/');

export const hasImages = (messages: readonly ChatMessage[]): boolean =>
  messages.some(({ attachments }) => attachments.some(isImage));

/**
 * The conversation for the text model: messages with attachments stay out, and what was said before is said once.
 * Only the newest question always goes, in its own place, or a second "继续" would never arrive.
 */
export function textMessages(messages: readonly ChatMessage[], systemPrompt = ''): ModelMessage[] {
  const said = new Set<string>();
  const prepared: ModelMessage[] = [];
  const newest = messages.findLast(({ origin }) => origin === MessageOrigin.user);
  if (systemPrompt) {
    prepared.push({ role: 'system', content: clean(systemPrompt) });
    said.add(`system:${systemPrompt}`);
  }
  for (const message of messages) {
    const content = clean(message.text ?? '');
    const role = roles[message.origin];
    const key = `${role}:${content}`;
    if (content === '' || message.attachments.length > 0) continue;
    if (said.has(key) && message !== newest) continue;
    said.add(key);
    prepared.push({ role, content });
  }
  return prepared;
}

/** The conversation for the model that sees: texts as they are, images before the text of their message. */
export function multimodalMessages(messages: readonly ChatMessage[], systemPrompt = ''): ModelMessage[] {
  const prepared: ModelMessage[] = systemPrompt ? [{ role: 'system', content: systemPrompt }] : [];
  for (const { origin, text, attachments } of messages) {
    const role = roles[origin];
    if (attachments.length === 0) {
      if (text) prepared.push({ role, content: text });
      continue;
    }
    const parts = attachments.filter(isImage).map(({ mimeType, data }) => imagePart(mimeType, toBase64(data)));
    if (text) parts.push({ type: 'text', text });
    if (parts.length > 0) prepared.push({ role, content: parts });
  }
  return prepared;
}

/** One question about pictures given as Base64. */
export function photoQuestion(base64Images: readonly string[], prompt: string): ModelMessage {
  const images = base64Images.map((image) => imagePart(typeOf(image), image));
  return { role: 'user', content: [...images, { type: 'text', text: prompt }] };
}

const imagePart = (mimeType: string, base64: string): ModelMessagePart => ({
  type: 'image_url',
  image_url: { url: `data:${mimeType};base64,${base64}` },
});

/** Cropped pictures are PNG files, and a strict model refuses a picture under a wrong label. */
const typeOf = (base64: string) => (base64.startsWith('iVBORw0KGgo') ? 'image/png' : 'image/jpeg');

const clean = (text: string): string =>
  text
    .trim()
    .replace(/\n{3,}/g, '\n\n')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what has to go
    .replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/g, '');
