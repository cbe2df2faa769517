/*
 * Streams a file of JSON lines and counts those whose `user` is exactly the given name.
 */
import { createReadStream } from 'node:fs';
import { createInterface } from 'node:readline';

/** How many lines name somebody. */
export async function count(path: string, user: string) {
  let lines = 0;
  for await (const line of createInterface({ input: createReadStream(path) })) {
    if (JSON.parse(line).user === user) lines += 1;
  }
  return lines;
}
