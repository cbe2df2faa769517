/*
 * Writes three months of viewer events to disk, has the analytics count them, save them and answer
 * an overview, and times each of these. `writeMonths` has to come first, for the metrics find
 * their history in that folder. `during` runs a piece of work while it keeps turning the event
 * loop, and notes both the whole time and the longest gap between two turns. That gap is what a
 * chat line in the same process would have to wait.
 */
import { closeSync, mkdirSync, openSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { createAsk } from '../desktop/features/analytics/ask.ts';
import { createViewerAnswers } from '../desktop/features/analytics/viewers/answers.ts';
import { createViewerMetrics } from '../desktop/features/analytics/viewers/index.ts';
import { createKeeper } from '../desktop/lib/keeper.ts';
import { newUserData } from '../test/store.ts';
import type { Measure } from './run.ts';

const VIEWERS = 100_000;
const MONTHS = 3;
const ROWS_A_MONTH = 1_000_000;
const DAY = 86_400_000;
const WAIT_GOAL_MS = 50;
const OVERVIEW_GOAL_MS = 5000;

const TEXT = 'that was so close wait what';
/** Most of it is chat; TikTok sends a row for each like, and names the channel. */
function rowOf(index: number, at: number) {
  // 7919 shares no factor with 100 000, so any 100 000 indexes in a row reach each viewer exactly
  // once. Index 0 gives viewer 1, index 1 gives viewer 7920. The platform follows from the
  // viewer's number, so a viewer stays on one platform.
  const viewer = ((index * 7919) % VIEWERS) + 1;
  const platform = ['twitch', 'tiktok', 'youtube', 'kick'][viewer % 4]!;
  const who = `{"at":${at},"k":"${platform}:${viewer}","p":"${platform}","u":"viewer_${viewer}","id":"${viewer}"`;
  const channel = platform === 'tiktok' ? ',"s":"streamer"' : '';
  if (index % 50 === 0) return `${who}${channel},"t":"gift","v":"1x Rose","coins":5,"gn":"Rose"}\n`;
  // Of TikTok's rows that are no gifts, those whose index divides by 3 fall through to chat.
  if (platform === 'tiktok' && index % 3) return `${who}${channel},"t":"like","v":15}\n`;
  return `${who}${channel},"t":"chat","len":${TEXT.length},"text":"${TEXT}"}\n`;
}

/** Streams of a few hours each evening, up to now. */
function writeMonths(folder: string, now: number) {
  mkdirSync(folder, { recursive: true });
  const files = new Map<string, number>();
  const days = MONTHS * 30;
  // 3 000 000 rows over 90 days make 33 333 a day.
  const rowsADay = Math.round((MONTHS * ROWS_A_MONTH) / days);
  // From the oldest day to the newest, so that times rise within a file.
  for (let day = days; day > 0; day--) {
    const start = now - day * DAY;
    const path = join(folder, `events-${new Date(start).toISOString().slice(0, 7)}.jsonl`);
    // One file for a month, opened at its first day and kept open for the later ones.
    const file = files.get(path) ?? openSync(path, 'a');
    files.set(path, file);
    let text = '';
    // Days take adjoining ranges of indexes, so the walk through the viewers goes on without a
    // break from day to day.
    for (let index = 0; index < rowsADay; index++) text += rowOf(index + day * rowsADay, start + index * 100);
    writeSync(file, text);
  }
  for (const file of files.values()) closeSync(file);
}

/** How long it took, and the longest that a chat line would have waited meanwhile. */
async function during<T>(work: () => Promise<T>) {
  // Taken before `work` is called, so what it does before its first `await` counts as waiting too.
  const from = performance.now();
  let last = from;
  let longest = 0;
  let done = false;
  const working = work().finally(() => {
    done = true;
  });
  while (!done) {
    // Lets waiting callbacks run once. With turns at 0, 10, 70 and 75 ms, `longest` is 60 and `ms`
    // is 75.
    await new Promise(setImmediate);
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }
  return { answer: await working, ms: last - from, longest };
}

const row = (what: string, { ms, longest }: { ms: number; longest: number }): Measure => ({
  what,
  result: `${longest.toFixed(0)} ms (${(ms / 1000).toFixed(1)} s in all)`,
  goal: `${WAIT_GOAL_MS} ms`,
  ok: longest <= WAIT_GOAL_MS,
});

/** What a large channel's memory costs while it is live. */
export async function run(): Promise<Measure[]> {
  const home = newUserData();
  const now = Date.now();
  writeMonths(join(home.userData, 'metrics'), now);
  const metrics = createViewerMetrics({
    keeper: createKeeper({ folder: () => home.userData }),
    names: () => ({ own: ['streamer'], samples: [] }),
    channel: () => '',
    onJoined: () => {},
  });
  const streams = { deleted: () => [], streamSpans: () => [] };
  const { ask, stop } = createAsk(metrics);
  const answers = createViewerAnswers({ metrics, streams, ask, t: text => text });

  const counting = await during(async () => metrics.ready);
  const saving = await during(metrics.flush);
  const range = { from: now - 90 * DAY, to: now, exclude: [], channel: '' };
  const overview = await during(() => answers.overview(range));
  // Read before the metrics stop and their folder is removed.
  const known = metrics.allUsers().size;
  await Promise.all([metrics.stop(), stop()]);
  home.remove();
  // Fewer viewers would mean less work than the results claim, so there are no results then.
  if (known !== VIEWERS) throw new Error(`only ${known} viewers were counted`);
  return [
    {
      what: `overview of 90 days, ${VIEWERS.toLocaleString('en')} viewers, a million rows a month`,
      result: `${(overview.ms / 1000).toFixed(1)} s`,
      goal: `${OVERVIEW_GOAL_MS / 1000} s`,
      ok: overview.ms <= OVERVIEW_GOAL_MS,
    },
    row('longest wait of a chat line for it', overview),
    row('for a save of all viewers', saving),
    row('for counting all of them anew', counting),
  ];
}
