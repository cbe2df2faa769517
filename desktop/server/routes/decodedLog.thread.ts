import { createReadStream } from 'node:fs';
import { createInterface } from 'node:readline';
import { contains, type Entry, isFrom } from './debugReports.ts';

/** The lines of a day's log that were asked for; damaged ones are left out. */
export async function findDecoded(path: string, { user, type, since }: Record<string, string | undefined>) {
  const found: Entry[] = [];
  for await (const line of createInterface({ input: createReadStream(path) })) {
    let entry: Entry;
    try {
      entry = JSON.parse(line);
    } catch {
      continue;
    }
    if (contains(entry.user, user) && (!type || entry.typeName === type) && isFrom(since)(entry)) {
      found.push(entry);
    }
  }
  return found;
}
