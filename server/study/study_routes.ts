import type { FastifyInstance, FastifyRequest } from 'fastify';
import { StudyRoomVisibility } from '@/models/study_room_model';
import type { Intake } from '../limits/intake';
import { success } from '../replies';
import type { Tokens } from '../tokens';
import type { Avatar } from './room_seats';
import type { NewRoom, StudyRooms } from './study_rooms';
import type { VoicePasses } from './voice_passes';

const text = { type: 'string' };
const between = (minimum: number, maximum: number) => ({ type: 'integer', minimum, maximum });

const newRoom = {
  type: 'object',
  required: ['maxMembers', 'schedule'],
  properties: {
    name: { type: 'string', maxLength: 50 },
    visibility: { enum: Object.keys(StudyRoomVisibility) },
    maxMembers: between(1, 9),
    schedule: {
      type: 'object',
      required: ['focusMinutes', 'breakMinutes', 'cycles'],
      properties: { focusMinutes: between(1, 180), breakMinutes: between(1, 60), cycles: between(1, 6) },
    },
  },
};

const day = 86_400_000;

type RoomRequest = FastifyRequest<{ Params: { id: string } }>;

export function studyRoutes(
  app: FastifyInstance,
  rooms: StudyRooms,
  passes: VoicePasses,
  tokens: Tokens,
  intake: Intake,
): void {
  const studentOf = (request: FastifyRequest) => tokens.student(request.headers.authorization);
  const path = '/api/study-rooms';

  app.get(path, (request) => success(rooms.list(studentOf(request))));
  const config = intake.callsPerStudent(() => 200, day, '你今天开的自习室太多了');
  app.post<{ Body: NewRoom }>(path, { schema: { body: newRoom }, config }, (request) =>
    success(rooms.create(studentOf(request), request.body)),
  );
  app.get(`${path}/:id`, (request: RoomRequest) => success(rooms.details(studentOf(request), request.params.id)));
  app.get(`${path}/:id/my-info`, (request: RoomRequest) =>
    success(rooms.ownRecord(studentOf(request), request.params.id)),
  );
  app.post<{ Params: { id: string }; Body: Avatar }>(
    `${path}/:id/join`,
    { schema: { body: { type: 'object', properties: { avatarType: text, avatarData: text } } } },
    (request) => success(rooms.join(studentOf(request), request.params.id, request.body)),
  );
  app.post(`${path}/:id/start`, (request: RoomRequest) => success(rooms.start(studentOf(request), request.params.id)));
  app.post(`${path}/:id/close`, (request: RoomRequest) => success(rooms.end(studentOf(request), request.params.id)));
  app.post(`${path}/:id/reactivate`, { config }, (request: RoomRequest) =>
    success(rooms.reopen(studentOf(request), request.params.id)),
  );
  app.post(`${path}/:id/leave`, (request: RoomRequest) => {
    rooms.leave(studentOf(request), request.params.id);
    return success({});
  });
  app.get(`${path}/:id/note-quota`, (request: RoomRequest) =>
    success(rooms.noteQuota(studentOf(request), request.params.id)),
  );
  // Room and cycle are those of the student, whatever the request names.
  app.post(`${path}/:id/voice-token`, (request: RoomRequest) =>
    success(passes.issue(tokens.signInOf(request.headers.authorization), request.params.id)),
  );
}
