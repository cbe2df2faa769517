/*
 * Runs the engine against a small HTTP server that plays the media server's API, to see when a
 * changed protection is applied and when it has to wait. Tests set the paths and connections in
 * state; the engine reads them by polling, and seen counts starts, changes, due notices and held
 * answers. No program is really run. As the engine polls on timers, the tests wait for a condition
 * and not for a fixed time.
 */
import { mkdtempSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { t } from '../../../src/i18n/node.ts';
import { keeperIn } from '../../../test/keeper.ts';
import { until } from '../../../test/until.ts';
import type { Programs } from '../../lib/programs.ts';
import { createEngine } from './engine.ts';
import { createGatekeeper } from './gate/gatekeeper.ts';

/**
 * The sound is given because the engine compares it with the stream's; the file is empty where a
 * test doesn't care which clip plays.
 */
const CLIP = { file: '', audio: { sampleRate: 48_000, channelCount: 2 } };

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));

/** An engine whose media server is a list of paths and one of connections. */
async function openEngine() {
  const state = {
    paths: [] as object[],
    connections: [] as object[],
    late: null as Promise<void> | null,
    /** It can't be changed while it runs. */
    isOlder: false,
    isRead: false,
    comesBack: true,
  };
  // Counts only go up, so a test compares them with an earlier value or waits for them to leave 0.
  const seen = { starts: 0, due: 0, late: 0, changes: 0 };
  const api = createServer(async (req, res) => {
    // A POST is a change to the running server. The 404 makes the engine stop it and start it
    // again.
    if (req.method === 'POST') {
      res.statusCode = state.isOlder ? 404 : 200;
      if (!state.isOlder) seen.changes++;
      return res.end('{}');
    }
    const isPaths = req.url?.includes('paths');
    // The answer is put together before the wait below, so a held one still tells of the paths as
    // they were when it was asked.
    const answer = JSON.stringify({ items: isPaths ? state.paths : state.connections });
    if (isPaths && state.late) {
      seen.late++;
      await state.late;
    }
    res.end(answer);
  });
  await new Promise<void>(resolve => api.listen(0, '127.0.0.1', resolve));
  // The media server never reports an end and so counts as running; other programs end at once
  // with code 0, so that nothing waits for them.
  const run: Programs['run'] = (program, _args, job) => {
    if (program === 'mediamtx') seen.starts++;
    else queueMicrotask(() => job.onEnd({ code: 0 }));
    return { pid: undefined, end: async () => {} };
  };
  const workDir = mkdtempSync(join(tmpdir(), 'engine-'));
  const engine = createEngine({
    gate: createGatekeeper(keeperIn(workDir)),
    programs: { run },
    tools: { path: name => name, ffmpeg: () => 'ffmpeg' },
    workDir,
    ports: { rtmp: 9, api: (api.address() as AddressInfo).port },
    sourceName: () => 'OBS',
    isBeingRead: () => state.isRead,
    comesBack: async () => state.comesBack,
    t,
    onChange() {},
    onEvent() {},
    onHoldOver() {},
    onBrokeOff() {},
    onTrouble() {},
    onReady() {},
    onKeptOut() {},
    onHungUp() {},
    // Only counted: a test has to call start again itself to have the change made.
    onChangeDue: () => void seen.due++,
  });
  // The engine goes first, so that it stops polling before its API closes.
  onTestFinished(async () => {
    await engine.stop();
    api.closeAllConnections();
    api.close();
  });
  return { engine, state, seen };
}

test('nobody who has just begun to stream is thrown out, by a changed setting or a video', async () => {
  const { engine, state, seen } = await openEngine();
  await engine.start({});
  // An idle connection is somebody about to stream whom no path shows yet, and that alone holds
  // the change back.
  state.connections = [{ state: 'idle', path: '' }];
  await engine.start({ main: CLIP });
  expect(seen).toMatchObject({ starts: 1, changes: 0 });
  await expect.poll(() => engine.isOnline('main')).toBe(true);
  // A platform that reads is no reason to wait.
  state.connections = [{ state: 'read', path: 'live/main' }];
  // With no path online and nobody idle, the same question now gets a no.
  await expect.poll(() => engine.isOnline('main')).toBe(false);
  await until(() => seen.due > 0);
  await until(async () => {
    await engine.start({ main: CLIP });
    return seen.changes > 0;
  });
  // Whoever begins to stream at this moment is let in.
  expect(seen.starts).toBe(1);
  state.isOlder = true;
  await engine.start({});
  // The change was refused, so the second start is the media server being run anew.
  expect(seen.starts).toBe(2);
});

test('a private test takes what stands in for it at once, unless it is being read or would end with it', async () => {
  const { engine, state, seen } = await openEngine();
  await engine.start({});
  // A private test isn't on air, which is what allows a change while somebody streams.
  engine.channel.tell({ type: 'test', until: Date.now() + 60_000, isLive: false });
  state.paths = [{ name: 'live/main', available: true, online: true }];
  state.connections = [{ state: 'publish', path: 'live/main' }];
  await until(() => engine.channel.anyActive());
  // Being read rules a change out before the connections are even asked for.
  state.isRead = true;
  await engine.start({ main: CLIP });
  expect(seen.changes).toBe(0);
  // The clip is chosen but not in force; it still isn't pending, because that is said only of a
  // stream on air.
  expect(engine.status().protectionPending).toBe(false);
  // If the stream wouldn't come back by itself, its publishing connection counts as a reason to
  // wait.
  Object.assign(state, { isRead: false, comesBack: false });
  await engine.start({ main: CLIP });
  expect(seen.changes).toBe(0);
  // Now only an idle connection would be in the way, and there is none.
  state.comesBack = true;
  await until(() => seen.due > 0);
  await engine.start({ main: CLIP });
  expect(seen.changes).toBeGreaterThan(0);

  // From here on it is everybody's.
  engine.channel.tell({ type: 'goLive' });
  const { changes } = seen;
  await engine.start({});
  // On air, taking the protection away has to wait: no further change is made, and the clip in
  // force still protects.
  expect([seen.changes, engine.isProtected()]).toEqual([changes, true]);
});

test('a clip that is chosen in mid-stream is one for the next stream', async () => {
  const { engine, state } = await openEngine();
  await engine.start({ main: { ...CLIP, file: 'old.mp4' } });
  state.paths = [{ name: 'live/main', available: true, online: true }];
  await until(() => engine.channel.anyActive());
  // The clip was in force before the stream began, so the chosen one and the playing one are the
  // same.
  expect(engine.playsOldClip()).toBe(false);
  await engine.start({ main: { ...CLIP, file: 'new.mp4' } });
  // The stream is on air, so the new clip is only noted and the old one stays in force.
  expect(engine.playsOldClip()).toBe(true);
});

test('an answer that comes late brings back no stream that has ended', async () => {
  const { engine, state, seen } = await openEngine();
  const { anyActive } = engine.channel;
  await engine.start({});
  state.paths = [{ name: 'live/main', available: true, online: true }];
  await until(anyActive);
  // Holds back the answer about the paths until the test lets it go.
  const held = Promise.withResolvers<void>();
  state.late = held.promise;
  // From here one poll is under way whose answer still shows the stream as online.
  await until(() => seen.late > 0);
  // Later questions are answered at once, and with no stream.
  [state.late, state.paths] = [null, []];
  engine.endSession();
  await until(() => !anyActive());
  // The old answer arrives only now, after a newer look has begun, and must be dropped.
  held.resolve();
  // Three more round trips give the late answer time to do harm, if it could.
  for (const _ of ['first', 'second', 'third']) {
    await engine.isOnline('main').catch(() => {});
    expect(anyActive()).toBe(false);
  }
});
