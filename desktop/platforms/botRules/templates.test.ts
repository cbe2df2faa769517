/*
 * Runs chat templates through the expander and checks what a viewer would read, then the dice,
 * clocks, command lists and the search for foreign tokens. Most cases go through one helper, which
 * joins the brace and dollar resolvers as a caller would, over a context made fresh for the case.
 * Random numbers, the date and the PC's locale are replaced where a result depends on them.
 */
import { expect, it, test, vi } from 'vitest';
import { fill } from '#shared/fill.ts';
import { line } from '../../../test/hub.ts';
import {
  braceBuiltin,
  commonToken,
  expandTemplate,
  fitNames,
  fitReply,
  humanizeDuration,
  type RenderContext,
  unknownTokens,
} from './index.ts';

/**
 * The blanks around the name are on purpose: replies must say "Ann" without them.
 */
const context = (argStr = '', fields: Partial<RenderContext> = {}): RenderContext => ({
  msg: line({ user: ' Ann ' }),
  argStr,
  args: argStr.split(/\s+/).filter(Boolean),
  commandName: '!a',
  t: fill,
  ...fields,
});

const render = (template: string, now: RenderContext) =>
  expandTemplate(template, {
    // The built-in brace words come first; only null or undefined passes the expression on to the
    // tokens that both spellings share.
    brace: expression => braceBuiltin(expression, now) ?? commonToken(expression, '', now),
    dollar: (name, argument) => commonToken(name, argument, now),
  });

// Two rules run through these rows. What a viewer typed is put in as it is and never expanded
// again, as the {args} row shows. A token that can't be filled goes with all its arguments, even
// when nested, cut off or past the limit of 50, since "hush" stands for a key that chat must not
// see.
test.each([
  ['Hi {user}, $( USER ) and $(touser)!', '', 'Hi Ann, Ann and Ann!'],
  ['{touser} {arg2} $(2) {arg9}.', '@Bob  @Cleo', 'Bob Cleo Cleo .'],
  ['{touser}', 'twitch.tv/Bob', 'Bob'],
  ['{args}', '$(urlfetch http://x.test) {user}', '$(urlfetch http://x.test) {user}'],
  ['$(touser {1})', '@Bob', 'Bob'],
  ['Rank: $(nope https://x.test/?u=$(touser)&key=hush) (now)', '', 'Rank:  (now)'],
  ['$(touser (a) b', '', '(a b'],
  ['Rank: $(customapi.https://x.test/?key=hush)', '', 'Rank: '],
  ['Rank: $(customapi https://x.test/?key=hush', '', 'Rank: '],
  ['$(touser $(urlfetch https://x.test/?key=hush))!', '', '!'],
  ['It is $'.concat('{customapi.https://x.test/?q=$(queryescape {args})&appid=hush}.'), 'a', 'It is .'],
  ['Now $readapi(https://x.test/?q=$(1)&key=hush), {user}', '', 'Now , Ann'],
  ['$(eval const a = $(urlfetch json https://x.test/?key=hush); (a.b || (1)).c) ok', '', ' ok'],
  ['$(eval Math.max((1 + 2) * (3), 4))', '', ''],
  [`It's $(eval a.split(")")[0] ? "don't :)" : '\\') :(') ok`, '', "It's  ok"],
  ['$(eval cut off (at 500, $(urlfetch json https://x.test/?key=hush)', '', ''],
  ['$(user, see https://x.test', '', '$(user, see https://x.test'],
  ['$(customapi https://x.test/$(queryescape $(touser))?key=hush)', '', ''],
  ['{a $(customapi https://x.test/?a=}&key=hush) {user}', '', '{a  Ann'],
  [`${'$(args)'.repeat(50)}$(customapi https://x.test/?key=hush)`, '', ''],
  ['a{b{user}c {} {nope}$(nope x) $ (user) $(user', '', 'a{bAnnc {}  $ (user) $(user'],
  ['{value} {constructor}', '', '5 '],
])('%j with %j says %j', async (template, argStr, said) => {
  expect(await render(template, context(argStr, { extra: { value: 5 } }))).toBe(said);
});

it('leaves what comes after 80 braces and 50 dollars as it was typed', async () => {
  const now = context('x');
  expect(await render('{args}'.repeat(81), now)).toBe(`${'x'.repeat(80)}{args}`);
  expect(await render('$(args)'.repeat(51), now)).toBe(`${'x'.repeat(50)}$(args)`);
  // The 51st token keeps its inner {args} too, although only 51 of the 80 braces would be used.
  expect(await render(`$(touser {args})`.repeat(51), now)).toBe(`${'x'.repeat(50)}$(touser {args})`);
});

it('throws the dice as it is told', async () => {
  const rolls = async (template: string) => {
    // Math.random gives 0 up to just under 1, so these two values reach the lowest and the highest
    // result of each range.
    const dice = vi.spyOn(Math, 'random').mockReturnValue(0);
    const lowest = await render(template, context());
    dice.mockReturnValue(0.999_999);
    return [lowest, await render(template, context())];
  };
  expect(await rolls('$(random 1-6)')).toEqual(['1', '6']);
  expect(await rolls('$(random 5, -5)')).toEqual(['-5', '5']);
  expect(await rolls('$(random 10)')).toEqual(['0', '100']);
  expect(await rolls('{random}')).toEqual(['1', '100']);
  expect(await rolls('{random.6}')).toEqual(['1', '6']);
  expect(await rolls('{random.9-7}')).toEqual(['7', '9']);
  expect(await rolls('$(random red | | blue)')).toEqual(['red', 'blue']);
  expect(await rolls('$(random 大吉｜凶)')).toEqual(['大吉', '凶']);
  expect(await rolls(`$(random.pick "dark red" 'blue')`)).toEqual(['dark red', 'blue']);
});

test('durations and clocks', () => {
  // 90,061,000 ms are 25 h 1 min 1 s, told as "1d 1h": only the two largest units are named.
  // Negative and NaN input end up as 0 seconds.
  expect(
    [90_061_000, 6_100_000, 59_999, 300_000, -5, Number.NaN].map(ms => humanizeDuration(ms, fill)),
  ).toEqual(['1d 1h', '1h 41m', '59s', '5m', '0s', '0s']);
  expect(commonToken('time', '', context('', { timeZone: 'Asia/Tokyo' }))).toMatch(/^\d+:\d\d:\d\d [AP]M$/);
  // In June 14:00 UTC is 10:00 in New York, 23:00 in Tokyo and 16:00 in Berlin. The third argument
  // names no zone, so the context's Berlin applies.
  vi.setSystemTime('2027-06-01T14:00:00Z');
  const inZones = ['America/New_York', 'Asia/Tokyo "HH:mm"', 'h:mm a'].map(argument =>
    commonToken('time', argument, context('', { timeZone: 'Europe/Berlin' })),
  );
  const inFrench = context('', { t: (text, values) => fill(text, values, 'fr') });
  const clocks = (zone: string, inLanguage = context()) =>
    ['time', 'date'].map(name => commonToken(name, zone, inLanguage));
  const french = clocks('Europe/Paris', inFrench);
  // Here the translator stays English and only the PC's locale is Dutch, which must be enough for
  // the 24-hour clock and the day before the month.
  const pc = vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions');
  pc.mockReturnValue({ locale: 'nl' } as Intl.ResolvedDateTimeFormatOptions);
  const dutch = clocks('Europe/Amsterdam');
  // Both are put back before the expectations, so a failing one can't leave a false clock or
  // locale to later tests.
  pc.mockRestore();
  vi.useRealTimers();
  expect(french).toEqual(['16:00:00', '01/06/2027']);
  expect(dutch).toEqual(['16:00:00', '01/06/2027']);
  expect(inZones).toEqual(['10:00:00 AM', '11:00:00 PM', '4:00:00 PM']);
  expect(commonToken('date', '', context('', { timeZone: 'Nowhere' }))).toMatch(
    /^\d{4}-\d\d-\d\d \d\d:\d\d$/,
  );
  expect(braceBuiltin('Day', context('', { day: 3 }))).toBe('Wednesday');
});

it('fits the list of commands into one message of its platform', () => {
  const names = Array.from({ length: 40 }, (_, index) => `!command${index}`);
  const url = 'https://sendaro.app/u/ann/commands';
  const reply = fitReply({ names, url, t: fill, platform: 'youtube', room: 10 });
  expect(reply).toMatch(/^!command0 .* !command\d+ \+\d+ \| All commands: https:/);
  // YouTube takes 200 characters, less the 10 of room. One more name would add at most 11, so a
  // reply of 178 or fewer would still have had space for it.
  expect(reply.length).toBeLessThanOrEqual(190);
  expect(reply.length).toBeGreaterThan(178);
  expect(fitReply({ names, url, t: fill, platform: 'youtube', mode: 'link' })).toBe(`All commands: ${url}`);
  // Not even the first name fits, so fitNames answers an empty string and the link stands alone.
  expect(fitReply({ names: ['x'.repeat(300)], url, t: fill, platform: 'youtube' })).toBe(
    `All commands: ${url}`,
  );
  // Without a page the names come back whole, 429 characters here; nothing is shortened at this
  // point.
  expect(fitReply({ names, url: '', t: fill, platform: 'youtube' })).toBe(names.join(' '));
  expect(fitNames(names, { platform: 'youtube' })).toMatch(/^!command0 .* \+\d+$/);
  expect(fitNames(['!a', '!b'], { platform: 'tiktok' })).toBe('!a !b');
});

test('what another bot alone can fill in is named', () => {
  const ours =
    '{user} {arg1} {streamUptime} $(touser) $(2) {random.5-9} $(customapi https://x.test/$(user)) (hi)';
  expect(unknownTokens(ours)).toEqual([]);
  // Names come sorted and without arguments, and "math.eval" is listed by the part before its dot.
  expect(unknownTokens('{lol} $(eval 1 + (2)) $(count x) $(math.eval 1)')).toEqual(['eval', 'lol', 'math']);
});
