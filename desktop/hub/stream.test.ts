/*
 * Drives the stream keeper, the connection statuses and the event funnel together under a fake
 * clock, and compares what they tell features with exact lists in order. `setUp` wires the three
 * to one log; a test feeds them platform events, chat states and sender reports, moves time on
 * with `wait`, and then reads and empties the log with `told`. Restarts are played by calling
 * `stop`, awaiting `saveAll` and calling `setUp` again: all setups of one test share the data
 * folder in `home`, so the later one starts from what the earlier one saved. Each test gets a new
 * folder.
 */
import { syncBuiltinESMExports } from 'node:module';
import os from 'node:os';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ConnectionState } from '#shared/records.ts';
import { event } from '../../test/hub.ts';
import { keeperIn, saveAll } from '../../test/keeper.ts';
import { newUserData } from '../../test/store.ts';
import { createConnectionNotices } from './connectionNotices.ts';
import { createConnectionStatus } from './connectionStatus.ts';
import { createEmit } from './engineEvents.ts';
import { createEventFunnel } from './eventFunnel.ts';
import { createJoined } from './joining.ts';
import { createQuietly } from './quietly.ts';
import { createStream, type StreamKeeper } from './stream/index.ts';

/**
 * Time that the uptime has gained by sleep. It is in milliseconds, while `os.uptime` counts
 * seconds, hence the division in `beforeEach`.
 */
const pc = { sleptMs: 0 };
const { uptime } = os;
/** Files that share a process share its modules: one that is mocked may have been read before. */
function setUptime(read: typeof uptime) {
  os.uptime = read;
  // Assigning to `os.uptime` changes only the default export. Modules that import `uptime` by name
  // see the new function after this call.
  syncBuiltinESMExports();
}

const MINUTE = 60_000;
/**
 * Fires the timers that fall due on the way and moves `Date.now()` along. It runs synchronously,
 * so promise callbacks get no turn in between.
 */
const wait = (ms: number) => vi.advanceTimersByTime(ms);

let home: ReturnType<typeof newUserData>;
beforeEach(() => {
  home = newUserData();
  vi.useFakeTimers();
  pc.sleptMs = 0;
  setUptime(() => uptime() + pc.sleptMs / 1000);
});
afterEach(() => {
  setUptime(uptime);
  vi.useRealTimers();
  home.remove();
});

/** The roads of events and of live states, with everything that they lead to noted down. */
function setUp(sendaro: { sessionSource?: string; viewerTotal?: object } = {}) {
  // One log for all listeners, so the expectations check the order between features, automations
  // and chat, and not only that each was told.
  const calls: string[] = [];
  const typed = (name: string) => (message: { type?: unknown }) => void calls.push(`${name} ${message.type}`);
  const twitchAuth: Record<string, unknown> = { tokens: null, user: null, eventsEnabled: true };
  const store = { settings: { sendaro }, twitchAuth } as never;
  const frames: string[] = [];
  const broadcast = (type: string) => void frames.push(type);
  // Errors that are reported through `quietly` land in the same log, where an exact comparison
  // stumbles over them instead of passing in silence.
  const quietly = createQuietly((tag, error) => calls.push(`${tag}: ${error}`));
  const { join, tell, obs } = createJoined(quietly);
  const now = { obs: false };
  join('features', {
    on: {
      happened: typed('actions'),
      wentLive: typed('went'),
      streamOnline: () => void calls.push('reset'),
      streamStarted: () => void calls.push('started'),
      streamEnded: () => void calls.push('ended'),
      streamDoubted: () => void calls.push('stats'),
      // The arguments are joined by a comma: a platform and its count read as "goal tiktok,3".
      viewersChanged: (...news) => void calls.push(`goal ${news}`),
    },
    obsState: () => ({ connected: now.obs, streaming: now.obs }),
  });
  const emit = createEmit(tell);
  let connectedAt = 0;
  const events = createEventFunnel({
    tell,
    stampChannel() {},
    onChat: typed('chat') as never,
    // Plays the part between funnel and keeper: the edge goes to the keeper as a sender to Twitch,
    // with an end time only when the stream is off. The answer is the end that the keeper holds
    // for Twitch, or `at` where it has none. `live` is declared further down, so this may run only
    // after `setUp` has got there; the same goes for the `live` getter given to the statuses.
    noteStream(on, at) {
      live.noteSender('event', { on, to: ['twitch'], ...(!on && { endedAt: at }) });
      return live.stream()?.platforms.twitch?.endedAt || at;
    },
    // Twitch counts as connected throughout. The time of that connection is 0 until `reconnect`
    // sets it to the present.
    twitchStatus: () => ({ platform: 'twitch', state: 'connected', updatedAt: connectedAt }),
    quietly,
  });
  const statuses = createConnectionStatus({
    tell,
    broadcast,
    notices: createConnectionNotices({ tell, t: text => text }),
    live: () => live,
    onEvent: events.onEvent,
    adapter: id => (id === 'youtube' ? { id, askStream() {} } : null),
    quietly,
  });
  const live: StreamKeeper = createStream({
    keeper: keeperIn(home.userData),
    store,
    tell,
    obs,
    broadcast,
    emit,
    wentLive: statuses.wentLive,
  });
  live.start();
  return {
    ...events,
    live,
    now,
    frames,
    // Changes the object that the store already holds, so a test can sign in after the keeper was
    // created.
    signIn: () => Object.assign(twitchAuth, { tokens: { access_token: 'key' }, user: {} }),
    reconnect() {
      connectedAt = Date.now();
    },
    /** How a platform's chat is connected. */
    chat: (platform: string, state: ConnectionState) => statuses.onStatus({ platform, state }),
    /** OBS streams straight to a platform. */
    obs: (on: boolean) => live.noteSender('obs', { on, to: ['twitch'] }),
    video: (on: boolean) => live.noteSender('video', { on }),
    // Empties the whole log, also of the entries that `about` filters out. Whatever a test wants
    // to know of one stretch of time has to come from a single call, and a bare `told()` serves to
    // discard what came before.
    told: (about = '') =>
      calls
        .splice(0)
        .filter(call => call.includes(about))
        .join(', '),
    stop() {
      // The funnel and the statuses both reach into the keeper, so they stop before it does.
      for (const part of [events, statuses]) part.stop();
      live.stop();
    },
  };
}

it('takes a Twitch stream that comes back within three minutes for the same one', () => {
  const { onEvent, told, stop } = setUp({ sessionSource: 'twitch' });
  onEvent(event('stream_online'));
  expect(told()).toBe('reset, started, actions stream_session_start, stats, chat stream_online');
  wait(2 * MINUTE);
  expect(told()).toBe('stats, stats');

  // The stream returns two minutes after its first end, and the repeated end in the middle changes
  // nothing. Neither the ends nor the return reach the chat. Further down the same end is left
  // alone for the full three minutes, and only then do the chat, the features and the automations
  // hear of it.
  onEvent(event('stream_offline'));
  wait(MINUTE);
  onEvent(event('stream_offline'));
  wait(MINUTE);
  onEvent(event('stream_online'));
  wait(10 * MINUTE);
  expect(told()).toBe('stats');

  onEvent(event('stream_offline'));
  wait(3 * MINUTE);
  expect(told()).toBe('chat stream_offline, ended, actions stream_session_end');
  stop();
});

it('ends a Twitch stream whose end came while the PC slept, and not for a gap in what Twitch records', () => {
  const { onEvent, noteTwitchRecord, reconnect, told, stop } = setUp({ sessionSource: 'twitch' });
  const edges = () => told('stream_');
  onEvent(event('stream_online'));
  // The record lags behind.
  noteTwitchRecord(false);
  noteTwitchRecord(true);
  wait(MINUTE);
  // A gap of ten minutes in the record ends nothing while the connection has held since before the
  // stream. After `reconnect` a gap of one minute is bridged too.
  noteTwitchRecord(false);
  wait(10 * MINUTE);
  noteTwitchRecord(true);
  expect(edges()).toBe('actions stream_session_start, chat stream_online');

  reconnect();
  wait(MINUTE);
  noteTwitchRecord(false);
  wait(MINUTE);
  noteTwitchRecord(true);
  wait(10 * MINUTE);
  expect(edges()).toBe('');

  // Sleep moves both clocks: the uptime gains 36,000 seconds and the date ten hours, and no timer
  // fires for them. The old stream is then closed in the chat and a new session starts, but no
  // `stream_session_end` is among the expected calls.
  pc.sleptMs = 600 * MINUTE;
  vi.setSystemTime(Date.now() + pc.sleptMs);
  noteTwitchRecord(false);
  wait(1);
  onEvent(event('stream_online'));
  // Nobody thanks the viewers of this morning.
  expect(edges()).toBe('chat stream_offline, actions stream_session_start, chat stream_online');
  stop();
});

it('begins no stream anew because the PC’s clock is put forward', () => {
  const { onEvent, told, stop } = setUp({ sessionSource: 'twitch' });
  onEvent(event('stream_online'));
  wait(10 * MINUTE);
  told();
  // Only the date jumps here and the uptime stays, which tells a corrected clock from the sleep in
  // the test above. The running stream must survive it.
  vi.setSystemTime(Date.now() + 120 * MINUTE);
  wait(10 * MINUTE);
  onEvent(event('stream_online'));
  expect(told('stream')).toBe('chat stream_online');
  stop();
});

it('starts and ends no stream for a test', () => {
  const { onEvent, told, stop } = setUp({ sessionSource: 'twitch' });
  onEvent(event('stream_online', { simulated: true }));
  onEvent(event('stream_offline', { simulated: true }));
  expect(told()).toBe('chat stream_online, chat stream_offline');
  stop();
});

it('sends the go-live of a reconnect to automations alone', () => {
  const { onEvent, told, stop } = setUp();
  onEvent(event('live', { platform: 'tiktok' }));
  expect(told()).toBe('went live');
  stop();
});

it('tells automations once of each stream: of none that was running already, or that comes back', async () => {
  const first = setUp();
  // Waits first, then reports the state, so `minutes` is the time spent in the previous state.
  // Only go-lives are returned, and the rest of the log is dropped.
  const after = (minutes: number, state: ConnectionState, { chat, told } = first) => {
    wait(minutes * MINUTE);
    chat('tiktok', state);
    return told('went');
  };
  after(0, 'connecting');
  expect(after(1, 'connected')).toBe('');
  after(20, 'reconnecting');
  expect(after(5, 'connected')).toBe('');
  after(20, 'idle');
  // Ten minutes of `idle` make the next connection a new stream; the nine minutes below do not.
  // Time spent in `connected` or `reconnecting` doesn't count towards it.
  expect(after(10, 'connected')).toBe('went live');
  after(20, 'idle');
  expect(after(9, 'connected')).toBe('');

  // Many PCs put their clock right a minute after they start.
  const early = setUp();
  after(0, 'connecting', early);
  vi.setSystemTime(Date.now() - 120 * MINUTE);
  expect(after(10, 'connected', early)).toBe('went live');
  early.stop();
  // Takes back the two hours, so that what `first` has noted doesn't lie in the future for the
  // restart that follows.
  vi.setSystemTime(Date.now() + 120 * MINUTE);

  // The app is closed in mid-stream, and TikTok takes its time afterwards.
  first.stop();
  await saveAll();
  const second = setUp();
  after(0, 'connecting', second);
  expect(after(3, 'connected', second)).toBe('');
  second.stop();
});

it("takes the chat of a YouTube broadcast that still waits for no stream, and tells of that stream's start", () => {
  const { live, chat, told, stop } = setUp();
  const look = (isLive: boolean) => {
    live.setStream('youtube', { live: isLive, viewerCount: 0 });
    return told('went');
  };
  chat('youtube', 'connecting');
  look(false);
  wait(5 * MINUTE);
  chat('youtube', 'connected');
  // The chat is connected, but the platform still says that nothing is live. The go-live comes
  // with the first look that finds the stream running, and the short dropout afterwards doesn't
  // bring a second one.
  expect(look(false)).toBe('');
  wait(5 * MINUTE);
  expect(look(true)).toBe('went live');
  wait(MINUTE);
  look(false);
  wait(MINUTE);
  expect(look(true)).toBe('');
  stop();
});

it('begins one session with the chosen signal, or a video, and ends it with the stream', () => {
  const { live, obs, video, onEvent, told, stop } = setUp({ sessionSource: 'obs' });
  const edges = () => told('stream_session');
  const kick = (isLive: boolean) => live.set('kick', { live: isLive, source: 'stream' });
  kick(false);
  wait(2 * MINUTE);
  // With OBS as the chosen signal, ten minutes live on Kick begin no session. Once OBS has begun
  // one, though, Kick alone is enough to keep it going after OBS and Twitch have ended.
  kick(true);
  wait(10 * MINUTE);
  expect(edges()).toBe('');
  obs(true);
  expect(told()).toContain('reset, started, actions stream_session_start');
  // Twitch joins later, and ends first: what was counted so far stays, and nobody is thanked.
  onEvent(event('stream_online'));
  onEvent(event('stream_offline'));
  obs(false);
  wait(10 * MINUTE);
  onEvent(event('stream_online'));
  expect([told('reset'), edges()]).toEqual(['', '']);
  onEvent(event('stream_offline'));
  kick(false);
  // Nothing carries the stream for these two minutes, which is still less than the three that end
  // it, so OBS resumes the old session.
  wait(2 * MINUTE);
  obs(true);
  wait(10 * MINUTE);
  expect(edges()).toBe('');
  // A video takes over from the live picture.
  video(true);
  obs(false);
  wait(10 * MINUTE);
  expect(edges()).toBe('');
  video(false);
  wait(3 * MINUTE);
  expect(edges()).toBe('actions stream_session_end');
  video(true);
  expect(edges()).toBe('actions stream_session_start');
  stop();
});

it('counts on through a restart in mid-stream, and thanks nobody for what ended before it', async () => {
  const first = setUp();
  const kick = ({ live }: typeof first, isLive: boolean, startedAt = 0) =>
    live.set('kick', { live: isLive, startedAt, source: 'stream' });
  // Signed in to Twitch, and live on Kick alone right after the app was opened.
  first.signIn();
  wait(MINUTE);
  const startedAt = Date.now();
  kick(first, true, startedAt);
  wait(2 * MINUTE);
  expect(first.told('session')).toBe('actions stream_session_start');
  wait(30 * MINUTE);
  first.stop();
  // What the app ends with itself says nothing of the stream.
  kick(first, false);
  await saveAll();
  wait(5 * MINUTE);

  const second = setUp();
  second.signIn();
  wait(MINUTE);
  kick(second, true, startedAt);
  second.onEvent(event('stream_online'));
  wait(10 * MINUTE);
  expect(second.told('reset')).toBe('');
  // The stream counts from the start that Kick reports. The session began two minutes later, since
  // Twitch was signed in but not live, and both times must outlast the restart.
  expect(second.live.stream()).toMatchObject({ startedAt, sessionAt: startedAt + 2 * MINUTE });
  kick(second, false);
  second.onEvent(event('stream_offline'));
  // One minute is too short for the end to be settled, so the app closes with it pending. The
  // third run must not send that session end late, and must count anew for the next stream.
  wait(MINUTE);
  second.stop();
  await saveAll();

  const third = setUp({ sessionSource: 'platforms' });
  wait(10 * MINUTE);
  expect(third.told('actions')).toBe('');
  kick(third, true, Date.now());
  expect(third.told()).toContain('reset, started, actions stream_session_start');
  third.stop();
});

it('counts nothing of the last stream for one that began while the app was closed', async () => {
  // The minutes lie between the end of the stream and the closing of the app: after one the end is
  // still pending, after ten it is settled. The last case also opens the app once in between, when
  // nothing is live.
  for (const [minutes, sessionSource, isOpenedBetween] of [
    [1, 'platforms', false],
    [10, 'auto', false],
    [10, 'auto', true],
  ] as const) {
    const first = setUp({ sessionSource });
    const kick = ({ live }: typeof first, isLive: boolean, startedAt = 0) =>
      live.set('kick', { live: isLive, startedAt, source: 'stream' });
    kick(first, false);
    wait(MINUTE);
    kick(first, true, Date.now());
    wait(30 * MINUTE);
    kick(first, false);
    wait(minutes * MINUTE);
    first.stop();
    await saveAll();

    if (isOpenedBetween) {
      const between = setUp({ sessionSource });
      between.obs(false);
      between.stop();
      await saveAll();
    }
    wait(60 * MINUTE);
    const second = setUp({ sessionSource });
    // The app was closed for an hour, so a start 20 minutes ago lies after the end of the old
    // stream. Counters are reset for it.
    const startedAt = Date.now() - 20 * MINUTE;
    kick(second, true, startedAt);
    wait(10 * MINUTE);
    // Its viewers were greeted long ago.
    expect([second.told('reset'), second.told('actions')]).toEqual(['reset', '']);
    second.stop();
    await saveAll();
    // The same `startedAt` again: this is the stream that the second run has already taken on, so
    // nothing at all is told.
    const third = setUp({ sessionSource });
    kick(third, true, startedAt);
    expect(third.told()).toBe('');
    kick(third, false);
    third.stop();
    await saveAll();
  }
});

it('begins a session with each stream, though YouTube has called the first one live ever since', async () => {
  const startedAt = Date.now() + MINUTE;
  const isOpenThere = ({ live }: ReturnType<typeof setUp>) =>
    live.set('youtube', { live: true, startedAt, source: 'stream' });
  const simulcast = ({ live }: ReturnType<typeof setUp>, on: boolean) => {
    // Switching on reports the simulcast first as not taken and then as taken; switching off
    // reports it as not taken both times.
    for (const isTaken of [false, on])
      live.noteSimulcast({ isPrivate: false, isHeld: false, isTaken, report: { on, to: ['youtube'] } });
  };
  const yesterday = setUp({ sessionSource: 'platforms' });
  wait(MINUTE);
  simulcast(yesterday, true);
  isOpenThere(yesterday);
  wait(60 * MINUTE);
  simulcast(yesterday, false);
  wait(10 * MINUTE);
  yesterday.stop();
  await saveAll();

  wait(20 * 60 * MINUTE);
  const today = setUp({ sessionSource: 'platforms' });
  isOpenThere(today);
  wait(10 * MINUTE);
  // YouTube still gives yesterday's start, which belongs to a session that is over, so being live
  // there begins nothing. The simulcast is what begins today's.
  expect(today.told()).toBe('');
  simulcast(today, true);
  expect(today.told('actions')).toBe('actions stream_session_start, actions platform_live');
  wait(10 * MINUTE);
  today.stop();
  await saveAll();

  // The app is started anew, and the simulcast from this PC with it.
  const later = setUp({ sessionSource: 'platforms' });
  wait(1000);
  simulcast(later, true);
  isOpenThere(later);
  expect(later.told('actions')).toBe('');
  later.stop();
});

it.each([
  ['left open since yesterday', false, 0],
  ['opened while the stream runs', true, 0],
  ['opened just before it begins', true, 30],
])('counts from 0 on a platform that tells no start: the app was %s', async (_, isOpenedAnew, seconds) => {
  const yesterday = setUp();
  yesterday.live.set('tiktok', { live: false });
  wait(2 * MINUTE);
  yesterday.live.set('tiktok', { live: true });
  wait(60 * MINUTE);
  yesterday.live.set('tiktok', { live: false, confirmed: true });
  wait(5 * MINUTE);
  if (isOpenedAnew) {
    yesterday.stop();
    await saveAll();
  }
  wait(20 * 60 * MINUTE);
  const today = isOpenedAnew ? setUp() : yesterday;
  today.told();
  wait(seconds * 1000);
  today.live.set('tiktok', { live: true });
  wait(10 * MINUTE);
  expect(today.told('reset')).toBe('reset');
  today.stop();
});

it('takes a stream for new that began under its eyes, though the PC’s clock is ahead', () => {
  const { live, told, stop } = setUp({ sessionSource: 'platforms' });
  // The reported start lies five minutes back at the very moment the stream is first seen. What
  // counts is that Kick was seen off a minute earlier.
  const kick = (isLive: boolean) =>
    live.set('kick', { live: isLive, startedAt: isLive ? Date.now() - 5 * MINUTE : 0, source: 'stream' });
  kick(false);
  wait(MINUTE);
  kick(true);
  expect(told('actions')).toBe('actions stream_session_start, actions platform_live');
  stop();
});

it('tells pages at once that a stream runs, and once a second how many watch', () => {
  const { live, told, frames, stop } = setUp({ viewerTotal: { twitch: false } });
  live.set('twitch', { live: false, source: 'stream' });
  wait(2 * MINUTE);
  frames.length = 0;
  live.set('twitch', { live: true, viewerCount: 30 });
  expect(frames).toEqual(['liveState']);
  // Three counts within the second that the first frame opened go out as one frame, exactly 1000
  // ms after it.
  for (const viewerCount of [1, 2, 3]) live.set('tiktok', { live: true, viewerCount });
  wait(999);
  expect(frames).toHaveLength(1);
  wait(1);
  expect(frames).toHaveLength(2);
  expect(live.payload()).toMatchObject({
    platforms: { twitch: { live: true }, tiktok: { live: true } },
    viewers: { total: 3, sources: [{ platform: 'tiktok', viewerCount: 3 }] },
  });
  // Only Twitch was seen off before. TikTok's first report is already live, so automations hear
  // nothing of it.
  expect(told('platform_live')).toBe('actions platform_live');
  live.feedViewerGoal('twitch', 30);
  live.feedViewerGoal('tiktok', 3);
  expect(told()).toBe('goal twitch,0, goal tiktok,3');
  live.set('tiktok', { live: false, confirmed: true });
  expect(told('goal')).toBe('goal tiktok,0');
  // For conditions: a connected chat of YouTube is no live channel yet.
  expect(live.platformLiveStates()).toMatchObject({ twitch: true, youtube: false, tiktok: false });
  stop();
});

it('takes a stream that was already running for no go-live', () => {
  const { live, told, stop } = setUp({ sessionSource: 'platforms' });
  live.set('twitch', { live: true, viewerCount: 12.7, source: 'stream' });
  expect(told('actions')).toBe('');
  expect(live.payload()).toMatchObject({
    session: { active: true, startedAt: Date.now() },
    platforms: { twitch: { live: true, viewerCount: 12, startedAt: Date.now(), source: 'stream' } },
    stream: { phase: 'live', startedAt: Date.now(), steadySince: Date.now(), endedAt: 0, brokeOff: false },
  });
  live.set('tiktok', { live: false });
  wait(90_001);
  live.set('tiktok', { live: true });
  expect(told()).toBe('actions platform_live');
  stop();
});

it('believes the platform at once, and a chat connection only when it stays down', () => {
  const { live, told, stop } = setUp({ sessionSource: 'platforms' });
  const isLive = () => live.payload().platforms.tiktok!.live;
  live.set('tiktok', { live: false });
  wait(2 * MINUTE);
  live.set('tiktok', { live: true });
  expect(told('actions')).toBe('actions stream_session_start, actions platform_live');

  live.set('tiktok', { live: false });
  wait(MINUTE);
  // The second report doesn't start the wait again: 60,000 + 59,999 + 1 ms after the first one,
  // the two minutes are up. Three more minutes end the session. With `confirmed` the platform is
  // off at once.
  live.set('tiktok', { live: false, viewerCount: 5 });
  wait(59_999);
  expect([told('actions'), isLive()]).toEqual(['', true]);
  wait(1);
  expect([told('actions'), isLive()]).toEqual(['actions platform_offline', false]);
  wait(3 * MINUTE);
  expect(told('actions')).toBe('actions stream_session_end');

  live.set('tiktok', { live: true });
  told();
  live.set('tiktok', { live: false });
  live.set('tiktok', { live: true });
  wait(10 * MINUTE);
  expect(told()).toBe('');
  live.set('tiktok', { live: false, confirmed: true });
  expect(told('actions')).toBe('actions platform_offline');
  stop();
});

it('keeps one stream while any platform comes back in time, and forgets one that is switched off', () => {
  const { live, told, stop } = setUp({ sessionSource: 'platforms' });
  live.set('twitch', { live: false, source: 'stream' });
  wait(2 * MINUTE);
  live.set('twitch', { live: true, viewerCount: 30 });
  const { startedAt } = live.payload().session;
  live.set('twitch', { live: false });
  wait(2 * MINUTE);
  live.set('kick', { live: true, viewerCount: 7, source: 'stream' });
  wait(10 * MINUTE);
  expect(told('actions')).toBe(
    'actions stream_session_start, actions platform_live, actions platform_offline',
  );
  expect(live.payload().session).toEqual({ active: true, startedAt });

  // Viewers of a platform that is not live don't count: 30 on Twitch and 7 on Kick make 37,
  // without YouTube's 500.
  live.set('youtube', { live: false, viewerCount: 500 });
  live.set('twitch', { live: true, viewerCount: 30 });
  expect(live.payload().viewers.total).toBe(37);
  told();
  // Forgetting tells no `platform_offline`, and a platform that was never heard of is accepted as
  // well.
  for (const platform of ['twitch', 'kick', 'unknown']) live.forget(platform);
  wait(3 * MINUTE);
  expect(told('actions')).toBe('actions stream_session_end');
  stop();
});

it('begins no session for a private test, and one when viewers have the stream', () => {
  const { live, told, stop } = setUp({ sessionSource: 'obs' });
  const test = (isPrivate: boolean, on = true) =>
    live.noteSimulcast({
      isPrivate,
      isHeld: false,
      isTaken: true,
      report: { on, to: isPrivate ? [] : ['kick'] },
    });
  test(true, false);
  for (const goesLive of [false, true]) {
    live.noteSender('obs', { on: true, isOurs: true });
    test(true);
    wait(20 * MINUTE);
    expect(told('actions')).toBe('');
    // This is the only difference between the two rounds: as soon as the simulcast goes to a
    // platform, the session that 20 minutes of private streaming didn't begin is there.
    if (goesLive) test(false);
    live.noteSender('obs', { on: false });
    test(true, false);
    wait(5 * MINUTE);
    expect(told('actions')).toBe(goesLive ? 'actions stream_session_start, actions stream_session_end' : '');
  }
  stop();
});

it('ends with the app where viewers have it from this PC', () => {
  const { live, stop } = setUp();
  const ends = ({ isInCloud = false, isPrivate = false, on = true }) => {
    const to = isPrivate ? [] : ['kick'];
    live.noteSimulcast({ isPrivate, isHeld: false, isTaken: true, report: { on, to, isInCloud } });
    return live.endsWithApp();
  };
  expect([{}, { isInCloud: true }, { isPrivate: true }, { on: false }].map(ends)).toEqual([
    true,
    false,
    false,
    false,
  ]);
  stop();
});

it('tells since when what is sent has had its line: until it comes in, nobody is to say that it goes elsewhere', () => {
  const { live, stop } = setUp();
  const steadyFor = () => Date.now() - live.view().steadySince;
  live.noteSender('obs', { on: false }, true);
  expect(live.view()).toMatchObject({ phase: 'connecting', steadySince: 0 });
  live.noteSender('obs', { on: true });
  wait(20 * MINUTE);
  expect(steadyFor()).toBe(20 * MINUTE);
  live.noteSender('obs', { on: true, isCut: true });
  wait(MINUTE);
  live.noteSender('obs', { on: true });
  wait(1000);
  // A cut restarts the steady time when the line is back, but not the stream: 20 minutes, one
  // minute of cut and one second make up its age.
  expect([steadyFor(), Date.now() - live.view().startedAt]).toEqual([1000, 21 * MINUTE + 1000]);
  // It gave up, and something else streams.
  live.noteSender('obs', { on: true, isCut: true });
  live.noteSender('obs', { on: false });
  live.set('tiktok', { live: true });
  wait(MINUTE);
  live.noteSender('obs', { on: false });
  // TikTok goes live at the moment OBS gives up, so the steady time runs on from the last return:
  // one second before and one minute since.
  expect(steadyFor()).toBe(MINUTE + 1000);
  // OBS begins beside it.
  live.noteSender('obs', { on: true });
  wait(2000);
  expect(steadyFor()).toBe(2000);
  stop();
});

it('begins without Twitch where the streamer is live elsewhere alone, and ends with the last platform', () => {
  const { live, onEvent, signIn, told, stop } = setUp();
  const set = (platform: string, isLive: boolean) => live.set(platform, { live: isLive, source: 'stream' });
  signIn();
  set('kick', false);
  wait(2 * MINUTE);
  set('kick', true);
  // What viewers give meanwhile is this stream's.
  expect(told('reset')).toBe('reset');
  // Viewers' gifts count from the first moment, hence the early reset, but the session waits two
  // full minutes for a signed-in Twitch. One millisecond short of that, nothing has begun.
  wait(2 * MINUTE - 1);
  expect(told('stream_session')).toBe('');
  wait(1);
  expect(told()).toBe('started, actions stream_session_start');
  onEvent(event('stream_online'));
  onEvent(event('stream_offline'));
  wait(10 * MINUTE);
  expect(told('stream_session')).toBe('');
  set('kick', false);
  wait(3 * MINUTE);
  expect(told('stream_session')).toBe('actions stream_session_end');
  stop();
});
