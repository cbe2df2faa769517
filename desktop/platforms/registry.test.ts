/*
 * Checks which platforms a query lists, what a platform can do at the moment and why not, and
 * which adapters and fields are handed out. The list functions are called directly; the rest goes
 * through a set that `make` builds anew, so tests share no state. What a test lets `runtime`
 * answer decides who counts as signed in or connected.
 */
import { expect, it } from 'vitest';
import type { PlatformRuntime } from '#shared/platforms/capabilities.ts';
import { PLATFORM_IDS } from '#shared/platforms/ids.ts';
import { type PlatformQuery, platformIds, platformLabel } from '#shared/platforms/list.ts';
import { createPlatforms } from './index.ts';

const make = (runtime: (id: string) => Partial<PlatformRuntime> | undefined = () => undefined) =>
  createPlatforms({ runtime, t: (text, values = {}) => text.replace('{platform}', String(values.platform)) });

it('lists the platforms that a feature applies to, in the order asked for', () => {
  // The order is part of each expectation. A partial order such as `['rumble']` moves those to the
  // front and keeps the rest behind them. `constructor` is a name that every plain object
  // inherits, so looking it up carelessly would find a function instead of falling back to the
  // usual order.
  const cases: [PlatformQuery, string][] = [
    [{}, PLATFORM_IDS.join(' ')],
    [{ order: 'chat' }, 'twitch tiktok kick youtube instagram facebook rumble kofi'],
    [{ kind: 'streaming', order: 'overlay' }, 'twitch kick tiktok youtube instagram facebook rumble'],
    [{ kind: 'streaming', can: 'canSend' }, 'twitch youtube kick'],
    [{ feature: 'botModeration' }, 'twitch kick'],
    [{ feature: 'events' }, 'twitch youtube kick tiktok facebook rumble kofi'],
    [{ order: ['rumble'] }, 'rumble twitch youtube kick tiktok instagram facebook kofi'],
    [{ order: 'constructor' }, PLATFORM_IDS.join(' ')],
  ];
  for (const [query, ids] of cases) expect(platformIds(query).join(' '), JSON.stringify(query)).toBe(ids);
  expect([platformLabel('kofi'), platformLabel('constructor'), platformLabel(undefined)]).toEqual([
    'Ko-fi',
    'constructor',
    '',
  ]);
});

it('says what is possible right now, and what is missing for it', () => {
  const signedOut = make();
  const ready = make(() => ({ authed: true }));
  const failing = make(() => {
    throw new Error('no store yet');
  });
  // `supported` tells whether the platform can do it at all, `available` whether it works right
  // now. Only the second can change with a sign-in or a connection.
  const no = { supported: false, available: false };
  const notNow = { supported: true, available: false };
  const yes = { supported: true, available: true, reason: '' };

  expect(ready.capability('tiktok', 'canSend')).toEqual({
    ...no,
    reason: 'TikTok gives apps no supported way to post in live chat.',
  });
  expect(ready.capability('twitch', 'canVip')).toEqual({ ...no, reason: 'Not available on Twitch yet.' });
  expect(ready.capability('kofi', 'canReadChat').reason).toBe('Not available on Ko-fi yet.');
  expect(ready.capability('discord', 'canSend')).toEqual({ ...no, reason: 'Unknown platform.' });
  expect(signedOut.capability('kick', 'canSend')).toEqual({
    ...notNow,
    reason: 'Sign in to Kick to use this.',
  });
  // Sending needs the sign-in alone, reading the chat connection.
  expect(ready.capability('kick', 'canSend')).toEqual(yes);
  // The runtime says `authed` but nothing of a connection, and that is what this capability waits
  // for.
  expect(ready.capability('tiktok', 'hasViewerCount').reason).toBe('TikTok is not connected.');
  // Limits are told even while the capability is unavailable. Twitch's 1,209,600 seconds are 14
  // days, YouTube's 300 are five minutes.
  expect(signedOut.capability('twitch', 'canTimeout')).toMatchObject({ ...notNow, maxSec: 1_209_600 });
  expect(ready.capability('youtube', 'canTimeout')).toEqual({ ...yes, maxSec: 300 });
  // A runtime that throws counts as signed out; the error must not reach whoever asks.
  expect(failing.capability('youtube', 'canSend')).toMatchObject(notNow);
  expect(ready.capabilities('discord')).toEqual({});
});

it('keeps one adapter per platform and shows pages no more than they may see', () => {
  // The cast lets in a `token` that the type doesn't know, to prove below that it stays out of the
  // snapshot.
  const platforms = make(() => ({ enabled: true, token: 'secret' }) as Partial<PlatformRuntime>);
  const first = { id: 'kick' as const };
  platforms.register(first);
  platforms.register({ id: 'twitch' });
  const second = platforms.register({ id: 'kick' });
  expect(platforms.adapter('kick')).toBe(second);
  // Registering `kick` again replaces its adapter but adds no second entry, and it keeps its first
  // place.
  expect(platforms.adapterIds()).toEqual(['kick', 'twitch']);
  expect(() => platforms.register({ id: 'discord' as 'kick' })).toThrow(
    'platform "discord" is not in the registry',
  );
  expect(platforms.adapter('discord')).toBeNull();

  const [twitch] = platforms.snapshot().platforms;
  // The exact list makes a newly added field fail here until somebody decides that pages may see
  // it.
  expect(Object.keys(twitch!)).toEqual([
    'id',
    'label',
    'kind',
    'colorKey',
    'logo',
    'connection',
    'liveState',
    'runtime',
    'capabilities',
  ]);
  expect(twitch!.runtime).toEqual({ enabled: true, connected: false, authed: false });
});
