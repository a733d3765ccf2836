import { parentPort, workerData } from 'node:worker_threads';
import { io } from 'socket.io-client';

/**
 * One student who does everything that ever stopped the backend for all, again and again, until told to stop. Runs in a
 * thread of its own, so that only the backend can hold the others up.
 */
const { url, token, refreshToken, id, room } = workerData;
const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}`, 'X-Forwarded-For': '10.0.1.1' };
const send = async (path, body) => {
  const response = await fetch(url + path, { method: body ? 'POST' : 'GET', headers, body });
  return response.text();
};
const post = (path, body = {}) => send(path, JSON.stringify(body));
const times = (count, action) => Promise.all(Array.from({ length: count }, (_, index) => action(index)));
const ask = (content) => JSON.stringify({ messages: [{ role: 'user', content }] });

const question = ask('什么是惯性？');
const note = Buffer.from(ask('牛顿第一定律说，物体在不受力时保持静止。'.repeat(30_000)));
const photo = { type: 'image_url', image_url: { url: `data:image/jpeg;base64,${'A'.repeat(23_000_000)}` } };
const photos = Buffer.from(ask([photo]));
const event = { event_type: 'note_create', event_date: '2027-03-07', created_at: '2027-03-07T00:00:00.000Z' };

const renewal = {
  method: 'POST',
  headers: { ...headers, Authorization: '' },
  body: JSON.stringify({ refreshToken }),
};

/** No library would send it, and many fail over it. */
const deep = '['.repeat(45_000) + ']'.repeat(45_000);
const options = { forceNew: true, reconnection: false };

/** Answers the pass, which counts no longer. */
async function shout() {
  await post(`${room}/join`);
  const { data } = JSON.parse(await post(`${room}/voice-token`));
  if (data) {
    const voice = io(`${url}/voice`, { ...options, auth: { token: data.token } });
    await new Promise((resolve) => voice.once('members', resolve));
    for (const message of [`"renew","${deep}"`, `"signal",{"to":"${id}","data":{"candidate":${deep}}}`]) {
      const refusal = new Promise((resolve) => voice.once('error', resolve));
      voice.io.engine.write(`2/voice,[${message}]`);
      await refusal;
    }
    voice.disconnect();
  }
  await post(`${room}/leave`);
  return data?.token;
}

async function listen(pass) {
  const voice = io(`${url}/voice`, { ...options, auth: { token: pass } });
  const refusal = new Promise((resolve, reject) => {
    voice.once('connect_error', resolve);
    voice.once('members', () => reject(new Error('Somebody who has left hears the others')));
  });
  await refusal;
  const phone = io(`${url}/study`, { ...options, auth: { token } });
  await new Promise((resolve) => phone.once('connect', resolve));
  phone.io.engine.write(`2/study,["presence.ping",{"timestamp":${deep}}]`);
  for (let count = 0; count < 600; count++) phone.emit('presence.ping', {});
  await new Promise((resolve) => phone.once('disconnect', resolve));
}

/** As many changes as the backend takes from a phone, from several phones at once: each is written to the disk. */
async function fidget(roomId) {
  const phones = await times(8, async () => {
    const phone = io(`${url}/study`, { forceNew: true, reconnection: false, auth: { token } });
    await new Promise((resolve) => phone.once('auth_success', resolve));
    phone.emit('join_room', { roomId });
    return phone;
  });
  const pongs = phones.map((phone) => new Promise((resolve) => phone.once('presence.pong', resolve)));
  for (const phone of phones) {
    for (const avatarData of '🦊🐱'.repeat(45)) phone.emit('update_avatar', { avatarType: 'emoji', avatarData });
    phone.emit('presence.ping', {});
  }
  await Promise.all(pongs);
  for (const phone of phones) phone.disconnect();
}

const schedule = { focusMinutes: 180, breakMinutes: 1, cycles: 1 };
const { data } = JSON.parse(await post('/api/study-rooms', { maxMembers: 2, schedule }));

let isOver = false;
parentPort.once('message', () => {
  isOver = true;
});
let rounds = 0;
for (; !isOver; rounds++) {
  await listen(await shout());
  await times(200, () => send('/api/llm/stream/text-generation', question));
  await send('/api/llm/stream/text-generation', note);
  // Answers that nobody reads.
  await times(4, () => fetch(`${url}/api/llm/stream/text-generation`, { method: 'POST', headers, body: question }));
  await times(8, () => send('/api/llm/stream/multimodal-generation', photos));
  await times(200, () => send('/api/study-rooms'));
  await times(20, (batch) => {
    const events = Array.from({ length: 1000 }, (_, index) => ({
      ...event,
      client_event_id: `${rounds} ${batch} ${index}`,
      event_data: {},
    }));
    return post('/api/statistics/events/batch', { user_id: id, events, batch_id: 'b', client_info: {} });
  });
  await times(200, (code) => post('/api/user/login', { phone: '13800138001', verificationCode: `${code}` }));
  // Without a sign-in, as far as the backend can tell before it has read them.
  await times(200, () => fetch(`${url}/api/auth/smart-refresh`, renewal).then((response) => response.text()));
  await times(2000, () => send('/socket.io/?EIO=4&transport=polling'));
  await fidget(data.room.roomId);
}
parentPort.postMessage(rounds);
