/*
 * Checks that untouched English wording is shown in the viewers' language and saved back as
 * English, while the streamer's own wording passes unchanged both ways. Both tests share the
 * default settings, which hold the English texts, and a German translator that knows a few of
 * them.
 */
import { expect, test } from 'vitest';
import { createTranslator } from '../../i18n/core.ts';
import { DEFAULTS } from './index.ts';
import { currencyName, ranksToSave, replyToSave, usualRanks, usualReply } from './usualWords.ts';

const { settings } = DEFAULTS;
const german = createTranslator();
german.setLanguage('de');
// "Hello there" is translated too, though it is no usual reply: only so does its unchanged result
// prove that the set of replies decides.
german.addMessages('de', {
  [settings.sendaroBot.greetings.firstTime.template]: 'Willkommen, @{user}!',
  [settings.music.chatEvents.types.skipModOnly!.template]: '@{user} nur Mods',
  'Hello there': 'Hallo',
  'Newcomer [rank]': 'Neuling',
  'Legend [rank]': 'Legende',
  points: 'Punkte',
});

test('what the streamer never worded reads as viewers speak, and nothing else does', () => {
  const { greetings, points } = settings.sendaroBot;
  const reply = (text: string) => usualReply(text, german);
  expect(reply(greetings.firstTime.template)).toBe('Willkommen, @{user}!');
  expect(reply(settings.music.chatEvents.types.skipModOnly!.template)).toBe('@{user} nur Mods');
  expect(reply('Hello there')).toBe('Hello there');
  expect(['points', '', 'Gold'].map(name => currencyName(name, german))).toEqual([
    'Punkte',
    'Punkte',
    'Gold',
  ]);

  const named = (tiers: typeof points.ranks.tiers) => usualRanks(tiers, german).map(({ name }) => name);
  const { tiers } = points.ranks;
  // "Regular" and "Veteran" have no German here and read as saved, without the " [rank]" of their
  // keys.
  expect(named(tiers)).toEqual(['Neuling', 'Regular', 'Veteran', 'Legende']);
  const own = tiers.with(1, { ...tiers[1]!, name: 'Stammgast' });
  // One name of the streamer's own stops the translation of all tiers, so "Legend" stays although
  // German has a word for it.
  expect(named(own)).toEqual(['Newcomer', 'Stammgast', 'Veteran', 'Legend']);
});

test('a box that shows the usual words saves them as such, to follow viewers into another language', () => {
  const { greetings, points } = settings.sendaroBot;
  expect(replyToSave('Willkommen, @{user}!', german)).toBe(greetings.firstTime.template);
  expect(replyToSave('Willkommen, @{user}!!', german)).toBe('Willkommen, @{user}!!');

  const { tiers } = points.ranks;
  const shown = usualRanks(tiers, german);
  expect(ranksToSave(shown, german)).toEqual(tiers);
  const own = shown.with(1, { ...shown[1]!, name: 'Stammgast' });
  // "Stammgast" makes the names differ from the full German list, so none is turned back:
  // "Neuling" and "Legende" are saved as shown.
  expect(ranksToSave(own, german)).toEqual(own);
});
