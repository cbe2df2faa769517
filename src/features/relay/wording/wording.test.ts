/*
 * Checks the relay's wording against a frozen clock: the text of one destination, the headline of
 * the whole relay, and the list of needs. Two tables map partial states to exact sentences, and
 * the tests after them check that headline, tone and needs agree with each other. The small
 * builders fill in a healthy relay, so each case spells out only what differs from it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { destinationStatusText } from './destination.ts';
import { relayHeadline } from './headline.ts';
import { needsOf } from './needs.ts';

/**
 * Countdowns are computed from the current time, so the cases place their times relative to this
 * moment. Only Date is faked, and real timers keep running.
 */
const NOW = Date.UTC(2026, 5, 1, 20);
beforeEach(() => void vi.useFakeTimers({ now: NOW, toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

const error = (message: string) => ({ kind: 'error' as const, message });

// The rows pin the rounding as well as the words: 5999.6 kbps becomes 6,000, 25,400 ms late
// becomes 25s, and a retry 4,400 ms away becomes 4s. Once the retry time has passed the countdown
// gives way to the error. With several setup problems only the first is told.
test.each<[Partial<RelayDestinationStatus>, string]>([
  [{ state: 'live', kbps: 5999.6 }, 'Live · 6,000 kbps'],
  [{ state: 'live', kbps: 2000, behindMs: 25_400 }, 'Live, 25s late'],
  [{ state: 'reconnecting', nextRetryAt: NOW + 4400 }, 'Reconnecting in 4s'],
  [{ state: 'reconnecting', nextRetryAt: NOW - 1, error: error('No answer.') }, 'Reconnecting… · No answer.'],
  [{ state: 'failed', error: null }, 'Stopped trying · the platform refused the stream'],
  [{ state: 'needs_setup', problems: ['Add the stream key.', 'x'] }, 'Add the stream key.'],
  [{ state: 'waiting' }, 'Waiting for OBS to go live'],
  [{ state: 'idle' }, 'Ready when Sendaro is on'],
])('%o reads "%s"', (destination, text) => {
  // Each row is laid over an idle destination with the relay off, which is why the bare idle row
  // reads as ready for when it is on.
  expect(destinationStatusText({ state: 'idle', ...destination }, { isRelayOn: false }).text).toBe(text);
});

/**
 * An idle feed: nothing arrives and no hold is running, which a `holdingSince` of 0 stands for.
 */
const feed = { online: false, holdingSince: 0 };
const destination = (state: string, enabled = true, platform = 'twitch') => ({
  id: platform,
  platform,
  name: '',
  label: platform,
  problems: [],
  state,
  enabled,
});
/**
 * `fields` is spread last and replaces whole top-level keys, so a case that changes one feed has
 * to give both. The cast is needed because the object holds only part of the real status.
 */
const status = (fields: object) =>
  ({
    enabled: true,
    running: true,
    toolsPresent: true,
    tools: null,
    error: null,
    holdMs: 300_000,
    feeds: { main: feed, vertical: feed },
    destinations: [destination('live')],
    ingestApp: 'obs',
    ...fields,
  }) as unknown as FullRelayStatus;
const headline = (fields: object, { isOffline = false, isPassedBy = false } = {}) =>
  relayHeadline({ status: status(fields), isOffline, isPassedBy });
/**
 * The hold began 60,000 ms ago out of a `holdMs` of 300,000, so 240,000 ms remain and the headline
 * counts 4:00.
 */
const held = { feeds: { main: { online: false, holdingSince: NOW - 60_000 }, vertical: feed } };
const live = { feeds: { main: { ...feed, online: true }, vertical: feed } };

// Several rows are about which fact wins. Being off beats missing tools, a hold counts only while
// a destination can still show the clip, and a refusal past its `until` gives way to the live
// count. The refusal with 30 seconds left rounds up to 1 min and, with no `maxSessionHours` given,
// falls back to 24 hours.
test.each<[object, string]>([
  [{ enabled: false, toolsPresent: false }, 'Off'],
  [
    { toolsPresent: false, tools: { state: 'downloading', percent: 120 } },
    'Getting the streaming tools ready: 100%',
  ],
  [held, "OBS dropped: 1 platform is showing your BRB screen (ends in 4:00 if OBS doesn't reconnect)"],
  // Nobody sees the clip.
  [{ ...held, destinations: [destination('failed')] }, 'Waiting for OBS to go live'],
  [
    { destinations: [destination('by_obs'), destination('off', false)] },
    'On, but every platform is turned off or held back',
  ],
  [{ destinations: [] }, 'On, but your stream goes to no platform yet. Add one below.'],
  [{ ...live, testHold: true }, 'Only you see this test'],
  [{ ...live, testHold: true, direct: ['twitch'] }, 'Twitch viewers see this test'],
  [{ ...live, destinations: [destination('live'), destination('failed')] }, 'Live on 1 of 2 platforms'],
  [
    { refused: { why: 'session-limit', until: NOW + 30_000 }, ingestSource: 'phone' },
    'The cloud turned your phone away: your stream hit the 24-hour limit. You can go live again in 1 min.',
  ],
  [{ ...live, refused: { why: 'ended', until: NOW - 1 } }, 'Live on 1 of 1 platform'],
])('%o is told as "%s"', (fields, text) => {
  expect(headline(fields).text).toBe(text);
});

test('nothing is called fine while a tool, a platform or YouTube needs the streamer', () => {
  // Both destinations report as live in the YouTube cases, so a lower count there can come only
  // from what `youtubeLive` says.
  const onYoutube = [destination('live'), destination('live', true, 'youtube')];
  const youtube = (youtubeLive: object) => ({ ...live, destinations: onYoutube, youtubeLive });
  const fine = { waiting: [], autoStop: null, auto: { error: '', exposed: '', notice: '' } };
  // Gathers need titles, headline text and tone from the same fields, so that one comparison
  // catches a headline that sounds fine while a need is open.
  const told = (fields: object) => {
    const { text, tone } = headline(fields);
    return [needsOf(status(fields)).map(({ title }) => title), text, tone];
  };
  expect(told(youtube(fine))).toEqual([[], 'Live on 2 of 2 platforms', 'success']);
  // The stream reaches YouTube but a broadcast still waits, so YouTube drops out of the live
  // count: 1 of 2.
  expect(told(youtube({ ...fine, waiting: [{ id: 'b' }] }))).toEqual([
    ["YouTube didn't go live"],
    'Live on 1 of 2 platforms',
    'attention',
  ]);
  // `exposed` carries the id of a broadcast that anyone can watch. The destination row then turns
  // from success to warning although its own state is still live.
  const exposed = { ...fine, auto: { ...fine.auto, exposed: 'b', notice: 'Public.' } };
  const row = { state: 'live', platform: 'youtube' } as const;
  const toneOf = (youtubeLive: object) =>
    destinationStatusText(row, { isRelayOn: true, youtubeLive: youtubeLive as never }).tone;
  expect([toneOf(fine), toneOf(exposed)]).toEqual(['success', 'warning']);
  // Another one waits, and this one is watched.
  expect(told(youtube({ ...exposed, waiting: [{ id: 'c' }] }))).toEqual([
    ['Anyone can watch you on YouTube'],
    'Live on 2 of 2 platforms',
    'attention',
  ]);
  // A destination that gave up lowers the count and becomes a need whose title joins the platform,
  // the state and the error message.
  const gaveUp = { ...destination('failed'), error: error('Wrong key.') };
  expect(told({ ...live, destinations: [destination('live', true, 'kick'), gaveUp] })).toEqual([
    ['Twitch: Stopped trying · Wrong key.'],
    'Live on 1 of 2 platforms',
    'attention',
  ]);
  // Missing tools are a need only while the relay is switched on; the same status with `enabled`
  // false asks for nothing.
  expect(told({ toolsPresent: false })[0]).toEqual(['The streaming tools are missing']);
  expect(told({ enabled: false, toolsPresent: false })[0]).toEqual([]);
});

test('a relay that does not answer is never called off', () => {
  // The last known status says off, but without an answer that may be out of date, so `isOffline`
  // has to win over `enabled`. The cloud relay gets its own sentence.
  const silent = { isOffline: true };
  expect(headline({ enabled: false }, silent).text).toBe('Status unknown: the relay is not answering');
  expect(headline({ kind: 'cloud' }, silent).text).toMatch(/can't reach Sendaro Cloud/);
});
