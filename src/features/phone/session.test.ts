/*
 * Checks how a row of relay statuses becomes a session kind, a signal quality and title problems.
 * The statuses are built by small helpers around one fixed NOW, and go through hear before
 * phoneSession, as the latter needs what hear remembers. No timers are faked, because the tested
 * functions take their times as arguments.
 */
import { expect, test } from 'vitest';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { steadyClock } from '../../i18n/times.ts';
import { hear, NOTHING_HEARD, phoneSession, signalQuality, stoppedByOpening } from './session.ts';
import { titleProblems } from './titleProblems.ts';

const NOW = 1_800_000_000_000;
/**
 * Connected for a minute, well past the five seconds that a stall needs, so the start of the feed
 * doesn't hide one.
 */
const online = { online: true, since: NOW - 60_000, kbps: 5000, holdingSince: 0 };
const off = { online: false, since: 0, kbps: 0, holdingSince: 0 };
/**
 * The state doubles as the id; tests that look up titleSync by id pass their own.
 */
const place = (state: string, more = {}) => ({ id: state, label: 'YouTube', enabled: true, state, ...more });

/**
 * The fields replace whole entries and aren't merged, so a test that changes one feed must give
 * both. An explicit undefined also overwrites, which is how the older cloud is made. The cast
 * allows a status with just the fields used here.
 */
const statusOf = (fields: object) =>
  ({
    holdMs: 60_000,
    enabled: true,
    destinations: [place('live')],
    feeds: { main: online, vertical: off },
    ...fields,
  }) as unknown as FullRelayStatus;

const kindOf = (fields: object, isOffline = false) =>
  phoneSession(hear(NOTHING_HEARD, statusOf(fields), NOW), isOffline, NOW);

// Several rows pass only because of the order of checks in phoneSession: the private test is also
// switched off, yet it must come out as a test.
test.each([
  ['live', {}, 'onair'],
  ['the upright feed alone', { feeds: { main: off, vertical: online } }, 'onair'],
  ['an older cloud', { enabled: undefined }, 'onair'],
  ['switched off', { enabled: false }, 'sendoff'],
  ['a private test', { testHold: true, enabled: false }, 'test'],
  ['a break', { feeds: { main: { ...online, pausedSince: NOW }, vertical: off } }, 'paused'],
  ['refused everywhere', { destinations: [place('failed'), place('needs_setup')] }, 'nowhere'],
  [
    'waiting on YouTube alone',
    { destinations: [place('live', { platform: 'youtube' })], youtubeLive: { waiting: [{ id: 'b' }] } },
    'nowhere',
  ],
  ['one still tries', { destinations: [place('failed'), place('connecting')] }, 'connecting'],
  ['all by OBS', { destinations: [place('by_obs')] }, 'private'],
  ['nothing', { feeds: { main: off, vertical: off } }, 'offline'],
])('%s', (_, fields, kind) => expect(kindOf(fields).kind).toBe(kind));

test('a stream is live since its private test was over, as Home has it', () => {
  const since = (fields: object, publicSince: number) =>
    phoneSession(hear(NOTHING_HEARD, statusOf(fields), NOW), false, NOW, publicSince).since;
  expect([since({}, NOW - 20_000), since({}, 0)]).toEqual([NOW - 20_000, online.since]);
  // The public start counts for onair alone; a running test keeps the start of the feed.
  expect(since({ testHold: true }, NOW - 20_000)).toBe(online.since);
});

test('the earlier of two held feeds counts the stream down', () => {
  const held = (since: number) => ({ ...off, holdingSince: NOW - since });
  const feeds = { main: held(5000), vertical: held(20_000) };
  // Held since 5 and 20 seconds, the earlier one wins: 60,000 - 20,000 leaves 40,000 ms.
  expect(kindOf({ feeds })).toEqual({ kind: 'brb', since: NOW - 20_000, left: 40_000 });
  expect(kindOf({ feeds }, true).kind).toBe('unknown');
});

test('a phone that stops sending is found out after five seconds, and forgiven with its first bits', () => {
  const silent = () => statusOf({ feeds: { main: { ...online, kbps: 0 }, vertical: off } });
  let heard = hear(NOTHING_HEARD, silent(), NOW);
  // The second silent status must keep the first zeroSince. If it started anew at 3000, the stall
  // at 5000 would be missed.
  heard = hear(heard, silent(), NOW + 3000);
  // Reads heard when called, so the same helper sees the status that comes in later.
  const at = (ms: number) => phoneSession(heard, false, NOW + ms).kind;
  expect([at(4999), at(5000)]).toEqual(['onair', 'stalled']);
  heard = hear(heard, statusOf({}), NOW + 6000);
  expect([at(6000), heard.rates]).toEqual(['onair', [0, 0, 5000]]);
});

test('the signal, the clock and the phone that looked away', () => {
  const quality = (lossPct: number, dropped: number) => signalQuality({ lossPct, dropped });
  // Each limit is tested from both sides: 2 and 10 percent already belong to the worse grade,
  // while 20 dropped packets are still fair and 21 are weak.
  expect([quality(1.9, 0), quality(2, 0), quality(9.9, 20), quality(10, 0), quality(0, 21)]).toEqual([
    ...['good', 'fair', 'fair', 'weak', 'weak'],
  ]);
  // Part seconds are cut off, not rounded up, and minutes keep two digits until hours appear.
  expect([59_999, 309_000, 3_600_000].map(steadyClock)).toEqual(['00:59', '05:09', '1:00:00']);
  const stopped = (after: number, phoneApp = 'moblin', isPhone = true) =>
    stoppedByOpening({
      status: statusOf({ phoneApp, feeds: { main: { ...off, holdingSince: NOW + after }, vertical: off } }),
      visibleAt: NOW,
      isPhone,
    });
  // Two seconds before the look still count and come out as 0, one millisecond more doesn't; 20
  // seconds after is the last that counts.
  expect([
    stopped(-2000),
    stopped(-2001),
    stopped(20_000),
    stopped(0, 'belabox'),
    stopped(0, '', false),
  ]).toEqual([...[0, null, 20, null, null]]);
});

test('a title that doesn’t arrive is told to whoever can mend it', () => {
  const status = statusOf({
    streamTitle: 'Hi',
    titleSync: {
      a: { state: 'error', error: 'Too long.' },
      b: { categoryState: 'error', categoryError: 'No such game.' },
    },
    destinations: [
      place('live', { id: 'a', platform: 'youtube', titleAccess: 'ok' }),
      place('live', { id: 'b', platform: 'twitch', titleAccess: 'ok', titleMode: 'off' }),
      place('live', { id: 'c', platform: 'kick', titleAccess: 'reconnect', label: 'Kick' }),
      place('live', { id: 'a', platform: 'youtube', titleAccess: 'ok', titleMode: 'off' }),
      place('retired', { id: 'a', platform: 'youtube', titleAccess: 'ok' }),
    ],
  });
  const texts = (isTeammate: boolean) => titleProblems(status, isTeammate).map(({ text }) => text);
  // The Kick connection is the owner's to mend, so a teammate isn't told. The last two places stay
  // silent for both: one has its title off and takes no category, the other is retired.
  expect(texts(true)).toEqual(['Too long.', 'No such game.']);
  expect(texts(false).at(-1)).toContain('Reconnect it.');
});
