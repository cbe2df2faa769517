import type { MetricsEventRow, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import { entryOf } from '../../../lib/maps.ts';
import { createTurns } from '../../../lib/shortSteps.ts';
import { listEventLogs, readMonth } from './eventLog.ts';
import type { Records } from './everybody.ts';
import { CLOCK_STEP_MS, orderOf } from './rowClock.ts';
import { paidIn } from './rowEvent.ts';
import { firstChatOf } from './viewerStats.ts';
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

interface Older {
  /** Of the totals. */
  version: number;
  isNamedLikeTest: People['isNamedLikeTest'];
}

/** What the totals of older versions lack, up to their last save. */
export async function completeOlder(records: Records, { version, isNamedLikeTest }: Older, part: Part) {
  const found = new Map<string, { row: MetricsEventRow; lastChat: number; superchats: number }>();
  let logsSince = 0;
  function only(row: MetricsEventRow) {
    logsSince ||= row.at;
    // The first version kept nothing of them.
    if (version === 1 && isNamedLikeTest(row)) return true;
    const isChat = row.t === 'chat';
    if (!(isChat || row.t === 'superchat') || !records.counts(row)) return false;
    const who = entryOf(found, `${row.t} ${row.k}`, () => ({ row, lastChat: 0, superchats: 0 }));
    if (isChat) who.lastChat = row.at;
    else who.superchats += paidIn(row)?.usd ?? 0;
    return false;
  }
  if (!(await countLogs(records, { ...part, only }))) return;
  const first = new Set<ViewerStats>();
  for (const { row, lastChat, superchats } of found.values()) {
    const viewer = records.viewers.get(row.k) ?? records.find(row.p, row.u);
    if (!viewer) continue;
    viewer.superchatsTotal += superchats;
    if (!lastChat) continue;
    // Whoever was kept by name at first is found twice.
    if (!first.has(viewer) && viewer.firstSeen >= logsSince) viewer.firstChat = firstChatOf(row);
    // Whoever has written since the save is known better.
    if (viewer.lastChat <= part.to) {
      viewer.lastChat = first.has(viewer) ? Math.max(viewer.lastChat, lastChat) : lastChat;
    }
    first.add(viewer);
  }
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
