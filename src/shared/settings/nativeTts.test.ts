/*
 * Runs damaged speech settings through the nativeTts section and checks that unfit members vanish
 * while their neighbours stay.
 */
import { expect, test } from 'vitest';
import { nativeTts } from './nativeTts.ts';

test('a voice needs an id and an engine, and holds simple values only', () => {
  const aliases = [
    { id: 'a', engine: 'edge', rate: 1e9, extra: { deep: 1 }, words: ['x', 5] },
    { id: '', engine: 'edge' },
    { id: 'b' },
  ];
  // The rate is held to the general limit for numbers, not to the -100 to 100 of a voice.
  expect(nativeTts({ aliases })?.aliases).toEqual([{ id: 'a', engine: 'edge', rate: 100_000, words: ['x'] }]);
});

test('maps with free names', () => {
  const sent = JSON.parse(`{
    "userVoices": { "__proto__": "a_1", "robin": "a_2", "${'n'.repeat(101)}": "a_3", "": "a_4", "kim": 5 },
    "engines": { "edge": { "enabled": false }, "my engine": { "enabled": true }, "sapi": 5 },
    "commands": { "skip": false, "stop": { "enabled": true }, "voice": 5 },
    "masterVolume": "150",
    "defaultAliasId": 5
  }`);
  const kept = nativeTts(sent)!;
  // Compared as entries, so that "__proto__" is seen as a plain name. The name of 101 characters,
  // the empty one and the id that isn't text are gone.
  expect(Object.entries(kept.userVoices!)).toEqual([
    ['__proto__', 'a_1'],
    ['robin', 'a_2'],
  ]);
  expect(kept).toMatchObject({ engines: { edge: { enabled: false } }, masterVolume: 100 });
  expect(kept.commands).toEqual({ skip: false, stop: { enabled: true } });
  expect(kept).not.toHaveProperty('defaultAliasId');
});

test('viewers are listed, or the list stays as it was', () => {
  const sent = { voiceGate: { mutedUsers: 'bob', minSessionChats: 3 }, users: { denyList: ['bob', 5] } };
  // Text in place of a list is dropped whole, but a list only loses its unfit entries.
  expect(nativeTts(sent)).toEqual({ voiceGate: { minSessionChats: 3 }, users: { denyList: ['bob'] } });
});
