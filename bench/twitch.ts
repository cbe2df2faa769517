/*
 * Sends chat lines at a fixed pace from a Twitch test service through the event connector and the
 * hub to a page, and measures how long each takes to arrive. The text of a counted line is its own
 * number, which ties an arrival back to its sending time and its sender. Ten regular chatters
 * write once while lookups still answer; then the lookups go silent and the counted lines begin.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { createTwitchAuth } from '../desktop/connectors/twitchAuth.ts';
import { createTwitchEvents } from '../desktop/connectors/twitchEvents/index.ts';
import type { ChatLine } from '../src/shared/records.ts';
import { startHub } from '../test/hub.ts';
import { startTwitch } from '../test/services/twitch.ts';
import type { Measure } from './run.ts';

const SECONDS = 10;
const A_SECOND = 100;
const LINES = SECONDS * A_SECOND;
const REGULARS = 20;

const isRegular = (line: number) => line % 2 === 0;
/** Newcomers write three times, so that their own order can be told. */
const userOf = (line: number) =>
  isRegular(line) ? `Regular${line % REGULARS}` : `New${Math.floor(line / 6)}`;

/**
 * A raid arrives while Twitch no longer tells who its people are: the chat may wait for that once, and goes on in its
 * order with what is known.
 */
export async function run(): Promise<Measure[]> {
  const twitch = await startTwitch();
  const { hub, openPage, stop } = await startHub();
  const page = await openPage();
  const { helix } = createTwitchAuth({ addresses: twitch.services });
  const events = createTwitchEvents({
    addresses: twitch.services,
    helix,
    onWake: () => () => {},
    t: text => text,
  });
  const { onChat, onEvent } = hub;
  await new Promise<void>(resolve => {
    events.start({
      clientId: 'client',
      userId: twitch.state.me.id,
      getToken: () => 'key',
      onChat,
      onEvent,
      onStatus: ({ state }) => state === 'connected' && resolve(),
    });
  });
  for (let line = 0; line < REGULARS; line += 2) twitch.chat({ user: userOf(line) });
  await page.got('chat', REGULARS / 2);

  for (const path of ['/helix/users', '/helix/channels/followers']) twitch.trouble(path, { silent: true });
  const sentAt: number[] = [];
  const delays: number[] = [];
  const shown: number[] = [];
  // Listens only from here, so the regulars' first lines are not counted.
  page.socket.on('message', data => {
    const { type, message } = JSON.parse(String(data)) as { type: string; message: ChatLine };
    if (type !== 'chat') return;
    const line = Number(message.text);
    shown.push(line);
    // Stored by line number, not by arrival, so that isRegular can pick out the regulars' delays
    // later.
    delays[line] = performance.now() - sentAt[line]!;
  });
  const start = performance.now();
  for (let line = 0; line < LINES; line++) {
    await wait(start + (line * 1000) / A_SECOND - performance.now());
    sentAt[line] = performance.now();
    twitch.chat({ user: userOf(line), text: String(line) });
  }
  // The ten lines from before and the 1000 of the run.
  await page.got('chat', REGULARS / 2 + LINES);

  // Lines of different chatters may overtake each other, but within one chatter the numbers must
  // rise.
  const inOrder = [...Map.groupBy(shown, userOf).values()].every(lines =>
    lines.every((line, index) => index === 0 || line > lines[index - 1]!),
  );
  events.close();
  await stop();
  await twitch.stop();

  const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
  const regular = median(delays.filter((_, line) => isRegular(line)));
  const slowest = Math.max(...delays) / 1000;
  return [
    {
      what: `Twitch lines of known chatters, ${A_SECOND} a second`,
      result: `${regular.toFixed(1)} ms`,
      goal: 'under 20 ms',
      ok: regular < 20,
    },
    {
      what: 'slowest newcomer while lookups hang',
      result: `${slowest.toFixed(1)} s`,
      goal: 'under 3 s',
      ok: slowest < 3,
    },
    {
      what: 'lines shown, each chatter in order',
      result: `${shown.length} of ${LINES}`,
      goal: 'all',
      ok: shown.length === LINES && inOrder,
    },
  ];
}
