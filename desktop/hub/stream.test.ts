import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { event } from '../../test/hub.ts';
import { createEmit } from './engineEvents.ts';
import { createEventFunnel } from './eventFunnel.ts';
import { createJoined } from './joining.ts';
import { createLiveState } from './liveState.ts';
import { createQuietly } from './quietly.ts';
import { createStreamSession, type SessionSource } from './streamSession.ts';

const MINUTE = 60_000;
const wait = (ms: number) => vi.advanceTimersByTime(ms);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The roads of events and of live states, with everything that they lead to noted down. */
function setUp(sendaro: { sessionSource?: string; viewerTotal?: object } = {}) {
  const calls: string[] = [];
  const typed = (name: string) => (message: { type?: unknown }) => void calls.push(`${name} ${message.type}`);
  const store = {
    settings: { sendaro },
    twitchAuth: { tokens: null, user: null, eventsEnabled: true },
  } as never;
  const frames: string[] = [];
  const broadcast = (type: string) => void frames.push(type);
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
      streaming: isOn => void calls.push(`streaming ${isOn}`),
      streamDoubted: () => void calls.push('stats'),
      viewersChanged: (...news) => void calls.push(`goal ${news}`),
    },
    obsState: () => ({ connected: now.obs, streaming: now.obs }),
  });
  const emit = createEmit(tell);
  const session = createStreamSession({ store, tell, obs, emit });
  let connectedAt = 0;
  const events = createEventFunnel({
    tell,
    session,
    stampChannel() {},
    onChat: typed('chat') as never,
    twitchStatus: () => ({ platform: 'twitch', state: 'connected', updatedAt: connectedAt }),
    quietly,
  });
  const live = createLiveState({
    store,
    tell,
    session,
    audience: { twitch: () => ({ live: true }) as never, kick: () => ({ live: false }) as never },
    isConnected: platform => platform === 'youtube',
    broadcast,
    emit,
  });
  return {
    ...events,
    live,
    now,
    frames,
    reconnect() {
      connectedAt = Date.now();
    },
    session: (source: SessionSource, edge: 'start' | 'end') => session.note(source, edge),
    told: (about = '') =>
      calls
        .splice(0)
        .filter(call => call.includes(about))
        .join(', '),
    stop() {
      for (const part of [session, events, live]) part.stop();
    },
  };
}

it('takes a Twitch stream that comes back within three minutes for the same one', () => {
  const { onEvent, told, stop } = setUp({ sessionSource: 'twitch' });
  onEvent(event('stream_online'));
  expect(told()).toBe(
    'stats, streaming true, reset, started, actions stream_session_start, chat stream_online',
  );
  wait(2 * MINUTE);
  expect(told()).toBe('stats, stats');

  onEvent(event('stream_offline'));
  wait(2 * MINUTE);
  onEvent(event('stream_offline'));
  wait(2 * MINUTE);
  onEvent(event('stream_online'));
  wait(10 * MINUTE);
  expect(told()).toBe('stats');

  onEvent(event('stream_offline'));
  wait(3 * MINUTE);
  expect(told()).toBe('streaming false, ended, actions stream_session_end, chat stream_offline');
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

  vi.setSystemTime(Date.now() + 600 * MINUTE);
  noteTwitchRecord(false);
  wait(1);
  onEvent(event('stream_online'));
  expect(edges()).toBe(
    'actions stream_session_end, chat stream_offline, actions stream_session_start, chat stream_online',
  );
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

it('lets one chosen signal start and end the stream, and a video always', () => {
  const { session, onEvent, told, stop } = setUp({ sessionSource: 'obs' });
  const edges = () => told('stream_session');
  session('platforms', 'start');
  expect(told()).toBe('streaming true');
  session('obs', 'start');
  expect(told()).toBe('streaming true, reset, started, actions stream_session_start');
  // Twitch joins later, or is back after an outage: what was counted so far stays.
  onEvent(event('stream_online'));
  expect(told('reset')).toBe('');
  onEvent(event('stream_offline'));
  wait(3 * MINUTE);

  session('obs', 'end');
  wait(2 * MINUTE);
  session('obs', 'start');
  wait(10 * MINUTE);
  expect(edges()).toBe('');
  session('obs', 'end');
  wait(MINUTE);
  session('obs', 'end');
  wait(2 * MINUTE);
  expect(edges()).toBe('actions stream_session_end');
  session('obs', 'end');
  wait(10 * MINUTE);
  expect(edges()).toBe('');
  session('video', 'start');
  expect(edges()).toBe('actions stream_session_start');
  stop();
});

it('ends a stream that was running before the app, and never swallows the next start', () => {
  const { session, told, stop } = setUp({ sessionSource: 'twitch' });
  session('video', 'end');
  wait(3 * MINUTE);
  expect(told('stream_session')).toBe('actions stream_session_end');

  session('twitch', 'start');
  session('video', 'end');
  // Twitch's end has waited already, and takes the video's waiting one with it.
  session('twitch', 'end');
  session('twitch', 'start');
  wait(3 * MINUTE);
  expect(told('stream_session')).toBe(
    'actions stream_session_start, actions stream_session_end, actions stream_session_start',
  );
  stop();
});

it('ends a stream also when OBS was closed right after it, or opened meanwhile', () => {
  const { session, now, told, stop } = setUp();
  for (const _ of ['one evening', 'the next']) {
    now.obs = true;
    session('obs', 'start');
    session('obs', 'end');
    now.obs = false;
    wait(3 * MINUTE);
    expect(told('stream_session')).toBe('actions stream_session_start, actions stream_session_end');
  }

  now.obs = true;
  session('obs', 'start');
  session('platforms', 'start');
  session('obs', 'end');
  now.obs = false;
  wait(3 * MINUTE);
  expect(told('stream_session')).toBe('actions stream_session_start');
  session('platforms', 'end');
  wait(3 * MINUTE);
  expect(told('stream_session')).toBe('actions stream_session_end');

  // A stream from the phone, and OBS is opened only to look at something.
  session('platforms', 'start');
  now.obs = true;
  session('platforms', 'end');
  wait(MINUTE);
  // The phone had only lost its connection.
  session('platforms', 'start');
  wait(3 * MINUTE);
  expect(told('stream_session')).toBe('actions stream_session_start');
  session('platforms', 'end');
  wait(3 * MINUTE);
  expect(told('stream_session')).toBe('actions stream_session_end');
  stop();
});

it('goes on when a video hands over to a live picture', () => {
  const { session, told, stop } = setUp({ sessionSource: 'obs' });
  session('video', 'start');
  session('obs', 'start');
  session('video', 'end');
  wait(10 * MINUTE);
  expect(told('stream_session')).toBe('actions stream_session_start');
  session('obs', 'end');
  wait(3 * MINUTE);
  expect(told('stream_session')).toBe('actions stream_session_end');
  stop();
});

it('tells pages once a second who is live, with the viewers that count', () => {
  const { live, told, frames, stop } = setUp({ viewerTotal: { twitch: false } });
  live.set('twitch', { live: false, source: 'stream' });
  wait(2 * MINUTE);
  live.set('twitch', { live: true, viewerCount: 30 });
  for (const viewerCount of [1, 2, 3]) live.set('tiktok', { live: true, viewerCount });
  wait(999);
  expect(frames).toEqual(['liveState']);
  wait(1);
  expect(frames).toEqual(['liveState', 'liveState']);
  expect(live.payload()).toMatchObject({
    platforms: { twitch: { live: true }, tiktok: { live: true } },
    viewers: { total: 3, sources: [{ platform: 'tiktok', viewerCount: 3 }] },
  });
  expect(told('platform_live')).toBe('actions platform_live');
  live.feedViewerGoal('twitch', 30);
  live.feedViewerGoal('tiktok', 3);
  expect(told()).toBe('goal twitch,0, goal tiktok,3');
  live.set('tiktok', { live: false, confirmed: true });
  expect(told('goal')).toBe('goal tiktok,0');
  // Unlike the tracker, conditions take a connected YouTube chat for a live channel.
  expect(live.platformLiveStates()).toMatchObject({
    twitch: true,
    kick: false,
    youtube: true,
    tiktok: false,
  });
  stop();
});
