import { createContext, useContext, useState, useSyncExternalStore } from 'react';
import type { ObsStreamStatus } from '#shared/contract/obs.ts';
import { verbatim } from '#shared/msg.ts';
import { isEvent, isSaid, isSupporter } from '../../live/chat/list.ts';
import { createFeed } from '../../live/feed.ts';
import type { Page } from '../../live/index.tsx';
import { createSlices, type Derived } from '../../live/slice.ts';
import { usePoll } from '../../services/usePoll.ts';
import type { ObsView } from './goLive/moment/index.ts';
import { createStreamCounts } from './streamCounts.ts';
import { createStreamTimes } from './streamTimes.ts';

export const KEPT_LINES = 300;
const KEPT_SUPPORT = 200;
const LOOK_EVERY_MS = 5000;

/**
 * What Home tells of chat and support, whatever the overlay's look hides. Made together with the window: it goes on
 * while another page is open.
 */
export function createStreamLog(page: Page) {
  const counts = createStreamCounts();
  // Ahead of the lists: what a new connection brings belongs to the stream that it tells of.
  const times = createStreamTimes(page, at =>
    counts.begin(
      at,
      chat.rows.now().filter(row => !isEvent(row)),
      support.rows.now(),
    ),
  );
  const chat = createFeed(page, {
    limit: () => KEPT_LINES,
    takes: isSaid,
    onRow: row => isEvent(row) || counts.addLine(row),
  });
  const support = createFeed(page, {
    limit: () => KEPT_SUPPORT,
    // Whom a test made up supports nobody.
    takes: message => isSupporter(message) && !message.simulated,
    onRow: counts.addSupport,
  });

  // After the list, which takes what the same frame holds of them.
  page.onFrame('hello', ({ config }) => counts.hearTotals(config.streamTotals));

  /** To be read out, tests too: whoever tries an alert wants to hear it. */
  const heard = createFeed(page, { limit: () => KEPT_SUPPORT, takes: isSupporter });

  const { obs } = createSlices({ obs: null as ObsView | null });
  const hearObs = (status: ObsStreamStatus | null) =>
    obs.change(old => status && { running: null, kind: null, ...old, ...status });
  page.onFrame('hello', ({ config }) => hearObs(config.obsStream));
  page.onFrame('obsStream', ({ status }) => hearObs(status));

  return { chat: chat.rows, support: support.rows, heard: heard.rows, counts, obs, times };
}
export type StreamLog = ReturnType<typeof createStreamLog>;

export const StreamLogContext = createContext<StreamLog | null>(null);

export function useStreamLog(): StreamLog {
  const log = useContext(StreamLogContext);
  if (!log) throw new Error(verbatim('This component is drawn outside of the main window.'));
  return log;
}

/** One of its lists, or what `pick` finds there. Drawn again only for another answer. */
export function useLogged<Value, Part>({ subscribe, shown }: Derived<Value>, pick: (value: Value) => Part) {
  return useSyncExternalStore(subscribe, () => pick(shown()));
}

/** Counts rise with every line, and nobody reads them that fast. */
export function useCounted<Value>(read: (log: StreamLog) => Value): Value {
  const log = useStreamLog();
  const [, look] = useState(0);
  usePoll(() => look(times => times + 1), LOOK_EVERY_MS, { atOnce: false });
  return read(log);
}
