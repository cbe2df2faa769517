/*
 * Checks the helpers behind the speech pages: how voices are named and chosen, and how one switch
 * silences all chats and brings them back. All of them are pure functions, so each test builds its
 * own small input.
 */
import { expect, test } from 'vitest';
import type { Settings } from './settings/index.ts';
import {
  prettyVoiceName,
  stripVoiceNote,
  ttsEngines,
  turnAllTts,
  voicesForLanguage,
} from './speechCatalog.ts';

test.each([
  ['en-US-AriaNeural', 'Aria (en-US)'],
  ['en-US-AndrewMultilingualNeural', 'Andrew (en-US)'],
  ['Microsoft David', 'Microsoft David'],
])('%s is called %s', (id, name) => {
  // "Multilingual" is left out of the name, and an id of another form comes back as it is.
  expect(prettyVoiceName(id)).toBe(name);
});

test('a note behind a voice goes, and nothing else', () => {
  // Only the last note goes, with the spaces around it, so "(UK)" stays.
  expect(['Aria (Natural)', 'Ava (UK) (new) ', 'Guy'].map(stripVoiceNote)).toEqual([
    'Aria',
    'Ava (UK)',
    'Guy',
  ]);
});

test('a reader without voices of their country gets the nearest ones', () => {
  const voice = (name: string, culture: string) => ({ id: name, name, culture });
  const voices = [voice('Katja', 'de-DE'), voice('Conrad', 'de-DE'), voice('Aria', 'en-US')];
  const named = (language: string) => voicesForLanguage(voices, language).map(({ name }) => name);
  // "de-AT" falls back to all German voices, sorted by name. "fr" has none and ends at en-US, and
  // an empty language counts as "en".
  expect([named('de-AT'), named('fr'), named('')]).toEqual([['Conrad', 'Katja'], ['Aria'], ['Aria']]);
});

test('the local voices are those of the system', () => {
  const local = (isMac: boolean) => ttsEngines(isMac).find(({ offline }) => offline)?.name;
  expect([local(true), local(false)]).toEqual(['Mac voices', 'Windows SAPI']);
});

test('read-aloud comes back in the chats that it was switched off in', () => {
  // The chats named here are enabled, the others are there but off.
  const chats = (...enabled: string[]) =>
    Object.fromEntries(
      ['twitch', 'kick', 'instagram'].map(platform => [platform, { enabled: enabled.includes(platform) }]),
    ) as Settings['tts'];
  const onIn = (tts: Settings['tts']) => Object.keys(tts).filter(platform => tts[platform]!.enabled);
  // Switching off marks Twitch as silenced, which is how switching on knows whom to bring back.
  const off = turnAllTts(chats('twitch'), false);
  expect(onIn(off)).toEqual([]);
  expect(onIn(turnAllTts(off, true))).toEqual(['twitch']);
  // Two who press at the same time.
  expect(onIn(turnAllTts(turnAllTts(off, false), true))).toEqual(['twitch']);
  // Never used before.
  expect(onIn(turnAllTts(chats(), true))).toEqual(['twitch', 'kick', 'instagram']);
});
