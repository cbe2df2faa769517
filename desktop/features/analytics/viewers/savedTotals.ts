/*
 * Keeps the viewer totals in one file and reads them back into the records, falling back on a copy
 * from the time before event logs. That copy is made on creation, so this has to be created before
 * the first log is written. Loading fills the given records and returns how far the totals reach,
 * their channel and their version.
 */
import { copyFileSync, existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isText, membersOf, own, toNumber } from '#shared/settings/rules.ts';
import { orElse } from '../../../lib/guard.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import type { Records } from './everybody.ts';
import { readViewerStats } from './viewerStats.ts';
import type { People } from './whoIsNoViewer.ts';

/** Where the totals are saved, and the last ones from before there were logs, which nothing can count again. */
export function createSavedTotals(
  keeper: Keeper,
  folder: string,
  content: () => unknown,
  waitMs: () => number,
) {
  const path = join(folder, 'aggregate.json');
  const beforeLogs = join(folder, 'aggregate.before-logs.json');
  const hasLogs = orElse([], () => readdirSync(folder)).some(name => name.startsWith('events-'));
  // Repeated on every start without logs, overwriting the copy. Once there is a log, the copy
  // stays as it is.
  if (existsSync(path) && !hasLogs) orElse(undefined, () => copyFileSync(path, beforeLogs));

  /** The logs hold all that it lacks. */
  const keep = (name: string) =>
    keeper.file({
      name,
      area: 'metrics',
      subject: 'streams',
      isCache: true,
      holds: 'object',
      content,
      waitMs,
    });
  const file = keep(path);

  function load(saved: unknown, into: Records, people: People) {
    // A file that gives neither number, or zero, counts as version 1.
    const version = toNumber(own(saved, 'content')) || toNumber(own(saved, 'version')) || 1;
    // Only totals of version 1 are searched for simulator users; from later ones each readable
    // viewer is taken under the saved key.
    for (const [key, value] of Object.entries(membersOf(own(saved, 'users')))) {
      const viewer = readViewerStats(value);
      if (viewer && !(version === 1 && people.isSimulatorUser(viewer))) into.put(key, viewer);
    }
    const channel = own(saved, 'channel');
    return {
      /** Later rows aren't in it. */
      flushedAt: toNumber(own(saved, 'flushedAt')) || 0,
      /** The one that was counted; null where the file doesn't say. */
      channel: isText(channel) ? channel : null,
      version,
    };
  }

  const loadBeforeLogs = (into: Records, people: People) =>
    load(
      orElse(null, () => JSON.parse(readFileSync(beforeLogs, 'utf8'))),
      into,
      people,
    );
  // The `load` below must come after the spread, since it replaces the keeper's own.
  return {
    ...file,
    path,
    loadBeforeLogs,
    load(into: Records, people: People) {
      const last = load(file.load(), into, people);
      // Without a time of saving the main file isn't relied on, and the copy's answer is returned
      // instead.
      return last.flushedAt ? last : loadBeforeLogs(into, people);
    },
  };
}
