/*
 * Fills a metrics folder with made-up streams: one file of event rows for each UTC month, and a
 * sessions.json with the counts of each stream. One seeded dice goes through all helpers, so the
 * order of the rolls decides the data, and one more roll anywhere changes what follows it. All
 * rows are planned and written before the first stream is counted, because countWindow is given
 * the folder and not the rows. The counting goes from the oldest stream to the newest, as each
 * one's newcomers depend on those before it.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { StreamSession } from '#shared/contract/streamAnalytics.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { countWindow } from '../desktop/features/analytics/streams/timeSpans/index.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const PLATFORMS = ['twitch', 'twitch', 'twitch', 'tiktok', 'youtube', 'kick'];
const NAMES = 'Luna Kai Mira Theo Nova Finn Ivy Otto Suki Remy Yuki Zoe Arlo Cleo Hugo Juno'.split(' ');
const WORDS = 'gg wow clip that boss again nice hello jump secret ending hype please one more run'.split(' ');
const EMOJI = ['😂', '🔥', '❤️', '👏', '😭', '🎉'];
const TITLES = [
  ['First try of the ice temple', 'Hollow Peaks'],
  ['Ranked until we drop', 'Skyline Arena'],
  ['Cosy building and your questions', 'Little Harbour'],
  ['', 'Hollow Peaks'],
] as const;

/** The same numbers with every run. */
function createDice(seed = 7) {
  let state = seed;
  const roll = () => {
    // The state stays a whole number below 2 ** 31, so a roll is at least 0 and below 1. Seed 7
    // leads to 1282168116 and a first roll of about 0.597.
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return state / 2 ** 31;
  };
  // The index can't reach the length of the list, but the list must not be empty.
  return { roll, of: <Value>(list: readonly Value[]) => list[Math.floor(roll() * list.length)]! };
}
type Dice = ReturnType<typeof createDice>;

function viewerOf(index: number) {
  // An index is the same viewer in each stream: 17 is Kai17 on Kick, with the key kick:1017.
  const p = PLATFORMS[index % PLATFORMS.length]!;
  const u = `${NAMES[index % NAMES.length]}${index}`;
  return { k: `${p}:${1000 + index}`, p, u, id: String(1000 + index) };
}

const EVENTS: readonly ((dice: Dice) => Partial<MetricsEventRow>)[] = [
  () => ({ t: 'follow' }),
  () => ({ t: 'follow' }),
  dice => ({ t: 'cheer', v: '250', bits: 100 + Math.round(dice.roll() * 400) }),
  () => ({ t: 'sub', v: '' }),
  () => ({ t: 'gift_sub', v: '5x' }),
  dice => ({ t: 'gift', gn: dice.of(['Rose', 'Lion', 'Galaxy']), coins: 500, rc: 3, v: '3x Rose' }),
  () => ({ t: 'tip', v: '$5.00' }),
  () => ({ t: 'raid', v: '40', viewers: 40 }),
];

/** Chat comes in waves, and there is one minute that everybody clips. */
function rowsOf(
  startedAt: number,
  length: number,
  chats: number,
  crowd: number,
  dice: Dice,
): MetricsEventRow[] {
  // Between 30 and 80 percent of the stream, so even in the shortest one, of 90 minutes, the whole
  // minute fits in.
  const wild = startedAt + length * (0.3 + dice.roll() * 0.5);
  const chat = Array.from({ length: chats }, (_, index) => {
    // Every ninth message, from index 0 on, falls into that minute: 67 of 600.
    const at = index % 9 ? startedAt + dice.roll() * length : wild + dice.roll() * MINUTE;
    const words = Array.from({ length: 2 + Math.floor(dice.roll() * 6) }, () => dice.of(WORDS));
    const text = [...words, ...(dice.roll() < 0.25 ? [dice.of(EMOJI)] : [])].join(' ');
    // Squaring favours low indexes, so that a few viewers write much: with a crowd of 40, a roll
    // of 0.5 picks viewer 10 instead of 20.
    const viewer = viewerOf(Math.floor(dice.roll() ** 2 * crowd));
    return { at: Math.round(at), ...viewer, t: 'chat', len: text.length, text };
  });
  const events = Array.from({ length: Math.round(chats / 25) }, () => ({
    at: Math.round(startedAt + dice.roll() * length),
    ...viewerOf(Math.floor(dice.roll() * crowd)),
    ...dice.of(EVENTS)(dice),
  }));
  return [...chat, ...events].sort((a, b) => a.at - b.at);
}

interface Options {
  now?: number;
  streams?: number;
  /** In each of them, about. */
  chats?: number;
  /** The last one only. */
  lastChats?: number;
}

/** What an earlier run of the app would have left of the streams of some months, two days from one to the next. */
export async function writePastStreams(userData: string, options: Options = {}) {
  const { now = Date.now(), streams = 30, chats = 600, lastChats = chats } = options;
  const folder = join(userData, 'metrics');
  mkdirSync(folder, { recursive: true });
  const dice = createDice();
  const evening = new Date(now).setHours(20, 0, 0, 0) - DAY;
  const plans = Array.from({ length: streams }, (_, index) => {
    // The last stream lands on `evening` itself, plus up to an hour. With 30 streams the first is
    // 58 days earlier.
    const startedAt = evening - (streams - 1 - index) * 2 * DAY + Math.round(dice.roll() * HOUR);
    const length = (1.5 + dice.roll() * 2.5) * HOUR;
    const count = index === streams - 1 ? lastChats : Math.round(chats * (0.6 + dice.roll() * 0.8));
    // The crowd grows from 40 to 214 over 30 streams, so that later ones still have newcomers.
    return { id: index + 1, startedAt, length, rows: rowsOf(startedAt, length, count, 40 + index * 6, dice) };
  });
  const rows = plans.flatMap(plan => plan.rows);
  // Each row is sorted by its own time, so a stream across the end of a month is split between two
  // files.
  for (const [month, ofMonth] of Map.groupBy(rows, ({ at }) => new Date(at).toISOString().slice(0, 7))) {
    writeFileSync(
      join(folder, `events-${month}.jsonl`),
      ofMonth.map(row => `${JSON.stringify(row)}\n`).join(''),
    );
  }

  const known = new Set<string>();
  const sessions: Partial<StreamSession>[] = [];
  for (const { id, startedAt, length, rows: ofStream } of plans) {
    // The keys of earlier streams are left out before this stream's are added to them. The other
    // way round, nobody would be new.
    const newcomers = new Set(ofStream.map(({ k }) => k).filter(key => !known.has(key)));
    for (const key of newcomers) known.add(key);
    const endedAt = Math.round(startedAt + length);
    const span = { folder, from: startedAt, to: endedAt };
    const { counts } = await countWindow(
      { ...span, channel: '', names: { own: [], samples: [] } },
      newcomers,
    );
    // Ids start at 1, so the first stream has the second title, and streams 3, 7, 11 and so on
    // have an empty one.
    const [title, game] = TITLES[id % TITLES.length]!;
    const about = { id, startedAt, endedAt, title, game, platform: 'twitch', channel: 'streamer' };
    sessions.push({ ...about, ...counts, vodFinalState: 'no_vod', endedReason: 'stream_offline' });
  }
  writeFileSync(join(folder, 'sessions.json'), JSON.stringify({ nextId: streams + 1, sessions }));
  return { sessions, rows };
}
