import type { FastifyInstance, FastifyReply } from 'fastify';
import { log } from '@/base/log';
import { connectionFrame, endFrame, endOfConnection, errorFrame, sendEvents, textFrame } from './event_stream';
import { imageConversation, type Message, textConversation } from './messages';
import { askModel, ModelFailure } from './model_endpoint';
import { Refusal } from './replies';
import type { BackendSettings } from './settings';
import type { Tokens } from './tokens';
import { tutorAnswer } from './tutor/tutor';
import { typed } from './tutor/typing';

interface Conversation {
  messages: Message[];
  temperature?: number;
  top_p?: number;
}

const megabytes = 1024 * 1024;

export function modelRoutes(app: FastifyInstance, tokens: Tokens, settings: BackendSettings): void {
  const route = (path: string, body: object, bodyLimit: number, model: 'textModel' | 'visionModel') =>
    app.post<{ Body: Conversation }>(
      path,
      { schema: { body }, ...tokens.studentsMaySend(bodyLimit), attachValidation: true },
      async (request, reply) => {
        tokens.student(request.headers.authorization);
        if (request.validationError) {
          // A status 400 would tell the student that the question was objectionable.
          const empty = Array.isArray(request.body?.messages) && request.body.messages.length === 0;
          return sendFailure(reply, empty ? 'EMPTY_MESSAGES' : 'INVALID_CONTENT_FORMAT', '消息格式不正确');
        }
        const signal = endOfConnection(reply);
        const { messages, ...options } = request.body;
        try {
          const frames = settings.model
            ? await askModel(settings.model, settings.model[model], messages, options, signal)
            : textFrames(typed(tutorAnswer(messages), settings.tutorPause, signal));
          return sendEvents(reply, wholeStream(frames, signal));
        } catch (error) {
          if (error instanceof ModelFailure && error.refused) throw new Refusal('内容不合规', 400);
          if (!signal.aborted) log('❌ 模型服务不可用: ', error);
          return sendFailure(reply, 'AI_SERVICE_ERROR', 'AI服务暂时不可用，请稍后重试');
        }
      },
    );
  route('/api/llm/stream/text-generation', textConversation, 4 * megabytes, 'textModel');
  // Three uncompressed photos.
  route('/api/llm/stream/multimodal-generation', imageConversation, 64 * megabytes, 'visionModel');
}

async function* textFrames(texts: AsyncIterable<string>): AsyncGenerator<string> {
  for await (const text of texts) yield textFrame(text);
  yield textFrame('', 'stop');
}

async function* wholeStream(frames: AsyncIterable<string>, signal: AbortSignal): AsyncGenerator<string> {
  yield connectionFrame;
  try {
    yield* frames;
  } catch (error) {
    if (signal.aborted) return;
    log('❌ 模型的回答中断: ', error);
    yield errorFrame('AI_SERVICE_ERROR', 'AI服务的回答中断，请重试');
    return;
  }
  yield endFrame;
}

async function* single(frame: string): AsyncGenerator<string> {
  yield frame;
}

const sendFailure = (reply: FastifyReply, code: string, message: string) =>
  sendEvents(reply, single(errorFrame(code, message)));
