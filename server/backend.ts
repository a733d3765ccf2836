import compress from '@fastify/compress';
import helmet from '@fastify/helmet';
import rateLimit from '@fastify/rate-limit';
import Fastify, { type FastifyInstance } from 'fastify';
import { accountRoutes } from './account_routes';
import { Accounts } from './accounts';
import { Controls } from './controls';
import { allowLocalOrigins } from './cors';
import { Intake, readJson, usualBodyLimit } from './limits/intake';
import { CallCounts } from './limits/tally';
import { takeTurns } from './limits/turns';
import { modelRoutes } from './model_routes';
import { keepPacked } from './packed_files';
import { replyToError } from './replies';
import { type BackendSettings, defaultSettings } from './settings';
import { shareRoutes } from './share_routes';
import { serveSite } from './site';
import { statisticsRoutes } from './statistics_routes';
import { Store } from './store';
import { StudyRooms } from './study/study_rooms';
import { studyRoutes } from './study/study_routes';
import { studySockets } from './study/study_sockets';
import { VoicePasses } from './study/voice_passes';
import { Tokens } from './tokens';

/** The whole backend on one address. Tests steer it through `controls` and change `settings` while it runs. */
export class Backend {
  readonly controls = new Controls();
  #url = '';

  constructor(
    readonly settings: BackendSettings,
    private readonly _app: FastifyInstance,
    private readonly _store: Store,
    private readonly _accounts: Accounts,
  ) {}

  /** Address without a slash at its end, known once the backend listens. */
  get url(): string {
    return this.#url;
  }

  /** Listens on this port, or on a free one, and answers the address. */
  async listen(port = 0): Promise<string> {
    // A whole school opens the application at once. Whoever finds no place in this queue comes back only seconds later.
    this.#url = await this._app.listen({ port, host: this.settings.host, backlog: 4096 });
    return this.#url;
  }

  /** What a successful login answers, without the way through the SMS code. */
  signIn(phone = '13800138000') {
    return this._accounts.signIn(phone);
  }

  async close(): Promise<void> {
    await this._app.close();
    this._store.close();
  }
}

export async function createBackend(changes: Partial<BackendSettings> = {}): Promise<Backend> {
  const settings = { ...defaultSettings, ...changes };
  const store = new Store(settings.dataFile);
  const tokens = new Tokens(store, settings);
  const accounts = new Accounts(store, tokens, settings);
  const app = Fastify({
    // Streams may be open for minutes.
    forceCloseConnections: true,
    // Of a phone whose network is gone nothing comes, not even a farewell. Streams give a sign of life more often.
    connectionTimeout: 120_000,
    // A server with a certificate stands on the same machine, and knows who asks and by which address.
    trustProxy: 'loopback',
    bodyLimit: usualBodyLimit,
    ajv: { customOptions: { coerceTypes: false, removeAdditional: false } },
  });
  const backend = new Backend(settings, app, store, accounts);
  app.setErrorHandler(replyToError);
  await protect(app);
  readJson(app);
  allowLocalOrigins(app);
  if (settings.testControls) backend.controls.install(app);
  takeTurns(app, tokens);
  const intake = new Intake(tokens);
  accountRoutes(app, accounts, tokens, intake, settings);
  statisticsRoutes(app, store, tokens, intake);
  shareRoutes(app, store, tokens, intake);
  modelRoutes(app, tokens, intake, settings);
  const rooms = new StudyRooms(store.rooms, settings);
  const passes = new VoicePasses(tokens, settings, rooms);
  studyRoutes(app, rooms, passes, tokens, intake);
  studySockets(app, rooms, passes, tokens);
  app.addHook('onClose', async () => rooms.close());
  // The update service, under the base path that its own host has too.
  app.get('/api/v1/app/paperlark/version/check', () => ({ success: true, has_update: false }));
  await serveSite(app, settings.staticFolder);
  return backend;
}

async function protect(app: FastifyInstance): Promise<void> {
  // Each page has its own policy, and encryption is up to whoever puts a server with a certificate before this one.
  await app.register(helmet, { contentSecurityPolicy: false, strictTransportSecurity: false });
  // Not the model's answers: they would arrive in lumps. Nor is anything unpacked that somebody sends.
  const customTypes = /^text\/(?!event-stream)|javascript|json|svg|wasm/;
  keepPacked(app, customTypes);
  await app.register(compress, { customTypes, globalDecompression: false });
  await app.register(rateLimit, { global: false, store: CallCounts });
  app.addHook('onRequest', async (request, reply) => {
    // What the interface answers is one student's.
    if (request.url.startsWith('/api/')) reply.header('cache-control', 'no-store');
  });
}
