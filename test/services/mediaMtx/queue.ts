import type { Message } from '../rtmp/chunks.ts';
import type { Reader } from '../rtmp/intake.ts';

const MOST_WAITING = 1024;

/** Sends one message after the other, as fast as the reader takes them. What comes while too many wait is left out. */
export function createQueue(reader: Reader) {
  const waiting: Message[] = [];
  let isSending = false;
  function next() {
    const message = waiting.shift();
    isSending = message !== undefined;
    if (message) reader.send(message, next);
  }
  return (message: Message) => {
    if (waiting.length >= MOST_WAITING) return;
    waiting.push(message);
    if (!isSending) next();
  };
}
