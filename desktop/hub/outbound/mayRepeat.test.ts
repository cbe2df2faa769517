/*
 * Checks through a whole test hub how a viewer's words come out in the streamer's own texts:
 * censored, refused or left alone.
 */
import { expect, test } from 'vitest';
import { hubForTest, line } from '../../../test/hub.ts';

test('what others wrote is censored in the streamer’s own texts, and refused where a chat’s filters take it off', async () => {
  const { hub } = await hubForTest({ settings: { censor: { enabled: true } } });
  hub.join('filters', { maySay: (place, words) => place !== 'twitch' || !words.includes('scam') });
  const viewer = line({ platform: 'youtube', user: 'Hell_Boy', text: '!title what the hell, scam' });
  // Without chats no filter is asked, so the first three results show the censor alone. "Damn"
  // stays, as this viewer never wrote it.
  const shown = (text: string, chats: string[] = [], fields = {}) =>
    hub.forViewers(text, { viewer: { ...viewer, ...fields } }, chats);
  expect([shown('what the hell'), shown('Hell_Boy'), shown('Damn')]).toEqual([
    'what the ****',
    '****_Boy',
    'Damn',
  ]);
  // One chat that refuses is enough for null.
  expect([['kick'], ['kick', 'twitch']].map(chats => shown('scam', chats))).toEqual(['scam', null]);
  // Moderators say what they want.
  expect(shown('what the hell, scam', ['twitch'], { role: 'mod' })).toBe('what the hell, scam');
});
