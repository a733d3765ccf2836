/*
 * Checks how a transport failure becomes the code, message and category of an `ApiError`. Each row
 * builds one failure, with or without a server's answer, and only those three fields are compared.
 */
import { expect, test } from 'vitest';
import { TransportError } from '../network/http_client';
import { ApiError } from './api_error';

const refused = (status: number, data: unknown) =>
  new TransportError('status', `服务器响应异常(${status})`, { status, data });

// The 401 row pins the status outweighing a code that means `network`. The 504 text holds both
// `timeout` and `not found`, so it pins which check comes first.
test.each([
  [refused(500, { message: '坏了' }), 'NETWORK_ERROR', '坏了', 'network'],
  [refused(500, { errorCode: 'GET_MODELS_ERROR' }), 'GET_MODELS_ERROR', '服务暂时不可用，请稍后重试', 'system'],
  [refused(401, { code: 'NETWORK_ERROR' }), 'NETWORK_ERROR', '服务暂时不可用，请稍后重试', 'authentication'],
  [refused(504, 'Gateway TIMEOUT, not found'), 'NETWORK_TIMEOUT', '服务暂时不可用，请稍后重试', 'network'],
  [refused(404, 'Not Found'), 'NOT_FOUND', '请求的资源不存在', 'other'],
  [refused(502, '<html>Bad Gateway</html>'), 'NETWORK_ERROR', '服务暂时不可用，请稍后重试', 'network'],
  [refused(500, '长'.repeat(200)), 'NETWORK_ERROR', '长'.repeat(200), 'network'],
  [refused(500, '长'.repeat(201)), 'NETWORK_ERROR', `${'长'.repeat(200)}...`, 'network'],
  [refused(500, null), 'BAD_RESPONSE', '服务器响应异常(500)', 'other'],
  [new TransportError('timeout', '响应超时，请稍后重试'), 'RECEIVE_TIMEOUT', '响应超时，请稍后重试', 'other'],
  [new TransportError('connection', '无法连接到服务器'), 'CONNECTION_ERROR', '无法连接到服务器', 'network'],
])('%s', (failure, code, message, category) => {
  expect(ApiError.fromTransportException(failure)).toMatchObject({ code, message, category });
});
