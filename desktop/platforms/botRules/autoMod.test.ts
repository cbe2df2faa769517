/*
 * Runs checkAutoMod on made-up chat lines and pins which rule, penalty or exemption comes out.
 * judge builds the settings from the defaults and a patch, works out what stands behind "!so", and
 * hands over the state that all calls of one test share. Permits, offenses and last messages
 * therefore build up within a test, so the order of its calls matters, and moving the clock ages
 * them.
 */
import { beforeEach, expect, it, test } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { isObject, own } from '#shared/settings/rules.ts';
import { autoMod as section } from '#shared/settings/sendaroBot/autoMod.ts';
import { line } from '../../../test/hub.ts';
import { normalize } from '../index.ts';
import { checkAutoMod, type ModState, makeModState } from './index.ts';

type Patch = NonNullable<NonNullable<SettingsPatch['sendaroBot']>['autoMod']>;

let now: number;
let state: ModState;
// The state reads the clock through a function, so a test that changes `now` also moves time for a
// state already made.
beforeEach(() => {
  now = 1_000_000_000;
  state = makeModState(() => now);
});

/** With these filters and nothing else on. */
function settingsOf(patch: Patch) {
  // The loop below writes into the nested parts; without a copy, one test's patch would stay in
  // the shared defaults for the next.
  const autoMod = structuredClone(section.defaults);
  // A part that is an object is merged, so { enabled: true } keeps the default limits beside it.
  // Plain values such as permitRole are replaced.
  for (const [name, part] of Object.entries(patch)) {
    const saved = own(autoMod, name);
    if (isObject(saved)) Object.assign(saved, part);
    else Object.assign(autoMod, { [name]: part });
  }
  return Object.assign(autoMod, { enabled: patch.enabled ?? true });
}
function judge(patch: Patch, message: Partial<ShownMessage> | string, dryRun = false) {
  const fields = typeof message === 'string' ? { text: message } : message;
  // Only "!so" plays the app's command: "!so bad.xyz" is judged as "bad.xyz", whereas "!look
  // bad.xyz" is judged whole.
  const behindCommand = /^!so (.*)/.exec(String(fields.text))?.[1] ?? null;
  return checkAutoMod(normalize(line(fields as object)), {
    autoMod: settingsOf(patch),
    state,
    behindCommand,
    takesWords: behindCommand !== null,
    dryRun,
  });
}
/**
 * Gives the bare rule name, and passes "exempt" and null through.
 */
const ruleOf = (patch: Patch, text: string) => {
  const verdict = judge(patch, text);
  return verdict && typeof verdict === 'object' ? verdict.rule : verdict;
};

test.each([
  ['look: https://www.YouTube.com/watch?v=a, nice', null],
  ['m.youtube.com', null],
  ['twitch.tv/streamer/clips', null],
  ['twitch.tv/other', 'links'],
  ['twitch.tv/streamer/../other', 'links'],
  ['bad.xyz/youtube.com', 'links'],
  ['notyoutube.com', 'links'],
  ['https://youtube.com@bad.xyz/', 'links'],
  ['youtube.com and bad.xyz', 'links'],
  ['Mr.Smith says hi', null],
  ['join Discord.GG now', 'links'],
  ['odd.ending/with-path', 'links'],
  ['free skins: steam.gift', 'links'],
  ['1.top 2.mid', null],
  ['scam。xyz', 'links'],
  ['今日はOK。TVで見てね、PC。PS5/Xboxも', null],
])('with two places allowed, %j gives %j', (text, rule) => {
  const allowed = 'https://www.youtube.com/, twitch.tv/streamer';
  expect(ruleOf({ blockLinks: { enabled: true, allowed } }, text)).toBe(rule);
});

test.each([
  ['a-'.repeat(20_000), null],
  [`bad.xyz/${'\u200b'.repeat(20_000)}a`, 'links'],
  [`bad.xyz/${'/'.repeat(40_000)}a`, 'links'],
])('a flood that looks like a link holds nothing up', (text, rule) => {
  // CPU time of this thread, so that other work on the machine hardly counts. It comes in
  // microseconds: divided by 1000, the limit is 500 milliseconds.
  const start = process.threadCpuUsage();
  expect(ruleOf({ blockLinks: { enabled: true, allowed: 'youtube.com' } }, text)).toBe(rule);
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(500);
});

// A line that breaks several rules is reported for the first filter that trips, hence "caps" for
// the row of A's. Length counts the judged text after trimming: " 12345 " has 5 characters, and
// "!so Ann" only the 3 of "Ann", which fits a maximum of 4.
test.each<[Patch, string, string | null]>([
  [{ blockWords: { enabled: true, words: 'Foo Bar, \nbaz' } }, 'a FOO BARN', 'words'],
  [{ blockCaps: { enabled: true } }, 'ABCDE FGHIJ', 'caps'],
  [{ blockCaps: { enabled: true } }, 'ABCDEFGHI', null],
  [{ blockCaps: { enabled: true } }, 'ПРИВЕТ ВСЕМ КАК ДЕЛА', 'caps'],
  [{ blockCaps: { enabled: true } }, '@ANIMEILLUMINATI truths', null],
  [{ blockCaps: { enabled: true } }, 'OMEGALUL OMEGALUL OMEGALUL', null],
  [{ blockCaps: { enabled: true } }, "I T ' S G R O W I N G", 'caps'],
  [{ blockCaps: { enabled: true } }, 'こんにちは、みなさん OK', null],
  [{ blockWords: { enabled: true, words: 'bad phrase' } }, 'a 𝐛𝐚𝐝  phrаse', 'words'],
  [{ blockLinks: { enabled: true } }, 'ｂａｄ．ｘｙｚ', 'links'],
  [{ blockSymbols: { enabled: true } }, '?!? ?!?', 'symbols'],
  [{ blockSymbols: { enabled: true } }, 'día_ñandú', null],
  [{ blockSymbols: { enabled: true } }, 'bro...', null],
  [{ blockSymbols: { enabled: true } }, '❤️❤️❤️', null],
  [{ blockSymbols: { enabled: true } }, '(*´▽｀*)', null],
  [{ blockSymbols: { enabled: true } }, ':) '.repeat(6), 'symbols'],
  [{ blockSymbols: { enabled: true, percent: 55 } }, '🔥🔥❤️ 👍🏽🔥', 'symbols'],
  [{ blockSymbols: { enabled: true, percent: 55 } }, 'gg wp 🔥🔥🔥', null],
  [{ blockAscii: { enabled: true } }, '█'.repeat(20), 'ascii'],
  [{ maxLength: { enabled: true, max: 5 } }, ' 12345 ', null],
  [{ maxLength: { enabled: true, max: 5 } }, '123456', 'length'],
  [{ blockSpam: { enabled: true } }, 'loooooool', null],
  [{ blockSpam: { enabled: true } }, 'looooooool', 'spam'],
  [{ blockCaps: { enabled: true }, blockSpam: { enabled: true } }, 'AAAAAAAAAAAA', 'caps'],
  [{ blockLinks: { enabled: true } }, '!so bad.xyz', 'links'],
  [{ maxLength: { enabled: true, max: 4 } }, '!so Ann', null],
  [{ blockLinks: { enabled: true } }, '! bad.xyz', 'links'],
  [{ blockLinks: { enabled: true } }, '!look bad.xyz', 'links'],
])('%j on %j gives %j', (patch, text, rule) => {
  expect(ruleOf(patch, text)).toBe(rule);
});

it('hears no shouting in emotes', () => {
  const caps: Patch = { blockCaps: { enabled: true } };
  const fragments = [
    { type: 'emote' as const, text: 'OMEGALUL KEKWAIT', url: '' },
    { type: 'text' as const, text: ' so good' },
  ];
  // The fragments tell which words are emotes, and those are taken out before capitals are judged.
  // The second line brings no fragments.
  expect(judge(caps, { text: 'OMEGALUL KEKWAIT so good', fragments })).toBeNull();
  expect(judge(caps, { text: 'OMEGALUL KEKWAIT SO GOOD' })).toMatchObject({ rule: 'caps' });
});

it('binds neither bots nor those whom the settings trust, and nobody elsewhere', () => {
  const links: Patch = { blockLinks: { enabled: true, exempt: 'follower' }, blockCaps: { enabled: true } };
  const text = 'GO TO BAD.XYZ NOW';
  // The text breaks both rules. On Twitch the sender reaches the follower rank that blockLinks
  // spares, so caps answers; on Kick they don't, and links comes first.
  expect(judge(links, { text })).toMatchObject({ rule: 'caps' });
  expect(judge(links, { text, platform: 'kick' })).toMatchObject({ rule: 'links' });
  // YouTube isn't among the platforms switched on by default. "constructor" makes sure that only
  // the settings' own entries count: a plain lookup would find the inherited function and take it
  // for a switch that is on.
  for (const platform of ['youtube', 'constructor'] as 'youtube'[]) {
    expect(judge(links, { text, platform })).toBeNull();
  }
  expect(judge(links, { text, role: 'vip' })).toBe('exempt');
  expect(judge({ ...links, permitRole: 'mod' }, { text, role: 'vip' })).toMatchObject({ rule: 'caps' });
  // With only the broadcaster exempt by rank, the next lines show what a bot's name does: it
  // suffices on Twitch, while on Kick the sender must also be a moderator.
  const strict: Patch = { ...links, permitRole: 'broadcaster' };
  expect(judge(strict, { text, user: 'Nightbot' })).toBe('exempt');
  expect(judge(strict, { text, user: 'Kicklet' })).toMatchObject({ rule: 'caps' });
  expect(judge(strict, { text, user: 'Nightbot', platform: 'kick' })).toMatchObject({ rule: 'links' });
  expect(judge(strict, { text, user: 'Nightbot', platform: 'kick', role: 'mod' })).toBe('exempt');
  expect(judge({ ...links, enabled: false }, { text })).toBeNull();
});

it('lets one link pass with a permit, which a try leaves alone', () => {
  const links: Patch = { blockLinks: { enabled: true } };
  state.grantPermit('twitch:@alice', 60);
  // A dry run only looks whether a permit is held. The real "bad.xyz" further down uses it up, so
  // the one after that trips; "thanks" has no link and costs nothing.
  expect(judge(links, 'bad.xyz', true)).toBeNull();
  expect(judge(links, 'thanks')).toBeNull();
  expect(judge(links, 'bad.xyz')).toBeNull();
  expect(judge(links, 'bad.xyz')).toMatchObject({ rule: 'links' });
  state.grantPermit('twitch:@alice', 60);
  // One millisecond past the 60 seconds granted.
  now += 60_001;
  expect(judge(links, 'bad.xyz')).toMatchObject({ rule: 'links' });
});

it('climbs the ladder by viewer and platform, and starts again after a while', () => {
  const links: Patch = { blockLinks: { enabled: true }, escalation: { enabled: true } };
  const offend = (fields: object = {}, dryRun = false) =>
    judge(links, { text: 'bad.xyz', ...fields }, dryRun);
  // A dry run answers the count plus one without storing it, so the first real offense below is
  // still number 1.
  expect(offend({}, true)).toMatchObject({ offense: 1 });
  // Past the end of the ladder the last step stays in force: with three steps, offense 4 takes
  // index min(4, 3) - 1 = 2.
  expect([offend(), offend(), offend(), offend()]).toMatchObject([
    { action: 'delete', offense: 1, warn: '@{user} warning ({offense}): no {rule} here.' },
    { action: 'timeout', timeoutSec: 600 },
    { action: 'ban' },
    { action: 'ban', offense: 4 },
  ]);
  expect([offend({}, true), offend({}, true)]).toMatchObject([{ offense: 5 }, { offense: 5 }]);
  // Somebody else, who happens to have the same name there.
  expect(offend({ platform: 'kick' })).toMatchObject({ action: 'delete', offense: 1 });
  state.clearOffenses('twitch:@alice');
  // Only the Twitch count was cleared; the one on Kick goes on to 2.
  expect([offend(), offend({ platform: 'kick' })]).toMatchObject([{ offense: 1 }, { offense: 2 }]);
  now += 60 * 60_000 + 1;
  expect(offend()).toMatchObject({ offense: 1 });

  // A rule with override skips the ladder: its own action applies, the general warning is used,
  // and no offense is counted.
  const own = judge({ ...links, blockLinks: { enabled: true, override: true, action: 'ban' } }, 'bad.xyz');
  expect(own).toMatchObject({ action: 'ban', warn: "@{user} that's not allowed here." });
  expect(own).not.toHaveProperty('offense');
  const once: Patch = {
    escalation: { enabled: true, steps: [{ action: 'timeout', timeoutSec: 0, message: '' }] },
  };
  // A step's timeout of 0 falls back to the usual 60 seconds.
  expect(judge({ ...links, ...once }, 'bad.xyz')).toMatchObject({ timeoutSec: 60, warn: null });
});

it('notices who says the same again, also after another rule was broken', () => {
  const repeats: Patch = { blockRepeat: { enabled: true }, blockLinks: { enabled: true } };
  // As a dry run this isn't remembered as the last message.
  expect(judge(repeats, 'bad.xyz', true)).toMatchObject({ rule: 'links' });
  // "bad.xyz" is remembered although it broke a rule, so the "hi" after it follows something else.
  // Case counts: "Hi" after "hi" is new, and only the second "Hi" repeats.
  expect(['hi', 'bad.xyz', 'hi', 'Hi', 'Hi'].map(text => ruleOf(repeats, text))).toEqual([
    null,
    'links',
    null,
    null,
    'repeat',
  ]);
  expect(judge(repeats, { text: 'Hi', platform: 'kick' })).toBeNull();
  // Short reactions, also behind a name, count as repeated only within 30 seconds. After a minute
  // "LUL" passes again, but said once more at once it trips; "buy followers" is two words and
  // trips after the pause too.
  for (const text of ['LUL', '@Bob_99 LUL', 'buy followers']) {
    expect(ruleOf(repeats, text)).toBeNull();
    now += 60_000;
    expect(ruleOf(repeats, text)).toBe(text.endsWith('LUL') ? null : 'repeat');
    expect(ruleOf(repeats, text)).toBe('repeat');
  }
  // Commands with at most one word behind them and votes may be repeated, and "!so" as a command
  // that takes words. "! hey" has nothing right after its mark, and "!a buy it" has two words, so
  // both count as ordinary lines.
  const twice = ['!gamble all', '@Bob !gamble', '1', '#2', '!so Ann and Bob', '! hey', '!a buy it'];
  // Each text is judged twice in a row, and the second verdict is kept.
  expect(twice.map(text => [ruleOf(repeats, text), ruleOf(repeats, text)][1])).toEqual([
    ...[null, null, null, null, null],
    ...['repeat', 'repeat'],
  ]);
});
