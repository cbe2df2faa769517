import { expect, test } from 'vitest';
import { applyPillPreset, matchPillPreset, PILL_COLOR_PRESETS } from './colorThemes.ts';
import { audienceWord, eventName, eventValue, eventWord } from './pillWords.ts';

test.each([
  [{ type: 'gift', platform: 'twitch', value: 5 }, 'GIFT-SUBS', '5'],
  [{ type: 'gift', platform: 'tiktok', giftName: 'Rose', repeatCount: 5 }, 'GIFT', 'Rose ×5'],
  [{ type: 'gift', platform: 'tiktok', repeatCount: 1 }, 'GIFT', 'gift'],
  [{ type: 'tip', platform: 'rumble', value: '$5' }, 'RANT', '$5'],
  [{ type: 'hype_train_begin', platform: 'twitch', value: {} }, 'HYPE-TRAIN-BEGIN', ''],
])('an event pill tells what happened: %o', (event, word, value) => {
  expect([eventWord(event), eventValue(event)]).toEqual([word, value]);
});

test('a pill names the viewer, if there is a name', () => {
  const named = (user: string | null) => eventName({ type: 'follow', platform: 'kick', user });
  expect([' Anon ', null, 'ANONYMOUS', 'ada'].map(named)).toEqual([
    ...['Anonymous', 'Anonymous', 'Anonymous', 'ADA'],
  ]);
  expect(['mods_only', 'nobody'].map(audienceWord)).toEqual(['SUBS', 'ON']);
});

test('a theme colours an overlay, keeps what its colours let through, and is found again', () => {
  const ocean = PILL_COLOR_PRESETS[2]!;
  const keys = { plate: 'bg', text: 'fg' };
  const look = applyPillPreset(ocean, keys, { bg: '#FFFFFF80', fg: '#000000' });
  expect(look).toEqual({ bg: '#06182b80', fg: '#f0f9ff' });
  expect(matchPillPreset({ ...look, bg: '#06182B80' }, keys)).toBe('Ocean');
  expect(matchPillPreset({ bg: '#06182b' }, keys)).toBe(null);
});
