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

const [g4, c5, d5, e5, g5, a5, c6, e6] = [392, 523.25, 587.33, 659.26, 783.99, 880, 1046.5, 1318.51];

/** By the names that the notifications call them: the notes with the seconds at which they begin. */
export const sounds = {
  festival_reminder: {
    seconds: 1.5,
    notes: [
      [0, g5],
      [0.16, c6],
      [0.32, e6],
    ],
  },
  exam_reminder: {
    seconds: 1.6,
    notes: [
      [0, c5],
      [0.22, g5],
      [0.44, c5],
      [0.66, g5],
    ],
  },
  birthday_reminder: {
    seconds: 2,
    notes: [
      [0, g5],
      [0.2, g5],
      [0.35, a5],
      [0.65, g5],
      [0.95, c6],
    ],
  },
  travel_reminder: {
    seconds: 1.7,
    notes: [
      [0, c5],
      [0.15, e5],
      [0.3, g5],
      [0.45, c6],
    ],
  },
  urgent_reminder: {
    seconds: 1.3,
    notes: [
      [0, a5],
      [0.12, a5],
      [0.24, a5],
      [0.48, a5],
      [0.6, a5],
    ],
  },
  romantic_reminder: {
    seconds: 2,
    notes: [
      [0, e5],
      [0.35, g5],
      [0.7, d5],
    ],
  },
  event_reminder: {
    seconds: 1.5,
    notes: [
      [0, g4],
      [0.18, c5],
      [0.36, e5],
    ],
  },
};

mkdirSync(folder, { recursive: true });
for (const [name, { notes, seconds }] of Object.entries(sounds)) {
  writeFileSync(`${folder}${name}.wav`, wav(melody(notes, seconds)));
}
