import type { MetricsEventRow, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import { createTurns } from '../../../lib/shortSteps.ts';
import { listEventLogs, readMonth } from './eventLog.ts';
import type { Records } from './everybody.ts';
import { CLOCK_STEP_MS, orderOf } from './rowClock.ts';
import type { People } from './whoIsNoViewer.ts';

interface Part {
  folder: string;
  from?: number;
  to: number;
  /** The app ends. */
  signal: AbortSignal;
  /** Of some rows alone. */
  only?: (row: MetricsEventRow) => boolean;
}

/** Counts the rows of a time, while new ones may be counted beside them. Null when it didn't get to the end. */
export async function countLogs(into: Records, { folder, from = 0, to, signal, only = () => true }: Part) {
  const turns = createTurns();
  const scanned = { scannedFiles: 0, scannedEvents: 0, parseErrors: 0 };
  const window = { from: from - CLOCK_STEP_MS, to };
  const isWanted = (row: MetricsEventRow) => orderOf(row) >= from && orderOf(row) <= to && only(row);
  for (const path of await listEventLogs(folder, window)) {
    scanned.scannedFiles++;
    for await (const { rows, broken } of readMonth(path, window)) {
      if (signal.aborted) return null;
      scanned.parseErrors += broken;
      for (const row of rows) {
        if (!(row.k && row.t && row.p && isWanted(row))) continue;
        scanned.scannedEvents++;
        if (into.counts(row)) into.applyEvent(row);
        if (turns.isOver()) await turns.next();
      }
    }
  }
  return scanned;
}

/** What the totals of older versions lack: whoever is named like a test, and when everybody wrote first. */
export async function completeOlder(
  records: Records,
  isNamedLikeTest: People['isNamedLikeTest'],
  part: Part,
) {
  const firstChats = new Map<ViewerStats, number>();
  const keys = new Set<string>();
  let logsSince = 0;
  function only(row: MetricsEventRow) {
    logsSince ||= row.at;
    if (row.t === 'chat' && !keys.has(row.k)) {
      keys.add(row.k);
      const viewer = records.viewers.get(row.k) ?? records.find(row.p, row.u);
      if (viewer && !firstChats.has(viewer)) firstChats.set(viewer, row.at);
    }
    return isNamedLikeTest(row);
  }
  if (!(await countLogs(records, { ...part, only }))) return;
  for (const [viewer, at] of firstChats) if (viewer.firstSeen >= logsSince) viewer.firstChat = at;
}

/** Joins those who were kept by name before their id was known. */
export async function mergeDuplicates(records: Records) {
  const turns = createTurns();
  const usersBefore = records.viewers.size;
  for (const from of [...records.viewers.keys()]) {
    if (turns.isOver()) await turns.next();
    const into = records.duplicateOf(from);
    if (into) records.join(from, into);
  }
  const usersAfter = records.viewers.size;
  const merged = usersBefore - usersAfter;
  if (merged > 0) {
    console.log(`[metrics] merged ${merged} duplicate user records (${usersBefore} → ${usersAfter})`);
  }
  return { merged, usersBefore, usersAfter };
}
