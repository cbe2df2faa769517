/*
 * Feeds the real chat rows with an endless round of sample lines and events at a steady pace. A
 * timer puts one record after the other through `next`, which adds it as the app's own list does,
 * and the result is grouped and drawn.
 */
import { useEffect, useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { ChatRows } from '../../../src/features/chat/rows/ChatRows.tsx';
import { groupedLines } from '../../../src/live/chat/groupedLines.ts';
import { addRow } from '../../../src/live/chat/list.ts';
import type { ChatListItem } from '../../../src/live/index.tsx';
import { EVENTS, SAMPLES } from './samples.ts';

const RECORDS = [...SAMPLES, ...EVENTS.map(event => ({ kind: 'event', ...event }))];

interface State {
  list: readonly ChatListItem[];
  seen: ReadonlySet<number>;
  count: number;
}

function next({ list, count }: State, limit: number): State {
  const now = Date.now();
  // The running count replaces the sample's own id, so a record that comes round again is a new
  // row.
  const row = { ...RECORDS[count % RECORDS.length], id: count, timestamp: now, _coalescedAt: now };
  // Each leaves the list once three newer ones leave too.
  const rows = addRow(list, row as ChatListItem, { limit, animate: true }).slice(-limit - 3);
  // Holds the ids from before this step, which leaves the row just added as the only unseen one.
  return { list: rows, seen: new Set(list.map(({ id }) => id)), count: count + 1 };
}

/** A chat that goes on, with so many lines a second. */
export function Traffic({ perSecond, settings }: { perSecond: number; settings: Settings }) {
  const [state, setState] = useState<State>({ list: [], seen: new Set(), count: 1 });
  useEffect(() => {
    // Works from the latest state, so the timer runs on from row to row; 4 a second means one each
    // 250 ms. A new pace or limit restarts it but keeps the list.
    const timer = setInterval(() => setState(old => next(old, settings.maxMessages)), 1000 / perSecond);
    return () => clearInterval(timer);
  }, [perSecond, settings.maxMessages]);
  const rows = groupedLines(state.list, settings, null, state.seen);
  return <ChatRows rows={rows} settings={settings} isClearing={false} />;
}
