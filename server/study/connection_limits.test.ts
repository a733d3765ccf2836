import { io } from 'socket.io-client';
import { beforeEach, expect, test } from 'vitest';
import { type Backend, createBackend } from '../backend';
import { call } from '../test_client';

let backend: Backend;

beforeEach(async () => {
  backend = await createBackend();
  await backend.listen();
  return () => backend.close();
});

const path = '/socket.io/?EIO=4&transport=polling';
/** A connection of somebody who hasn't signed in. */
const open = async (): Promise<string> => JSON.parse((await call(backend, path)).text.slice(1)).sid;
/** Answers whether the connection is still open. */
const send = async (connection: string, messages: string[]) => {
  const request = { method: 'POST', body: messages.join('\x1e') };
  return (await fetch(`${backend.url}${path}&sid=${connection}`, request)).ok;
};
const signOfLife = ['3'];

test('whoever tries without end to get in is cut off', async () => {
  const connection = await open();
  const guess = '40/study,{"token":"guess"}';
  await send(connection, Array(100).fill(guess));
  expect(await send(connection, signOfLife)).toBe(true);
  await send(connection, Array(1000).fill(guess));
  expect(await send(connection, signOfLife)).toBe(false);
});

test('thousands who connect and never sign in make room for each other, and cost no student the connection', async () => {
  const { accessToken: token } = backend.signIn().tokens;
  const phone = io(`${backend.url}/study`, { auth: { token }, forceNew: true, reconnection: false });
  await new Promise<void>((resolve) => phone.once('connect', resolve));
  const first = await open();
  for (let round = 0; round < 50; round++) await Promise.all(Array.from({ length: 100 }, open));
  expect(await send(first, signOfLife)).toBe(false);
  expect(await send(await open(), signOfLife)).toBe(true);
  expect(phone.connected).toBe(true);
  phone.disconnect();
});
