/*
 * Checks how service replies and network errors become a ModelFailure. One table sends status and
 * body through explainRefusal and matches the message, the next compares the kind of failure, and
 * the last the seconds left until a retry. The two model descriptions below differ only in whether
 * photos were sent, which decides if the photo patterns are tried at all.
 */
import { expect, test } from 'vitest';
import { explainError, explainRefusal } from './model_failure';

const text = { name: 'small', hasKey: true, hasPhotos: false };
const photo = { ...text, hasPhotos: true };

// What services say, and what somebody has to know who has just connected one.
test.each([
  [401, 'Incorrect API key provided: sk-***', text, 'refuses the key in MODEL_API_KEY'],
  [401, 'Unauthorized', { ...text, hasKey: false }, 'wants a MODEL_API_KEY'],
  [402, 'Payment Required', text, 'account with the model service is empty'],
  [403, '{"code":"Arrearage","message":"Access denied, your account is in arrears"}', text, 'account .* is empty'],
  [429, 'You exceeded your current quota, please check your plan', text, 'account .* is empty'],
  [429, 'Rate limit reached for requests', text, 'asked too much'],
  [404, 'model "small" not found, try pulling it first', text, 'knows no model "small"'],
  [400, 'The model `small` does not exist or you do not have access to it.', text, 'knows no model "small"'],
  [301, 'Moved Permanently', text, 'begin with "https://"'],
  [404, '404 page not found', text, 'MODEL_BASE_URL, which often ends in "/v1"'],
  [405, '<html>Method Not Allowed</html>', text, 'MODEL_BASE_URL, which often ends in "/v1"'],
  [400, 'unknown variant `image_url`, expected `text`', photo, 'MODEL_VISION_NAME'],
  [400, 'This model does not support image input', photo, 'MODEL_VISION_NAME'],
  [400, "messages[0]: 'content' must be a string", photo, 'MODEL_VISION_NAME'],
  [400, "This model's maximum context length is 8192 tokens", text, 'question is too long'],
  [413, 'Request Entity Too Large', photo, 'question is too long'],
  [400, 'Image size exceeds the maximum of 10MB', photo, 'question is too long'],
  [403, 'Country, region, or territory not supported', text, 'does not let this key or place in'],
  [400, 'Content Exists Risk', text, 'objects to the question'],
  [400, '{"code":"data_inspection_failed"}', text, 'objects to the question'],
  [451, '输入内容包含敏感信息', text, 'objects to the question'],
  [500, 'Internal Server Error', text, 'has failed'],
])('%i %s', (status, said, model, words) => {
  // The words are pattern source, so `.*` in a row is a wildcard, and the `$` demands that the
  // message end with the status, as in "(status 402)". Several rows hang on the order of checks in
  // explainRefusal: a 429 that speaks of a quota is an empty account, because that pattern is
  // tried before the status.
  expect(explainRefusal({ status, text: said }, model).message).toMatch(
    new RegExp(`${words}.* \\(status ${status}\\)$`),
  );
});

// The failures are built while the table is, and `$message` takes each title from them. The last
// row also fits the pattern for models without photos, so it holds only while photoForm is tested
// first.
test.each([
  [explainError({ name: 'Error', code: 'ECONNREFUSED' }), 'unasked'],
  [explainError({ name: 'Error', code: 'ECONNRESET' }), 'other'],
  [explainRefusal({ status: 429, text: 'You exceeded your current quota' }, text), 'unasked'],
  [explainRefusal({ status: 403, text: 'Invalid API key' }, text), 'unasked'],
  [explainRefusal({ status: 502, text: '<html>Bad Gateway' }, text), 'unasked'],
  [explainRefusal({ status: 500, text: 'Internal Server Error' }, text), 'other'],
  [explainRefusal({ status: 400, text: 'Invalid base64 image_url' }, photo), 'photoForm'],
])('whether a model has heard the question: $message', ({ kind }, expected) => {
  expect(kind).toBe(expected);
});

// With a date from the service, 08:01:00 less 08:00:00 gives 60, whatever the clock here shows.
// Without one the clock here counts; toUTCString drops the milliseconds and the run takes time, so
// closeTo with -1 allows a difference below 5. A moment in the past and an unreadable word both
// give null.
test.each<[string, unknown, string?]>([
  ['30', 30],
  ['Sat, 02 Jan 2027 08:01:00 GMT', 60, 'Sat, 02 Jan 2027 08:00:00 GMT'],
  [new Date(Date.now() + 60_000).toUTCString(), expect.closeTo(60, -1)],
  [new Date(0).toUTCString(), null],
  ['soon', null],
])('a service that wants to be asked again at %s', (retryAfter, seconds, date) => {
  const { kind, retryAfter: left } = explainRefusal({ status: 429, text: '', retryAfter, date }, text);
  expect([kind, left]).toEqual(['busy', seconds]);
});
