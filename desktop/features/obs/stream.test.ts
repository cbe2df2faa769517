import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ObsStreamStatus } from '#shared/contract/obs.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { type ObsStandIn, refuse, startObs } from '../../../test/services/obs.ts';
import { until } from '../../../test/until.ts';
import { createObsWs } from '../../connectors/obsWs/index.ts';
import type { Happening } from '../../hub/index.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { createHealth } from './health.ts';
import { createObsStream } from './index.ts';
import { sendsToFrom } from './sendsTo.ts';

const place = { isHere: true };

let obs: ObsStandIn;
let link: ReturnType<typeof createObsWs>;
let stream: ReturnType<typeof createObsStream>;
let told: Happening[];
let shown: ObsStreamStatus[];
/** Whether the system's list of programs has OBS; null where there is no list. */
let listed: boolean | null;
/**
 * One copy of the defaults for the whole run: what a test changes here stays changed for the tests
 * after it.
 */
const settings = structuredClone(DEFAULTS.settings);
const feature = vi.fn();
const onBack = vi.fn();

const types = () => told.map(({ type }) => type);
/**
 * Waits for further status questions, counted from the moment of the call. Polls don't overlap, so
 * waiting for two gives the watcher time to take in the answer to the first before a test looks
 * for things that must not have happened.
 */
const polled = (times = 2) => {
  const before = obs.asked.filter(({ type }) => type === 'GetStreamStatus').length;
  return until(() => obs.asked.filter(({ type }) => type === 'GetStreamStatus').length >= before + times);
};
/**
 * `connected` is set before the first scene and status are read, and `updatedAt` is stamped when a
 * status is published. On a first link, both together mean that there is something to look at.
 */
const linked = () => until(() => stream.getStatus().connected && stream.getStatus().updatedAt);

async function connect() {
  const { port, state } = obs;
  link.connect({
    host: '',
    port,
    password: state.password,
    onStatus: stream.onObsStatus,
    onEvent: stream.onObsEvent,
  });
  await linked();
}

beforeEach(async () => {
  obs = await startObs();
  link = createObsWs({
    t: text => text,
    retries: createBackoff({ steps: [10] }),
    isHere: () => place.isHere,
  });
  told = [];
  shown = [];
  listed = null;
  place.isHere = true;
  feature.mockClear();
  // The times are cut down for the tests: polls come every 10 ms, and a start that OBS never
  // follows through is given up after 200 ms instead of 20 seconds.
  stream = createObsStream({
    obs: link,
    isOpen: async () => listed,
    store: { settings } as never,
    onStatus: status => void shown.push(status),
    emit: happening => void told.push(happening),
    onBack,
    usage: { feature, obsSnapshot: async () => {}, featuresOn: () => 'On: Chat' },
    noteFail: () => {},
    times: { liveMs: 10, idleMs: 10, transitionMs: 200, missingMs: 10 },
  });
});
afterEach(async () => {
  // The link goes down first: losing it in mid-stream starts the watch for a lost OBS, which
  // shutdown then stops.
  link.disconnect();
  stream.shutdown();
  await obs.stop();
});

test('a stream is started, watched and stopped, and each edge is told once', async () => {
  await expect(stream.start()).rejects.toThrow('OBS is not connected');
  await connect();
  await until(() => stream.getStatus().sendsTo);
  expect((await stream.start()).state).toMatch(/starting|live/);
  await until(() => stream.getStatus().bitrateKbps > 0);
  expect(stream.getStatus()).toMatchObject({ active: true, state: 'live', cpuPct: 7.4, fps: 60, reason: '' });
  expect(stream.getStatus().sendsTo).toEqual({ kind: 'service', name: 'Twitch' });
  // Starting a stream that already runs only returns its status, so no second start shows up in
  // the lists below.
  await stream.start();

  obs.state.stream.reconnecting = true;
  obs.tell('StreamStateChanged', { outputActive: true, outputState: 'OBS_WEBSOCKET_OUTPUT_RECONNECTING' });
  await until(() => stream.getStatus().state === 'reconnecting');
  await polled();
  // No event is sent this time, so the poll alone has to notice that the drop is over.
  obs.state.stream.reconnecting = false;
  await until(() => stream.getStatus().state === 'live');
  expect(onBack).toHaveBeenCalledTimes(1);

  await stream.stop();
  await until(() => stream.getStatus().state === 'idle');
  await polled();
  // The return to live isn't among the happenings; it is passed on through `onBack` alone.
  expect(types()).toEqual(['obs_stream_started', 'obs_stream_reconnecting', 'obs_stream_stopped']);
  expect(feature.mock.calls.map(([label]) => label)).toEqual(['OBS connected', 'Went live', 'Stream ended']);
  expect(shown.map(({ state }) => state)).toContain('starting');
});

test('a start that OBS refuses, or never follows through, is undone', async () => {
  await connect();
  const hasFailed = () => stream.getStatus().failedAt > 0;
  // A refusal reaches the caller as an error and puts the state back to idle. It doesn't set
  // `failedAt`, which is for starts that OBS took and didn't carry out.
  obs.answerRequest('StartStream', () => refuse(500, 'No key.'));
  await expect(stream.start()).rejects.toThrow('No key.');
  expect([stream.getStatus().state, hasFailed()]).toEqual(['idle', false]);
  // It asks something in a window of its own.
  obs.answerRequest('StartStream', () => ({}));
  expect((await stream.start()).state).toBe('starting');
  await until(() => stream.getStatus().state === 'idle');
  // An action waits until the state is no longer "starting", and fails if no stream is on by then.
  // A plain start, as above, returns while it is still "starting".
  await expect(stream.fromAction('start')).rejects.toThrow('OBS did not start the stream');
  expect(hasFailed()).toBe(true);
  // It can't reach its server.
  expect(await stream.start()).toMatchObject({ state: 'starting', failedAt: 0 });
  // STOPPED without a STARTED before it is a failed start. No stream ever ran, so neither a start
  // nor an end is told.
  for (const word of ['STARTING', 'STOPPED']) {
    obs.tell('StreamStateChanged', { outputActive: false, outputState: `OBS_WEBSOCKET_OUTPUT_${word}` });
  }
  await until(hasFailed);
  expect(told).toEqual([]);
});

test('a stream that begins goes where OBS was pointed last, not where it went when OBS was asked before', async () => {
  await connect();
  await until(() => stream.getStatus().sendsTo);
  const { state } = obs;
  // The target changes while the start is being answered, after Twitch has already been read. The
  // events make any service answer still on its way outdated, so it is asked for again.
  obs.answerRequest('StartStream', () => {
    state.service = { streamServiceType: 'rtmp_common', streamServiceSettings: { service: 'Kick' } };
    Object.assign(state.stream, { active: true, since: Date.now() });
    for (const word of ['STARTING', 'STARTED']) {
      obs.tell('StreamStateChanged', { outputState: `OBS_WEBSOCKET_OUTPUT_${word}` });
    }
    return {};
  });
  await stream.start();
  await until(() => stream.getStatus().active && stream.getStatus().sendsTo);
  const begun = shown.slice(shown.findIndex(one => one.state === 'starting'));
  // From "starting" on, the target is either not known yet or Kick. A Twitch in this set would
  // mean that the old target outlived the start.
  expect(new Set(begun.map(({ sendsTo }) => sendsTo?.name))).toEqual(new Set([undefined, 'Kick']));
});

test('what ran before the link came up is no news, nor is a link that comes and goes', async () => {
  Object.assign(obs.state.stream, { active: true, since: Date.now(), reconnecting: true });
  await connect();
  await until(() => stream.getStatus().active);
  for (const socket of obs.sockets) socket.terminate();
  await until(() => shown.some(({ connected }) => !connected));
  await linked();
  await until(() => stream.getStatus().active);
  await polled();
  expect(told).toEqual([]);
  // Where it goes is known all the same.
  await until(() => stream.getStatus().sendsTo?.name === 'Twitch');
});

// With null the program list can't tell, so the end is known only when the link returns and OBS
// reports no stream. With true OBS is first listed and then gone, so the end is told while the
// link is still down, and the returning link must not tell it again.
test.each([
  ['the link is back without a stream', null],
  ['OBS is gone from this PC', true],
])('OBS crashes in mid-stream: the end is told once, when %s', async (_, isListed) => {
  listed = isListed;
  await connect();
  await stream.start();
  await until(() => stream.getStatus().active);
  obs.quit();
  await until(() => !stream.getStatus().connected);
  // Losing the link is no proof that the stream ended, so only the start has been told so far.
  expect(types()).toEqual(['obs_stream_started']);

  if (isListed) {
    listed = false;
    await until(() => told.length === 2);
  }
  obs.open();
  await linked();
  await polled();
  expect(types()).toEqual(['obs_stream_started', 'obs_stream_stopped']);

  await stream.start();
  await until(() => told.length === 3);
  expect(types()[2]).toBe('obs_stream_started');
});

test('whoever closes OBS in mid-stream ends the stream', async () => {
  await connect();
  await stream.start();
  await until(() => stream.getStatus().active);
  obs.close();
  await until(() => !stream.getStatus().connected);
  expect(types()).toEqual(['obs_stream_started', 'obs_stream_stopped']);
  // Finds the first inactive status after an active one. It still says connected, so the end came
  // from OBS announcing its exit and not from the lost link.
  expect(shown.find(({ active }, index) => !active && shown[index - 1]?.active)?.connected).toBe(true);
});

test('an OBS that comes back streaming after its end was told has begun anew', async () => {
  listed = true;
  await connect();
  await stream.start();
  await until(() => stream.getStatus().active);
  obs.quit();
  listed = false;
  await until(() => told.length === 2);
  // The end was already told, so the new link begins as not streaming, and the stream it finds
  // counts as a new start.
  Object.assign(obs.state.stream, { active: true, since: Date.now() });
  obs.open();
  await until(() => told.length === 3);
  await polled();
  expect(types()).toEqual(['obs_stream_started', 'obs_stream_stopped', 'obs_stream_started']);
});

test('closing this PC’s own OBS ends no stream of another PC', async () => {
  // While OBS runs elsewhere, this PC's program list isn't consulted, so `listed` turning false
  // below must not end anything.
  place.isHere = false;
  listed = true;
  await connect();
  await stream.start();
  await until(() => stream.getStatus().active);
  obs.quit();
  listed = false;
  await until(() => !stream.getStatus().connected);
  // It has streamed on all the while.
  Object.assign(obs.state.stream, { active: true, since: Date.now() });
  obs.open();
  await linked();
  await polled();
  expect(types()).toEqual(['obs_stream_started']);
});

test('scene changes are told with both names, the vertical ones too', async () => {
  // This name would hit the prototype if scenes were looked up as keys of a plain object.
  obs.state.addScene('__proto__');
  await connect();
  await until(() => stream.getStatus().scene === 'Live');
  await link.setScene('__proto__');
  await until(() => told.length === 1);
  obs.state.plugin!.scenes.set('Tall', []);
  await link.setVerticalScene('Tall');
  await until(() => told.length === 2);
  expect(told).toMatchObject([
    { obsScene: '__proto__', obsPreviousScene: 'Live', value: '__proto__', obsCanvas: 'main' },
    { obsScene: 'Tall', obsPreviousScene: 'Vertical', value: 'Tall', obsCanvas: 'vertical' },
  ]);
  expect(stream.getStatus().scene).toBe('__proto__');
});

test('actions start and stop the stream only where the streamer lets them', async () => {
  await connect();
  settings.obsControl = { ...settings.obsControl, allowStartFromActions: false, allowStopFromActions: false };
  await expect(stream.fromAction('START')).rejects.toThrow('starting the stream from actions is turned off');
  settings.obsControl.allowStartFromActions = true;
  // Without a mode it toggles: nothing runs, so this is a start, and it returns once the stream is
  // on. The next toggle is therefore a stop, which is still forbidden.
  await stream.fromAction();
  expect(stream.getStatus().active).toBe(true);
  await expect(stream.fromAction('toggle')).rejects.toThrow('stopping the stream from actions is turned off');
  await expect(stream.fromAction('pause')).rejects.toThrow('unknown stream mode "pause"');
});

test('dropped frames alarm once, and again only after the stream was well', () => {
  const health = createHealth();
  let [skipped, total] = [0, 0];
  // OBS reports running totals, so each look adds to them. With 100 new frames a look, `lost`
  // reads as a percentage.
  const read = (lost: number, limit: unknown = 0) => {
    skipped += lost;
    total += 100;
    return health.read({ outputSkippedFrames: skipped, outputTotalFrames: total }, limit);
  };
  const alarms = (lost: number, looks = 6) => Array.from({ length: looks }, () => read(lost).isAlarm);
  // Five percent has to last for six looks before it alarms.
  expect(alarms(5)).toEqual([false, false, false, false, false, true]);
  expect(alarms(5)).not.toContain(true);
  // Three percent isn't well enough to arm the alarm again, so even nine percent stays silent
  // after it. Only the looks without loss make the six percent below alarm once more.
  expect(alarms(3)).not.toContain(true);
  expect(alarms(9)).not.toContain(true);
  expect(alarms(0)).not.toContain(true);
  expect(alarms(6).filter(Boolean)).toHaveLength(1);
  health.reset();
  // 0.04 of 100 frames is 0.04 percent, just under the given limit of 0.05.
  expect(Array.from({ length: 6 }, () => read(0.04, 0.05).isAlarm)).not.toContain(true);
});

test.each<[string, object | undefined, object | null, Partial<Parameters<typeof sendsToFrom>[1]>?]>([
  ['rtmp_common', { service: 'YouTube - RTMPS' }, { kind: 'service', name: 'YouTube' }],
  [
    'rtmp_common',
    { service: 'Twitch', server: 'rtmp://127.0.0.1:14570/live/main?key=' },
    { kind: 'sendaro', name: '' },
  ],
  ['rtmp_common', {}, { kind: 'none', name: '' }],
  ['rtmp_custom', { server: 'rtmp://localhost:1935/live' }, { kind: 'sendaro', name: '' }],
  // That of the other PC.
  [
    'rtmp_common',
    { service: 'Twitch', server: 'rtmp://127.0.0.1:14570/live' },
    { kind: 'custom', name: '' },
    { isElsewhere: true },
  ],
  [
    'rtmp_custom',
    { server: 'rtmps://live.sendaro.example/live' },
    { kind: 'sendaro', name: '' },
    { isElsewhere: true },
  ],
  // The relay on this PC gets nothing of it.
  [
    'rtmp_custom',
    { server: 'rtmps://live.sendaro.example/live' },
    { kind: 'custom', name: '' },
    { isPcChosen: true },
  ],
  ['rtmp_custom', { server: 'rtmp://localhost.example/live' }, { kind: 'custom', name: '' }],
  ['rtmp_custom', { server: '' }, { kind: 'none', name: '' }],
  ['rtmp_common', undefined, null],
])('a %s service with %o is told as %o', (streamServiceType, streamServiceSettings, target, seen) => {
  const answer = { streamServiceType, streamServiceSettings };
  expect(sendsToFrom(answer, { isElsewhere: false, isPcChosen: false, ...seen })).toEqual(target);
});
