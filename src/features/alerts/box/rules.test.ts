/*
 * Checks how an alert is chosen, allowed, measured and worded: which rule an event matches,
 * whether it is shown, what amount it counts as, and what text is drawn or spoken. Small builders
 * make whole events, rules and box settings from defaults, so a case names just the fields it is
 * about. Events pass through the desktop side's `normalize` first, so the shared rules are tried
 * on the kind of record that it returns.
 */
import { expect, test } from 'vitest';
import {
  type AlertBox,
  alertAmount,
  matchAlertVariant,
  shouldShowAlert,
  speaksWords,
} from '#shared/alertRules.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { type AlertVariant, sanitizeAlertBoxVariants } from '#shared/settings/alertBox.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { eventSourceLabel } from '#shared/tipServices.ts';
import { normalize } from '../../../../desktop/platforms/normalize.ts';
import { renderTemplate, spokenText } from './words.ts';

/**
 * `fields` is spread last, so a case can replace even the platform and the user, as the template
 * test does with its empty user.
 */
const event = (type: string, fields: Partial<PlatformEvent> = {}): PlatformEvent =>
  normalize({ kind: 'event', type, platform: 'twitch', user: 'Alex', ...fields });
/**
 * As wide as a rule gets: any platform, any type, and 0 for both limits, which sets no limit.
 * Cases narrow it from there.
 */
const rule = (id: string, fields: Partial<AlertVariant> = {}): AlertVariant => ({
  id,
  label: '',
  platforms: ['*'],
  eventType: '*',
  enabled: true,
  minAmount: 0,
  maxAmount: 0,
  overrides: {},
  ...fields,
});
/**
 * The spread is shallow. A case that gives `eventTypes` or `platforms` replaces that whole map, so
 * a test that wants to flip one switch has to spread the default map itself.
 */
const box = (fields: Partial<AlertBox> = {}): AlertBox => ({
  ...DEFAULTS.settings.alertBoxOverlay,
  ...fields,
});

/**
 * The two amounts differ on purpose of the limits below: 500 bits are 5 dollars, so a limit of 100
 * is met by the bits and would not be met by the dollars.
 */
const cheer = (bits: number) =>
  event('cheer', {
    eventClass: 'cheer',
    money: { value: bits, unit: 'bits', currency: null, usd: bits / 100 },
  });

// With 500 bits both rules fit, and the one naming a type and a least amount beats the one naming
// a platform. With 50 bits the closer rule is below its 100 and drops out, so the looser one wins.
test('the rule that describes an event most closely wins, and of two alike the later one', () => {
  const big = rule('big', { eventType: 'cheer', minAmount: 100 });
  const twitch = rule('twitch', { platforms: ['twitch'] });
  const chosen = (rules: AlertVariant[], sent: PlatformEvent) => matchAlertVariant(rules, sent)?.id;
  expect(chosen([big, twitch], cheer(500))).toBe('big');
  expect(chosen([big, twitch], cheer(50))).toBe('twitch');
  // Both rules are equal but for the id, so their place in the list decides.
  expect(chosen([twitch, { ...twitch, id: 'later' }], cheer(50))).toBe('later');
  // 500 is one above the upper limit of 499, and no other rule is there to fall back on.
  expect(chosen([{ ...big, maxAmount: 499 }], cheer(500))).toBeUndefined();
  expect(chosen([{ ...twitch, enabled: false }], cheer(50))).toBeUndefined();
  // Cheers are Twitch's alone, whatever a rule allows.
  expect(chosen([rule('any')], event('cheer', { platform: 'kick' }))).toBeUndefined();
});

test('every tip stands under one switch and meets one kind of rule, older settings included', () => {
  const tip = event('kofi_tip', { platform: 'kofi', provider: 'streamlabs' });
  // Spreads the default switches first, so each case below changes one of them and keeps the rest.
  const shows = (eventTypes: Partial<AlertBox>['eventTypes']) =>
    shouldShowAlert(box({ eventTypes: { ...box().eventTypes, ...eventTypes } }), tip, false);
  // A `kofi_tip` event goes by the `tip` switch, and a `kofi_tip` switch left in older settings
  // can still turn it off.
  expect([shows({}), shows({ tip: false }), shows({ kofi_tip: false })]).toEqual([true, false, false]);
  for (const platform of ['kick', 'facebook', 'rumble'] as const) {
    expect(shouldShowAlert(box(), event('tip', { platform, value: '$5.00' }), false)).toBe(true);
  }

  // The old type is set outside the builder and then passed through the sanitizer, which has to
  // turn it into a rule that still meets the tip. `toBe` also checks that the match is the very
  // object from the list, not a copy.
  const older = { ...rule('older'), eventType: 'kofi_tip' };
  for (const variant of [rule('tip', { eventType: 'tip' }), ...sanitizeAlertBoxVariants([older])!]) {
    expect(matchAlertVariant([variant], tip)).toBe(variant);
  }
});

test('a rule for big events goes by bits, coins, money, gifted subs and raiders alike', () => {
  // The 7 dollars differ from the 500 coins, so counting the gift in dollars would fail the test.
  const money = { value: 500, unit: 'coins', currency: null, usd: 7 } as const;
  const big = [
    cheer(500),
    event('gift', { platform: 'tiktok', eventClass: 'virtual_gift', money }),
    event('gift', { eventClass: 'gift_sub', quantity: 500 }),
    event('raid', { eventClass: 'raid', value: '500' }),
  ];
  // A follow has no size, so it counts as 0.
  const follow = event('follow', { eventClass: 'follow' });
  expect([...big, follow].map(alertAmount)).toEqual([500, 500, 500, 500, 0]);
});

/**
 * Added to a case, this shows what a matching rule can overrule: it brings back a follow whose
 * switches are gone and a TikTok like, but not a sub that was received.
 */
const ANY_EVENT = { variants: [rule('any')] };
test.each<[string, PlatformEvent, Partial<AlertBox>, boolean]>([
  ['a follow', event('follow'), {}, true],
  ['a type that is off', event('follow'), { eventTypes: { follow: false } }, false],
  ['a platform that is off', event('follow'), { platforms: { twitch: false } }, false],
  ['both off, but with a rule', event('follow'), { eventTypes: {}, platforms: {}, ...ANY_EVENT }, true],
  ['a platform without alerts', event('follow', { platform: 'instagram' }), {}, false],
  ['a TikTok like', event('like', { platform: 'tiktok' }), {}, false],
  ['a TikTok like, with a rule for everything', event('like', { platform: 'tiktok' }), ANY_EVENT, true],
  ['who was given a sub', event('sub', { eventClass: 'sub_gift_received' }), ANY_EVENT, false],
])('%s', (_, sent, settings, shows) => {
  expect(shouldShowAlert(box(settings), sent, false)).toBe(shows);
});

// The last argument says that the page shows all alerts. With the setting off, such a page drops a
// sub even though a rule for everything matches it, and keeps a follow. The default settings keep
// both.
test('the page with all alerts leaves supporters to the other source where the streamer wants that', () => {
  const older = box({ combinedSupporterEvents: false, ...ANY_EVENT });
  expect(shouldShowAlert(older, event('sub'), true)).toBe(false);
  expect(shouldShowAlert(older, event('follow'), true)).toBe(true);
  expect(shouldShowAlert(box(), event('sub'), true)).toBe(true);
});

// The same type `gift` reads as an item on TikTok and as subs on Twitch. One and none have
// wordings of their own, and a type without a wording is read by its own name. `constructor` is
// such a type, and a plain object would answer it with an inherited member.
test.each([
  [event('gift', { platform: 'tiktok', giftName: 'Rose', repeatCount: 5 }), 'sent 5x Rose'],
  [event('gift', { value: '5x' }), 'gifted 5 subs'],
  [event('gift', { eventClass: 'gift_sub', quantity: 1 }), 'gifted a sub'],
  [event('raid', { value: '1' }), 'raided with 1 viewer'],
  [event('raid', { value: 0 }), 'raided'],
  [event('kofi_tip', { value: '$10' }), 'tipped $10.00'],
  [event('constructor'), 'constructor'],
])('%o reads "%s"', (sent, words) => {
  expect(renderTemplate('{event}', sent)).toBe(words);
});

test('templates fill in what viewers write as it is, and leave other braces alone', () => {
  // `$&` and `$'` have a meaning in the replacement string of `String.replace`, so they come out
  // unchanged only if values are not used as such a string. The empty user becomes "Someone", and
  // the platform is named after the provider.
  const sent = event('kofi_tip', { platform: 'kofi', provider: 'streamlabs', value: "$& $'", user: '' });
  expect(renderTemplate('{user} {value} {platform} {constructor} {User}', sent)).toBe(
    "Someone $& $' Streamlabs {constructor} {User}",
  );
  // `toString` is also found on every plain object, yet it must not count as a known provider, so
  // the label falls back to the platform.
  expect(eventSourceLabel(event('tip', { platform: 'kofi', provider: 'toString' }))).toBe('Ko-fi');
});

test('a voice reads no lonely punctuation, and never for minutes', () => {
  const say = (sent: PlatformEvent) => spokenText(box(), sent);
  expect(say(event('kofi_tip', { value: '5.00 USD' }))).toBe('Alex tipped $5.00.');
  expect(say(event('follow', { text: '!!' }))).toBe('Alex followed.');
  // The text is 1500 characters long, and what is spoken is cut to 400.
  expect(say(event('tip', { text: 'la '.repeat(500) }))).toHaveLength(400);
});

test('an alert speaks for the viewer where it is shown, spoken and says the message', () => {
  const cheer = event('cheer', { bits: 100 });
  // The parameter hides the `box` builder, which is why the defaults are spread here by hand.
  const speaks = (box: Partial<AlertBox>) =>
    speaksWords({ ...DEFAULTS.settings.alertBoxOverlay, ttsEnabled: true, ...box }, cheer, false);
  expect(speaks({})).toBe(true);
  // Each entry breaks one condition: speech is off, the spoken line leaves out the viewer's
  // message, or the platform is off so that no alert shows.
  const others = [{ ttsEnabled: false }, { ttsTemplate: '{user} cheers' }, { platforms: { twitch: false } }];
  expect(others.map(speaks)).toEqual([false, false, false]);
});
