export type Part = { type: 'text'; text: string } | { type: 'image_url'; image_url: { url: string } };

export interface Message {
  role: 'system' | 'user' | 'assistant';
  content: string | Part[];
}

const text = { type: 'string' };
const role = { enum: ['system', 'user', 'assistant'] };
const part = {
  type: 'object',
  required: ['type'],
  oneOf: [
    { properties: { type: { const: 'text' }, text }, required: ['text'] },
    {
      properties: {
        type: { const: 'image_url' },
        image_url: {
          type: 'object',
          properties: { url: { type: 'string', pattern: '^data:image/' } },
          required: ['url'],
        },
      },
      required: ['image_url'],
    },
  ],
};
const conversation = (content: object) => ({
  type: 'object',
  required: ['messages'],
  properties: {
    messages: {
      type: 'array',
      minItems: 1,
      items: { type: 'object', required: ['role', 'content'], properties: { role, content } },
    },
    temperature: { type: 'number', minimum: 0, maximum: 2 },
    top_p: { type: 'number', minimum: 0, maximum: 1 },
  },
});

export const textConversation = conversation(text);
export const imageConversation = conversation({ anyOf: [text, { type: 'array', minItems: 1, items: part }] });

export const textOf = ({ content }: Message) =>
  typeof content === 'string' ? content : content.map((entry) => (entry.type === 'text' ? entry.text : '')).join('');

export const imagesOf = ({ content }: Message) =>
  typeof content === 'string'
    ? []
    : content.flatMap((entry) => (entry.type === 'image_url' ? entry.image_url.url : []));
