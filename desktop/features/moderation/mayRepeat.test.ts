/*
 * Checks that a bot reply may repeat a song's title and artist in capitals, while blocked words in
 * them still keep it back.
 */
import { expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { line } from '../../../test/hub.ts';
import { makeModState } from '../../platforms/botRules/index.ts';
import { createModeration } from './index.ts';

test('a song in capitals is no shouting, and its words are judged all the same', () => {
  const settings = structuredClone(DEFAULTS.settings);
  const { autoMod } = settings.sendaroBot;
  // Both filters run, so a title can offend by its capitals, by its words or by both.
  autoMod.enabled = autoMod.blockCaps.enabled = autoMod.blockWords.enabled = true;
  autoMod.blockWords.words = 'nasty';
  const { mayRepeat } = createModeration({
    store: { settings, twitchBotAuth: {} },
    modState: makeModState(),
    rankOptions: () => ({}),
    isEntry: () => false,
    callsIn: () => [],
  } as unknown as Parameters<typeof createModeration>[0]);
  // The list names the parts of the reply that were taken from the song. Its empty entry must not
  // change the outcome.
  const says = (title: string) =>
    mayRepeat(line({ text: '!play it' }), `@Ann queued ${title} by THE LANTERNS`, [
      title,
      'THE LANTERNS',
      '',
    ]);
  expect(['NORTHERN SHORE', 'Nasty Shore', 'NASTY SHORE'].map(says)).toEqual([true, false, false]);
});
