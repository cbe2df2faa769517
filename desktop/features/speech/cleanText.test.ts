/*
 * Checks what cleanTtsText refuses to read and how it rewrites the rest. Two tables hold the
 * cases, one for skip reasons and one for spoken text, and a last test covers cutting and the list
 * of removed pieces. Each case lays its rules over the Kick defaults, so a row with empty rules
 * tests those defaults and may fail when they change. No censor is passed, so names are only made
 * sayable.
 */
import { expect, test } from 'vitest';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { tts } from '#shared/settings/readAloud.ts';
import { cleanTtsText } from './cleanText.ts';

const clean = (text: string, rules: Partial<ReadAloudRules> = {}) =>
  cleanTtsText({ ...tts.kick, ...rules }, text);

// The reason depends on which check comes first. "sp🔥am here" passes the first search for blocked
// words and is caught by the second, once the emoji is gone. "12345" isn't empty but has no
// letter, hence 'emoteOnly'. The last row is 250 characters, 249 after trimming, against a limit
// of 200.
test.each<[typed: string, rules: Partial<ReadAloudRules>, skip: string, details?: object]>([
  ['!so good', {}, 'command'],
  ['!8ball will I win', {}, 'command'],
  ['！参加', {}, 'command'],
  ['**** *****', {}, 'empty'],
  ['  /me waves', {}, 'command'],
  ['look (HTTPS://x.example)', {}, 'link'],
  ['www.x.example', {}, 'link'],
  ['buy followers on cheap-viewers.xyz', {}, 'link'],
  ['𝐛𝐢𝐭.𝐥𝐲/3xyz free skins', {}, 'link'],
  ['a 𝐬𝐩𝐚𝐦mer', { blockedWords: 'spam' }, 'blockedWord', { word: 'spam' }],
  ['SPAMMER here', { blockedWords: 'bad bot\nspam' }, 'blockedWord', { word: 'spam' }],
  ['sp🔥am here', { blockedWords: 'spam' }, 'blockedWord', { word: 'spam', removed: ['🔥'] }],
  ['🔥👍🏽 1️⃣🇩🇪 🏴󠁧󠁢󠁥󠁮󠁧󠁿', {}, 'empty'],
  [':D (´・ω・`) o_O', {}, 'empty'],
  ['wwwwww', {}, 'empty'],
  ['12345', {}, 'emoteOnly'],
  ['k', {}, 'tooShort', { limit: 2 }],
  ['two words '.repeat(25).trim(), {}, 'tooLong', { limit: 200, length: 249 }],
])('"%s" is skipped', (typed, rules, skip, details = {}) => {
  // A partial match: `removed` is compared only in rows that name it.
  expect(clean(typed, rules)).toMatchObject({ skip, ...details });
});

// Six times "no" leaves four: the pattern finds "no " five times and keeps three, and the last
// "no" has no blank after it, so it stays outside the run. "OK GO" keeps its capitals because
// yelling needs at least six characters. "$&" comes out as typed since the replacement is a
// function, and "=x" is ignored for having no word before its sign.
test.each<[typed: string, rules: Partial<ReadAloudRules>, text: string]>([
  ['Awww. so cute', {}, 'Awww. so cute'],
  ['see https://x.example/a now', { skipLinks: false, stripUrls: true }, 'see now'],
  ['join discord.gg/abc or 𝐛𝐚𝐝.𝐱𝐲𝐳 now', { skipLinks: false, stripUrls: true }, 'join or now'],
  ['nice 👩🏽‍🚀🔥 one #1', {}, 'nice one #1'],
  ['hi @bob.b and @Ann!', { stripMentions: true }, 'hi and !'],
  ['@user8273648273648 @Yuki_Neko gg', {}, '@user @Yuki Neko gg'],
  ['@Ann-kd3pw @user-lk4ts8uv2x @Jean-Luc42 gg', {}, '@Ann @user @Jean-Luc42 gg'],
  ['hola @José', { stripMentions: true }, 'hola'],
  ['...wait what', {}, '...wait what'],
  ['!! watch out', {}, '!! watch out'],
  ['what a **** day, oh f*ck', {}, 'what a day, oh'],
  ['*sigh* 2 * 3 or 5~10~', {}, 'sigh 2 * 3 or 5~10'],
  ['thanks:D for 3:0 ;) <3', {}, 'thanks for 3:0'],
  ['よろしくm(_ _)m (笑)', {}, 'よろしく (笑)'],
  ['start (y/n)? team (A & B) (T_T)', {}, 'start (y/n)? team (A & B)'],
  ['see (the) FAQ: D', { lowercaseIfYelling: false }, 'see (the) FAQ: D'],
  ['sooooo good!!!!!', {}, 'sooo good!!!'],
  ['hahahahahahaha no no no no no no', {}, 'hahaha no no no no'],
  ['banana, mama, 55555', {}, 'banana, mama, 55555'],
  ['ตลก 55555+ ราคา 555 บาท', {}, 'ตลก ฮ่าฮ่าฮ่า ราคา 555 บาท'],
  ['おめでとう888888 W杯www', {}, 'おめでとうパチパチパチ W杯わら'],
  ['10000 followers, lobby code 7777', {}, '10000 followers, lobby code 7777'],
  ['ㅋㅋㅋㅋㅋㅋ 초견입니다', { replacements: '초견=first time' }, 'ㅋㅋㅋ first time입니다'],
  ['初見です', { replacements: '初見＝しょけん' }, 'しょけんです'],
  ['🎉🎉🎉🎉🎉 yay', { stripEmojis: false, collapseRepeats: 2 }, '🎉🎉 yay'],
  ['THIS IS SO GOOD', {}, 'this is so good'],
  ['GREAT GAME @bob', {}, 'great game @bob'],
  ['ЭТО ТАК ЗДОРОВО', {}, 'это так здорово'],
  ['OK GO', {}, 'OK GO'],
  [
    'LOL that lollipop',
    { replacements: 'lol=laugh out $& loud, gg=good game\n=x,y' },
    'laugh out $& loud that lollipop',
  ],
  ['лол, café', { replacements: 'лол=haha, caf=no' }, 'haha, café'],
  ['I <3 c++', { replacements: '<3=love, c++=see plus plus' }, 'I love see plus plus'],
])('"%s" is read as it sounds', (typed, rules, text) => {
  expect(clean(typed, rules)).toMatchObject({ text });
});

test('a cut never leaves half an emoji, and what was taken out is told in its order', () => {
  // The emoji takes up the fourth and fifth code units, so a plain slice at 4 would split it; the
  // cut falls back to "abc".
  const rules = { stripEmojis: false, maxLength: 4, truncateLong: true };
  expect(clean('abc🔥def', rules)).toEqual({ text: 'abc', removed: [], cut: true });
  const all = { skipLinks: false, stripUrls: true, stripMentions: true };
  expect(clean('@bob 🔥🔥 www.x.example hello 👍🏽', all)).toEqual({
    text: 'hello',
    removed: ['www.x.example', '🔥🔥', '👍🏽', '@bob'],
  });
});
