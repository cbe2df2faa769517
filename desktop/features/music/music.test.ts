/*
 * Drives the song-request feature from chat line and redemption to what Spotify plays, with a
 * pretend Spotify and fake time. `start` wires `createMusic` to stubs that record what goes out:
 * chat replies, redemption results, reward changes and page frames. A test then acts as viewer,
 * moderator or streamer, lets time go by with `pass`, and compares those records with `told`,
 * `onStage` and `requests`. Nothing moves on by itself: a poll, a song's end or a cooldown comes
 * about only while `pass` runs. Tests change the shared `music` settings directly, so they call
 * `follow` where the feature has to notice the change.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { musicCommands } from '#shared/chatCommands/allCommands.ts';
import { callsIn } from '#shared/chatCommands/calls.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Frame } from '#shared/contract/index.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { createSpotifyWorld } from '../../../test/services/spotify.ts';
import { viewerWords } from '../../../test/viewerWords.ts';
import { createSpotify } from '../../connectors/spotify/index.ts';
import { createMusic } from './index.ts';

// The clock has to be fake before `start` builds the app, which sets timers and reads the time at
// once. The console is silenced because each audited step of a request prints a line.
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
const running: { stop(): void }[] = [];
afterEach(() => {
  // `splice(0)` empties the list as it hands the apps over, so none is carried into the next test.
  // `stop` ends timers and poller before it first waits, so nobody has to await it here. A second
  // `stop`, as after the reward test, finds `isEnding` set and leaves the reward alone.
  for (const music of running.splice(0)) music.stop();
});

/**
 * Matches the `rewardId` that `redeem` sends, so that redemptions are taken for song requests. It
 * is spread before a test's own settings, which may undo it: one case empties `redeemRewardId`.
 */
const REWARD = {
  redeemRewardId: 'reward',
  redeemMatch: 'id',
  redeemManaged: true,
  redeemRewardTitle: 'Songs',
};

/** A streamer who listens to "Slow Morning" while viewers ask for songs. */
async function start(change: Partial<Settings['music']> = {}) {
  const world = createSpotifyWorld();
  // A deep copy, since tests write into these settings and `DEFAULTS` is shared by all of them.
  // Without a cooldown one viewer can ask twice in a row; tests about the cooldown set their own.
  const music = structuredClone({
    ...DEFAULTS.settings.music,
    enabled: true,
    cooldownMs: 0,
    ...REWARD,
    ...change,
  });
  // `settings.music` is the very object that tests get as `app.music`. What they write there is
  // read by the next request, while the player and the reward follow it only after `follow`,
  // `turn` or `signInChanged`.
  const store = {
    settings: { music } as Settings,
    spotifyAuth: { tokens: { access_token: 'key' } },
    twitchAuth: { user: { user_id: '1' } },
    updateSettings: (patch: { music?: object }) => void Object.assign(music, patch.music),
  };
  const frames: Frame[] = [];
  const page = { isOpen: true };
  const settled: string[] = [];
  const posted: string[] = [];
  const others: unknown[] = [];
  let isPast: (() => boolean) | undefined;
  const rewards: object[] = [];
  let asked = 0;
  const tags = { 'Iron Vale': ['death metal'] } as Record<string, string[]>;
  const app = createMusic({
    store: store as never,
    spotify: createSpotify({
      addresses: { spotifyApi: 'https://spotify.test/v1' },
      // An emptied token stands for being signed out, here as in `isSignedIn`. Tests sign out and
      // in by changing this one field.
      getToken: async () => store.spotifyAuth.tokens.access_token || null,
      tp: (count, one, other) => (count === 1 ? one : other).replace('{count}', String(count)),
      askOutside(...question) {
        // Counts every question that goes out to Spotify, the poller's too, so that a test can
        // prove that nothing was asked.
        asked++;
        return world.askOutside(...question);
      },
    }),
    lastFm: {
      // The key 'refused' gives an answer that isn't whole. With genres blocked, such a song must
      // be refused as `searchFailed` rather than let through as one without tags.
      getArtistTagsForTrack: async (artists: string[], key: string) =>
        key === 'refused'
          ? { tags: [], isWhole: false }
          : { tags: artists.flatMap(name => tags[name] ?? []), isWhole: true },
    } as never,
    updateRedemption: async ({ redemptionId, status }) => void settled.push(`${redemptionId} ${status}`),
    helixReward: async (_, __, json) => void rewards.push(json!),
    // Copied when sent, so that a later change to the same object can't rewrite what a page was
    // told earlier.
    broadcast: (type, fields) => void frames.push(structuredClone({ type, ...fields } as unknown as Frame)),
    broadcastSettings: () => {},
    postChat: async (_, text, meta) => {
      posted.push(text);
      others.push(meta.words !== 'ours' && meta.words.others?.filter(Boolean));
      isPast = meta.isPast;
      return { ok: true };
    },
    viewerWords,
    isPageOpen: kind => kind === 'nowplaying' && page.isOpen,
    // One person with two accounts: `kick:1` counts as `twitch:1`. Every other account is a person
    // of its own, also where names are alike.
    personOf: viewer => (viewer === 'kick:1' ? 'twitch:1' : viewer),
    refreshAppState: () => {},
  });
  running.push(app);
  // The streamer's song has to play before the app starts, so that the first look finds it. The
  // six seconds after that outlast `FIRST_SYNC_MS` of 5000, so each test begins with the reward
  // already brought in line once.
  world.player.play('morning');
  app.start();
  // The async variant also lets promises settle between timers. With the plain one, answers from
  // the pretend Spotify would still be pending when the test looks.
  const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
  await pass(6);

  const send = (message: { platform: string; text?: string; userInput?: string; [field: string]: unknown }) =>
    app.maybeHandle(
      message as ShownMessage,
      callsIn(message, musicCommands(store.settings)),
      message.userInput ?? message.text ?? '',
    );
  // The pretend Spotify is spread after the app and has a `state` of its own, which wins. That is
  // why the app's is handed out as `readState`.
  return {
    ...app,
    readState: app.state,
    ...world,
    asked: () => asked,
    store,
    music,
    page,
    settled,
    posted,
    others,
    /** Of the last reply, while it waits for its turn. */
    isPast: () => isPast?.(),
    rewards,
    pass,
    // The tenth of a second lets the search and the queueing finish before the test goes on. Tests
    // that want requests to overlap don't await this call.
    async say(user: string, text: string, more = {}) {
      const handled = send({ kind: 'chat', platform: 'twitch', user, text, ...more });
      await pass(0.1);
      return handled;
    },
    // The viewer's name serves as redemption id unless a test gives one, so `settled` reads like
    // 'Ann CANCELED'. Whoever redeems twice needs two ids to be told apart.
    async redeem(user: string, userInput: string, redemptionId = user) {
      const event = { kind: 'event', type: 'reward', platform: 'twitch', rewardId: 'reward' };
      const handled = send({ ...event, user, userInput, redemptionId });
      await pass(0.1);
      return handled;
    },
    /** What became of everything so far. */
    told: () => app.events.log().map(({ kind, user }) => `${user} ${kind}`),
    // Reads the last frame sent. It is `undefined` when the player isn't followed and there is no
    // state at all, null when the player is followed but nothing plays, and otherwise the title,
    // with "by" and the requester where there is one.
    onStage: () => {
      const current = frames.findLast(frame => frame.type === 'nowplaying')?.nowplaying?.current;
      return current && [current.name, current.requester].filter(Boolean).join(' by ');
    },
  };
}
type App = Awaited<ReturnType<typeof start>>;

test('a song that a viewer redeemed plays under their name, and is paid once it is over', async () => {
  const app = await start({ requestSource: 'redeem', platforms: {} as never });
  expect(await app.redeem('Ann', '!play the northern shore lanterns')).toBe(true);
  const request = { trackName: 'Northern Shore', requester: 'Ann', playing: false, redemptionId: 'Ann' };
  expect(app.requests()).toMatchObject([request]);
  expect(app.onStage()).toBe('Slow Morning');
  await app.pass(160);
  expect(app.onStage()).toBe('Northern Shore by Ann');
  expect(app.requests()).toMatchObject([{ playing: true }]);
  expect(await app.song()).toEqual({
    track: 'Northern Shore',
    artist: 'The Lanterns',
    url: 'https://open.spotify.com/track/shore',
  });
  // An hour's pause must not count as the end of the song. The points stay undecided until it has
  // played on to its end, well within the 230 seconds after it resumes.
  app.player.pause();
  await app.pass(3600);
  expect(app.settled).toEqual([]);
  app.player.resume();
  await app.pass(230);
  expect([app.settled, app.onStage(), app.requests()]).toEqual([['Ann FULFILLED'], null, []]);
  expect(app.told()).toEqual(['Ann queued', 'Ann nowPlaying']);
});

test('the song of a viewer whom a moderator removed goes on without their name', async () => {
  const app = await start();
  await app.say('Troll', '!play northern shore', { platformUserId: '7' });
  await app.pass(160);
  const remove = (what: { userId?: string; msgId?: string; all?: true }) =>
    app.noteRemoval({ platform: 'twitch', userId: null, msgId: null, all: false, ...what });
  // The line alone, or the whole chat: neither is meant for the song.
  remove({ userId: '7', msgId: 'm' });
  remove({ all: true });
  expect(app.onStage()).toBe('Northern Shore by Troll');
  remove({ userId: '7' });
  expect(app.onStage()).toBe('Northern Shore');
  // Gives the poller time to look again. A fresh look at the same song must not bring the removed
  // name back.
  await app.pass(10);
  expect(app.onStage()).toBe('Northern Shore');
});

const refunds = {
  redeemRefundOnSkip: true,
  redeemRefundOnExternalSkip: true,
  redeemRefundOnRevoke: true,
  redeemRefundOnFailure: true,
};
const mod = { isModerator: true };
// Each row tells how Ann's song ends, then what becomes of her points with all refunds on, and
// with none set. Only a skip, in chat or in Spotify, makes a difference. A closed player or a lost
// connection isn't held to be a skip, so the song is paid either way.
test.each<[string, (app: App) => unknown, whenOn: string[], whenOff: string[]]>([
  ['skipped in chat', app => app.say('Mod', '!skip', mod), ['Ann CANCELED'], ['Ann FULFILLED']],
  ['skipped in Spotify', app => app.player.next(), ['Ann CANCELED'], ['Ann FULFILLED']],
  ['ended by closing Spotify', app => app.player.close(), ['Ann FULFILLED'], ['Ann FULFILLED']],
  [
    'played to its end while Spotify was out of reach',
    async app => {
      // The song ends within these 300 seconds without the app seeing it. When Spotify answers
      // again, another song plays; taking that for a skip would refund a song that was heard in
      // full.
      app.now.offline = true;
      await app.pass(300);
      app.now.offline = false;
      app.player.play('heron');
      await app.pass(120);
    },
    ['Ann FULFILLED'],
    ['Ann FULFILLED'],
  ],
])('a playing song that is %s', async (_, end, whenOn, whenOff) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  for (const [settings, settled] of [
    [refunds, whenOn],
    [{}, whenOff],
  ] as const) {
    const app = await start({ requestSource: 'redeem', ...settings });
    await app.redeem('Ann', 'northern shore');
    app.player.next();
    await app.pass(10);
    expect(app.onStage()).toBe('Northern Shore by Ann');
    // Bob's song waits behind Ann's, so that a skip has something to go on to. What becomes of his
    // points isn't the question, hence the filter for Ann's lines below.
    await app.redeem('Bob', 'slow morning');
    await end(app);
    await app.pass(30);
    expect(app.settled.filter(line => line.startsWith('Ann'))).toEqual(settled);
  }
});

test('a song that is skipped before anybody saw it leaves nothing behind', async () => {
  const app = await start({ requestSource: 'redeem', ...refunds });
  await app.redeem('Ann', 'northern shore');
  await app.pass(5);
  app.player.next();
  await app.say('Mod', '!skip', mod);
  expect([app.settled, app.requests()]).toEqual([['Ann CANCELED'], []]);
  // The same track once more, now started by the streamer. A leftover of Ann's request would put
  // her name on it.
  app.player.play('shore');
  await app.pass(10);
  expect(app.onStage()).toBe('Northern Shore');

  // Nobody in chat was quick enough either: the next viewer's song tells.
  await app.redeem('Cat', 'paper heron');
  await app.redeem('Bob', 'slow morning');
  // Twice in a row with no time between: Cat's song begins and ends between two looks. Once Bob's
  // is seen playing, Cat's, which was queued before it, must have been passed over, so it counts
  // as skipped and is refunded.
  app.player.next();
  app.player.next();
  await app.pass(10);
  expect(app.settled).toEqual(['Ann CANCELED', 'Cat CANCELED']);
  expect(app.requests()).toMatchObject([{ requester: 'Bob', playing: true }]);
});

test('a revoked song gives its points back and is skipped when its turn comes, once', async () => {
  const app = await start({ requestSource: 'redeem', ...refunds });
  await app.redeem('Ann', 'northern shore', 'first');
  await app.pass(1);
  await app.redeem('Ann', 'paper heron', 'second');
  // On Kick, 'ann' is another person, who has nothing to take back. The real Ann's `!revoke` then
  // takes her latest song, 'second', and leaves 'first' waiting.
  await app.say('ann', '!revoke', { platform: 'kick' });
  await app.say('Ann', '!revoke');
  expect([app.settled, app.requests().length]).toEqual([['second CANCELED'], 1]);
  app.player.next();
  await app.pass(10);
  // Ends 'first' early, which refunds it as a skip in Spotify. Paper Heron was revoked but still
  // sits in Spotify's queue, so the app skips it when it comes up, and the stage stays empty.
  app.player.next();
  await app.pass(10);
  expect([app.onStage(), app.settled]).toEqual([null, ['second CANCELED', 'first CANCELED']]);
  // The skip is used up by now. If the mark stayed, the streamer could no longer play this song at
  // all.
  app.player.play('heron');
  await app.pass(10);
  expect(app.onStage()).toBe('Paper Heron');
  expect(app.told()).toEqual([
    'Ann queued',
    'Ann queued',
    'ann revokeEmpty',
    'Ann revoked',
    'Ann nowPlaying',
  ]);
});

test('who asks for the song that plays neither becomes its requester nor can have it skipped', async () => {
  const app = await start();
  await app.say('Ann', '!play northern shore');
  app.player.next();
  await app.pass(10);
  // A request for the song that is playing must not be tied to the play in progress. Otherwise
  // Eve's `!revoke` would cut off Ann's song.
  await app.say('Eve', '!play northern shore');
  await app.pass(10);
  expect(app.onStage()).toBe('Northern Shore by Ann');
  await app.say('Eve', '!revoke');
  await app.pass(10);
  expect(app.onStage()).toBe('Northern Shore by Ann');

  // Nobody had looked since the streamer's own song began.
  app.player.play('heron');
  await app.pass(0.1);
  await app.say('Eve', '!play paper heron');
  await app.say('Eve', '!revoke');
  await app.pass(10);
  expect(app.onStage()).toBe('Paper Heron');
  // It follows itself: this time it is Eve's, who no longer wants it.
  app.player.next();
  await app.pass(20);
  expect(app.onStage()).toBe(null);
});

test.each([true, false])(
  'one song is queued for one viewer, also where another release plays in its place',
  async isOwnApp => {
    const app = await start({ requestSource: 'redeem', redeemRefundOnFailure: true });
    app.state.isOwnApp = isOwnApp;
    // Spotify may play another release than the one queued, under another id. The request for
    // 'shore' still has to be recognised when 'shoreShort' plays, or Ann's name would be missing.
    app.state.playedAs.set('shore', 'shoreShort');
    // Not awaited, so Bob's request comes in while Ann's is still under way. Both searches lead to
    // the same song, and only the first may reach the queue.
    void app.redeem('Ann', 'northern shore');
    await app.redeem('Bob', 'the northern shore');
    expect(app.settled).toEqual(['Bob CANCELED']);
    expect(app.player.queue()).toHaveLength(1);
    app.player.next();
    await app.pass(10);
    expect(app.onStage()).toBe('Northern Shore (Single Edit) by Ann');
  },
);

/**
 * The streamer passes the checks for explicit songs and for length, but not the block lists:
 * blocked artists and genres are refused to anybody.
 */
const streamer = { role: 'broadcaster' };
// The last two columns are apart on purpose: whether the message was handled, and what the log
// says of the asker. A viewer outside the audience gets an event although the message isn't
// handled, while the chat echo of a redemption is handled without any event.
test.each<[string, Partial<Settings['music']>, object, handled: boolean, told: string]>([
  ['!PLAY  northern   shore', {}, {}, true, 'queued'],
  ['!play', {}, {}, true, 'usage'],
  ['!play zzz', {}, {}, true, 'notFound'],
  ['!play https://open.spotify.com/intl-de/track/heron?si=1', {}, {}, true, 'queued'],
  ['!play spotify:track:static', {}, {}, true, 'explicit'],
  ['!play spotify:track:gone', {}, {}, true, 'notFound'],
  ['!play https://open.spotify.com/album/shore', {}, {}, true, 'usage'],
  ['!play youtu.be/shore', {}, {}, true, 'usage'],
  ['!play N.Shore/The Lanterns', {}, {}, true, 'queued'],
  ['!play northern shore', { enabled: false }, {}, true, 'requestsOff'],
  ['!skip', { enabled: false }, {}, false, ''],
  ['!play northern shore', { requestSource: 'redeem', audience: 'subs_mods' }, {}, true, 'useRedeem'],
  ['!play northern shore', { requestSource: 'redeem' }, { isRedemptionEcho: true }, true, ''],
  ['!play northern shore', { requestSource: 'redeem', redeemRewardId: '' }, {}, true, 'requestsOff'],
  ['!play northern shore', {}, { platform: 'youtube' }, false, ''],
  ['!discord', { audience: 'mods_only' }, {}, false, ''],
  ['!play northern shore', { audience: 'mods_only' }, {}, false, 'audienceMods'],
  ['!play northern shore', { audience: 'followers' }, {}, true, 'queued'],
  ['!play northern shore', { audience: 'followers' }, { platform: 'tiktok' }, false, 'audienceFollowers'],
  ['!skip', {}, { role: 'vip' }, true, 'skipModOnly'],
  ['!skip', {}, { role: 'mod' }, true, 'skipped'],
  ['!skip', {}, streamer, true, 'skipped'],
  ['!play static crown', {}, {}, true, 'explicit'],
  ['!play static crown', {}, streamer, true, 'queued'],
  ['!play northern shore', { maxDurationSec: 215 }, {}, true, 'queued'],
  ['!play slow morning', { maxDurationSec: 60 }, {}, true, 'tooLong'],
  ['!play slow morning', { maxDurationSec: 60 }, streamer, true, 'queued'],
  ['!play northern shore', { blockedArtists: ['lanterns'] }, streamer, true, 'blockedArtist'],
  ['!play northern shore', { blockedTitleKeywords: ['SHORE'] }, {}, true, 'blockedKeyword'],
  ['!play static crown', { blockedGenres: ['metal'], lastFmApiKey: 'k' }, streamer, true, 'blockedGenre'],
  ['!play northern shore', { blockedGenres: ['metal'], lastFmApiKey: 'refused' }, {}, true, 'searchFailed'],
])('"%s" with %o from %o', async (text, settings, sender, handled, told) => {
  const app = await start(settings);
  expect(await app.say('Ann', text, sender)).toBe(handled);
  expect(app.told()).toEqual(told ? [`Ann ${told}`] : []);
});

test('a shorter release of the same song passes where the first one is too long', async () => {
  // The first release is longer than 200 seconds. Rather than answer `tooLong`, the search goes on
  // to a release that fits.
  const app = await start({ maxDurationSec: 200 });
  await app.say('Ann', '!play northern shore');
  expect(app.requests()).toMatchObject([{ trackName: 'Northern Shore (Single Edit)' }]);
});

test('limits count what waits, what was accepted and what this stream had', async () => {
  const app = await start({
    maxQueuePerUser: 1,
    maxQueueOverall: 2,
    maxPerStreamPerUser: 2,
    cooldownMs: 10_000,
  });
  // Ann's second try falls into the ten seconds, her third meets her cap of one waiting song.
  // Bob's makes two waiting, so Cat finds the queue full, while the streamer goes past that limit.
  await app.say('Ann', '!play northern shore');
  await app.say('Ann', '!play paper heron');
  await app.pass(10);
  await app.say('Ann', '!play paper heron');
  await app.say('Bob', '!play paper heron');
  await app.say('Cat', '!play canción noche');
  await app.say('Streamer', '!play canción noche', streamer);
  app.player.next();
  await app.pass(10);
  expect(app.told()).toEqual([
    ...['Ann queued', 'Ann cooldown', 'Ann perUserCap', 'Bob queued', 'Cat queueFull'],
    ...['Streamer queued', 'Ann nowPlaying'],
  ]);
  // Zero means no limit: two songs wait here, which was full a moment ago. Ann's cap of one
  // doesn't stop her either, since her first song plays and no longer waits.
  app.music.maxQueueOverall = 0;
  await app.say('Ann', '!play slow morning');
  Object.assign(app.music, { maxQueuePerUser: 0, cooldownMs: 0 });
  // Northern Shore and Slow Morning were accepted, so her two for this stream are used up.
  // `resetStream` clears that tally but not the queue: she then has two songs waiting and a stream
  // total of 1.
  await app.say('Ann', '!play static crown');
  expect(app.told().slice(-2)).toEqual(['Ann queued', 'Ann perUserStreamCap']);
  app.resetStream();
  await app.say('Ann', '!play the northern shore');
  expect(app.readState()).toMatchObject({
    streamTotal: 1,
    perUserQueues: [{ user: 'Ann', count: 2 }, {}, {}],
  });
});

test('limits go by the viewer: not by the name, and over both platforms of one person', async () => {
  const app = await start({ maxQueuePerUser: 1 });
  const from = (platform: string, platformUserId: string) => ({ platform, platformUserId });
  // The two Anns are different accounts and each gets a song. Eve has the first Ann's account
  // under a new name, and Carla's `kick:1` belongs to the same person, so both meet that Ann's cap
  // of one.
  await app.say('Ann', '!play northern shore', from('twitch', '1'));
  await app.say('Ann', '!play paper heron', from('kick', '2'));
  await app.say('Eve', '!play slow morning', from('twitch', '1'));
  await app.say('Carla', '!play slow morning', from('kick', '1'));
  expect(app.told()).toEqual(['Ann queued', 'Ann queued', 'Eve perUserCap', 'Carla perUserCap']);
});

test('however many ask at once, each finds the limits as the one before has left them', async () => {
  const app = await start({ maxQueueOverall: 2, maxPerStreamPerUser: 1 });
  for (const [user, song] of [
    ['Ann', 'northern shore'],
    ['Ann', 'paper heron'],
    ['Bob', 'northern shore'],
    ['Cat', 'paper heron'],
    ['Dan', 'slow morning'],
  ]) {
    // None is awaited, so all five are in flight together. Checks made before the earlier ones are
    // done would all find an empty queue; instead Ann and Cat take the two places and Dan finds it
    // full.
    void app.say(user!, `!play ${song}`);
  }
  await app.pass(1);
  expect(app.told()).toEqual([
    ...['Ann queued', 'Ann perUserStreamCap', 'Bob alreadyQueued', 'Cat queued', 'Dan queueFull'],
  ]);
  expect(app.player.queue()).toHaveLength(2);
});

test('once requests are off, those that still wait are refused too, and get their points back', async () => {
  const app = await start({ requestSource: 'redeem', ...refunds });
  void app.redeem('Ann', 'northern shore');
  void app.redeem('Bob', 'paper heron');
  // Both requests are already on their way when this is set. Each has to read the setting again
  // when its turn comes, or songs would still be queued after the switch.
  app.music.enabled = false;
  await app.pass(1);
  // Another PC of the streamer may serve it.
  await app.redeem('Cat', 'slow morning');
  expect(app.told()).toEqual(['Ann requestsOff', 'Bob requestsOff']);
  expect(app.settled).toEqual(['Ann CANCELED', 'Bob CANCELED']);
});

test('songs that the streamer took out of Spotify make room, also while nothing shows the queue', async () => {
  const app = await start({ maxQueueOverall: 1, requestSource: 'redeem', ...refunds });
  await app.redeem('Ann', 'northern shore');
  app.page.isOpen = false;
  await app.pass(10);
  await app.redeem('Bob', 'paper heron');
  // The app isn't told of this. Cat's request has to find that Ann's song is gone, or it would be
  // refused as Bob's was, with a maximum of one. Ann gets her points back because her song won't
  // play.
  app.player.clear();
  await app.pass(10);
  await app.redeem('Cat', 'paper heron');
  expect(app.told()).toEqual(['Ann queued', 'Bob queueFull', 'Cat queued']);
  expect(app.settled).toEqual(['Bob CANCELED', 'Ann CANCELED']);
});

test('a song that was taken back plays once, for whoever asks for it next', async () => {
  const app = await start();
  await app.say('Ann', '!play northern shore');
  await app.say('Ann', '!revoke');
  await app.say('Bob', '!play northern shore');
  // Spotify offers no way to take a song out of its queue, so Ann's entry is still there. Bob
  // takes it over; a second entry would play the song twice.
  expect(app.player.queue()).toHaveLength(1);
  app.player.next();
  await app.pass(10);
  expect(app.onStage()).toBe('Northern Shore by Bob');
});

test('without requests, the player is followed only while a page shows the song', async () => {
  const app = await start({ enabled: false });
  expect(app.onStage()).toBe('Slow Morning');
  app.page.isOpen = false;
  await app.pass(40);
  expect(app.onStage()).toBeUndefined();
  app.player.play('heron');
  app.page.isOpen = true;
  // A newly opened page has the player looked at right away, so one second is enough for it to
  // show the song.
  app.notePageOpened('nowplaying');
  await app.pass(1);
  expect(app.onStage()).toBe('Paper Heron');
});

test('songs that wait when requests are switched off still play under their names, and are paid', async () => {
  const app = await start({ requestSource: 'redeem', ...refunds });
  app.page.isOpen = false;
  await app.redeem('Ann', 'northern shore');
  await app.redeem('Bob', 'paper heron');
  app.music.enabled = false;
  app.follow();
  for (let minutes = 0; minutes < 15; minutes++) await app.pass(60);
  expect(app.settled).toEqual(['Ann FULFILLED', 'Bob FULFILLED']);
  // Both songs are over and no page is open, so nobody needs the player any more. Ten further
  // minutes without a single question prove that polling has stopped.
  const asked = app.asked();
  await app.pass(600);
  expect(app.asked()).toBe(asked);
});

test('the reward follows what can be served, in order, and a lost one is left alone', async () => {
  const app = await start({ requestSource: 'redeem' });
  const on = { is_paused: false, is_enabled: true, is_global_cooldown_enabled: false };
  const paused = { ...on, is_paused: true };
  expect(app.rewards).toEqual([on]);
  app.turn(false);
  app.turn(true);
  // Changes nothing, so it must send nothing: the list below has one entry for off and one for on.
  app.turn(true);
  await app.pass(1);
  expect(app.rewards.splice(0)).toEqual([on, paused, on]);

  app.state.limit = 90;
  // This command is the one that runs into the limit. Spotify would answer again at once, but the
  // app keeps to the 90 seconds it was told: after 80 the reward is still paused, after 100 it is
  // on.
  await app.say('Mod', '!skip', mod);
  app.state.limit = 0;
  await app.pass(80);
  expect(app.rewards).toEqual([paused]);
  expect(app.told()).toEqual(['Mod skipFailed']);
  await app.pass(20);
  expect(app.rewards.splice(0)).toEqual([paused, on]);

  app.store.spotifyAuth.tokens.access_token = '';
  app.signInChanged();
  await app.pass(1);
  app.store.spotifyAuth.tokens.access_token = 'key';
  app.signInChanged();
  await app.pass(1);
  expect(app.rewards).toEqual([paused, on]);

  app.music.redeemHideWhenPaused = true;
  app.music.redeemRewardPrompt = 'No {BlockedGenres}';
  app.music.blockedGenres = ['metal'];
  app.music.requestSource = 'chat';
  app.follow();
  await app.pass(1);
  // The first two entries are those already checked above. A hidden reward is switched off rather
  // than paused, and its prompt has the blocked genres filled in.
  expect(app.rewards.splice(0).slice(2)).toEqual([{ ...on, is_enabled: false }, { prompt: 'No metal' }]);

  // Nobody queues songs once the app is closed.
  Object.assign(app.music, { requestSource: 'redeem', redeemHideWhenPaused: false });
  await app.stop();
  expect(app.rewards).toEqual([paused]);
});

test('while Spotify gives no answer, a song is on stream until it must be over', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const app = await start();
  for (const trouble of [
    (on: boolean) => (app.now.offline = on),
    (on: boolean) => (app.state.limit = on ? 600 : 0),
  ]) {
    app.player.play('morning');
    await app.pass(30);
    trouble(true);
    await app.pass(100);
    // 130 seconds into the song it can still be playing, so it stays on stage without an answer
    // from Spotify. After 190 it must be over, whatever Spotify would say.
    expect(app.onStage()).toBe('Slow Morning');
    await app.pass(60);
    expect(app.onStage()).toBeNull();
    app.player.play('shore');
    trouble(false);
    // Long enough for the wait of 600 seconds from the second kind of trouble to run out.
    await app.pass(600);
    app.player.play('heron');
    await app.pass(30);
    expect(app.onStage()).toBe('Paper Heron');
  }
});

test('songs are taken all evening, also once Spotify no longer tells what it plays', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const app = await start({ maxQueueOverall: 2, requestSource: 'redeem', redeemRefundOnFailure: false });
  // Neither what plays nor what waits can be asked any more. Room in the queue then has to be
  // reckoned from when songs were queued and how long they last.
  for (const question of ['GET /me/player/currently-playing', 'GET /me/player/queue'])
    app.state.spent.set(question, 36_000);
  const songs = { Ann: 'northern shore', Bob: 'canción de la noche', Cat: 'paper heron', Dee: 'paper heron' };
  const askAfter = async (seconds: number, user: keyof typeof songs) => {
    await app.pass(seconds);
    await app.redeem(user, songs[user]);
  };
  await askAfter(0, 'Ann');
  await askAfter(0, 'Bob');
  // The streamer's own song is over by then, Ann's isn't.
  await askAfter(280, 'Cat');
  // Ann's song takes up one of the two places until it must be over. That is why Cat is refused
  // after 280 seconds and accepted 100 later, when only Bob's is left.
  await askAfter(100, 'Cat');
  // Bob's began when hers was over.
  await askAfter(10, 'Dee');
  await app.pass(600);
  await app.say('Cat', '!revoke');
  await askAfter(0, 'Dee');
  expect(app.told()).toEqual([
    ...['Ann queued', 'Bob queued', 'Cat queueFull', 'Cat queued', 'Dee queueFull'],
    ...['Cat revokeEmpty', 'Dee queued'],
  ]);
  // Only songs that were accepted appear. With the refund on failure off, the refused tries of Cat
  // and Dee are not settled at all.
  expect(app.settled).toEqual(['Ann FULFILLED', 'Bob FULFILLED', 'Cat FULFILLED']);
});

test('commands go by the names that the streamer gave them, in replies too', async () => {
  // The name is taken without its space and in any case: ' Sr' answers to `!sr`. The VIP gets past
  // the subscriber rule and so sees the usage line, with the new name in it.
  const app = await start({ commandPlay: ' Sr', commandRevoke: 'mine', audience: 'subs_mods' });
  app.music.chatEvents.enabled = true;
  await app.say('Ann', '!mine');
  await app.say('Bob', '!sr', { role: 'vip' });
  expect(app.posted).toEqual(['@Ann !mine is for subscribers only', '@Bob Usage: !sr <song> - <artist>']);
});

test('what concerns everybody is said once in half a minute in each chat', async () => {
  const app = await start({ enabled: false });
  // Only Ann is answered on Twitch; Dan's chat on Kick has a half minute of its own. The log keeps
  // all five requests, answered or not.
  for (const user of ['Ann', 'Bob', 'Cat']) await app.say(user, '!play northern shore');
  await app.say('Dan', '!play northern shore', { platform: 'kick' });
  expect(app.posted).toHaveLength(2);
  await app.pass(30);
  await app.say('Ann', '!play northern shore');
  expect(app.posted).toHaveLength(3);
  expect(app.told()).toHaveLength(5);
});

test('a reply says why, as text alone; the logs know it in any case', async () => {
  const app = await start();
  app.music.chatEvents.enabled = false;
  // A title made to go wrong in a reply. The leading "!" must not reach chat as a command,
  // `{user}` must not be filled in from within a value, and `$&` must not act as a replacement
  // pattern.
  app.state.songs[0]!.name = '!ban {user} $& Northern Shore';
  await app.say('Ann', '!play ban northern shore');
  expect([app.posted, app.told()]).toEqual([[], ['Ann queued']]);
  app.music.chatEvents.enabled = true;
  app.music.chatEvents.types.alreadyQueued = {
    enabled: true,
    template: '{Track} is waiting, {user} {nobody}',
  };
  await app.say('{track}', '!play ban northern shore');
  app.store.spotifyAuth.tokens.access_token = '';
  await app.say('Dan', '!play paper heron');
  expect(app.posted).toEqual([
    'ban {user} $& Northern Shore is waiting, {track} {nobody}',
    "Spotify isn't connected right now",
  ]);
  const { notConnected } = app.music.chatEvents.types;
  // A reply that waits its turn asks again whether it is still wanted, so switching its kind off
  // holds it back even after it was handed over.
  for (const enabled of [false, true]) {
    notConnected!.enabled = enabled;
    expect(app.isPast()).toBe(!enabled);
  }
  // The filters judge a title as they judge what viewers write.
  expect(app.others[0]).toEqual([app.state.songs[0]!.name, 'The Lanterns']);

  app.store.spotifyAuth.tokens.access_token = 'key';
  // The last "isn't connected" must be half a minute old, or this one would be held back as
  // already said. Chat gets the same words for the rate limit; only the log tells of the wait, 90
  // seconds given as about 2 minutes.
  await app.pass(30);
  app.state.limit = 90;
  await app.say('Cat', '!play paper heron');
  expect(app.posted.splice(2)).toEqual(["Spotify isn't connected right now"]);
  expect(app.events.log().at(-1)?.vars.error).toContain('asked to wait about 2 more minutes');
});

test('texts name the song also where nobody follows the player, and Spotify is asked every ten seconds at most', async () => {
  const app = await start({ enabled: false });
  app.page.isOpen = false;
  app.follow();
  app.signInChanged();
  await app.pass(60);
  const asked = app.asked();
  // Three questions at once share one answer, so Spotify is asked once. Nine seconds later that
  // answer still stands; at ten it is asked anew and Paper Heron is found.
  const songs = () => Promise.all([app.song(), app.song(), app.isPlaying()]);
  expect((await songs()).map(song => song && (song === true || song.track))).toEqual([
    'Slow Morning',
    'Slow Morning',
    true,
  ]);
  app.player.play('heron');
  await app.pass(9);
  await songs();
  expect(app.asked() - asked).toBe(1);
  await app.pass(1);
  expect((await app.song())?.track).toBe('Paper Heron');
  app.player.pause();
  await app.pass(10);
  expect(await app.isPlaying()).toBe(false);
  // The PC's clock goes back two hours. Were the answer's age taken from it, the age would be
  // negative and the old answer would stand for hours.
  vi.setSystemTime(Date.now() - 7_200_000);
  app.player.play('heron');
  await app.pass(10);
  expect(await app.isPlaying()).toBe(true);
  // Signed out, there is no song at once, even though the last answer is still fresh.
  app.store.spotifyAuth.tokens.access_token = '';
  expect(await app.song()).toBeNull();
});
