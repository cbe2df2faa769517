/*
 * Checks how moderation judges words that reach chat through an answer or an event: mayRepeat says
 * yes or no to a finished sentence, while takesDown changes the event's text in place. Both tests
 * share one moderation with the caps and blocked-word rules switched on.
 */
import { expect, test } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { ChatFragment } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { event, line } from '../../../test/hub.ts';
import { makeModState } from '../../platforms/botRules/index.ts';
import { createModeration } from './index.ts';

const settings = structuredClone(DEFAULTS.settings);
const { autoMod } = settings.sendaroBot;
autoMod.enabled = autoMod.blockCaps.enabled = autoMod.blockWords.enabled = true;
autoMod.blockWords.words = 'nasty';
const { mayRepeat, takesDown } = createModeration({
  store: { settings, twitchBotAuth: {} },
  modState: makeModState(),
  rankOptions: () => ({}),
  isEntry: () => false,
  callsIn: () => [],
} as unknown as Parameters<typeof createModeration>[0]);

test('a song in capitals is no shouting, and its words are judged all the same', () => {
  // Title and artist are passed again as a list, which spares their capitals but not the blocked
  // word: NORTHERN SHORE passes, NASTY SHORE doesn't.
  const says = (title: string) =>
    mayRepeat(line({ text: '!play it' }), `@Ann queued ${title} by THE LANTERNS`, [
      title,
      'THE LANTERNS',
      '',
    ]);
  expect(['NORTHERN SHORE', 'Nasty Shore', 'NASTY SHORE'].map(says)).toEqual([true, false, false]);
});

test('words that come with an event keep their emotes, and lose their shouting', () => {
  // The runs differ in the fragment's type alone: the same capitals stay as an emote and are
  // emptied as text.
  const shownOf = (type: string) => {
    const text = 'KEKW LULW POGGERS';
    const message = event('sub', { text, fragments: [{ type, text, url: '' }] as ChatFragment[] });
    takesDown(message as ShownMessage, []);
    return message.text;
  };
  expect(['emote', 'text'].map(shownOf)).toEqual(['KEKW LULW POGGERS', '']);
});
