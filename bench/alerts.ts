import type { ShownMessage } from '#shared/contract/hub.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { frameTimes, SECONDS, startBrowser } from './overlay.ts';
import type { Measure } from './run.ts';

const A_SECOND = 10;
/** A screen draws 60; a few may be missed by whoever counts. */
const FRAMES_PER_SECOND = 58;
const LONGEST_MS = 50;

const EVENTS: readonly Partial<PlatformEvent>[] = [
  { type: 'follow', platform: 'twitch' },
  { type: 'gift', platform: 'tiktok', giftName: 'Rose', diamondCount: 1, repeatCount: 3 },
  { type: 'cheer', platform: 'twitch', value: '500 bits', bits: 500 },
  { type: 'sub', platform: 'kick' },
];
const supporter = (index: number) =>
  ({ kind: 'event', user: `viewer${index % 7}`, ...EVENTS[index % EVENTS.length] }) as PlatformEvent;
const emotes = (index: number): ShownMessage => ({
  platform: 'twitch',
  user: `viewer${index % 7}`,
  text: ['🔥🔥🔥', '❤️ nice', '😂😂', '🎉'][index % 4]!,
});

const OVERLAYS = [
  { name: 'alert box', path: '/?view=alertbox', next: supporter },
  { name: 'gift alerts', path: '/?view=giftalert', next: supporter },
  { name: 'emote wall', path: '/?view=emotewall', next: emotes },
];

/** How smoothly everything that pops up beside the chat is drawn. */
export async function run(): Promise<Measure[]> {
  const browser = await startBrowser();
  const measures: Measure[] = [];
  for (const { name, ...scene } of OVERLAYS) {
    const times = await frameTimes(browser, { ...scene, perSecond: A_SECOND });
    const rate = times.length / SECONDS;
    const longest = Math.max(...times);
    measures.push({
      what: `${name}, ${A_SECOND} events a second, no graphics card`,
      result: `${rate.toFixed(0)} frames a second, longest ${longest.toFixed(0)} ms`,
      goal: `60, none over ${LONGEST_MS} ms`,
      ok: rate >= FRAMES_PER_SECOND && longest <= LONGEST_MS,
    });
  }
  await browser.close();
  return measures;
}
