import { createReadStream } from 'node:fs';
import { overlayImages } from '../media/index.ts';
import { type BackupSource, build } from './backup.ts';
import { withPictures } from './pictures.ts';

export interface BackupContent extends BackupSource {
  /** The folder of the overlay pictures, which the file carries inside the settings. */
  pictures: string | null;
  videos: { name: string; bytes: number; full: string }[];
}

const PIECE = 512 * 1024;

/** As bytes, which a cut inside a letter doesn't harm. */
function* inPieces(text: string) {
  const bytes = Buffer.from(text);
  for (let at = 0; at < bytes.length; at += PIECE) yield new Uint8Array(bytes.subarray(at, at + PIECE));
}

/** Base64 of a file in pieces that can be joined: each but the last covers whole groups of three bytes. */
async function* base64(path: string): AsyncGenerator<string> {
  let rest = Buffer.alloc(0);
  for await (const chunk of createReadStream(path, { highWaterMark: 768 * 1024 })) {
    const bytes = Buffer.concat([rest, chunk as Buffer]);
    const whole = bytes.length - (bytes.length % 3);
    yield bytes.toString('base64', 0, whole);
    rest = bytes.subarray(whole);
  }
  yield rest.toString('base64');
}

/** One JSON file, the videos last. They may come to a hundred megabytes, so they are never held as one text. */
export async function* writeBackup({ settings, pictures, videos, ...source }: BackupContent) {
  const folder = pictures === null ? null : overlayImages.createPictureFolder(pictures);
  const backup = build({ ...source, settings: withPictures(settings, folder) });
  const text = JSON.stringify(backup, null, 2);
  if (videos.length === 0) {
    yield* inPieces(text);
    return;
  }
  yield* inPieces(`${text.slice(0, text.lastIndexOf('\n}'))},\n  "alertMedia": [`);
  for (const [index, { name, bytes, full }] of videos.entries()) {
    yield `${index ? ',' : ''}\n    {"name": ${JSON.stringify(name)}, "bytes": ${bytes}, "data": "`;
    yield* base64(full);
    yield '"}';
  }
  yield '\n  ]\n}';
}
