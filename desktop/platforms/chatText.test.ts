/*
 * Checks the way from a raw chat line to what is shown or read out. Twitch lines are split into
 * tags and parameters, and texts of both platforms into text and emote fragments, which can be
 * joined again as plain words. Cheer codes, badges, actions and name colours have cases of their
 * own. Many inputs are malformed on purpose: they must give null or keep their text, not throw.
 */
import { expect, it } from 'vitest';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import {
  kickParts,
  nameColor,
  parseIrcLine,
  plainText,
  twitchAction,
  twitchBadges,
  twitchParts,
  unescapeTag,
  withoutCheers,
} from './chatText.ts';
import { KICK_EMOTE_URL, TWITCH_EMOTE_URL } from './emotePictures.ts';

const text = (piece: string) => ({ type: 'text', text: piece });
const twitch = (name: string, id: string) => ({ type: 'emote', text: name, url: TWITCH_EMOTE_URL(id) });

it('takes a line of Twitch chat apart', () => {
  // Only the line break is cut off at the end: the trailing parameter keeps its last blank and its
  // inner colon. A tag without "=" becomes an empty text.
  expect(
    parseIrcLine(
      '@emotes=;badges=broadcaster/1;display-name=Alice\\sB;flag :alice!alice  privmsg #chan  :hello : there \r\n',
    ),
  ).toEqual({
    tags: { emotes: '', badges: 'broadcaster/1', 'display-name': 'Alice B', flag: '' },
    prefix: 'alice!alice',
    nick: 'alice',
    command: 'PRIVMSG',
    params: ['#chan', 'hello : there '],
  });
  expect(parseIrcLine('PING :tmi')).toMatchObject({ command: 'PING', params: ['tmi'], prefix: '', nick: '' });
  // With nothing before the "!" there is no nick.
  expect(parseIrcLine(':!odd NOTICE')).toMatchObject({ nick: '', command: 'NOTICE' });
  for (const line of ['', '   ', '@only=tags', ':prefix', '\r\n']) expect(parseIrcLine(line)).toBeNull();
  // An unknown escape loses just its backslash, and a single one at the end vanishes.
  expect(unescapeTag('a\\:b\\sc\\\\d\\x\\')).toBe('a;b c\\dx');
  expect(parseIrcLine('@__proto__=x;constructor=y PING')?.tags.toString).toBeUndefined();
});

it('cuts texts into words and emotes', () => {
  // Positions count whole characters: the emoji is one.
  expect(twitchParts('🎉 Kappa!', '25:2-6')).toEqual([text('🎉 '), twitch('Kappa', '25'), text('!')]);
  // The tag lists Kappa first, though it stands last. Unless the ranges are sorted, the cursor
  // would be at 11 already and Keepo would be skipped.
  expect(twitchParts('Keepo Kappa', '25:6-10/1902:0-4')).toEqual([
    twitch('Keepo', '1902'),
    text(' '),
    twitch('Kappa', '25'),
  ]);
  // Overlapping, out of the text, backwards, without an id: none of them costs a letter.
  expect(twitchParts('abcdefg', '1:0-4/2:2-6,5-9,6-5/:0-1/x/3:a-b')).toEqual([
    twitch('abcde', '1'),
    text('fg'),
  ]);
  expect(twitchParts('')).toEqual([]);

  const kekw = { type: 'emote', text: 'KEKW', url: KICK_EMOTE_URL('305') };
  expect(kickParts('hi [emote:305:KEKW][emote:305:KEKW] there')).toEqual([
    text('hi '),
    kekw,
    kekw,
    text(' there'),
  ]);
  // None of these is a complete emote, so everything stays one piece of text.
  expect(kickParts('[emote:x:KEKW] [emote:1:] [emote:1:a')).toHaveLength(1);
  const written = 'hi [emote:305:KEKW]!';
  expect(plainText(kickParts(written))).toBe('hi KEKW!');
  expect(plainWords({ platform: 'kick', text: written })).toBe('hi KEKW!');
  // The same brackets on Twitch are just what somebody typed.
  expect(plainWords({ platform: 'twitch', text: written })).toBe(written);
  // Whoever picks emotes puts no blanks between them.
  const picked = 'gg[emote:305:KEKW][emote:306:EZ]lol';
  expect(plainWords({ platform: 'kick', text: picked })).toBe('gg KEKW EZ lol');
});

// The largest codes are taken first, as long as they fit: of 201 bits, 100 and 100 leave 1, so
// "level50" is passed over and "atp1" makes it come out even. If bits are left over, as with
// "room500" and 100 bits, the text stays whole.
it.each([
  ['Cheer500 for the new mic', 500, 'for the new mic'],
  ['gg cheer100  Kappa100 atp1 see you at level50', 201, 'gg see you at level50'],
  ['PogChamp1000', 1000, ''],
  // Nobody paid for these.
  ['my iPhone15 and Cheer100', 0, 'my iPhone15 and Cheer100'],
  ['room500 is open', 100, 'room500 is open'],
])('%j of %i bits says %j', (typed, bits, words) => {
  expect(withoutCheers(typed, bits)).toBe(words);
});

it('reads badges, actions and colours', () => {
  expect(twitchBadges('broadcaster/1,subscriber/12,,/3,vip')).toEqual([
    { id: 'broadcaster', version: '1' },
    { id: 'subscriber', version: '12' },
    { id: 'vip', version: '' },
  ]);
  // The closing control character may be missing, the opening one may not.
  for (const wrapped of ['\u0001ACTION waves\u0001', '\u0001ACTION waves']) {
    expect(twitchAction(wrapped)).toEqual({ text: 'waves', action: true });
  }
  expect(twitchAction('ACTION waves')).toEqual({ text: 'ACTION waves', action: false });
  // Case counts, as the hash runs over the code points: "bob" gives 97717, which modulo 15 is 7.
  // An empty name stays at 0, the first colour.
  expect(['alice', 'Alice', 'bob', ''].map(nameColor)).toEqual(['#FF0000', '#8A2BE2', '#2E8B57', '#FF0000']);
});
