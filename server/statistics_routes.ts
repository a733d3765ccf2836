/*
 * Takes batches of study events and stores the sound ones. A fault in the batch itself refuses the
 * whole request and names the field; a fault in one event only raises failed_count. The three
 * counts of an answer always add up to the number of events sent. The keys of eventNames are also
 * the event types accepted here, so a new kind has to be entered there before it can be stored.
 */
import type { FastifyInstance } from 'fastify';
import type { Intake } from './limits/intake';
import { failure, success } from './replies';
import type { Store, StudyEvent } from './store';
import type { Tokens } from './tokens';

/** Every kind of study event, with its name on the page of a share. */
export const eventNames: Record<string, string> = {
  focus_complete: '完成专注',
  focus_cancel: '中断专注',
  note_create: '新建笔记',
  note_update: '更新笔记',
  flashcard_create: '新建题卡',
  flashcard_complete: '答对题卡',
  flashcard_error: '答错题卡',
  study_session_start: '开始学习',
  study_session_end: '结束学习',
  study_room_create: '创建学习室',
  study_room_join: '加入学习室',
  study_room_complete: '完成学习室',
  study_room_leave: '离开学习室',
};

const name = { type: 'string', minLength: 1, maxLength: 200 };
const event = {
  type: 'object',
  required: ['client_event_id', 'event_type', 'event_date', 'event_data', 'created_at'],
  properties: {
    client_event_id: name,
    event_type: { enum: Object.keys(eventNames) },
    event_date: { type: 'string', pattern: '^\\d{4}-\\d{2}-\\d{2}$' },
    event_data: { type: 'object' },
    created_at: { type: 'string', pattern: '^\\d{4}-\\d{2}-\\d{2}T[\\d:.]+Z$' },
  },
};
/**
 * Says nothing of what the list holds. With the event schema in here, one wrong event would refuse
 * all.
 */
const batch = {
  type: 'object',
  required: ['user_id', 'events', 'batch_id', 'client_info'],
  properties: {
    user_id: name,
    events: { type: 'array' },
    batch_id: name,
    client_info: { type: 'object' },
  },
};

/** Phones send fifty at a time. */
const uploadLimit = 256 * 1024;
/** Of what one event tells, in bytes. */
const longestData = 2000;

export function statisticsRoutes(app: FastifyInstance, store: Store, tokens: Tokens, intake: Intake): void {
  app.post<{ Body: { user_id: string; events: StudyEvent[] } }>(
    '/api/statistics/events/batch',
    { schema: { body: batch }, attachValidation: true, ...intake.upTo(uploadLimit) },
    (request, reply) => {
      const student = tokens.student(request.headers.authorization);
      // With attachValidation a body that fails the schema still gets here, so validationError
      // must be looked at before the body is used.
      const { validationError, body } = request;
      const wrong = validationError
        ? (validationError.validation[0]?.instancePath ?? '')
        : body.user_id === student.id
          ? null
          : '/user_id';
      if (wrong !== null) {
        // A missing field is reported for the body as a whole, with an empty path, and goes out as
        // "/". Therefore the condition asks for null and not for an empty text.
        const details = { code: 'INVALID_INPUT', field_errors: { [wrong || '/']: '内容不正确' } };
        return reply.code(400).send(failure('统计数据不正确', details));
      }
      // A wrong event must not hold up the others: the application sends the oldest first, for ever.
      const isSound = request.compileValidationSchema(event);
      // The schema comes first, so that only an object is measured. The limit is in bytes: a
      // Chinese character usually takes three.
      const sound = body.events.filter(
        (sent) => isSound(sent) && Buffer.byteLength(JSON.stringify(sent.event_data)) <= longestData,
      );
      // An id that comes twice in one batch is added once and counts as one duplicate.
      const added = store.addEvents(student.id, sound);
      return success({
        processed_count: added,
        duplicated_count: sound.length - added,
        failed_count: body.events.length - sound.length,
      });
    },
  );
}
