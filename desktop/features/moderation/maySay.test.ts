/*
 * Checks what the streamer's filters keep away from a chat, an event or a song request, through
 * maySay and takesDown. The tests share one settings object and one moderation state, and some of
 * them leave changes behind, so their order counts.
 */
import { expect, test } from 'vitest';
import { musicCommands } from '#shared/chatCommands/allCommands.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { ChatFragment } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { event, line, passed } from '../../../test/hub.ts';
import { makeModState } from '../../platforms/botRules/index.ts';
import { normalize } from '../../platforms/index.ts';
import { createModeration } from './index.ts';

const settings = structuredClone(DEFAULTS.settings);
/**
 * A reference into the settings, not a copy: what a test changes here takes effect at the next
 * call.
 */
const { autoMod } = settings.sendaroBot;
for (const filter of [autoMod, autoMod.blockCaps, autoMod.blockWords, autoMod.blockLinks])
  filter.enabled = true;
autoMod.blockWords.words = 'nasty';
const modState = makeModState();
const { maySay, takesDown } = createModeration({
  store: { settings, twitchBotAuth: {} },
  modState,
  rankOptions: () => ({}),
  // "!enter please" gives "please" and a bare "!enter" gives "". Any line without the keyword
  // gives undefined, and is then judged by its calls.
  behindKeyword: ({ text }: ShownMessage) => /^!enter ?(.*)/.exec(String(text))?.[1],
  callsIn: () => [],
  cloudCovers: () => false,
  meet() {},
} as unknown as Parameters<typeof createModeration>[0]);

test('a chat is kept from what its own filters take off, whoever writes elsewhere', () => {
  autoMod.platforms.kick = false;
  const places = ['twitch', 'stream', 'kick', 'youtube'];
  // "stream" is judged although no setting switches it on, because maySay adds it to the platforms
  // itself.
  expect(places.map(place => maySay(place, 'a Nasty word'))).toEqual([false, false, true, true]);
  const link = (platform: string, fields = {}) =>
    maySay('twitch', 'scam.xyz', { platform, user: 'Ann', userLogin: 'ann', ...fields });
  // A subscriber is one in the chat alone where they have subscribed.
  expect([link('twitch', { role: 'sub' }), link('youtube', { role: 'sub' })]).toEqual([true, false]);
  // The permit belongs to the YouTube Ann, so the Twitch one stays refused. YouTube is asked twice
  // because maySay is a dry run: the first look must not use the permit up.
  modState.grantPermit('youtube:@ann', 60);
  expect([link('twitch'), link('youtube'), link('youtube')]).toEqual([false, true, true]);
  settings.sendaroBot.enabled = false;
  expect(maySay('twitch', 'nasty')).toBe(true);
  // Later tests share these settings, and with the bot off nothing would be taken down.
  settings.sendaroBot.enabled = true;
});

test('words that come with an event keep their emotes, and lose their shouting', () => {
  // The same capitals come once as an emote and once as plain text. takesDown empties the fields
  // of the message in place, so the text is read from it afterwards.
  const shownOf = (type: string) => {
    const text = 'KEKW LULW POGGERS';
    const message = event('follow', { text, fragments: [{ type, text, url: '' }] as ChatFragment[] });
    takesDown(message as ShownMessage, []);
    return message.text;
  };
  expect(['emote', 'text'].map(shownOf)).toEqual(['KEKW LULW POGGERS', '']);
  // A tip belongs to no chat and is judged by the rules for "stream". Its words go, but the event
  // itself is not taken down.
  const tip = passed('kofi_tip', { platform: 'kofi', text: 'see scam.xyz' }) as ShownMessage;
  takesDown(tip, []);
  expect(tip.text).toBe('');
});

test('whoever enters a giveaway is judged by what else they say', () => {
  const isTaken = (text: string) => takesDown(normalize(line({ text })) as ShownMessage, []);
  expect(['!enter', '!enter please', '!enter scam.xyz'].map(isTaken)).toEqual([false, false, true]);
});

test('the title of a requested song may shout, and is judged by all else', () => {
  settings.music.enabled = true;
  const [play] = musicCommands(settings);
  // The call is passed in by hand, since takesDown judges by the calls it is given.
  const isTaken = (title: string, command = play!) => {
    const call = { command, word: command.words[0]!, argument: title };
    return takesDown(normalize(line({ text: `!play ${title}` })) as ShownMessage, [call]);
  };
  // Title and command are the same both times; asksForSong alone decides whether the capitals are
  // excused.
  expect([isTaken('HIGHWAY TO HELL'), isTaken('HIGHWAY TO HELL', { ...play!, asksForSong: false })]).toEqual([
    false,
    true,
  ]);
  expect(isTaken('nasty song')).toBe(true);
  const songs = [
    'https://open.spotify.com/track/1Ab?si=2-_c&context=spotify%3Aalbum%3A3',
    'the one, open.spotify.com/intl-de/track/1!',
  ];
  expect(songs.filter(link => isTaken(link))).toEqual([]);
  // A link to a track excuses no second address beside it, and a Spotify link to something else is
  // not excused at all.
  const others = [
    'open.spotify.com/track/1 scam.xyz',
    'open.spotify.com/track/1|https://scam.xyz',
    'https://open.spotify.com/show/mine',
  ];
  expect(others.filter(link => !isTaken(link))).toEqual([]);

  // From here on a reward pays for songs. The event is recognised by its rewardId, without any
  // call.
  Object.assign(settings.music, { requestSource: 'redeem', redeemRewardId: 'song' });
  const paid = event('reward', { rewardId: 'song', text: 'HIGHWAY TO HELL', userInput: 'HIGHWAY TO HELL' });
  takesDown(paid as ShownMessage, []);
  expect(paid.userInput).toBe('HIGHWAY TO HELL');
});
