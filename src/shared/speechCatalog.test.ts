import { expect, test } from 'vitest';
import { prettyVoiceName, stripVoiceNote, ttsEngines, voicesForLanguage } from './speechCatalog.ts';

test.each([
  ['en-US-AriaNeural', 'Aria (en-US)'],
  ['en-US-AndrewMultilingualNeural', 'Andrew (en-US)'],
  ['Microsoft David', 'Microsoft David'],
])('%s is called %s', (id, name) => {
  expect(prettyVoiceName(id)).toBe(name);
});

test('a note behind a voice goes, and nothing else', () => {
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
  expect([named('de-AT'), named('fr'), named('')]).toEqual([['Conrad', 'Katja'], ['Aria'], ['Aria']]);
});

test('the local voices are those of the system', () => {
  const local = (isMac: boolean) => ttsEngines(isMac).find(({ offline }) => offline)?.name;
  expect([local(true), local(false)]).toEqual(['Mac voices', 'Windows SAPI']);
});
