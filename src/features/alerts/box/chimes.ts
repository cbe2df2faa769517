/*
 * Holds the built-in alert sounds as lists of notes and turns such a list into a playable WAV
 * address, without any sound file. `run` and `chord` write the lists. `synthChime` mixes the notes
 * into one track of samples, puts a header before them and encodes the whole as base64.
 */
import { msg } from '#shared/msg.ts';
import { clamp } from '#shared/settings/rules.ts';

interface Note {
  /** Seconds. */
  at: number;
  dur: number;
  /**
   * In hertz.
   */
  freq: number;
  /**
   * The peak that the note's curve is scaled by, where 1 is full scale.
   */
  gain: number;
}

/** Notes that follow each other, each ringing on over the next ones. */
const run = (step: number, dur: number, gain: number, ...freqs: number[]): Note[] =>
  freqs.map((freq, index) => ({ at: index * step, dur, freq, gain }));

/** Notes that sound together. */
const chord = (at: number, dur: number, gain: number, ...freqs: number[]): Note[] =>
  freqs.map(freq => ({ at, dur, freq, gain }));

/**
 * Names and frequencies are matched by position: one added or taken out on one side alone shifts
 * all that follow.
 */
const [G4, C5, D5, E5, G5, A5, C6, D6, E6, G6, A6, C7, E7] = [
  392, 523.25, 587.33, 659.25, 783.99, 880, 1046.5, 1174.66, 1318.51, 1567.98, 1760, 2093, 2637.02,
] as const;

/** Alert sounds made of plain notes. */
export const ALERT_SOUNDS: Record<string, { label: string; notes: readonly Note[] }> = {
  chime: {
    label: msg('Chime'),
    notes: [...run(0.11, 0.7, 0.34, G5, C6, E6), ...chord(0.33, 1.1, 0.14, G6)],
  },
  sparkle: {
    label: msg('Sparkle'),
    notes: [...run(0.055, 0.42, 0.2, C6, E6, G6, C7, G6, E7), ...chord(0.36, 0.9, 0.12, C7, E7)],
  },
  fanfare: {
    label: msg('Fanfare'),
    notes: [
      ...chord(0, 0.16, 0.22, G4, C5),
      ...chord(0.13, 0.16, 0.22, G4, C5),
      ...chord(0.26, 0.16, 0.22, C5, E5),
      ...chord(0.4, 1.1, 0.2, C5, E5, G5, C6),
    ],
  },
  levelUp: {
    label: msg('Level up'),
    notes: [
      ...run(0.075, 0.2, 0.3, C5, E5, G5, C6),
      ...chord(0.3, 0.7, 0.26, E6),
      ...chord(0.3, 0.7, 0.14, C6),
    ],
  },
  coin: {
    label: msg('Coin'),
    notes: [...chord(0, 0.12, 0.34, A5), ...chord(0.08, 0.65, 0.34, E6), ...chord(0.08, 0.4, 0.1, E7)],
  },
  bells: {
    label: msg('Bells'),
    notes: [
      ...chord(0, 1.4, 0.28, D5, A5),
      ...chord(0, 0.9, 0.1, D6, A6),
      ...chord(0.28, 1.5, 0.26, G5, D6),
      ...chord(0.28, 0.9, 0.08, G6),
    ],
  },
  soft: {
    label: msg('Soft'),
    notes: [...chord(0, 0.9, 0.26, C5, G5), ...chord(0.16, 1.1, 0.18, E5)],
  },
};

const RATE = 44_100;
/**
 * Bytes before the first sample; the offsets written below fill exactly these.
 */
const HEADER = 44;

/** A WAV file with these notes, as a data address. */
export function synthChime(notes: readonly Note[]): string {
  // Lasts until the latest note has ended, not the last in the list, plus a short silence: "chime"
  // ends at 0.33 + 1.1, so it takes about 1.51 seconds. Needs at least one note, as the maximum of
  // none is minus infinity.
  const seconds = Math.max(...notes.map(({ at, dur }) => at + dur)) + 0.08;
  const sound = new Float32Array(Math.ceil(seconds * RATE));
  for (const { at, dur, freq, gain } of notes) {
    const start = Math.floor(at * RATE);
    const length = Math.max(1, Math.floor(dur * RATE));
    for (let index = 0; index < length && start + index < sound.length; index++) {
      const progress = index / length;
      // Rises evenly over the first 8% of the note and fades to nothing at its end, so that
      // neither end clicks. Halfway, 0.5 ** 2.2 leaves about 22% of the gain.
      const loudness = Math.min(1, progress / 0.08) * (1 - progress) ** 2.2 * gain;
      // Added, not set: notes that overlap share these samples.
      sound[start + index]! += Math.sin((2 * Math.PI * freq * index) / RATE) * loudness;
    }
  }

  const file = new DataView(new ArrayBuffer(HEADER + 2 * sound.length));
  const name = (at: number, letters: string) =>
    [...letters].forEach((letter, index) => {
      file.setUint8(at + index, letter.charCodeAt(0));
    });
  name(0, 'RIFF');
  // Counts what follows this field: the header's 44 bytes less the first 8, and two bytes for each
  // sample. The `true` asks for little-endian, which WAV demands.
  file.setUint32(4, 36 + 2 * sound.length, true);
  name(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  // Plain samples, one channel
  file.setUint16(20, 1, true);
  file.setUint16(22, 1, true);
  file.setUint32(24, RATE, true);
  // Bytes per second: one channel of two bytes a sample.
  file.setUint32(28, 2 * RATE, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  name(36, 'data');
  file.setUint32(40, 2 * sound.length, true);
  sound.forEach((sample, index) => {
    // Overlapping notes may add up to more than 1. Unclamped, setInt16 would wrap them round to
    // the opposite sign, which crackles.
    file.setInt16(HEADER + 2 * index, clamp(sample, -1, 1) * 32_767, true);
  });

  const bytes = new Uint8Array(file.buffer);
  let letters = '';
  // Byte by byte: spread into a single call, this many arguments could exceed the engine's limit.
  for (const byte of bytes) letters += String.fromCharCode(byte);
  return `data:audio/wav;base64,${btoa(letters)}`;
}
