import type { FastifyInstance } from 'fastify';
import { type Accounts, userOf, WrongCode } from './accounts';
import { type Intake, tooOften } from './limits/intake';
import { success, TooMuch } from './replies';
import type { BackendSettings } from './settings';
import type { Tokens } from './tokens';

const text = { type: 'string' };
/** Longer than any name may be, so that the refusal can say so. */
const name = { type: 'string', maxLength: 200 };
const body = (properties: object, required = Object.keys(properties)) => ({
  schema: { body: { type: 'object', properties, required } },
});

/** An avatar travels inside the profile, as 1.4 MB of text at most. */
const profileLimit = 2 * 1024 * 1024;

export function accountRoutes(
  app: FastifyInstance,
  accounts: Accounts,
  tokens: Tokens,
  intake: Intake,
  settings: BackendSettings,
): void {
  // A whole school may share one address, so it never waits longer than a minute.
  const rateLimit = {
    max: () => settings.smsPerMinute,
    timeWindow: 60_000,
    errorResponseBuilder: tooOften('请求过于频繁'),
  };
  app.post<{ Body: { phone: string } }>(
    '/api/user/send-verification-code',
    { ...body({ phone: text }), config: { rateLimit } },
    (request) => {
      accounts.sendCode(request.body.phone);
      return success();
    },
  );

  // Counted by address, not by number: nobody's guesses keep the owner of a number out.
  const wrongCodes = app.createRateLimit({ max: () => settings.wrongCodesPerHour, timeWindow: 3_600_000 });
  app.post<{ Body: { phone: string; verificationCode: string } }>(
    '/api/user/login',
    body({ phone: text, verificationCode: text }),
    async (request) => {
      const guesses = await wrongCodes(request, { increment: false });
      if (!guesses.isAllowed && guesses.isExceeded) throw new TooMuch('验证码错误次数过多', guesses.ttlInSeconds);
      try {
        return success(accounts.login(request.body.phone, request.body.verificationCode, request.ip));
      } catch (error) {
        if (error instanceof WrongCode) await wrongCodes(request);
        throw error;
      }
    },
  );

  app.get('/api/user/me', (request) => success(userOf(tokens.student(request.headers.authorization))));

  app.put<{ Body: { nickname?: string; avatar?: string } }>(
    '/api/user/profile',
    { ...intake.upTo(profileLimit), ...body({ nickname: name, avatar: text }, []) },
    (request) => {
      const student = tokens.student(request.headers.authorization);
      return success(userOf(accounts.updateProfile(student, request.body)));
    },
  );

  app.post<{ Body: { refreshToken: string } }>('/api/auth/smart-refresh', body({ refreshToken: text }), (request) =>
    success(tokens.refresh(request.body.refreshToken)),
  );

  // Never refused: after a refusal the application would repeat the call with the same old tokens and then sign out.
  app.post<{ Body: { accessToken?: string; refreshToken?: string } }>(
    '/api/auth/token-status',
    body({ accessToken: text, refreshToken: text }, []),
    (request) => success(tokens.status(request.body.accessToken, request.body.refreshToken)),
  );

  app.post('/api/auth/logout', (request) => {
    tokens.signOut(request.headers.authorization);
    return success();
  });
}
