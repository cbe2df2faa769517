/*
 * Sends the same chat lines through two hubs, one bare and one with 200 actions joined as a chat
 * step, and compares how long they take. Both hubs have pages attached and live side by side. Six
 * rounds alternate between them, so that a change in the machine's load falls on both. The result
 * is the difference of the two medians, spread over the lines of one round.
 */
import { createActions } from '../desktop/features/actions/index.ts';
import { startHub } from '../test/hub.ts';
import { viewerWords } from '../test/viewerWords.ts';
import { LINES, makeLine, median, perSecond, time, withPages } from './hub.ts';
import type { Measure } from './run.ts';

/** Commands, words and patterns that viewers write, and events. One line in a hundred runs an action. */
const ACTIONS = Array.from({ length: 200 }, (_, index) => ({
  id: `action-${index}`,
  name: `Action ${index}`,
  triggers: [
    [
      { id: 't', type: 'chat_command', params: { command: `command${index}`, platform: 'any' } },
      { id: 't', type: 'chat_contains', params: { contains: `word${index}`, platform: 'twitch' } },
      { id: 't', type: 'chat_regex', params: { regex: `^(so|very) .*close${index}$`, platform: 'any' } },
      { id: 't', type: 'tiktok_gift_min', params: { minCoins: 50 } },
    ][index % 4]!,
  ],
  events: [{ id: 's', type: 'increment_var', name: 'lines' }],
}));

/** The whole road of a chat line, with the streamer's actions on it and without. */
export async function run(): Promise<Measure[]> {
  const settings = { actions: { items: ACTIONS } };
  // Started one after the other; only the second gets the actions in its settings.
  const [plain, full] = [await startHub(), await startHub({ settings })];
  const { hub, store } = full;
  const actions = createActions({
    store,
    broadcast: hub.broadcast,
    notifications: { add: () => null },
    postChat: hub.postChat,
    isFirst: hub.isFirst,
    anotherAnswers: () => false,
    forViewers: hub.forViewers,
    personOf: hub.personOf,
    stream: hub.live.running,
    lastStream: hub.live.stream,
    ownName: () => '',
    twitch: hub.audience.twitch,
    nowPlaying: async () => null,
    steps: [],
    viewerWords,
    verbose: false,
    t: text => text,
  });
  // From here on the full hub runs its lines through the actions; the plain hub never joins them,
  // which is the whole difference between the two sides.
  hub.join('actions', { chatSteps: { actions: actions.processMessage } });
  const sides = [
    { hub: plain.hub, pages: await withPages(plain.port), times: [] as number[] },
    { hub, pages: await withPages(full.port), times: [] as number[] },
  ];
  for (let round = 0; round < 6; round++) {
    for (const { hub, pages, times } of sides) {
      // Made anew for each side and before the clock starts, so neither the making nor the change
      // below is timed.
      const lines = Array.from({ length: LINES }, (_, index) => makeLine(index));
      // Matches the trigger of `action-0`, as index 0 picks the `chat_command` entry.
      for (let index = 0; index < LINES; index += 100) lines[index]!.text = '!command0 please';
      const send = (index: number) => hub.onChat(lines[index]!);
      times.push(await time(pages, send, () => hub.broadcast('clear', {})));
    }
  }
  await Promise.all(sides.map(({ pages }) => pages.terminate()));
  await actions.stop();
  await Promise.all([plain.stop(), full.stop()]);
  // The first round is left out as a warm-up, which leaves five times for each median.
  const [without, along] = sides.map(({ times }) => median(times.slice(1))) as [number, number];
  // Milliseconds for a round become microseconds for a line: with 1000 lines, a round that takes
  // 50 ms longer would mean 50 µs a line.
  const cost = ((along - without) / LINES) * 1000;
  return [
    { what: 'chat lines a second without actions', result: `${perSecond(without)}` },
    { what: `the same with ${ACTIONS.length} actions`, result: `${perSecond(along)}` },
    { what: 'what they cost a line', result: `${cost.toFixed(0)} µs`, goal: 'under 200 µs', ok: cost < 200 },
  ];
}
