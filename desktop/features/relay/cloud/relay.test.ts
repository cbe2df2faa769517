/*
 * Puts a cloud relay before a made-up account and checks what it says when the service answers,
 * falls silent or words things in an older way. The account reads `signedIn` and `answer` at each
 * call, so a test changes the service's mood by assigning to them between steps. Some tests ask
 * through `status` and `sendingToYoutube`, others hand a status straight to `heard` and count the
 * calls of `told`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createCloudRelay } from './relay.ts';

let signedIn = true;
const cloud = {
  status: () => ({ signedIn }),
  forward: vi.fn(async () => answer),
};
let answer: { status: number; body: unknown };
const sent = (state: string, more = {}) => ({
  status: 200,
  body: { status: { destinations: [{ platform: 'youtube', enabled: true, state, ...more }] } },
});

// Without an answer of its own, a test meets a cloud that fails. `signedIn` is not set back here,
// so a test that changes it has to restore it.
beforeEach(() => {
  cloud.forward.mockClear();
  answer = { status: 502, body: { error: 'offline' } };
});

test('silence of the cloud never counts as the end of a stream', async () => {
  const relay = createCloudRelay(cloud);
  expect(await relay.sendingToYoutube()).toBe('unknown');
  answer = sent('live');
  // Both ask at the same time and share one request, which makes two with the failed one before.
  expect(await Promise.all([relay.sendingToYoutube(), relay.sendingToYoutube()])).toEqual(['on', 'on']);
  answer = sent('off');
  // The last status is younger than 25 s, so the "off" is not fetched yet. `status(0)` below
  // accepts no age and brings it in.
  expect(await relay.sendingToYoutube()).toBe('on');
  expect(cloud.forward).toHaveBeenCalledTimes(2);
  expect((await relay.status(0))?.destinations).toHaveLength(1);
  expect(await relay.sendingToYoutube()).toBe('off');
  answer = { status: 502, body: null };
  expect((await relay.status(0))?.destinations).toHaveLength(1);
  signedIn = false;
  expect(await relay.status(0)).toBeNull();
  signedIn = true;
});

test('a stream of which nobody can tell any more ends after ten minutes, and a private one stays private', async () => {
  vi.useFakeTimers();
  const told = vi.fn();
  const relay = createCloudRelay(cloud, told);
  relay.heard({ testHold: true, feeds: { main: { online: true } } });
  // The limit itself still counts as known: at 600,000 ms nothing is told, and 1 ms later the
  // stream is dropped while `testHold` stays.
  vi.advanceTimersByTime(10 * 60_000);
  await relay.status(0);
  expect(told).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  await relay.status(0);
  expect(told).toHaveBeenLastCalledWith({ testHold: true });
  vi.useRealTimers();
});

test.each([
  ['has begun since', false, 'obs', false, true],
  ['goes on', true, 'obs', false, false],
  ['was ended in OBS', true, 'obs', true, true],
  ['comes from a phone, whatever OBS does', true, 'phone', true, false],
])(
  'a silent cloud’s last word of a stream that %s',
  async (_, online, ingestSource, isObsDone, isOutdated) => {
    const told = vi.fn();
    const relay = createCloudRelay(cloud, told);
    relay.heard({ ingestSource, feeds: { main: { online } } });
    if (isObsDone) relay.noteObsEnd();
    await relay.status(0);
    // `heard` tells once by itself; a second call means that the silent cloud's last word was
    // given up.
    expect(told).toHaveBeenCalledTimes(isOutdated ? 2 : 1);
  },
);

test('a service that is signed in to YouTube is left to it', async () => {
  const relay = createCloudRelay(cloud);
  relay.heard({ youtubeLinked: true, destinations: [] });
  expect(await relay.sendingToYoutube()).toBe('off');
  expect(cloud.forward).not.toHaveBeenCalled();
});

test('what an older service says in other words is understood', () => {
  const relay = createCloudRelay(cloud);
  const destinations = [
    { platform: 'twitch', enabled: true, state: 'by_obs' },
    { platform: 'kick', enabled: true, state: 'live' },
  ];
  const plan = { id: 'a', ids: ['x'], startAt: 1 };
  const older = relay.heard({ destinations, video: { library: [], plan } });
  expect([older.direct, older.video?.schedules]).toEqual([['twitch'], [expect.objectContaining(plan)]]);
  // An empty `direct` is an answer too, so nothing is worked out from the destinations.
  const newer = relay.heard({ destinations, direct: [], video: { library: [], plan, schedules: [] } });
  expect([newer.direct, newer.video?.schedules]).toEqual([[], []]);
  expect(relay.heard({ video: { library: [], plan: null } }).video?.schedules).toEqual([]);
});
