/*
 * Pins down which tips are shown and what their text becomes. Most tests build a config with
 * setUp, pass it to shownTips with chosen flags and values, and compare the texts that come out;
 * the translation just returns its input. Null in place of the flags stands for the editor, where
 * neither rules nor empty names hide a tip.
 */
import { expect, test } from 'vitest';
import { type CarrouselOverlay, carrouselOverlay } from '#shared/settings/carrousel.ts';
import { ALWAYS, clockWords, fillTip, ruleForTip, shownTips } from './tips.ts';

/**
 * The spaces and the capital are on purpose: the flag is 'platform-live:twitch', so the rule holds
 * only if the key is made without them.
 */
const live = { type: 'platform-live', arg: ' Twitch ' };
const off = { type: 'tts-on', arg: '' };
/**
 * The third tip is a mere space without a picture and drops out. The fourth has a picture alone
 * and comes out as an empty text.
 */
const setUp = (change: Partial<CarrouselOverlay>): CarrouselOverlay => ({
  ...carrouselOverlay.defaults,
  tips: ['one', 'two', ' ', ''],
  tipImages: ['', '', '', 'data:,'],
  ...change,
});
const texts = (config: CarrouselOverlay, flags: Record<string, boolean> | null) =>
  shownTips(config, flags, {}, text => text).map(({ text }) => text);

test('a tip shows while its rule holds and it has something to show', () => {
  const flags = { always: true, 'platform-live:twitch': true };
  const rule = (op: 'and' | 'or', ...terms: (typeof live)[]) => ({ op, terms, enabled: true });
  const shown = (first: CarrouselOverlay['tipRules'][number]) =>
    texts(setUp({ tipRules: [first, ALWAYS] }), flags);
  // There is no flag for 'tts-on', which counts as not holding: 'and' hides the first tip, 'or'
  // still shows it.
  expect(shown(rule('and', live, off))).toEqual(['two', '']);
  expect(shown(rule('or', live, off))).toEqual(['one', 'two', '']);
  // Being switched off outweighs a condition that holds.
  expect(shown({ ...rule('or', live), enabled: false })).toEqual(['two', '']);
  expect(texts(setUp({ tipRules: [rule('and', off)] }), null)).toEqual(['one', 'two', '']);
});

test('a tip without a rule keeps the one condition that an older version saved', () => {
  const config = setUp({ tipConditions: ['always', 'platform-live'], tipConditionArgs: ['', 'twitch'] });
  expect(ruleForTip(config, 1).terms).toEqual([{ type: 'platform-live', arg: 'twitch' }]);
  expect(texts(config, { always: true })).toEqual(['one', '']);
});

test('a tip waits while something that it names is empty, and nobody reads braces on stream', () => {
  const config = setUp({ tips: ['Now: {nowPlaying.track}', 'Live for { streamUptime }', 'a {typo}'] });
  const shown = (values: object, flags: Record<string, boolean> | null = { always: true }) =>
    shownTips(config, flags, values, text => text).map(({ text }) => text);
  const values = { nowPlaying: null, streamUptime: '2h' };
  // nowPlaying is a known name without a value, so its tip waits. Nothing is known of {typo},
  // which is shown as typed.
  expect(shown(values)).toEqual(['Live for 2h', 'a {typo}']);
  expect(shown({ ...values, nowPlaying: { track: 'Song' } })).toContain('Now: Song');
  expect(shown({ nowPlaying: { track: null }, streamUptime: null })).toEqual(['a {typo}']);
  // The editor shows them all.
  expect(shown(values, null)).toHaveLength(3);
});

test('only what is known is filled in', () => {
  // The track holds a replacement pattern and a name in braces. Both must come out as they are, so
  // filled-in text may neither be expanded nor searched again.
  const values = {
    ...clockWords(new Date(2026, 0, 5, 7, 4), 'Monday'),
    nowPlaying: { track: '$& {day}' },
    channel: null,
  };
  const filled = fillTip('{ time } {day} {date}: {nowPlaying.track} {nowPlaying.artist}', values);
  expect(filled).toBe('07:04 Monday 2026-01-05: $& {day} {nowPlaying.artist}');
  // An object, a null, inherited properties and the length of a string all count as having no
  // value to fill in.
  const kept = '{nowPlaying} {channel} {constructor} {__proto__.constructor} {nowPlaying.track.length}';
  expect(fillTip(kept, values)).toBe(kept);
});
