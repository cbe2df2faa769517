/*
 * Holds the made-up events behind the test buttons as plain data: texts to show, and an address of
 * the app whose query carries the amounts. One list is grouped by platform for a menu; the other
 * has one entry per kind of supporter, with a second address that draws in previews only. The
 * texts are marked with msg here and go through t where they are used, as useAutoSim does with
 * "what". The chat and alert addresses are constants, because the menu and the automatic
 * simulation share them.
 */
import { msg } from '#shared/msg.ts';
import type { Settings } from '#shared/settings/index.ts';

export interface MenuTest {
  label: string;
  hint: string;
  /**
   * Goes to sendTest as it is, so it starts with a slash and already includes its query.
   */
  path: string;
  /** For the words of a failure. */
  what?: string;
  /** What has to be on, or the test shows nothing, and the page with its switch. */
  needs?: { isOn: (settings: Settings) => boolean; hint: string; tab: string };
}

export interface TestGroup {
  /** A platform, or none for what concerns all of them. */
  platform?: string;
  tests: readonly MenuTest[];
}

export const TEST_CHAT = { path: '/api/simulate/chat', what: msg('a test chat message') };
/**
 * Keep this path free of a query: useAutoSim appends "?shownOnly=1" to it, and a second question
 * mark would spoil the parameter.
 */
export const TEST_ALERT = { path: '/api/simulate/alert', what: msg('a test alert') };

/**
 * Platform and type always come first, so "rest" has to begin with "&". For example,
 * event('twitch', 'raid', '&viewers=25') gives
 * "/api/simulate/event?platform=twitch&type=raid&viewers=25". Nothing is encoded here, so the
 * values must already be fit for an address.
 */
const event = (platform: string, type: string, rest = '') =>
  `/api/simulate/event?platform=${platform}&type=${type}${rest}`;

/** The buttons of the test menu. */
export const TEST_GROUPS: readonly TestGroup[] = [
  {
    tests: [
      { label: msg('Chat message'), hint: msg('Random user + text'), ...TEST_CHAT },
      {
        label: msg('First-time chatter'),
        hint: msg('Highlight + chime'),
        path: '/api/simulate/first-time',
      },
      {
        label: msg('Non-English chat'),
        hint: msg('Shows it translated'),
        path: '/api/simulate/translation',
        needs: {
          // Takes the whole settings and picks its own switch, so a test can depend on any setting
          // without the menu knowing which.
          isOn: ({ translation }) => translation.enabled,
          hint: msg('Translation is off: opens its switch'),
          tab: 'keywords',
        },
      },
      { label: msg('Alert event'), hint: msg('Follow / sub / gift / cheer'), ...TEST_ALERT },
    ],
  },
  {
    platform: 'tiktok',
    tests: [
      {
        label: msg('Like burst'),
        hint: msg('About 12 floating hearts'),
        path: '/api/simulate/like?count=12',
      },
      { label: msg('Join'), hint: msg('Viewer join event'), path: '/api/simulate/join' },
      {
        label: msg('Gift: 50 coins'),
        hint: msg('Runs your gift actions'),
        path: '/api/simulate/gift?giftName=Rose&diamondCount=1&repeatCount=50',
      },
      {
        label: msg('Gift: 200 coins'),
        hint: msg('A bigger gift, same actions'),
        path: '/api/simulate/gift?giftName=Perfume&diamondCount=20&repeatCount=10',
      },
    ],
  },
  {
    platform: 'youtube',
    tests: [
      {
        label: msg('Super Chat'),
        hint: msg('A $5 Super Chat'),
        path: '/api/simulate/youtube/superchat?usd=5',
      },
      { label: msg('New member'), hint: msg('Channel member event'), path: '/api/simulate/youtube/member' },
      { label: msg('Gift: 5x'), hint: msg('Gifted memberships'), path: '/api/simulate/youtube/gift?count=5' },
    ],
  },
  {
    platform: 'twitch',
    tests: [
      { label: msg('Raid: 25'), hint: msg('25 viewers'), path: event('twitch', 'raid', '&viewers=25') },
      { label: msg('Cheer: 500'), hint: msg('500 bits'), path: event('twitch', 'cheer', '&bits=500') },
      {
        label: msg('Gift subs: 5'),
        hint: msg('A 5-sub gift bomb'),
        path: event('twitch', 'gift', '&count=5'),
      },
      { label: msg('Redeem'), hint: msg('Channel-point reward'), path: event('twitch', 'reward') },
    ],
  },
  {
    platform: 'kick',
    tests: [
      { label: msg('Follow'), hint: msg('New follower'), path: event('kick', 'follow') },
      { label: msg('Subscription'), hint: msg('New sub'), path: event('kick', 'sub') },
      { label: msg('Gift subs: 3'), hint: msg('3 gifted subs'), path: event('kick', 'gift', '&count=3') },
      { label: msg('Host: 12'), hint: msg('12 viewers'), path: event('kick', 'raid', '&viewers=12') },
    ],
  },
];

/**
 * Its two addresses match path and previewPath of a TestCall: sendTest asks the first while tests
 * are open, and the second when they are locked and the page has a preview.
 */
export interface SupporterTest {
  label: string;
  /** What it counts as: a list that hides the type dims its button. */
  type: string;
  path: string;
  previewPath: string;
}

/**
 * "type" and "kind" are separate words for the same event and may differ. Gifted subs count as
 * "gift_sub" in the lists, while their preview address ends in "supporter?type=gift"; a TikTok
 * gift is "virtual_gift" in one and "tiktokgift" in the other. A new entry needs both.
 */
const supporter = (label: string, type: string, path: string, kind: string): SupporterTest => ({
  label,
  type,
  path,
  previewPath: `/api/simulate/preview/supporter?type=${kind}`,
});

/** One of each kind of supporter, for pages that draw supporters. */
export const TEST_EVENTS: readonly SupporterTest[] = [
  supporter(msg('Follow'), 'follow', `${event('kick', 'follow')}&user=FreshFollower`, 'follow'),
  supporter(msg('Sub'), 'sub', `${event('twitch', 'sub')}&user=LoyalViewer`, 'sub'),
  supporter(msg('Gifted subs'), 'gift_sub', `${event('twitch', 'gift', '&count=5')}&user=SubGifter`, 'gift'),
  supporter(msg('Cheer'), 'cheer', `${event('twitch', 'cheer', '&bits=500')}&user=CheerMaker`, 'cheer'),
  supporter(
    msg('TikTok gift'),
    'virtual_gift',
    '/api/simulate/gift?giftName=Rose&repeatCount=12&user=GiftSender',
    'tiktokgift',
  ),
  supporter(
    msg('Super Chat'),
    'superchat',
    '/api/simulate/youtube/superchat?usd=10&user=ChatPatron',
    'superchat',
  ),
  supporter(msg('Raid'), 'raid', `${event('twitch', 'raid', '&viewers=128')}&user=RaidLeader`, 'raid'),
];
