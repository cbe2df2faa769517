/*
 * Checks how raw connection facts become Home's rows, and into which groups sortRows puts them.
 * FACTS is the common ground: Twitch and YouTube are signed in with open chats, and TikTok is
 * switched on under a name that isn't found. Most tests override a few facts and compare only
 * platform keys, in the fixed order of the rows.
 */
import { expect, test } from 'vitest';
import { START } from '../../live/values.ts';
import { homeConnectionRows, type RowFacts, sortRows } from './connectionRows.ts';

const { connections } = START;
const FACTS: RowFacts = {
  ...START,
  facebook: null,
  rumble: null,
  troubles: {},
  isAccountSignedIn: null,
  twitchAuth: { ...START.twitchAuth, connected: true },
  youtubeAuth: { ...START.youtubeAuth, connected: true },
  connections: {
    ...connections,
    youtube: { ...connections.youtube, enabled: true },
    tiktok: { ...connections.tiktok, enabled: true, username: 'nobody' },
  },
  statuses: {
    twitch: { platform: 'twitch', state: 'connected' },
    youtube: { platform: 'youtube', state: 'connected' },
    tiktok: { platform: 'tiktok', state: 'error', reason: 'not_found' },
  },
};
const keys = (rows: readonly { key: string }[]) => rows.map(({ key }) => key);
/**
 * The spread is shallow: a test that passes statuses or connections replaces that whole object, so
 * it has to repeat whatever it still needs.
 */
const sorted = (facts: Partial<RowFacts> = {}) => sortRows(homeConnectionRows({ ...FACTS, ...facts }));

test('an open chat is no stream: only the platform knows that', () => {
  const { healthy, onAir } = sorted();
  // Both chats are connected, yet nothing is on air, because onAir is read from liveState alone
  // and never from the connection.
  expect([keys(healthy), keys(onAir)]).toEqual([['twitch', 'youtube'], []]);
  const live = { live: true, viewerCount: 3, startedAt: 1, source: 'stream' as const };
  const liveState = {
    platforms: { twitch: live, youtube: { ...live, live: false } },
    session: { active: true, startedAt: 1 },
    stream: { phase: 'live' as const, startedAt: 1, steadySince: 1, endedAt: 0, brokeOff: false },
    viewers: { total: 3, sources: [] },
  };
  // YouTube's chat is still connected here, but its platform entry says live: false, so only
  // Twitch counts.
  expect(keys(sorted({ liveState }).onAir)).toEqual(['twitch']);
});

test('a chat that was never reached is not on its way', () => {
  const stateOf = (error?: string) => {
    const twitch = { platform: 'twitch', state: 'reconnecting' as const, error };
    // Twitch comes first in the row order, so index 0 is its row. A row that isn't live stays in
    // readyChat unless it is rejected or refused.
    return sorted({ statuses: { ...FACTS.statuses, twitch } }).readyChat[0]!.state;
  };
  // The connection says reconnecting both times. An error text beside it is what turns the state
  // into error.
  expect([stateOf(), stateOf('No secure connection.')]).toEqual(['reconnecting', 'error']);
});

test('only a link that Rumble refuses needs another one', () => {
  const refused = (reason: string | null) =>
    keys(
      sorted({
        rumble: { linkSaved: true, enabled: true, state: 'error' } as RowFacts['rumble'],
        statuses: { rumble: { platform: 'rumble', state: 'error', reason } },
      }).refused,
    );
  // An error without a reason may pass by itself. Only access_denied sets denied, which isRefused
  // asks for on a Rumble that is set up and switched on.
  expect([refused(null), refused('access_denied')]).toEqual([[], ['rumble']]);
});

test('a name that nobody has counts as no chat, and a key that has run out needs the streamer', () => {
  // TikTok is missing because its not_found sets rejected, although it is set up and switched on.
  expect(keys(sorted().readyChat)).toEqual(['twitch', 'youtube']);
  // An invalid token outranks the other Twitch problems in kindOf and gives expired, the one kind
  // that sortRows counts as broken.
  const twitchAuth = { ...FACTS.twitchAuth, tokenInvalid: true };
  expect(sorted({ twitchAuth }).broken).toMatchObject([{ key: 'twitch', kind: 'expired' }]);
  // Nobody misses it.
  expect(sorted({ twitchAuth: { ...twitchAuth, eventsEnabled: false } }).needy).toEqual([]);
});

// Each case gives the expected kind and the facts that lead to it. Kick and YouTube get writing
// instead of expired, since their chats can be read without a sign-in.
test.each<[string, Partial<RowFacts>]>([
  ['permission', { twitchAuth: { ...FACTS.twitchAuth, missingScopes: ['polls'] } }],
  ['bot', { twitchAuth: { ...FACTS.twitchAuth, botRejected: true } }],
  [
    'writing',
    {
      kickAuth: { ...START.kickAuth, connected: true, authExpired: true },
      connections: { ...connections, kick: { enabled: true, channel: 'luma' } },
    },
  ],
  ['writing', { youtubeAuth: { ...START.youtubeAuth, connected: true, authExpired: true } }],
])('a sign-in that lacks something names it, and stops no chat: %s', (kind, facts) => {
  const { needy, broken } = sorted(facts);
  // The row has to show up in needy with its kind while broken stays empty. One list for both also
  // proves that no second platform is needy.
  expect([needy.map(row => row.kind), broken]).toEqual([[kind], []]);
});

test('TikTok waits for the streamer only while nothing else keeps its chat away', () => {
  const stateWith = (reason: string | null) => {
    const tiktok = { platform: 'tiktok', state: 'error', reason } as const;
    // Only TikTok has a status here, so the other platforms fall back to idle, and the row is
    // looked up by key.
    const rows = homeConnectionRows({ ...FACTS, statuses: { tiktok } });
    return rows.find(({ key }) => key === 'tiktok')?.state;
  };
  // The state is error in both cases. The reason offline is looked at first and wins, while
  // without a reason the error stays.
  expect([stateWith('offline'), stateWith(null)]).toEqual(['waiting_for_live', 'error']);
});
