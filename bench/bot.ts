/*
 * Sends the same lines to two hubs, one plain and one with the chat bot and moderation switched
 * on, and compares how long the pages wait for them. `start` builds a hub with its pages,
 * `switchOn` wires the bot into the busy one, and `delay` times a single line. Lines go out one at
 * a time, since `delay` waits for the pages before it returns. The goal is set on the difference
 * between the two medians, not on the delay itself.
 */
import { once } from 'node:events';
import { dirname } from 'node:path';
import { createKeeper } from '../desktop/lib/keeper.ts';
import { wireBot } from '../desktop/server/wiring/bot.ts';
import type { Ground } from '../desktop/server/wiring/ground.ts';
import { wireModeration } from '../desktop/server/wiring/moderation.ts';
import { startHub } from '../test/hub.ts';
import { viewerWords } from '../test/viewerWords.ts';
import { makeLine, median, withPages } from './hub.ts';
import type { Measure } from './run.ts';

const LINES = 500;
const A_SECOND = 50;
const GOAL_MS = 0.5;
/** Every so many lines somebody calls a command, or enters the giveaway. */
const COMMAND_EVERY = 10;

const FILTERS = [
  ...(['blockLinks', 'blockWords', 'blockCaps', 'blockSymbols'] as const),
  ...(['blockAscii', 'maxLength', 'blockSpam', 'blockRepeat'] as const),
];

async function start() {
  const running = await startHub();
  const pages = await withPages(running.port);
  return { ...running, pages };
}
type Running = Awaited<ReturnType<typeof start>>;

/** As much as a streamer can switch on. */
function switchOn({ hub, store }: Running) {
  // Holds just the parts that the wiring is given here; the cast hides the rest from the type
  // checker, so a new use of `Ground` in the wiring shows up when this runs.
  const ground = {
    keeper: createKeeper({ folder: () => dirname(store.filePath()!) }),
    build: { isPackaged: () => false },
    switches: {},
    services: {},
    cloud: { status: () => ({ signedIn: false }) },
    t: (text: string) => text,
    viewerWords,
    store,
    hub,
  } as unknown as Ground;
  const twitch = { actions: {}, viewers: {} } as never;
  const metrics = { getUser: () => null, isNewcomer: () => true, knownSince: () => 0 };
  const viewers = { metrics } as never;
  const bot = wireBot(ground, { twitch, kick: {} as never, youtube: { chat: {} } as never, viewers });
  hub.join('bot', bot);
  // Comes after the bot, which it takes as an argument.
  hub.join('moderation', wireModeration(ground, { twitch, bot, chatLog: {} as never }));

  const section = store.settings.sendaroBot;
  const { autoMod, points } = section;
  // Changed in place on the store's settings, while the timers below go through `updateSettings`.
  autoMod.enabled = autoMod.escalation.enabled = points.enabled = true;
  autoMod.permitRole = 'mod';
  autoMod.blockWords.words = Array.from({ length: 200 }, (_, word) => `forbidden${word}`).join('\n');
  // Works through the names in `FILTERS`; a filter not listed there keeps its default.
  for (const filter of FILTERS) autoMod[filter].enabled = true;
  for (const platform of Object.keys(points.platforms)) points.platforms[platform] = true;
  bot.bot.custom.add(
    Array.from({ length: 200 }, (_, command) => ({ name: `!own${command}`, response: 'x' })),
  );
  store.updateSettings({
    sendaroBot: { timers: Array.from({ length: 100 }, () => ({ messages: ['Hi'] })) as never },
  });
  // The keyword is the one that `delay` sends, so the two have to change together.
  bot.bot.giveaway.open({ keyword: '!enter' });
  bot.start?.();
  return bot;
}

/** Milliseconds until the last page has the line. */
async function delay({ hub, pages }: Running, index: number) {
  const line = makeLine(index);
  if (index % COMMAND_EVERY === 0) line.text = index % 20 ? '!enter' : '!own199 hello';
  // Listens before anything is sent, so that the answer can't be missed.
  const done = once(pages, 'message');
  const before = Number(process.hrtime.bigint());
  hub.onChat(line);
  hub.broadcast('clear', {});
  const [at] = await done;
  // Both are nanoseconds of the high-resolution clock, so dividing by a million gives
  // milliseconds.
  return (at - before) / 1e6;
}

/** What the chat bot costs the overlays. */
export async function run(): Promise<Measure[]> {
  // Keeps the cost of logging out of the delays; it holds for the rest of the process.
  console.log = console.warn = () => {};
  const [plain, busy] = [await start(), await start()];
  const bot = switchOn(busy);
  const delays = { plain: [] as number[], busy: [] as number[] };
  // In turns, so that a busy moment of the machine meets both.
  for (let index = 0; index < LINES; index++) {
    delays.plain.push(await delay(plain, index));
    delays.busy.push(await delay(busy, index));
    // A pause of 20 ms after each pair, so the true pace is a little under 50 lines a second.
    await new Promise(resolve => setTimeout(resolve, 1000 / A_SECOND));
  }
  await bot.stop?.();
  // A bot that fails does less work and would look cheap, so a failure ends the run without
  // results.
  if (busy.fails.length > 0) throw new Error(`the bot didn't run: ${busy.fails[0]}`);
  for (const { pages, stop } of [plain, busy]) {
    await pages.terminate();
    await stop();
  }
  const [without, withBot] = [median(delays.plain), median(delays.busy)];
  // Medians of 1.20 and 1.55 ms make 0.35 ms more, which is within the goal.
  const more = withBot - without;
  return [
    { what: 'delay of a chat line without the bot', result: `${without.toFixed(2)} ms` },
    {
      what: 'with its rules, commands, timers and a giveaway',
      result: `${withBot.toFixed(2)} ms`,
      goal: `${GOAL_MS} ms more at most`,
      ok: more < GOAL_MS,
    },
  ];
}
