import type { Away, SessionCounts } from '#shared/contract/streamAnalytics.ts';
import { knowPeople } from '../../viewers/whoIsNoViewer.ts';
import { chatterKey, createTally } from '../streamCounts.ts';
import { eachRow, type StreamWindow } from './rows.ts';

export * from './people.ts';
export type { StreamWindow } from './rows.ts';
export * from './timeline.ts';
export * from './transcript.ts';

/** What a stream would have counted. `lastAt`: when the last of it happened. `away`: when nobody could count. */
export async function countWindow(
  window: StreamWindow,
  newcomers: ReadonlySet<string>,
  away: readonly Away[] = [],
): Promise<{ counts: SessionCounts; lastAt: number }> {
  const tally = createTally({ away, isNoViewer: knowPeople(window.names).isOwnOrBotRow });
  let lastAt = window.from;
  await eachRow(window, row => {
    tally.add(row, { isFirstTimer: newcomers.has(chatterKey(row)) });
    lastAt = row.at;
  });
  return { counts: tally.result(window.to), lastAt };
}
