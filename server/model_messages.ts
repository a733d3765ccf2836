import { imagesOf, type Message, type Part, textOf } from './messages';

interface Turn {
  role: 'user' | 'assistant';
  images: string[];
  texts: string[];
}

/**
 * The conversation as every model takes it. Some know instructions only as the first message, some none at all, and some
 * want questions and answers to take turns, beginning with a question. So the instructions stand in the newest question,
 * on the side of it on which they stood, and neighbours of one role are one message.
 */
export function modelMessages(messages: readonly Message[]): Message[] {
  const newest = messages.findLastIndex(({ role }) => role === 'user');
  const past = messages.slice(0, newest);
  const said = past.filter(({ role }) => role !== 'system');
  const instructions = past.filter(({ role }) => role === 'system');
  const turns: Turn[] = [];
  for (const message of [...said, ...instructions, ...messages.slice(newest)]) {
    const role = message.role === 'assistant' ? 'assistant' : 'user';
    // An answer whose question is no longer sent.
    if (role === 'assistant' && turns.length === 0) continue;
    if (turns.at(-1)?.role !== role) turns.push({ role, images: [], texts: [] });
    const turn = turns.at(-1)!;
    turn.images.push(...imagesOf(message));
    turn.texts.push(textOf(message));
  }
  return turns.map(({ role, images, texts }) => ({ role, content: contentOf(images, texts) }));
}

/** Some services want a photo as Base64 alone, without the words before it that name its kind. */
export const withBarePhotos = (messages: readonly Message[]): Message[] =>
  messages.map(({ role, content }) => ({
    role,
    content: typeof content === 'string' ? content : content.map(barePhoto),
  }));

const barePhoto = (part: Part): Part =>
  part.type === 'text' ? part : { ...part, image_url: { url: part.image_url.url.replace(/^data:[^,]*,/, '') } };

/** Models for texts alone know no parts. */
function contentOf(images: readonly string[], texts: readonly string[]): string | Part[] {
  const text = texts.filter((part) => part !== '').join('\n\n');
  const parts: Part[] = images.map((url) => ({ type: 'image_url', image_url: { url } }));
  if (parts.length === 0) return text;
  return text === '' ? parts : [...parts, { type: 'text', text }];
}
