/*
 * Checks the short words that tell how each platform stands, which login is named first, and which
 * stream destinations get a row of their own. The cases start from whole Facts objects, NEW and
 * CONNECTED, and override just the fields they are about. Most go through the words helper, which
 * runs standingOf and statusWords for the whole list of platforms at once, so a change to one rule
 * can show up in several tests.
 */
import { expect, test } from 'vitest';
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { START } from '../../live/values.ts';
import { type Facts, needingLogin, PANEL_KEYS, standingOf, statusWords, streamOnly } from './standing.ts';

const NEW: Facts = {
  ...START,
  facebook: null,
  rumble: null,
  troubles: {},
  isAccountSignedIn: true,
};
/**
 * Platforms with nothing to say are dropped, so toEqual also proves that no unexpected platform
 * speaks up, while toMatchObject looks at the named ones only.
 */
const words = (facts: Facts) =>
  Object.fromEntries(
    PANEL_KEYS.map(key => [key, statusWords(key, standingOf(key, facts)).words.join(' · ')]).filter(
      ([, text]) => text,
    ),
  );

/**
 * Mixes the cases on purpose: Kick has a name but is switched off, and Rumble has a saved link, is
 * on and reports an error. Instagram and Facebook aren't set up and so stay out of the words.
 */
const CONNECTED: Facts = {
  ...NEW,
  twitchAuth: { ...START.twitchAuth, connected: true },
  youtubeAuth: { ...START.youtubeAuth, connected: true },
  connections: {
    ...START.connections,
    tiktok: { enabled: true, username: 'luma', signApiKey: '' },
    kick: { enabled: false, channel: 'luma' },
  },
  kofi: { ...START.kofi, tokenConfigured: true },
  rumble: {
    linkSaved: true,
    enabled: true,
    state: 'error',
    error: 'Reset.',
    channel: '',
    live: false,
    viewers: 0,
    chats: 0,
    rants: 0,
  },
};

test('a new streamer has nothing set up, and nothing is wrong', () => {
  expect(words(NEW)).toEqual({});
  expect(needingLogin(NEW)).toBeUndefined();
});

test('each platform says in a few words how it stands', () => {
  expect(words(CONNECTED)).toEqual({
    twitch: 'Chat on',
    youtube: 'Chat off',
    tiktok: 'Chat on',
    kick: 'Chat off',
    rumble: 'Not working',
    kofi: 'Tips on',
  });
});

test('nothing counts as on that its own page says is not working', () => {
  // Kick's 'connecting' state comes with an entry in troubles, and the two together make it "Not
  // working". Ko-fi has a token but was never reached, and isAccountSignedIn is exactly false;
  // null, for not yet known, would raise no trouble.
  const facts: Facts = {
    ...CONNECTED,
    connections: { ...CONNECTED.connections, kick: { enabled: true, channel: 'luma' } },
    statuses: {
      tiktok: { platform: 'tiktok', state: 'error', reason: 'sign_key', error: 'The key is wrong.' },
      // On its way back, which says nothing by itself.
      kick: { platform: 'kick', state: 'connecting' },
    },
    troubles: { kick: 'There is no internet.' },
    isAccountSignedIn: false,
  };
  expect(words(facts)).toMatchObject({
    tiktok: 'Not working',
    kick: 'Not working',
    kofi: "Tips can't get here yet",
  });
  // An error with the reason 'offline' is no trouble: the streamer just isn't live, so the chat
  // still counts as on.
  const offline = { platform: 'tiktok', state: 'error', reason: 'offline', error: 'Not live.' } as const;
  const reached = { ...CONNECTED.kofi, reached: true };
  expect(words({ ...facts, statuses: { tiktok: offline }, kofi: reached })).toMatchObject({
    tiktok: 'Chat on',
    kofi: 'Tips on',
  });
});

test('what went wrong comes before the switch, and the first login that ran out is named', () => {
  const facts: Facts = {
    ...CONNECTED,
    youtubeAuth: { ...CONNECTED.youtubeAuth, authExpired: true },
    kickAuth: { ...START.kickAuth, connected: true, authExpired: true },
    instagramAuth: { ...START.instagramAuth, connected: true },
    connections: { ...CONNECTED.connections, instagram: { enabled: true } },
    statuses: {
      tiktok: { platform: 'tiktok', state: 'error', reason: 'not_found' },
      instagram: { platform: 'instagram', state: 'error', reason: 'access_denied' },
    },
  };
  expect(words(facts)).toMatchObject({
    instagram: 'Needs a new login',
    youtube: 'Needs a new login',
    tiktok: 'Name not found',
    kick: 'Needs a new login',
  });
  // Three platforms need a login here, and the order of PANEL_KEYS decides: YouTube stands before
  // Kick and Instagram. Once Twitch lacks a scope, it comes first.
  expect(needingLogin(facts)).toBe('youtube');
  const missing = { ...CONNECTED.twitchAuth, missingScopes: ['chat:read'] };
  expect(needingLogin({ ...facts, twitchAuth: missing })).toBe('twitch');
});

test('a platform tells of its stream too, and one without chat has a row of its own', () => {
  const of = (state: 'live' | 'failed' | 'idle', enabled = true) => ({ state, enabled });
  const told = (sent: Parameters<typeof statusWords>[2], facts = CONNECTED) =>
    statusWords('twitch', standingOf('twitch', facts), sent);
  // The two results are worked out apart: one live destination is enough for "Live now", while the
  // failed one still sets isTrouble.
  expect(told([of('failed'), of('live')])).toEqual({ words: ['Chat on', 'Live now'], isTrouble: true });
  // Reconnecting normally reads as "Reconnecting…", but a rejected key counts as refused.
  const wrongKey = { state: 'reconnecting', enabled: true, error: { kind: 'key_rejected' } } as never;
  expect(told([wrongKey]).words).toContain('Stream not working');
  expect(told([{ ...of('live'), isUnseen: true }])).toEqual({
    words: ['Chat on', 'Not live yet'],
    isTrouble: true,
  });
  // Chat that isn't set up is left out when nothing is sent; with a destination present it is
  // spelled out beside the stream's words.
  expect(told([of('failed')], NEW).words).toEqual(['Chat not set up', 'Stream not working']);
  expect(statusWords(null, null, [of('idle', false)]).words).toEqual(['Stream off']);
  const to = (id: string, platform: string) => ({ id, platform }) as RelayDestinationStatus;
  const list = [to('a', 'twitch'), to('b', 'x'), to('c', 'custom'), to('d', 'x')];
  // 'a' goes because Twitch is in the panel's list, and 'd' because 'b' already stands for the
  // same platform.
  expect(streamOnly(list).map(({ id }) => id)).toEqual(['b', 'c']);
});
