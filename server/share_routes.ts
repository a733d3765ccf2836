/*
 * One route stores a share for a signed-in student and answers with its link and passcode; the
 * other shows the student's event counts to whoever brings both. The stored row carries the limits
 * from one to the other: an end time, and a number of views that goes down with each passcode
 * sent. The counts are read when the page opens, so it shows the figures of that moment and not
 * those of the share's creation.
 */
import { randomBytes, randomInt } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import type { Intake } from './limits/intake';
import { SteadyDates } from './passed_time';
import { plainPage } from './plain_page';
import { success } from './replies';
import { eventNames } from './statistics_routes';
import type { Store } from './store';
import type { Tokens } from './tokens';

interface ShareRequest {
  title: string;
  expiresIn: number;
  maxViews: number;
}

const shareRequest = {
  type: 'object',
  required: ['title', 'expiresIn', 'maxViews'],
  properties: {
    title: { type: 'string', minLength: 1, maxLength: 200 },
    expiresIn: { type: 'integer', minimum: 1, maximum: 366 * 86_400 },
    maxViews: { type: 'integer', minimum: 1, maximum: 100_000 },
  },
};

const day = 86_400_000;

/** Links to a student's figures, and the page behind such a link. */
export function shareRoutes(app: FastifyInstance, store: Store, tokens: Tokens, intake: Intake): void {
  const dates = new SteadyDates();
  const options = {
    schema: { body: shareRequest },
    config: intake.callsPerStudent(() => 100, day, '你今天分享得太多了'),
  };
  app.post<{ Body: ShareRequest }>('/api/shares/statistics', options, (request) => {
    const student = tokens.student(request.headers.authorization);
    const { title, expiresIn, maxViews } = request.body;
    // Expired rows are cleared out here, with each new share. The page doesn't rely on that and
    // checks the end itself.
    store.deleteSharesBefore(dates.longAgo());
    const code = randomBytes(9).toString('base64url');
    // The upper bound is excluded, so six digits are enough. It stays a text because leading zeros
    // count: 42 becomes "000042", and the page compares it with the text from the address.
    const passcode = String(randomInt(1_000_000)).padStart(6, '0');
    const expiresAt = dates.end(expiresIn * 1000);
    store.saveShare({
      code,
      student_id: student.id,
      passcode,
      title,
      expires_at: expiresAt,
      views_left: maxViews,
    });
    const shareUrl = `${request.protocol}://${request.host}/shares/${code}`;
    return success({
      shareCode: code,
      passcode,
      shareUrl,
      qrCodeData: shareUrl,
      expiresAt: new Date(expiresAt).toISOString(),
    });
  });

  app.get<{ Params: { code: string }; Querystring: { passcode?: string } }>('/shares/:code', (request, reply) => {
    const share = store.share(request.params.code);
    const page = (title: string, content: string) => plainPage(reply, title, content);
    reply.header('cache-control', 'no-store');
    // An unknown code, a past end and used-up views get the same answer, so the visitor can't tell
    // them apart.
    if (!share || dates.left(share.expires_at) <= 0 || share.views_left <= 0) {
      reply.code(404);
      return page('分享已失效', '<p>这个分享不存在或已过期。</p>');
    }
    const { passcode } = request.query;
    // Opening the bare link costs no view; only an attempt with a passcode does.
    if (passcode === undefined) return page('学习数据分享', passcodeForm);
    // A wrong passcode uses up a view too, so that it cannot be found by trying.
    store.saveShare({ ...share, views_left: share.views_left - 1 });
    if (passcode !== share.passcode) return page('学习数据分享', `<p>访问口令不正确。</p>${passcodeForm}`);
    const rows = [...store.eventCounts(share.student_id)].map(
      ([type, count]) => `<tr><th>${eventNames[type]}</th><td>${count} 次</td></tr>`,
    );
    return page(
      escapeHtml(share.title),
      rows.length ? `<table>${rows.join('')}</table>` : '<p>还没有上传的学习数据。</p>',
    );
  });
}

/**
 * Without action and method the browser sends this form as a GET to the same address, with the
 * input as "?passcode=", which is where the route reads it.
 */
const passcodeForm = `<form><label>访问口令 <input name="passcode" inputmode="numeric" autocomplete="off" required></label>
  <button>查看</button></form>`;

/**
 * Turns the characters that mean something in HTML into numeric references: "<" has the code 60
 * and becomes "&#60;".
 */
function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}
