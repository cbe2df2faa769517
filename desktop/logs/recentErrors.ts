import { open, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isNumber, own, toText } from '#shared/settings/rules.ts';
import { readDayFileName } from '../lib/dayFiles.ts';
import { orElse } from '../lib/guard.ts';
import { redact } from './privacy.ts';

/** Of each day: over a long stream they grow to tens of megabytes. */
const TAIL_BYTES = 4 * 1024 * 1024;
const TOLD = 3;
const MESSAGE_MAX = 120;
/** The browser's own line about a request that the app refused, with a reason that the page has shown. */
const REFUSED = 'Failed to load resource: the server responded with a status of 4';

async function readTail(path: string) {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    const length = Math.min(size, TAIL_BYTES);
    const { buffer } = await file.read(Buffer.alloc(length), 0, length, size - length);
    return buffer.toString();
  } finally {
    await file.close();
  }
}

/** The errors of the app's own log, and which were the most frequent. What looks like a key is hidden. */
export async function recentErrors(folder: string, ms: number) {
  const since = Date.now() - ms;
  const names = await readdir(folder).catch(() => []);
  const newest = names
    .filter(name => readDayFileName(name)?.channel === 'console')
    .sort()
    .slice(-2);
  const logs = await Promise.all(newest.map(name => readTail(join(folder, name)).catch(() => '')));
  const messages = logs
    .flatMap(log => log.split('\n'))
    .filter(line => line.includes('"level":"error"'))
    // The first line may be half a line.
    .map(line => orElse<unknown>(null, () => JSON.parse(line)))
    .filter(record => {
      const at = own(record, 'at');
      return isNumber(at) && at >= since;
    })
    .map(record => redact(toText(own(record, 'message'))).slice(0, MESSAGE_MAX))
    .filter(message => !message.startsWith(REFUSED));

  const top = [...Map.groupBy(messages, message => message)]
    .sort(([, one], [, other]) => other.length - one.length)
    .slice(0, TOLD)
    .map(([message, { length }]) => (length > 1 ? `${message} (×${length})` : message));
  return { count: messages.length, top };
}
