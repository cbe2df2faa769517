/*
 * Tests the timing of scenes, their queue and the filling of their texts. Fake timers drive the
 * clock, and `startPlays` records which play was drawn last. Whether a test calls
 * `getAlertQueue()` decides which path it takes: without an alert queue the plays keep their own
 * waiting list, with one they take turns with the alerts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type CustomScene, sanitizeScenes } from '#shared/settings/customScenes.ts';
import { disposeAlertQueue, getAlertQueue } from '../alertBus.ts';
import { createScenePlays, phasesOf, type ScenePlay } from './plays.ts';
import { fillSceneTemplate } from './words.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // The alert queue is shared by the tests, so one left over would send the next test's scenes
  // down the other path.
  disposeAlertQueue();
  vi.useRealTimers();
});

const scene = (fields: object) => sanitizeScenes([{ id: 'a', ...fields }])![0]!;
const layer = (enter: number, exit: number, enterDelay = 0) => ({
  id: 'l',
  enterAnimation: enter ? { durationMs: enter } : null,
  exitAnimation: exit ? { durationMs: exit } : null,
  enterDelay,
});

test.each([
  ['a usual scene', scene({ elements: [layer(400, 350)] }), 400, 4650],
  [
    'one that is over before its layers have come',
    scene({ durationMs: 500, elements: [layer(400, 0)] }),
    200,
    250,
  ],
  ['one whose layer comes late', scene({ elements: [layer(400, 0, 2000), layer(100, 900)] }), 2000, 4100],
  ['an empty one', scene({}), 500, 4600],
])('%s begins to loop and to leave in time', (_, one: CustomScene, loopAt, exitAt) => {
  // The second case comes in at 400 but must loop by 40 percent of 500, so at 200; leaving then
  // waits for 200 + 50 = 250. In the third, 2000 + 400 is capped at 2000, and the longest exit
  // gives 5000 - 900 = 4100.
  expect(phasesOf(one)).toEqual({ loopAt, exitAt });
});

/** What is on screen, by its play. */
function startPlays() {
  const scenes = new Map([['short', { durationMs: 1000 }]]);
  let shown: string | null = null;
  const plays = createScenePlays({
    sceneOf: id => scenes.get(id),
    draw: play => {
      shown = play?.playId ?? null;
    },
  });
  const play = (playId: string, sceneId = 'short'): ScenePlay => ({ playId, sceneId, eventContext: null });
  return { plays, play, shown: () => shown };
}

test('scenes of a page of their own follow each other without a gap, eight of them at most', () => {
  const { plays, play, shown } = startPlays();
  plays.enqueueScene(play('gone', 'deleted'));
  // The first is shown at once, 2 to 9 fill the eight places, and 10 is turned away, as none of
  // those waiting is free.
  for (let number = 1; number <= 10; number++) plays.enqueueScene(play(`${number}`));
  const seen = [];
  for (; shown(); vi.advanceTimersByTime(1000)) seen.push(shown());
  expect(seen).toEqual(['1', '2', '3', '4', '5', '6', '7', '8', '9']);
});

test('whoever is banned leaves the screen, and those who wait', () => {
  const { plays, play, shown } = startPlays();
  const viewers = { first: '7', second: '7', third: '8' };
  for (const [id, userId] of Object.entries(viewers)) {
    plays.enqueueScene({ ...play(id), eventContext: { platform: 'twitch', userId } });
  }
  // The second play must leave the list before the screen is cleared, or it would come up next.
  plays.drop(({ userId }) => userId === '7');
  expect(shown()).toBe('third');
});

test('beside alerts a scene waits for its turn, and a deleted one holds its own', () => {
  const { plays, play, shown } = startPlays();
  const alert = vi.fn();
  // Must come before the scenes are enqueued, so that they find the alert queue and join it.
  const queue = getAlertQueue();
  queue.enqueue(alert, { source: 'alertbox', durationMs: 2000 });
  plays.enqueueScene(play('1'));
  plays.enqueueScene(play('2', 'deleted'));
  queue.enqueue(alert, { source: 'alertbox' });
  // The alert takes 2000 ms and the gap after it 250, so the scene appears at 2250.
  vi.advanceTimersByTime(2249);
  expect(shown()).toBeNull();
  vi.advanceTimersByTime(1);
  expect(shown()).toBe('1');
  vi.advanceTimersByTime(1000);
  expect(shown()).toBeNull();
  // A gap of 250, the deleted scene's 5000 and another gap of 250 make 5500, the last millisecond
  // of which follows below.
  vi.advanceTimersByTime(250 + 5249);
  expect(alert).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(1);
  expect(alert).toHaveBeenCalledTimes(2);
});

test('a text names who started the scene, whatever stands in their name', () => {
  // Placeholders match in any case, and unknown ones stay as they are. The name holds both a
  // replacement pattern and a placeholder, and neither may be expanded. A value of 0 leaves an
  // empty string.
  const text = '{USER} on {platform}: {event} {value}{giftName} {other}';
  expect(
    fillSceneTemplate(text, { user: 'Ann$&{value}', platform: 'kick', eventType: 'tip', value: 0 }),
  ).toBe('Ann$&{value} on kick: tip  {other}');
  expect(fillSceneTemplate('Hello {user}!', null)).toBe('Hello !');
  // A name on its own needs no marks. Among other words it is isolated, so that its right-to-left
  // script doesn't reorder the sentence.
  expect(['{user}', '{user} raids!'].map(words => fillSceneTemplate(words, { user: 'ليلى' }))).toEqual([
    'ليلى',
    '\u200e\u2068ليلى\u2069 raids!',
  ]);
});
