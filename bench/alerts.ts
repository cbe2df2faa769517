/*
 * Plays a steady run of events, emotes or scenes into four overlays and judges how smoothly a
 * browser draws them. `OVERLAYS` pairs a page and its settings with a `next` function that makes
 * the frame for a given index. `run` takes the overlays one after another in a single browser, and
 * turns the frame times of each into one measure.
 */
import type { Frame } from '#shared/contract/index.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { DEFAULTS, type Settings, sanitizeSettingsPatch } from '#shared/settings/index.ts';
import { frameTimes, SECONDS, said, startBrowser } from './overlay.ts';
import type { Measure } from './run.ts';

const A_SECOND = 10;
/** A screen draws 60; a few may be missed by whoever counts. */
const FRAMES_PER_SECOND = 58;
/**
 * Judged apart from the rate, since one long stall hardly moves an average.
 */
const LONGEST_MS = 50;

const EVENTS: readonly Partial<PlatformEvent>[] = [
  { type: 'follow', platform: 'twitch' },
  { type: 'gift', platform: 'tiktok', giftName: 'Rose', diamondCount: 1, repeatCount: 3 },
  { type: 'cheer', platform: 'twitch', value: '500 bits', bits: 500 },
  { type: 'sub', platform: 'kick' },
];
/**
 * Seven viewers against four events: the same pair comes back after 28 frames, so neighbouring
 * alerts differ in both name and kind.
 */
const supporter = (index: number) =>
  said({ kind: 'event', user: `viewer${index % 7}`, ...EVENTS[index % EVENTS.length] } as PlatformEvent);
const emotes = (index: number) =>
  said({
    platform: 'twitch',
    user: `viewer${index % 7}`,
    text: ['🔥🔥🔥', '❤️ nice', '😂😂', '🎉'][index % 4]!,
  });

/**
 * Used for building the scene and for naming it in the results, so the two agree.
 */
const LAYERS = 10;
/**
 * Passes through the settings' sanitizer, as the literal spells out just some of a scene's fields.
 * Odd layers are emoji and even ones text, each shifted by 8 from the one before and looping
 * without end, so that layers overlap and keep moving.
 */
const { customScenes } = sanitizeSettingsPatch({
  customScenes: {
    scenes: [
      {
        id: 'party',
        elements: Array.from({ length: LAYERS }, (_, index) => ({
          id: `layer${index}`,
          type: index % 2 ? 'emoji' : 'text',
          emoji: '🎉',
          text: '{user} is here',
          textShadow: true,
          fontSize: 48,
          x: index * 8,
          y: index * 8,
          enterAnimation: { type: 'pop' },
          loopAnimation: {
            type: ['wave', 'bounce', 'pulse', 'spin', 'shake'][index % 5],
            iterationCount: 'infinite',
          },
          exitAnimation: { type: 'fade' },
        })),
      },
    ],
  },
});
/**
 * `sceneId` has to match the scene above; `playId` differs with each index, which tells one play
 * from the next.
 */
const play = (index: number): Frame => ({
  type: 'customScenePlay',
  sceneId: 'party',
  playId: String(index),
  eventContext: { user: `viewer${index % 7}` },
});

const OVERLAYS = [
  {
    name: 'alert box',
    path: '/?view=alertbox',
    // As fast as they can follow each other
    settings: { alertBoxOverlay: { ...DEFAULTS.settings.alertBoxOverlay, durationMs: 1000 } },
    next: supporter,
  },
  { name: 'gift alerts', path: '/?view=giftalert', next: supporter },
  { name: 'emote wall', path: '/?view=emotewall', next: emotes },
  {
    name: `scene with ${LAYERS} layers`,
    path: '/?view=customscenes',
    settings: { customScenes } as Partial<Settings>,
    next: play,
  },
];

/** How smoothly everything that pops up beside the chat is drawn. */
export async function run(): Promise<Measure[]> {
  const browser = await startBrowser();
  const measures: Measure[] = [];
  // The name is for the report; the rest goes to `frameTimes` as it is.
  for (const { name, ...scene } of OVERLAYS) {
    const times = await frameTimes(browser, { ...scene, perSecond: A_SECOND });
    // There is one time for each frame, so their count over the seconds is the rate: 580 frames in
    // 10 seconds would be 58, just enough.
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
