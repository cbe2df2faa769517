import { open } from 'node:fs/promises';

/** Small enough that whoever reads on the main thread holds up no chat line. */
const PIECE_BYTES = 64 * 1024;
/** For threads of their own, where each wait for the disk costs more. */
export const LARGE_PIECE_BYTES = 1024 * 1024;
const LINE_END = 10;

/**
 * A file in pieces of whole lines, since a month may be longer than any text. The bytes stand there only until the next
 * piece is asked for.
 */
export async function* readPieces(path: string, pieceBytes = PIECE_BYTES): AsyncGenerator<Buffer> {
  const file = await open(path).catch(() => null);
  if (!file) return;
  try {
    let buffer = Buffer.allocUnsafe(2 * pieceBytes);
    let kept = 0;
    for (;;) {
      // No line of ours is so long, but a stranger's may be.
      if (kept > pieceBytes) buffer = Buffer.concat([buffer], 2 * buffer.length);
      const { bytesRead } = await file.read(buffer, kept, buffer.length - kept);
      const length = kept + bytesRead;
      const end = bytesRead ? buffer.lastIndexOf(LINE_END, length - 1) + 1 : length;
      if (end > 0) yield buffer.subarray(0, end);
      if (bytesRead === 0) return;
      buffer.copy(buffer, 0, end, length);
      kept = length - end;
    }
  } finally {
    await file.close();
  }
}
