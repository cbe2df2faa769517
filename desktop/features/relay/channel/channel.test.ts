import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type Feed, type RelayDestination, sanitize } from '#shared/relay/destinations.ts';
import { t } from '../../../../src/i18n/node.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import type { Programs } from '../../../lib/programs.ts';
import { createGatekeeper } from '../gate/gatekeeper.ts';
import { createChannel } from './index.ts';

const MINUTE = 60_000;
const OBS = { available: true, online: true, inboundBytes: 1000 };
const SERVER = 'rtmp://127.0.0.1:1/app';
/**
 * The path can still be read, but the streaming program is gone: the clip plays in its place.
 */
const STAND_IN = { available: true, online: false };

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));

/** A channel whose FFmpegs only exist. `at` is the time of its next look, in milliseconds. */
function openChannel(...saved: Partial<RelayDestination>[]) {
  const started: string[] = [];
  const told: string[] = [];
  let job: Parameters<Programs['run']>[2];
  let running = 0;
  const channel = createChannel({
    gate: createGatekeeper(keeperIn(mkdtempSync(join(tmpdir(), 'channel-')))),
    programs: {
      run(_program, args, its) {
        // Holds the latest program's callbacks only, so with several platforms the helpers below
        // speak for the one started last.
        job = its;
        started.push(args.at(-1)!);
        running++;
        return {
          pid: 1,
          async end() {
            // Counts down only when the channel ends a program. One that exits by itself, as in
            // `refuseKey`, stays in the count.
            running--;
          },
        };
      },
    },
    hide: () => null,
    probe: async () => null,
    ffmpeg: () => 'ffmpeg',
    readUrl: feed => `rtmp://127.0.0.1:9/live/${feed}`,
    endInput() {},
    isReadable: async () => true,
    obstacle: (_server, video) => (video === 'H265' ? 'No HEVC.' : null),
    sourceName: () => 'OBS',
    t,
    onChange() {},
    onEvent: ({ type, ...event }) => 'destination' in event && told.push(`${event.destination.name} ${type}`),
    onHoldOver: feed => told.push(`${feed} is over`),
  });
  onTestFinished(channel.reset);
  // Ids follow the place in the list, so a later list with changed fields still means the same
  // platforms.
  const list = (fields: Partial<RelayDestination>[]) =>
    sanitize(fields.map((one, index) => ({ id: `d${index}`, platform: 'custom', key: 'k', ...one })));
  channel.setHold(5 * MINUTE, true);
  channel.setDestinations(list(saved.length > 0 ? saved : [{ server: 'rtmp://127.0.0.1:1/app' }]));
  channel.arm(true);
  let at = 1_000_000;
  return {
    channel,
    started,
    told,
    list,
    running: () => running,
    state: (index = 0) => channel.status().destinations[index]!.state,
    main: () => channel.status().feeds.main,
    look(path: object | null, ms = 2000, feed: Feed = 'main') {
      // `ms` is the time since the look before: `look(OBS, MINUTE)` finds OBS there a minute after
      // the last look, with nothing seen between.
      at += ms;
      channel.ingest(new Map(path ? [[feed, path]] : []), at);
    },
    end: () => channel.tell({ type: 'stopped', feeds: ['main', 'vertical'], at }),
    /** The platform takes the stream for some seconds. */
    goesLive() {
      vi.useFakeTimers();
      // Ten reports, half a second apart, each with a byte more: five seconds in which data gets
      // through.
      for (let bytes = 1; bytes < 11; bytes++) {
        job.onLine?.(`total_size=${bytes}`);
        vi.advanceTimersByTime(500);
      }
      // Real timers are back after this, so a test that needs fake ones later must switch them on
      // again.
      vi.useRealTimers();
    },
    /** Half a minute takes a whole one. */
    fallsBehind() {
      vi.useFakeTimers();
      for (let second = 1; second < 60; second++) {
        vi.advanceTimersByTime(1000);
        job.onLine?.(`total_size=${second * 1000}`);
        // Each second passes on half a second of the stream. After 59 reports 29.5 seconds are
        // sent, and as many are still owed.
        job.onLine?.(`out_time_us=${second * 500_000}`);
      }
      vi.useRealTimers();
    },
    refuseKey() {
      job.onErrorLine?.('Server returned 403 Forbidden');
      job.onEnd({ code: 1 });
    },
  };
}

test('only the streaming program begins a stream; the stand-in holds it, for as long as the streamer chose', () => {
  const { look, state, main, running, started, goesLive } = openChannel();
  look(STAND_IN);
  expect(state()).toBe('waiting');
  look(OBS);
  expect([state(), running()]).toEqual(['connecting', 1]);
  goesLive();
  look(STAND_IN);
  const { holdingSince } = main();
  expect(holdingSince).toBeGreaterThan(0);
  look(STAND_IN, 4 * MINUTE);
  look(OBS);
  // OBS was back within the five minutes, so the first FFmpeg carried on through the gap and no
  // second one was started.
  expect([main().holdingSince, started.length]).toEqual([0, 1]);
  look(STAND_IN);
  // The return of OBS ended the first hold, so this one has its full five minutes, and is over
  // once they have passed.
  look(STAND_IN, 5 * MINUTE);
  expect([state(), running(), main().since]).toEqual(['waiting', 0, 0]);
});

test('who switches protection off is held no longer, though the stand-in still plays', () => {
  const { channel, look, state, main, goesLive } = openChannel();
  look(OBS);
  goesLive();
  look(STAND_IN);
  expect(main().holdingSince).toBeGreaterThan(0);
  channel.setHold(5 * MINUTE, false);
  look(STAND_IN);
  expect([state(), main().holdingSince]).toEqual(['waiting', 0]);
});

test('a stream that the streamer ends is not held, though OBS tells before it is gone', () => {
  const { look, end, state, main, goesLive } = openChannel();
  look(OBS);
  // While the last look still shows OBS sending, the news of the end stops nothing yet.
  end();
  expect(state()).toBe('connecting');
  look(STAND_IN);
  expect([state(), main().holdingSince]).toEqual(['waiting', 0]);

  // It went on streaming: what it said has nothing to do with a later drop.
  look(OBS);
  goesLive();
  end();
  // OBS still sends 20 seconds after it told of an end, so the drop that follows counts as an
  // accident and is held.
  look(OBS, 20_000);
  look(STAND_IN);
  expect(main().holdingSince).toBeGreaterThan(0);
  // During a hold the same news needs no further look: the stream is over at once.
  end();
  expect([state(), main().holdingSince, main().since]).toEqual(['waiting', 0, 0]);
});

test('who is late gets the end of a stream, until another one begins, the platform is stopped or a test is private', () => {
  const { channel, look, state, running, fallsBehind, end } = openChannel();
  const ways = [
    () => look(OBS),
    () => channel.stopDestination('d0'),
    () => channel.tell({ type: 'test', until: Date.now() + MINUTE, isLive: false }),
  ];
  const left = ways.map(goOn => {
    look(OBS);
    // The second way leaves the platform stopped, so the third round would have nothing to send
    // without this.
    channel.startDestination('d0');
    fallsBehind();
    look(null);
    end();
    // The platform already shows `waiting` while its FFmpeg still runs to deliver the rest.
    const [stands, sends] = [state(), running()];
    expect(channel.isFinishing()).toBe(true);
    goOn();
    const after = running();
    expect(channel.isFinishing()).toBe(false);
    look(null);
    end();
    return [stands, sends, after];
  });
  // The next stream has a program of its own.
  expect(left).toEqual([
    ['waiting', 1, 1],
    ['waiting', 1, 0],
    ['waiting', 1, 0],
  ]);
});

test('a platform stopped by hand is back in the next stream, not after a short break', () => {
  const { channel, look, state } = openChannel();
  look(OBS);
  channel.stopDestination('d0');
  expect(state()).toBe('paused');
  look(null);
  // A gap of one minute belongs to the same stream, so the stop by hand still holds. The three
  // minutes below end the stream.
  look(OBS, MINUTE);
  expect(state()).toBe('paused');
  look(null);
  look(null, 3 * MINUTE);
  look(OBS);
  expect(state()).toBe('connecting');
});

test('a platform that gave up shows why until the next stream, which tries it again', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { look, state, started, refuseKey } = openChannel();
  look(OBS);
  refuseKey();
  // Each pass lets the wait before the next try run out, then refuses again: with the first try
  // that makes three, after which the platform has failed.
  for (const _ of ['second', 'third']) {
    vi.runOnlyPendingTimers();
    refuseKey();
  }
  look(null);
  look(OBS, MINUTE);
  expect([state(), started.length]).toEqual(['failed', 3]);
  look(null);
  look(null, 3 * MINUTE);
  expect(state()).toBe('failed');
  look(OBS);
  expect(state()).toBe('connecting');
});

test('a platform that gave up in the last stream is no reason to hold the next one', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { look, main, goesLive, refuseKey, state } = openChannel();
  look(OBS);
  goesLive();
  vi.useFakeTimers();
  for (const _ of ['first', 'second', 'third']) {
    refuseKey();
    vi.runOnlyPendingTimers();
  }
  expect(state()).toBe('failed');
  look(null);
  look(null, 3 * MINUTE);
  // The platform is only connecting in this new stream. That it was live in the last one doesn't
  // count, so there is nothing to hold.
  look(OBS);
  look(STAND_IN);
  expect(main().holdingSince).toBe(0);
});

test('only what changes the way to a platform starts it anew', () => {
  const server = 'rtmp://127.0.0.1:1/app';
  const { channel, list, look, started, running } = openChannel({ server });
  look(OBS);
  // A slash at the end gives the same address, and a name is no part of it, so the running FFmpeg
  // stays.
  channel.setDestinations(list([{ server: `${server}/`, name: 'renamed' }]));
  expect(started).toHaveLength(1);
  // The same key, but the platform's own address.
  channel.setDestinations(list([{ server: '', platform: 'joystick' }]));
  channel.setDestinations(list([{ server: '', platform: 'vaughn' }]));
  expect(started.map(address => new URL(address).hostname)).toEqual([
    '127.0.0.1',
    'live.joystick.tv',
    'live-iad.vaughnsoft.net',
  ]);
  channel.setDestinations(list([{ server: '', platform: 'vaughn', enabled: false }]));
  expect(running()).toBe(0);
});

test('each feed has its own platforms, and an unfinished one says what it lacks', () => {
  const server = 'rtmp://127.0.0.1:1/app';
  const { look, state, channel } = openChannel({ server, feed: 'vertical' }, { server, key: '' }, { server });
  look(OBS);
  // The look was for the main feed only, so the vertical platform goes on waiting.
  expect([state(0), state(1), state(2)]).toEqual(['waiting', 'needs_setup', 'connecting']);
  expect(channel.status().destinations[1]!.problems).toEqual(['Add the stream key.']);
  channel.reset();
  expect(state(2)).toBe('waiting');
});

test('video that FFmpeg can’t pass on is told before any try', () => {
  const { look, state, started, channel } = openChannel();
  look({ ...OBS, tracks2: [{ codec: 'H265' }] });
  expect([state(), started.length]).toEqual(['needs_setup', 0]);
  expect(channel.status().destinations[0]!.problems).toEqual(['No HEVC.']);
  // The next look alone clears the problem: no setting has to be saved for the platform to be
  // tried.
  look({ ...OBS, tracks2: [{ codec: 'H264' }] });
  expect(state()).toBe('connecting');
});

test('older media servers say the same in other words', () => {
  const { look, main } = openChannel();
  const old = { ready: true, source: { type: 'rtmpConn' }, tracks: ['H264', 'MPEG-4 Audio'] };
  look({ ready: false, source: null, bytesReceived: 0 });
  // It has sent for some seconds by now.
  look({ ...old, bytesReceived: 1000 });
  expect(main()).toMatchObject({ ready: true, online: true, kbps: 0, tracks: ['H264', 'MPEG-4 Audio'] });
  // 250,000 bytes more in the two seconds between looks are 2,000,000 bits, or 1000 kbps.
  look({ ...old, bytesReceived: 251_000 });
  expect(main().kbps).toBe(1000);
  // It was started anew.
  look({ ...old, bytesReceived: 10 });
  // A count that fell from 251,000 to 10 gives 0, not a negative rate.
  expect(main().kbps).toBe(0);

  // Sound comes first here, so the format can't rest on the order of the tracks.
  const tracks2 = [
    { codec: 'MPEG-4 Audio', codecProps: { sampleRate: 48_000, channelCount: 2 } },
    { codec: 'H264', codecProps: { width: 1920, height: 1080 } },
  ];
  look({ ...OBS, tracks2 });
  expect(main().format).toEqual({
    video: 'H264',
    width: 1920,
    height: 1080,
    audio: 'MPEG-4 Audio',
    sampleRate: 48_000,
    channelCount: 2,
  });
});

test('a hold that runs out is told, an end that the streamer wanted isn’t, and a new name counts at once', () => {
  const { channel, list, told, look, goesLive, refuseKey, end } = openChannel({
    name: 'Old',
    server: SERVER,
  });
  look(OBS);
  goesLive();
  // Renamed while it runs: the drop below is told under the new name, though the program began
  // under the old one.
  channel.setDestinations(list([{ name: 'New', server: SERVER }]));
  refuseKey();
  look(STAND_IN);
  look(STAND_IN, 5 * MINUTE);
  expect(told).toEqual(['Old relay_destination_live', 'New relay_destination_dropped', 'main is over']);
  look(OBS);
  goesLive();
  look(STAND_IN);
  end();
  look(STAND_IN, 6 * MINUTE);
  // Leaves out the three events of the first stream. The second hold was ended by the streamer, so
  // even six minutes later nothing says that it is over.
  expect(told.slice(3)).toEqual(['New relay_destination_live']);
});
