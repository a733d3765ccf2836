/*
 * Tests when the backend cuts off connections that send too much, never sign in or never read.
 * Each test gets a fresh backend and speaks to it mostly in hand-written packets over HTTP
 * polling: one helper opens a connection, another also signs it in, and a third posts a batch and
 * tells whether the backend still takes it. These connections never poll for answers, so answers
 * pile up on the backend.
 */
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
  // Polling separates packets by this character, so one request carries hundreds. For a closed
  // connection the backend answers with an error status.
  const request = { method: 'POST', body: messages.join('\x1e') };
  return (await fetch(`${backend.url}${path}&sid=${connection}`, request)).ok;
};
const signOfLife = ['3'];

/** Of a student who has signed in. Nothing is ever read from it. */
const openAs = async (token: string): Promise<string> => {
  const connection = await open();
  await send(connection, [`40/study,${JSON.stringify({ token })}`]);
  return connection;
};

test('whoever tries without end to get in is cut off', async () => {
  const connection = await open();
  const guess = '40/study,{"token":"guess"}';
  await send(connection, Array(100).fill(guess));
  expect(await send(connection, signOfLife)).toBe(true);
  // The limit is 500 packets in ten seconds. 100 guesses and a pong made 101, so the 400th of
  // these passes it.
  await send(connection, Array(1000).fill(guess));
  expect(await send(connection, signOfLife)).toBe(false);
});

test('thousands who connect and never sign in make room for each other, and cost no student the connection', async () => {
  const { accessToken: token } = backend.signIn().tokens;
  // Without reconnection, a phone that was cut off is still found disconnected at the end.
  const phone = io(`${backend.url}/study`, { auth: { token }, forceNew: true, reconnection: false });
  await new Promise<void>((resolve) => phone.once('connect', resolve));
  const first = await open();
  const gone = await openAs(token);
  // Leaves the namespace but not the connection, which puts it back among the strangers, behind
  // the first.
  await send(gone, ['41/study,']);
  // With the two above, 4998 of these 5000 reach the limit, and the last two push out first and
  // then gone.
  for (let round = 0; round < 50; round++) await Promise.all(Array.from({ length: 100 }, open));
  for (const connection of [first, gone]) expect(await send(connection, signOfLife)).toBe(false);
  expect(await send(await open(), signOfLife)).toBe(true);
  expect(phone.connected).toBe(true);
  phone.disconnect();
});

test('a phone that reads nothing is cut off before what waits for it fills the memory', async () => {
  const members = Array.from({ length: 9 }, (_, number) => backend.signIn(`1380013800${number}`).tokens.accessToken);
  const ask = (token: string, way: string, body = {}) => call(backend, `/api/study-rooms${way}`, { token, body });
  const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 1 };
  const { roomId } = (await ask(members[0]!, '', { maxMembers: 9, schedule })).json.data.room;
  for (const token of members) await ask(token, `/${roomId}/join`);
  const connection = await openAs(members[0]!);
  const question = `42/study,["join_room",{"roomId":"${roomId}"}]`;
  await send(connection, Array(100).fill(question));
  expect(await send(connection, signOfLife)).toBe(true);
  // With the sign-in and both pongs this makes 493 packets, below the limit of 500, so that limit
  // can't be what ends the connection.
  await send(connection, Array(390).fill(question));
  // Has its turn behind them.
  await ask(members[0]!, `/${roomId}/join`);
  expect(await send(connection, signOfLife)).toBe(false);
});

test('a student may have only so many messages waiting, from however many phones', async () => {
  const { accessToken: token } = backend.signIn().tokens;
  const connections = [await openAs(token), await openAs(token), await openAs(token)];
  const messages = Array(450).fill('42/study,["presence.ping"]');
  // Each phone stays below its own limit with 452 packets, but two phones have 900 messages
  // waiting and the third passes the 1000 that one student may have.
  await Promise.all(connections.map((connection) => send(connection, messages)));
  const areOpen = await Promise.all(connections.map((connection) => send(connection, signOfLife)));
  // Which phone goes over depends on the order of arrival, so only the number of closed ones is
  // compared.
  expect(areOpen.sort()).toEqual([false, true, true]);
});
