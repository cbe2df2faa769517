/*
 * Checks the viewer polls of Twitch and Kick by what they leave in a hub: audience numbers, live
 * state, join events and goal news. Before each test a new hub and a new Twitch test service are
 * started, with a signed-in streamer in the store. Kick's answers come from mocked functions
 * instead. Tests call poll() by hand and never start(), so no interval runs and the number of
 * polls is exact. A retry delay of 1 ms keeps failing polls short, though each of them still makes
 * two attempts. The last test needs neither platform and drives the stats guard and the refusal
 * notes directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlatformEvent } from '#shared/records.ts';
import { startHub } from '../../../../test/hub.ts';
import { startTwitch, type Twitch } from '../../../../test/services/twitch.ts';
import { newUserData } from '../../../../test/store.ts';
import { createTwitchAuth } from '../../../connectors/twitchAuth.ts';
import { createKickViewers } from './kick.ts';
import { createStatsGuard } from './statsGuard.ts';
import { createTwitchViewers } from './twitch.ts';
import { createTwitchRefusals } from './twitchRefusals.ts';

let twitch: Twitch;
let app: Awaited<ReturnType<typeof startHub>>;
let onRefused: ReturnType<typeof vi.fn<() => void>>;
/**
 * Read through isDead at each poll, so a test can turn the key down halfway.
 */
let dead: boolean;
let viewers: ReturnType<typeof createTwitchViewers>;
/**
 * One mock serves the whole file, which is why beforeEach clears its calls.
 */
const goal = vi.fn();
/**
 * Names of the synthetic joins in the hub's chat ring, in order. Other kinds of message are
 * filtered out, so an empty list means that nobody was announced.
 */
const joined = () =>
  app.hub
    .chatRing()
    .filter(message => (message as PlatformEvent).type === 'join')
    .map(({ user }) => user);

beforeEach(async () => {
  goal.mockClear();
  dead = false;
  onRefused = vi.fn();
  [twitch, app] = await Promise.all([startTwitch(), startHub()]);
  const { hub, store } = app;
  hub.join('goals', { on: { viewersChanged: goal } });
  // The login is capitalised on purpose of the comparison: channel() lowers it to "streamer", the
  // form in which chatters are read, and only then is the streamer left out of the count.
  store.updateTwitchAuth({
    tokens: { access_token: 'key' },
    user: { user_id: '100', login: 'Streamer', display_name: 'Streamer' },
  });
  viewers = createTwitchViewers({
    store,
    hub,
    addresses: twitch.services,
    helix: createTwitchAuth({ addresses: twitch.services }).helix,
    clientId: () => 'client',
    getToken: async () => store.twitchAuth.tokens?.access_token ?? null,
    isDead: () => dead,
    onRefused,
    relay: { configured: () => true },
    retryMs: 1,
  });
});
afterEach(async () => {
  await app.stop();
  await twitch.stop();
});

/**
 * Adds to those already in the chat. The poll learns of them when it next reads the chatters.
 */
const join = (...names: string[]) => {
  for (const name of names) twitch.state.chatters.add(twitch.state.userOf(name));
};
const goLive = (viewer_count: number) => {
  const started_at = '2026-01-01T10:00:00Z';
  twitch.state.stream = { title: 'Hi', game_name: 'Chess', viewer_count, started_at };
};

test('counts people, not bots, and announces only who comes while the app looks', async () => {
  twitch.state.moderators.add(twitch.state.userOf('Mod'));
  join('Streamer', 'Nightbot', 'Mod', 'Ann', 'Bob');
  goLive(10);
  // The first look has nothing to compare with, so it only remembers who is there and announces
  // nobody.
  await viewers.poll();
  // Five are in the chat. The streamer, the bot and the moderator are left out, which makes 2
  // people, 5 - 2 = 3 hidden and 10 - 2 = 8 anonymous viewers.
  expect(app.hub.audience.twitch()).toMatchObject({
    chatters: [{ user: 'Ann', login: 'ann' }, { login: 'bob' }],
    hiddenCount: 3,
    viewerCount: 10,
    anonymous: 8,
    live: true,
    gameName: 'Chess',
  });
  expect(app.hub.liveState().platforms.twitch).toMatchObject({
    live: true,
    viewerCount: 10,
    startedAt: Date.parse('2026-01-01T10:00:00Z'),
  });
  expect(goal).toHaveBeenLastCalledWith('twitch', 10);
  expect(joined()).toEqual([]);

  join('Cid');
  // A refused chatter list doesn't fail the poll: the list is shown empty while the stream's own
  // numbers still arrive. The remembered logins must survive this.
  twitch.trouble('/helix/chat/chatters', { status: 403 });
  await viewers.poll();
  expect(app.hub.audience.twitch()).toMatchObject({ chatters: [], viewerCount: 10 });
  twitch.trouble('/helix/chat/chatters', null);
  await viewers.poll();
  // Compared with Ann and Bob from the first look, only Cid is new. Had the refusal emptied the
  // memory, all three would have been announced here.
  expect(joined()).toEqual(['Cid']);
});

test('reads a big crowd to its end, so that nobody behind the first page seems to come and go', async () => {
  // A page holds 1000 chatters, so 1500 need a second request with the cursor of the first.
  const crowd = Array.from({ length: 1500 }, (_, index) => `viewer${index}`);
  join(...crowd);
  await viewers.poll();
  expect(app.hub.audience.twitch().chattersTotal).toBe(1500);
  // With one page alone, somebody from behind it would move up into the gap and look like a
  // newcomer.
  twitch.state.chatters.delete(twitch.state.userOf('viewer0'));
  await viewers.poll();
  expect(joined()).toEqual([]);
});

test('knows every moderator, however many there are', async () => {
  // Moderators come 100 to a page. The 50 on the second one would count as ordinary viewers if
  // reading stopped early.
  const names = Array.from({ length: 150 }, (_, index) => `mod${index}`);
  for (const name of names) twitch.state.moderators.add(twitch.state.userOf(name));
  join(...names, 'Ann');
  await viewers.poll();
  expect(app.hub.audience.twitch().chatters).toMatchObject([{ login: 'ann' }]);
});

test('a Twitch that gives no answer ends no stream', async () => {
  const page = await app.openPage();
  goLive(5);
  await viewers.poll();
  twitch.trouble('/helix/streams', { status: 503 });
  // Two failed polls change nothing, the third reaches STALE_AFTER and marks the numbers old, and
  // the fourth finds the mark already set and sends nothing.
  for (let poll = 0; poll < 4; poll++) await viewers.poll();
  expect(app.hub.audience.twitch()).toMatchObject({ live: true, viewerCount: 5, stale: true });
  expect(app.hub.live.platformLiveStates().twitch).toBe(true);
  twitch.trouble('/helix/streams', null);
  await viewers.poll();
  await page.got('twitchStats', 3);
  // One message from the good poll, one from the third failure and one from the recovery, whose
  // fresh stats carry no mark.
  expect(page.of('twitchStats').map(({ stats }) => stats.stale)).toEqual([undefined, true, undefined]);
});

test('a refused sign-in is looked into once, and a dead or missing one asks nothing', async () => {
  twitch.state.tokens.clear();
  await viewers.poll();
  await viewers.poll();
  // The questions about moderators and chatters share one signed-out flag, and only the first 401
  // is news. The retries and the second poll add nothing until a good answer clears the flag.
  expect(onRefused).toHaveBeenCalledTimes(1);

  // A dead key makes channel() null, so the poll clears the stats and forgets the platform before
  // any request goes out.
  dead = true;
  const before = twitch.requests.length;
  await viewers.poll();
  expect(twitch.requests).toHaveLength(before);
  expect(app.hub.audience.twitch()).toMatchObject({ live: false, chattersTotal: 0 });
  expect(app.hub.liveState().platforms).not.toHaveProperty('twitch');
});

test('tells whether the shared bot moderates, as soon as it does', async () => {
  // Without ask the moderators aren't read. Null therefore means that nobody has looked yet, which
  // differs from a plain no.
  expect(await viewers.botModStatus()).toEqual({
    signedIn: true,
    needed: true,
    isMod: null,
    login: 'sendarogg',
    fallback: '',
  });
  twitch.state.moderators.add(twitch.state.userOf('SendaroGG'));
  expect(await viewers.botModStatus({ ask: true })).toMatchObject({ isMod: true });
  await viewers.botModStatus({ ask: true });
  // The second question comes within ASKED_MS of a successful read and is answered from the list
  // in memory.
  expect(twitch.requests).toHaveLength(1);
  // When the streamer's account does the posting, the answer stays null even though the moderators
  // are known by now.
  app.store.updateSettings({ sendaroBot: { account: 'broadcaster' } });
  expect(await viewers.botModStatus()).toMatchObject({ needed: false, isMod: null });
});

test('Kick keeps its last numbers while it turns requests away, unless its API answers the streamer', async () => {
  let channel: string | null = 'me';
  const ownChannel = vi.fn(async () => null as never);
  const fetchChannel = vi.fn(async () => ({ stream: { viewers: 7, startedAt: 1000 } }) as never);
  const kick = createKickViewers({
    chat: { currentChannel: () => channel },
    site: { fetchChannel },
    ownChannel,
    hub: app.hub,
    retryMs: 1,
  });
  await kick.poll();
  fetchChannel.mockRejectedValue(new Error('HTTP 403'));
  // The site refuses and the API knows nothing, so look() throws the site's refusal and the guard
  // tries once more. The third failed poll sets the stale mark and leaves the numbers alone.
  for (let poll = 0; poll < 3; poll++) await kick.poll();
  const lastNumbers = { channel: 'me', live: true, viewerCount: 7, startedAt: 1000, stale: true };
  expect(app.hub.audience.kick()).toMatchObject(lastNumbers);
  expect(app.hub.liveState().platforms.kick).toMatchObject({ live: true, viewerCount: 7 });

  const ended = { isLive: false, viewerCount: 0, startedAt: 0, title: 'Hi', category: 'Chess' };
  // An answer from the API counts as a full one: it ends the stream and takes the mark away.
  ownChannel.mockResolvedValue(ended as never);
  await kick.poll();
  expect(app.hub.audience.kick()).toMatchObject({ live: false, viewerCount: 0, stale: false });
  const startedAt = Date.now() - 60_000;
  ownChannel.mockResolvedValue({ ...ended, isLive: true, viewerCount: 9, startedAt } as never);
  await kick.poll();
  expect(app.hub.liveState().platforms.kick).toMatchObject({ live: true, viewerCount: 9, startedAt });

  // An answer that comes late says less than one that was asked for after it.
  let answer = (_: never) => {};
  fetchChannel.mockReturnValueOnce(new Promise(resolve => (answer = resolve)));
  // The request goes out before poll() first waits, so this call takes the pending answer and the
  // next one gets the refusal and falls back on the API.
  const late = kick.poll();
  await kick.poll();
  answer({ stream: null } as never);
  // Failed polls look twice, so the looks so far are 1 + 6 + 1 + 1 = 9. The late one is the 10th
  // and the one after it the 11th. As 10 is below the 11 already shown, its ended stream is
  // dropped.
  await late;
  expect(app.hub.liveState().platforms.kick).toMatchObject({ live: true });

  channel = null;
  await kick.poll();
  expect(app.hub.audience.kick()).toMatchObject({ channel: null, live: false, viewerCount: 0 });
  expect(app.hub.audience.kick().stale).toBeUndefined();
});

test('a stream goes on through a restart while its platform gives no answer, and ends with the first one', async () => {
  // All three hubs below use this one folder, which is what carries the running stream over a
  // restart. It can be removed only after the last has stopped.
  const home = newUserData();
  const startedAt = Date.now() - 3_600_000;
  const run = async (fetchChannel: () => Promise<never>) => {
    const { hub, stop } = await startHub({ home });
    const kick = createKickViewers({
      chat: { currentChannel: () => 'me' },
      site: { fetchChannel },
      ownChannel: async () => null,
      hub,
      retryMs: 1,
    });
    await kick.poll();
    return { hub, kick, stop };
  };
  const fetchChannel = vi.fn(async () => ({ stream: { viewers: 7, startedAt } }) as never);
  const before = await run(fetchChannel);
  const id = before.hub.live.running()?.id;
  expect(id).toBeGreaterThan(0);
  await before.stop();

  fetchChannel.mockRejectedValue(new Error('HTTP 403'));
  const after = await run(fetchChannel);
  // The same id shows that the stream was carried on and not begun anew.
  expect(after.hub.live.running()).toMatchObject({ id, startedAt, endedAt: 0 });
  fetchChannel.mockResolvedValue({ stream: null } as never);
  await after.kick.poll();
  expect(after.hub.live.running()).toBeNull();
  await after.stop();

  fetchChannel.mockRejectedValue(new Error('HTTP 403'));
  const ended = await run(fetchChannel);
  // Silence keeps a running stream alive but must not bring back one that has ended.
  expect(ended.hub.live.running()).toBeNull();
  await ended.stop();
  home.remove();
});

test('an outage is logged at its beginning and its end, a refusal once until it is over', async () => {
  const lines: string[] = [];
  const warn = (line: string) => lines.push(line);
  const guard = createStatsGuard({ name: 'KICK', warn, sleep: async () => {} });
  const fail = () => guard.run(async () => Promise.reject(new Error('HTTP 500')));
  let tries = 0;
  const wobble = async () => {
    if (++tries === 1) throw new Error('once');
  };
  // The second attempt succeeds, so the poll counts as good and leaves no line in the log.
  expect(await guard.run(wobble)).toEqual({ ok: true, stale: false });
  expect([await fail(), await fail(), await fail()].map(({ stale }) => stale)).toEqual([false, false, true]);
  await guard.run(async () => {});
  // Compared before the refusals below, which write to the same list.
  expect(lines).toEqual(['[KICK] stats poll failed: HTTP 500', '[KICK] stats poll recovered after 3 polls']);

  const refused = createTwitchRefusals({ warn });
  const said = [401, 401, 403, 403, 200, 403].map(status => refused('mods', status, 'moderation:read'));
  // The 200 clears both the signed-out flag and the denied entry, so the last 403 is news again.
  expect(said).toEqual([true, false, true, false, false, true]);
});
