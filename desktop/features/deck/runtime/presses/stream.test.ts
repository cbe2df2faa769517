/*
 * Presses the stream keys against fakes that write each call into `asked` as one line of text.
 * `sending` is what the relay reports, and `isObsLive` is whether OBS streams; both are read at
 * press time, so a test changes them between presses. Everything is new for each test, but within
 * one the lines pile up, and their order counts.
 */
import { beforeEach, expect, test } from 'vitest';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { t } from '../../../../../src/i18n/node.ts';
import type { DeckPlatform, DeckState } from '../../catalog/index.ts';
import type { Handed } from '../handed.ts';
import { platformsOf } from '../platformState.ts';
import type { ReadState } from '../state.ts';
import type { Pressed } from './press.ts';
import { streamPresses } from './stream.ts';

let asked: string[];
let sending: Partial<RelayStatus>;
let isObsLive: boolean;
let presses: ReturnType<typeof streamPresses>;

beforeEach(() => {
  asked = [];
  sending = {};
  isObsLive = false;
  // Joins the name and the arguments with spaces, so `enable('main', false)` is written down as
  // "enable main false".
  const note =
    (what: string) =>
    async (...about: unknown[]) =>
      void asked.push([what, ...about].join(' '));
  const handed = {
    stream: {
      getStatus: () => ({ active: isObsLive, state: 'idle' }),
      start: note('start'),
      stop: note('stop'),
    },
    relay: {
      enable: note('enable'),
      endTest: note('end test'),
      stopVideo: note('stop video'),
      end: note('end'),
    },
    openAppPage: note('open'),
    t,
  } as unknown as Handed;
  presses = streamPresses(handed, { relay: async () => sending } as ReadState);
});

/**
 * Without `shown`, the key showed just what holds now. Passing both lets a test change the state
 * between picture and press.
 */
const press = (
  key: 'golive' | 'platform',
  now: DeckState,
  { shown = now, confirmed = false }: Partial<Pressed> = {},
) => presses[key]({ shown, now, confirmed, settings: {} });
const live = (kind: NonNullable<DeckState['stream']>['kind'] = 'onair'): DeckState => ({ stream: { kind } });
const twitch = (state: DeckPlatform['state'], on = true): DeckState => ({
  platforms: [{ platform: 'twitch', on, state }],
});

test('"End stream" ends whatever sends, and says so where it can’t', async () => {
  expect(await press('golive', live())).toEqual({ confirm: true });
  // What the key showed a moment ago counts too.
  expect(await press('golive', {}, { shown: live() })).toEqual({ confirm: true });
  // Asking for the second press must not have touched anything yet.
  expect(asked).toEqual([]);

  const end = (kind?: Parameters<typeof live>[0]) => press('golive', live(kind), { confirmed: true });
  sending = { ingestSource: 'video' };
  expect(await end()).toEqual({ ok: true, text: 'Stream ended' });
  // With nothing reported and OBS idle, only the kind `paused` leads to the relay's `end`. Once
  // OBS runs, the same press stops OBS instead and never gets that far.
  sending = {};
  await end('paused');
  isObsLive = true;
  await end('paused');
  isObsLive = false;
  sending = { ingestSource: 'phone' };
  expect(await end()).toEqual({ ok: true, text: 'Stream ended' });
  expect(asked).toEqual(['stop video', 'end', 'stop', 'end']);
  // Something feeds the relay that is neither a video, a phone nor OBS, so the press can only name
  // the app to use.
  sending = { ingestApp: 'streamlabs', feeds: { main: { online: true } } as never };
  expect(await end()).toEqual({ ok: false, text: 'Use Streamlabs' });
  sending = {};
  expect(await end()).toEqual({ ok: false, text: 'Open OBS' });
  expect(await press('golive', live('test'))).toEqual({ ok: true, text: 'Going live' });
  expect(asked.at(-1)).toBe('end test');
  // Only an explicit false opens the app. In the press before, `testHold` was undefined, and the
  // test was ended.
  sending = { testHold: false };
  expect(await press('golive', live('test'))).toEqual({ ok: true, text: 'Check app' });
  expect(asked.at(-1)).toBe('open sendaroRelay');
  // The held test has to end before OBS starts, hence the check on the order of the last two
  // lines.
  sending = { testHold: true };
  await press('golive', { obs: { connected: true } });
  expect(asked.slice(-2)).toEqual(['end test', 'start']);
});

test('a platform that is live takes two presses, and the second one only ends', async () => {
  sending = {
    destinations: [
      { id: 'main', platform: 'twitch', enabled: true },
      { id: 'other', platform: 'kick', enabled: true },
    ] as RelayStatus['destinations'],
  };
  expect(await press('platform', twitch('live'))).toEqual({ confirm: true });
  await press('platform', twitch('live'), { confirmed: true });
  expect(await press('platform', twitch('off'), { confirmed: true })).toEqual({
    ok: true,
    text: 'Already off',
  });
  // The fake relay never changes `enabled`, so this press switches main off a second time. Were it
  // to act like an unconfirmed one, it would open the app instead.
  await press('platform', twitch('needs'), { confirmed: true });
  // Two equal lines stand there by now. This takes out the second and leaves the first, which is
  // why the check at the end begins at index 1.
  expect(asked.splice(1)).toEqual(['enable main false']);

  sending.destinations![0]!.enabled = false;
  await press('platform', twitch('off', false));
  await press('platform', twitch('needs'));
  expect(asked.slice(1)).toEqual(['enable main true', 'open sendaroRelay']);
});

test('a platform that OBS streams to itself is live, and no press takes it off the list', async () => {
  sending = {
    feeds: { main: { online: true } } as never,
    destinations: [{ id: 'main', platform: 'twitch', enabled: true, state: 'by_obs' }] as never,
  };
  const platforms = platformsOf(sending, true);
  expect(platforms).toEqual([{ platform: 'twitch', on: true, state: 'live' }]);
  // The refusal has to come before the question for a second press, or the unconfirmed one would
  // answer with `confirm`.
  for (const confirmed of [false, true]) {
    expect(await press('platform', { platforms }, { confirmed })).toEqual({ ok: false, text: 'Use OBS' });
  }
  expect(asked).toEqual([]);
  // The same destination without a feed that is online no longer counts as live.
  expect(platformsOf({ ...sending, feeds: {} as never }, true)[0]?.state).toBe('off');
});
