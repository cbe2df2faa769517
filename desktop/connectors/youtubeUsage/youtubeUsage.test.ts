/*
 * Checks the count of YouTube units with a fake clock, a new data folder per test and a fake
 * service that records the reports. Opening the counter again in the same folder plays a restart,
 * which needs saveAll first so that the file is written. The tests steer the counter through own,
 * answer and the clock.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { keeperIn, saveAll } from '../../../test/keeper.ts';
import { newUserData } from '../../../test/store.ts';
import { createYoutubeUsage, quotaResetAt } from './index.ts';

const HOUR = 3_600_000;
let home: ReturnType<typeof newUserData>;
let sent: Record<string, unknown>[];
let answer: () => { ok: boolean; json?: unknown };
let own = false;
const open = () =>
  createYoutubeUsage({
    keeper: keeperIn(home.userData),
    version: '1.2.3',
    ownProject: () => own,
    service: {
      async send(_: string, { body }: { body?: unknown; query?: unknown }) {
        const { ok, json = {} } = answer();
        // The report holds the same count objects that later calls add to, so a copy keeps what
        // was told at that moment.
        sent.push(structuredClone(body) as Record<string, unknown>);
        return { ok, status: ok ? 200 : 500, json };
      },
    },
    mayReport: true,
  });

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-06-01T18:00:00Z') });
  home = newUserData();
  sent = [];
  answer = () => ({ ok: true });
  own = false;
});
afterEach(() => home.remove());

test.each([
  ['2026-06-01T18:00:00Z', '2026-06-02T07:00:00Z'],
  ['2026-12-31T07:59:59Z', '2026-12-31T08:00:00Z'],
  ['2026-12-31T08:00:00Z', '2027-01-01T08:00:00Z'],
  // The nights on which the clocks change: the day has 23 hours, or 25.
  ['2026-03-08T09:00:00Z', '2026-03-09T07:00:00Z'],
  ['2026-11-01T08:00:00Z', '2026-11-02T08:00:00Z'],
])('the allowance of %s ends at %s', (time, ends) => {
  expect(new Date(quotaResetAt(Date.parse(time))).toISOString()).toBe(ends.replace('Z', '.000Z'));
});

test('every call is counted by price and purpose, and the day survives a restart', async () => {
  const usage = open();
  usage.spend('get', '/liveChat/messages?pageToken=1');
  usage.spend('DELETE', '/liveChat/messages?id=1');
  usage.spend('POST', '/liveChat/bans?part=snippet');
  usage.spend(undefined, '/search?q=1');
  // A purpose given by the caller wins over the path, so this unit isn't a background one and
  // background stays 0.
  usage.spend('GET', '/videos?id=1', 'stream title');
  usage.freeHiccup('x'.repeat(80));
  usage.freeHiccup();
  usage.hit();
  usage.stop();
  await saveAll();

  const again = open();
  // The deletion's 20 and the ban's 50 make 70 for moderating. The clock stands 13 hours before
  // the day's end, so the hour is -13 + 24 = 11.
  expect(again.view()).toMatchObject({
    id: usage.view().id,
    units: 5 + 20 + 50 + 100 + 1,
    what: { 'chat: reading every few seconds': 5, 'chat: moderating': 70, 'stream title': 1 },
    calls: { 'GET /liveChat/messages': 5, 'GET /search': 100 },
    hours: { 11: 176 },
    free: { ['x'.repeat(60)]: 1, hiccup: 1 },
    hitAt: Date.now(),
    background: 0,
  });
  again.stop();
  await saveAll();

  // The id isn't 16 hex digits and the day has no usable end, so both are made anew. The new id
  // must reach the file although nothing is spent.
  writeFileSync(join(home.userData, 'youtube-usage.json'), '{"id":"../x","day":{"day":"soon"}}');
  const damaged = open();
  expect(damaged.view()).toMatchObject({ id: expect.stringMatching(/^[\da-f]{16}$/), units: 0 });
  damaged.stop();
  await saveAll();
  const file = JSON.parse(readFileSync(join(home.userData, 'youtube-usage.json'), 'utf8'));
  expect(file.id).toBe(damaged.view().id);
});

test('checks that run by themselves slow down in time, never on a project of the streamer', async () => {
  const usage = open();
  // Each call costs one background unit, so these stop just short of the budget of 400 and the
  // next one reaches it.
  for (let unit = 0; unit < 399; unit++) usage.spend('GET', '/videos?id=1');
  expect(usage.easeOff()).toBe('');
  usage.spend('GET', '/liveBroadcasts');
  expect([usage.easeOff(), usage.view().easedAt]).toEqual(['budget', Date.now()]);
  own = true;
  expect(usage.easeOff()).toBe('');
  own = false;
  vi.setSystemTime(Date.now() + 24 * HOUR);
  expect(usage.easeOff()).toBe('');

  // Sending costs 50 units that aren't background ones. They make the new day worth reporting, and
  // ease is taken up only from the answer to the running day's report.
  usage.spend('POST', '/liveChat/messages');
  answer = () => ({ ok: true, json: { ease: true } });
  await usage.send();
  expect(usage.easeOff()).toBe('shared');
  usage.stop();
  await saveAll();
});

test('a finished day is told as soon as the service can be reached, also when midnight passes on the way', async () => {
  const usage = open();
  usage.spend('GET', '/videos');
  answer = () => ({ ok: false });
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(sent.length).toBe(6);
  vi.setSystemTime(Date.now() + 24 * HOUR);
  usage.spend('GET', '/channels');
  sent = [];
  // The day with the channels call ends during this report and becomes the unsent one. send clears
  // unsent only if it is still the day just told, so that day waits for the second send.
  answer = () => {
    // The next day begins while this report is on its way.
    vi.setSystemTime(Date.now() + 24 * HOUR);
    answer = () => ({ ok: true });
    usage.spend('GET', '/liveStreams');
    return { ok: true };
  };
  await usage.send();
  await usage.send();
  expect(sent.map(({ what }) => Object.keys(what as object)[0])).toEqual([
    'viewer count and stream health',
    'stream key',
    'connecting YouTube',
    'stream key',
  ]);
  expect(sent[0]).not.toHaveProperty('ease');
  sent = [];
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(sent).toEqual([]);
  usage.stop();
  await saveAll();
});
