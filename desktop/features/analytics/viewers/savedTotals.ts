import { copyFileSync, existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { isText, membersOf, own, toNumber } from '#shared/settings/rules.ts';
import { readJson } from '../../../lib/files.ts';
import { orElse } from '../../../lib/guard.ts';
import type { People } from './people.ts';
import type { Records } from './records.ts';
import { readViewerStats } from './viewerStats.ts';

/** Where the totals are saved, and the last ones from before there were logs, which nothing can count again. */
export function createSavedTotals(folder: string) {
  const path = join(folder, 'aggregate.json');
  const beforeLogs = join(folder, 'aggregate.before-logs.json');
  const hasLogs = orElse([], () => readdirSync(folder)).some(name => name.startsWith('events-'));
  if (existsSync(path) && !hasLogs) orElse(undefined, () => copyFileSync(path, beforeLogs));

  function load(from: string, into: Records, people: People) {
    const saved = readJson(from, 'metrics');
    for (const [key, value] of Object.entries(membersOf(own(saved, 'users')))) {
      const viewer = readViewerStats(value);
      if (viewer && !people.isSimulatorUser(viewer)) into.put(key, viewer);
    }
    const channel = own(saved, 'channel');
    return {
      /** Later rows aren't in it. */
      flushedAt: toNumber(own(saved, 'flushedAt')) || 0,
      /** The one that was counted; null where the file doesn't say. */
      channel: isText(channel) ? channel : null,
    };
  }

  return {
    path,
    loadBeforeLogs: (into: Records, people: People) => load(beforeLogs, into, people),
    load(into: Records, people: People) {
      const last = load(path, into, people);
      return last.flushedAt ? last : load(beforeLogs, into, people);
    },
  };
}
