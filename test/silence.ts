/**
 * Builds WAV files in memory, a 44-byte header followed by one byte per sample.
 */
const RATE = 8000;

/** A sound file without a sound. */
export function silence(seconds: number) {
  // One second takes 44 + 8000 bytes. In unsigned 8-bit sound the middle, 128, is silence.
  const file = Buffer.alloc(44 + Math.round(RATE * seconds), 128);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE, 28);
  file.writeUInt16LE(1, 32);
  file.writeUInt16LE(8, 34);
  file.write('data', 36);
  file.writeUInt32LE(file.length - 44, 40);
  return file;
}

/** The same with a hum. */
export const hum = (seconds: number) =>
  silence(seconds).map((byte, at) => (at < 44 ? byte : 128 + Math.round(60 * Math.sin(at / 6))));
