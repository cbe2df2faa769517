import { expect, test } from 'vitest';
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
