/*
 * Checks which chat lines and paid messages are read aloud, and as what text. `setUp` builds the
 * real decision with the real text cleaning, but with simple answers for alerts, gifters and the
 * censor. A test then sends lines through `read`, which gives the spoken text or null. Each
 * `setUp` has a memory of its own for repeats and pauses, so the order of calls within one test
 * matters, while separate set-ups don't influence each other.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChatLine } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { event, line } from '../../../test/hub.ts';
import { kickParts, normalize } from '../../platforms/index.ts';
import { createEvaluateTts } from './evaluateTts.ts';
import { createSpokenText } from './spokenText.ts';

// Pauses and repeats depend on time, which the tests move by hand.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Every platform is switched on, each with these rules. */
function setUp(rules: Partial<ReadAloudRules> = {}) {
  const platforms = Object.entries(DEFAULTS.settings.tts);
  // The spread makes new rule objects, so a test may change them without touching the shared
  // defaults.
  const tts = Object.fromEntries(
    platforms.map(([name, defaults]) => [name, { ...defaults, enabled: true, ...rules }]),
  );
  const evaluateTts = createEvaluateTts({
    store: { settings: { ...DEFAULTS.settings, tts } },
    isFirst: () => true,
    isSaidByAlert: event => event.text === 'in an alert',
    gifters: {
      isTopTiktokGifter: ({ user }) => user === 'Top',
      hasHistoricalTiktokGiftTotal: ({ user }, coins) => user === 'Loyal' && coins <= 500,
    },
    // Nobody is linked across platforms here: "ann" on Twitch and "ann" on Kick are two persons.
    personOf: viewer => viewer,
    spokenText: createSpokenText(text => text.replace(/da ?mn/, '')),
    verbose: false,
  });
  return {
    tts,
    read: (fields: Partial<ChatLine> = {}) => evaluateTts(normalize(line(fields)))?.text ?? null,
    evaluateTts,
  };
}

test('reads each audience, and whoever stands above it', () => {
  const senders: Record<string, Partial<ChatLine>> = {
    nobody: {},
    follower: { isFollower: true },
    sub: { isSubscriber: true },
    vip: { role: 'vip' },
    mod: { isModerator: true },
    streamer: { role: 'broadcaster' },
    fan: { badges: [{ set_id: 'fansClub' }] },
  };
  // A new set-up for each sender, because all of them write the same line and one shared memory
  // would refuse it as a repeat.
  const readBy = (audience: string, platform: ChatLine['platform'] = 'twitch') =>
    Object.entries(senders)
      .filter(([user, sender]) => setUp({ audience }).read({ platform, user, ...sender }))
      .map(([user]) => user)
      .join(' ');
  expect(readBy('everyone')).toBe('nobody follower sub vip mod streamer fan');
  expect(readBy('followers')).toBe('follower sub vip mod streamer');
  // An audience left empty counts as followers.
  expect(readBy('')).toBe('follower sub vip mod streamer');
  // Here `followers` shuts nobody out on YouTube, not even a viewer with no role at all.
  expect(readBy('followers', 'youtube')).toBe('nobody follower sub vip mod streamer fan');
  // Moderators are no step on this ladder: `subscribers` leaves out one who is nothing else. An
  // unknown name, as below, is treated like `subscribers`.
  expect(readBy('subscribers')).toBe('sub vip streamer');
  expect(readBy('mods_only')).toBe('sub vip streamer');
  expect(readBy('vip')).toBe('vip streamer');
  expect(readBy('fansClub', 'tiktok')).toBe('streamer fan');
  // One that the platform lacks: whom the page names is read.
  expect(readBy('fansClub')).toBe('sub vip streamer');
  expect(readBy('vip', 'tiktok')).toBe('sub vip streamer');
  expect(readBy('somebody')).toBe('sub vip streamer');
});

test('never reads what is off, no chat, the app’s own or already said otherwise', () => {
  const { read, evaluateTts, tts } = setUp();
  // A platform without rules counts as switched off.
  expect(read({ platform: 'facebook' })).toBeNull();
  expect(read({ isRedemptionEcho: true })).toBeNull();
  expect(read({ automatedEcho: true })).toBeNull();
  // The sender is a follower, so the audience can't be what refuses this line. Case and outer
  // spaces don't matter.
  expect(read({ platform: 'tiktok', user: 'Anon', text: ' Joined ', isFollower: true })).toBeNull();
  expect(read({ text: 'damn' })).toBeNull();
  // Censoring has to see the text once emoji and invisible characters are gone, or one of them
  // inside a word would hide it.
  expect([read({ text: 'da🔥mn' }), read({ text: 'da\u200Dmn good' })]).toEqual([null, 'good']);
  // Without its invisible character the second line is "good" again, which was just read, so it
  // falls as a repeat.
  expect([read({ text: 'da\u200Bmn' }), read({ text: 'good \u{E0000}' })]).toEqual([null, null]);
  expect(read({ text: 'da**mn' })).toBeNull();
  expect([read({ text: 'fine @da12345mn' }), read({ text: 'hi @Ann12345' })]).toEqual(['fine', 'hi @Ann']);
  expect(evaluateTts(event('reward', { text: 'say this' }))).toBeNull();
  const emote = { type: 'emote', text: 'Kappa', url: '' } as const;
  expect(read({ text: 'Kappa', fragments: [emote] })).toBeNull();
  expect(
    read({
      text: 'so Kappa true',
      fragments: [{ type: 'text', text: 'so ' }, emote, { type: 'text', text: ' true' }],
    }),
  ).toBe('so true');
  expect(read({ text: 'monkaS the boss KEKW KEKW' })).toBe('the boss');
  // The pattern for extension emotes wants a capital right after "Pepe", so the bare name and
  // ordinary words stay.
  expect(read({ text: 'Pepe is no Peppermint' })).toBe('Pepe is no Peppermint');
  const onYouTube = (text: string) => read({ platform: 'youtube', text });
  // An emote's name starts with a letter or underscore, which keeps the colons of a time out of
  // it.
  expect([onYouTube(':_kekw::_kekw:'), onYouTube('at 10:30:45:_kekw:sharp')]).toEqual([
    null,
    'at 10:30:45 sharp',
  ]);
  const fragments = kickParts('[emote:1:KEKW] so[emote:1:KEKW]');
  // The second emote is glued to "so", where the pattern for whole words can't find it; the
  // fragments still mark it.
  expect(read({ platform: 'kick', text: 'KEKW soKEKW', fragments })).toBe('so');
  const all = setUp({ stripTwitchEmotes: false });
  expect(all.read({ platform: 'youtube', text: 'a :_kekw:' })).toBe('a :_kekw:');
  expect(setUp({ readAutomatedMessages: true }).read({ automatedEcho: true })).toBe('hello');
  // Changed after the set-up: the rules are looked up for each line, so a switch works at once.
  tts.twitch!.enabled = false;
  expect(read()).toBeNull();
});

test('support is read whatever the audience, but never for a blocked name or word', () => {
  const rules = { audience: 'subscribers', cheerSpeakBits: 100, superchatSpeakUsd: 5 };
  const { read, evaluateTts } = setUp({ ...rules, blockedUsers: 'someone, @NightBot', blockedWords: 'rude' });
  // 99 bits leave the sender to the audience rule, which refuses. 100 bits pass it and also the
  // check for repeats, so the same text is read twice.
  expect([read({ bits: 99 }), read({ bits: 100 }), read({ bits: 100 })]).toEqual([null, 'hello', 'hello']);
  // The list is held against the login name too, not just the shown one, and ignores case and a
  // leading @.
  expect(read({ bits: 100, user: 'ナイト', userName: 'nightbot' })).toBeNull();
  expect(read({ bits: 100, user: '@Someone' })).toBeNull();
  expect(read({ bits: 100, text: 'how rude' })).toBeNull();
  expect(read({ bits: 100, text: 'how @ru12345de' })).toBeNull();
  // Zero turns the exception for cheers off; it doesn't mean that any amount will do.
  expect(setUp({ ...rules, cheerSpeakBits: 0 }).read({ bits: 10_000 })).toBeNull();

  // Whoever sees the alert hears it there.
  expect(read({ bits: 100, text: 'in an alert' })).toBeNull();
  expect(read({ bits: 100, text: 'Cheer100 take my bits' })).toBe('take my bits');

  const superChat = (amount: number, currency: string, more = {}) =>
    evaluateTts(
      normalize(
        event('superchat', {
          platform: 'youtube',
          text: 'hi',
          amountMicros: amount * 1e6,
          currency,
          ...more,
        }),
      ),
    )?.text;
  // 500 yen are less than 5 dollars, 5 pounds more.
  expect([superChat(500, 'JPY'), superChat(5, 'GBP')]).toEqual([undefined, 'hi']);
  // Far above the 5 dollars, but a sticker's text wasn't typed by the viewer.
  expect(superChat(50, 'USD', { giftName: 'Dancing cat' })).toBeUndefined();

  const tiktok = setUp({
    audience: 'fansClub',
    topGifterSpeak: true,
    historicalGifterSpeak: true,
    historicalGifterMinCoins: 500,
  });
  const from = (user: string) => tiktok.read({ platform: 'tiktok', user });
  // None of them is in the fan club. "Top" passes as a top gifter and "Loyal" by exactly the 500
  // coins asked for; "Else" has neither.
  expect([from('Top'), from('Loyal'), from('Else')]).toEqual(['hello', 'hello', null]);
});

test('a rant is read as chat is, which never repeats it', () => {
  const { evaluateTts } = setUp({ audience: 'everyone' });
  const rant = (text: string) =>
    evaluateTts(normalize(event('tip', { platform: 'rumble', text, value: '$5.00' })))?.text;
  expect([rant('gg'), rant('in an alert'), rant('')]).toEqual(['gg', undefined, undefined]);
});

test('holds back repeats of the last line, and viewers who were just read', () => {
  const { read } = setUp({ userCooldownSec: 30 });
  const say = (user: string, text: string, platform: ChatLine['platform'] = 'twitch') =>
    read({ user, text, platform });
  // Bob's "ONE" repeats Ann's line and is refused. That starts no pause for him, so "two" is read
  // at once, and after it "one" is no longer the last line.
  expect([say('Ann', 'one'), say('Bob', 'ONE'), say('Bob', 'two'), say('Cat', 'one')]).toEqual([
    'one',
    null,
    'two',
    'one',
  ]);
  expect([say('ann', 'more'), say('ann', 'more', 'kick')]).toEqual([null, 'more']);
  vi.advanceTimersByTime(30_000);
  // The pause of 30 seconds is over, but "one" is still the last line read on Twitch.
  expect([say('ann', 'one'), say('ann', 'three')]).toEqual([null, 'three']);
  vi.advanceTimersByTime(60_000);
  // A minute later even the same line from the same viewer may be read again.
  expect(say('ann', 'three')).toBe('three');
  const rush = [say('Dan', 'GG!', 'kick'), say('Eve', 'gg'), say('Fay', 'wow'), say('Gil', 'gg', 'kick')];
  // "GG!" and "gg" count as one line, also between platforms. Gil's is refused although "wow" was
  // read on Twitch in between.
  expect(rush).toEqual(['GG!', null, 'wow', null]);
  // Putting the PC's clock back silences nobody.
  vi.setSystemTime(Date.now() - 7_200_000);
  // This outlasts the 30-second pause, while the wall clock stands nearly two hours before Fay's
  // last line. Gil is then refused for repeating Fay, not for a pause.
  vi.advanceTimersByTime(60_000);
  expect([say('Fay', 'again'), say('Gil', 'again', 'kick'), say('Dan', 'wow')]).toEqual([
    'again',
    null,
    'wow',
  ]);
});
