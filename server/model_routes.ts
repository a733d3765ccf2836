/*
 * Registers two POST routes that stream an answer as event frames, one for text and one for
 * photos. Both share a handler that identifies the student, opens the question and takes frames
 * from the configured model, or from the built-in tutor if there is none. wholeStream puts the
 * connection frame before them and the end frame after them, and turns an error thrown on the way
 * into a frame.
 */
import type { FastifyInstance, FastifyReply } from 'fastify';
import { log } from '@/base/log';
import {
  connectionFrame,
  endFrame,
  endOfConnection,
  errorFrame,
  sendEvents,
  textFrame,
  withLifeSigns,
} from './event_stream';
import type { Intake } from './limits/intake';
import { Questions } from './limits/questions';
import { imageConversation, type Message, textConversation } from './messages';
import { askModel } from './model_endpoint';
import { ModelFailure } from './model_failure';
import { Question } from './question';
import { waitText } from './replies';
import type { BackendSettings } from './settings';
import type { Tokens } from './tokens';
import { tutorAnswer } from './tutor/tutor';
import { typed } from './tutor/typing';

interface Conversation {
  messages: Message[];
}

const megabytes = 1024 * 1024;

export function modelRoutes(app: FastifyInstance, tokens: Tokens, intake: Intake, settings: BackendSettings): void {
  const questions = new Questions(settings);
  const route = (path: string, body: object, bodyLimit: number, model: 'textModel' | 'visionModel') =>
    app.post<{ Body: Conversation }>(
      path,
      {
        schema: { body },
        ...intake.upTo(bodyLimit),
        attachValidation: true,
        config: intake.callsPerStudent(() => settings.questionsPerMinute, 60_000, '你提问得太快了'),
      },
      async (request, reply) => {
        const student = tokens.student(request.headers.authorization).id;
        // attachValidation leaves a body that breaks the schema to this handler, where Fastify
        // would otherwise reply by itself. Such a body may have any shape, hence the careful look
        // at messages.
        if (request.validationError) {
          // A status 400 would tell the student that the question was objectionable.
          const empty = Array.isArray(request.body?.messages) && request.body.messages.length === 0;
          return sendFailure(reply, empty ? 'EMPTY_MESSAGES' : 'INVALID_CONTENT_FORMAT', '消息格式不正确');
        }
        const signal = endOfConnection(reply);
        // The student has already gone. hijack tells Fastify that it has no reply to send, and no
        // question has been opened yet.
        if (signal.aborted) return reply.hijack();
        questions.open(student, request.body.messages, signal);
        const question = new Question(request.body.messages, () => intake.giveBack(request));
        // The request lives as long as the stream and would hold the photos all that time. This
        // has to come after the lines that read the messages from the body.
        request.body = { messages: [] };
        const frames = settings.model
          ? questions.answer(student, askModel(settings.model, settings.model[model], question, signal), signal)
          : tutorFrames(question, settings.tutorPause, signal);
        return sendEvents(reply, withLifeSigns(wholeStream(frames, signal)));
      },
    );
  // More than any model reads.
  route('/api/llm/stream/text-generation', textConversation, 2 * megabytes, 'textModel');
  // Twenty photos as phones send them.
  route('/api/llm/stream/multimodal-generation', imageConversation, 24 * megabytes, 'visionModel');
}

async function* tutorFrames(question: Question, pause: number, signal: AbortSignal): AsyncGenerator<string> {
  const answer = tutorAnswer(question.messages);
  // Only after tutorAnswer has been given the messages, since they are empty from here on. Letting
  // go also calls intake.giveBack, before the slow typing starts rather than after it.
  question.letGo();
  for await (const text of typed(answer, pause, signal)) yield textFrame(text);
  yield textFrame('', 'stop');
}

async function* wholeStream(frames: AsyncIterable<string>, signal: AbortSignal): AsyncGenerator<string> {
  yield connectionFrame;
  try {
    yield* frames;
  } catch (error) {
    // Nobody is left to read a failure, so the stream stops without a log entry and without the
    // end frame.
    if (signal.aborted) return;
    log('❌ 模型服务: ', error);
    yield failureFrame(error);
  }
  yield endFrame;
}

/** The answer has begun by then, if only with signs of life, so that no status can tell of it. */
function failureFrame(error: unknown): string {
  // An error of any other type counts as kind 'other' with no time to wait, and so ends as
  // AI_SERVICE_ERROR.
  const { kind, retryAfter } = error instanceof ModelFailure ? error : new ModelFailure('');
  if (kind === 'refused') return textFrame('', 'content_filter');
  if (kind === 'tooLong') return errorFrame('CONTENT_TOO_LONG', '内容太长，AI读不完');
  // Asking again would bring the same.
  if (kind === 'noPhotos') return errorFrame('PHOTOS_NOT_TAKEN', '现在的AI看不了照片，请把问题打成文字');
  if (kind !== 'busy') {
    // Either true or undefined, never false. The kinds 'other' and 'photoForm' come through here
    // as well and leave it undefined.
    const isUnasked = kind === 'unasked' || undefined;
    return errorFrame('AI_SERVICE_ERROR', 'AI服务暂时不可用，请稍后重试', { retryAfter, isUnasked });
  }
  // explainRefusal gives null or at least 1, never 0, so this test only tells whether the service
  // named a time.
  const time = retryAfter ? `${waitText(retryAfter)}后` : '稍后';
  return errorFrame('TOO_MANY_REQUESTS', `AI服务正忙，请${time}重试`, { retryAfter });
}

async function* single(frame: string): AsyncGenerator<string> {
  yield frame;
}

/**
 * A stream of one error frame, without the connection and end frames that wholeStream adds.
 */
const sendFailure = (reply: FastifyReply, code: string, message: string) =>
  sendEvents(reply, single(errorFrame(code, message)));
