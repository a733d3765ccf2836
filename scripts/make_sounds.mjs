// Writes the sounds of the notifications. Run it after a change here: node scripts/make_sounds.mjs
import { mkdirSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const rate = 22_050;
const folder = fileURLToPath(new URL('../assets/public/sounds/', import.meta.url));

/** A small bell: its overtones fade sooner than the note itself. */
function bell(frequency, time) {
  const partials = [
    [1, 1, 4],
    [2, 0.35, 6],
    [3.01, 0.15, 9],
  ];
  const attack = Math.min(1, time / 0.005);
  const sum = partials.reduce(
    (total, [factor, volume, fading]) =>
      total + volume * Math.exp(-fading * time) * Math.sin(2 * Math.PI * frequency * factor * time),
    0,
  );
  return attack * sum;
}

/** Notes as [start in seconds, frequency]. */
function melody(notes, seconds) {
  return Float32Array.from({ length: Math.round(seconds * rate) }, (_, index) => {
    const time = index / rate;
    const sounding = notes.filter(([start]) => start <= time);
    // Silent at the end, so that it doesn't crack.
    const fade = Math.min(1, (seconds - time) / 0.2);
    return fade * 0.3 * sounding.reduce((sum, [start, frequency]) => sum + bell(frequency, time - start), 0);
  });
}

/** Samples from -1 to 1 as a WAV file of 16 bits. */
function wav(samples) {
  const bytes = Buffer.alloc(44 + samples.length * 2);
  bytes.write('RIFF', 0);
  bytes.writeUInt32LE(bytes.length - 8, 4);
  bytes.write('WAVEfmt ', 8);
  bytes.writeUInt32LE(16, 16);
  bytes.writeUInt16LE(1, 20);
  bytes.writeUInt16LE(1, 22);
  bytes.writeUInt32LE(rate, 24);
  bytes.writeUInt32LE(rate * 2, 28);
  bytes.writeUInt16LE(2, 32);
  bytes.writeUInt16LE(16, 34);
  bytes.write('data', 36);
  bytes.writeUInt32LE(samples.length * 2, 40);
  samples.forEach((sample, index) => {
    bytes.writeInt16LE(Math.round(Math.max(-1, Math.min(1, sample)) * 32_767), 44 + index * 2);
  });
  return bytes;
}

mkdirSync(folder, { recursive: true });
const [g5, c6, e6] = [783.99, 1046.5, 1318.51];
const festivalReminder = melody(
  [
    [0, g5],
    [0.16, c6],
    [0.32, e6],
  ],
  1.5,
);
writeFileSync(`${folder}festival_reminder.wav`, wav(festivalReminder));
