/*
 * Checks the status line for read-aloud in six situations, from nothing chosen to a service that
 * can't be reached. Each case overlays a few settings on a working base, runs voiceLack and feeds
 * its result to speechStanding, as the two are meant to be chained.
 */
import { expect, test } from 'vitest';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { speechStanding, voiceLack } from './standing.ts';

const { settings: defaults } = DEFAULTS;
/**
 * The base enables Twitch for everyone and has one voice, so the case with no change succeeds and
 * each other case breaks one thing.
 */
const tts = { ...defaults.tts, twitch: { ...defaults.tts.twitch!, enabled: true, audience: 'everyone' } };
const free = { id: 'a', name: 'Ann', engine: 'edge', voice: '' } as Settings['nativeTts']['aliases'][number];
const nativeTts = { ...defaults.nativeTts, aliases: [free] };

test.each<[string, Partial<Settings>, readonly PlatformId[], 'ok' | 'unreached' | 'down', string]>([
  ['no chat is chosen', { tts: defaults.tts }, ['twitch'], 'ok', 'neutral: Nothing is read out yet.'],
  ['all is there', {}, ['twitch'], 'ok', 'success: Reading everyone on Twitch, with balanced cleanup.'],
  ['the chat is not connected', {}, [], 'ok', "warning: Chat isn't read out right now. > Open Platforms"],
  [
    'the only chat that comes in is not chosen',
    {},
    ['kick'],
    'ok',
    "warning: Chat isn't read out right now. > Go to Who gets read",
  ],
  [
    'no voice is there',
    { nativeTts: defaults.nativeTts },
    ['twitch'],
    'ok',
    "warning: Chat isn't read out right now. > Use a free voice",
  ],
  [
    'Speaker.bot is closed',
    { ttsEngine: 'speakerbot', speakerBot: { ...defaults.speakerBot, enabled: true } },
    ['twitch'],
    'unreached',
    "warning: Chat isn't read out right now. > Set it up",
  ],
])('while %s', (_, change, connected, speakerBot, expected) => {
  // The spread is shallow: a change replaces a whole section, such as all of nativeTts.
  const settings = { ...defaults, tts, nativeTts, ...change };
  const voice = voiceLack(settings, [], () => {}, '');
  const { tone, says, lacks } = speechStanding({
    tab: '',
    settings,
    connected,
    voice,
    speakerBot,
    source: null,
  });
  // Tone, sentence and button labels become one string, so an extra or missing lack fails the case
  // as well.
  expect([`${tone}: ${says}`, ...lacks.map(({ way }) => way?.label)].join(' > ')).toBe(expected);
});
