/*
 * Drives createUpdates through whole update runs with a fake updater, a fake clock and a stream
 * that a test can switch on and off. The fake records what it was told in `seen`, and tests steer
 * it by changing the feed, sending events and ending a download by hand. Time moves only when a
 * test advances it, so waits of many minutes take none. The last two tests need none of that: they
 * check the failure texts and the thinned log on their own.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createEvents } from '../../lib/events.ts';
import type { ShellEvents, UpdaterEvents } from '../../shell/index.ts';
import { createUpdates } from './index.ts';
import { createUpdaterLog, whyUpdateFailed } from './whyUpdateFailed.ts';

const MINUTE = 60_000;

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** An updater with a feed. Its events come as the real one sends them: a failure also as an event. */
function updaterOf(feed: { version: string | null }) {
  const events = createEvents<UpdaterEvents>('updater');
  // Settles the download that was started last; a second download() replaces it. Until the first
  // one starts, finish() sends its event but has no promise to settle.
  let end: { done: () => void; fail: (error: Error) => void } | null = null;
  const seen = { installOnQuit: true, downloads: 0, installed: 0 };
  return {
    feed,
    seen,
    emit: events.emit,
    /** The running download succeeds, or fails with this message. */
    async finish(failure?: string) {
      // The event goes out before the promise settles, so the code under test hears of one failure
      // twice and must count it once.
      if (failure) {
        const error = new Error(failure);
        events.emit('error', error);
        end?.fail(error);
      } else {
        events.emit('downloaded', { version: feed.version ?? '' });
        end?.done();
      }
      // Advancing by nothing still lets waiting promise callbacks run, so the caller's next
      // expectation sees their result.
      await vi.advanceTimersByTimeAsync(0);
    },
    updater: {
      on: events.on,
      setLog() {},
      setInstallOnQuit(on: boolean) {
        seen.installOnQuit = on;
      },
      async check() {
        events.emit('checking');
        if (feed.version) events.emit('available', { version: feed.version });
        else events.emit('none');
      },
      download() {
        seen.downloads++;
        return new Promise<void>((done, fail) => {
          end = { done, fail };
        });
      },
      // A cancelled download only rejects; unlike finish() with a failure, it sends no error
      // event.
      cancelDownload: () => end?.fail(new Error('cancelled')),
      quitAndInstall: () => void seen.installed++,
    },
  };
}

async function installed({ version = null as string | null, live = false, manual = false } = {}) {
  const shellEvents = createEvents<ShellEvents>('app');
  // Kept in an object that isLive and endsStream read at each call, so a test can begin or end the
  // stream halfway.
  const stream = { live };
  const openExternal = vi.fn(async () => {});
  const updates = createUpdates({
    shell: {
      app: { version: '1.0.0', storeCopy: false },
      mac: manual ? { chip: () => 'arm64' } : null,
      on: shellEvents.on,
      openExternal,
    } as never,
    broadcast: vi.fn(),
    scripts: () => [],
    cloudUrl: () => 'https://service.test',
    isLive: () => stream.live,
    endsStream: () => stream.live,
    rules: () => ({ paused: [], waiting: [] }),
    t: text => text,
    pretended: '',
  });
  const feed = updaterOf({ version });
  updates.attach(feed.updater, { manual });
  // Lets the first look at the feed run. Tests therefore start with its result in place and don't
  // call check() for it.
  await vi.advanceTimersByTimeAsync(0);
  return { updates, stream, openExternal, ...feed, app: () => updates.snapshot().app };
}

describe('quietly', () => {
  it('downloads what it finds and installs it at a close without a stream', async () => {
    const { updates, app, seen, finish, emit } = await installed({ version: '1.1.0' });
    expect(app()).toMatchObject({ status: 'downloading', version: '1.1.0' });
    // The percentage is cut, not rounded: 41.9 shows as 41, where rounding would give 42.
    emit('progress', { percent: 41.9 });
    expect(app().percent).toBe(41);
    await finish();
    expect(app()).toMatchObject({ status: 'ready', percent: 100, installing: false });
    // A close without a stream leaves installing to the quit itself, so quitAndInstall isn't
    // called and `installed` stays 0.
    updates.beforeClose();
    expect(seen).toMatchObject({ installOnQuit: true, installed: 0 });
    updates.stop();
  });

  it('waits for the end of a stream, and gives way to one that begins', async () => {
    const { updates, stream, app, seen, emit } = await installed({ version: '1.1.0', live: true });
    expect(app().status).toBe('available');
    stream.live = false;
    // Nothing tells of the stream's end here; within a minute the waiting version is picked up
    // without a new press.
    await vi.advanceTimersByTimeAsync(MINUTE);
    expect(app().status).toBe('downloading');
    stream.live = true;
    // The progress event is where the running download meets the new stream and is cancelled. The
    // rejection that follows must not look like a failure, hence the empty error, and the
    // percentage returns to 0 because the next download starts over.
    emit('progress', { percent: 50 });
    await vi.advanceTimersByTimeAsync(0);
    expect(app()).toMatchObject({ status: 'available', percent: 0, error: '' });
    stream.live = false;
    await vi.advanceTimersByTimeAsync(MINUTE);
    expect([app().status, seen.downloads]).toEqual(['downloading', 2]);
    updates.stop();
  });

  it('never installs at a shutdown or during a stream, and decides only once', async () => {
    // The first case is a shutdown without a stream, the second an ordinary close while live. Each
    // must switch installing off.
    for (const [live, close] of [
      [false, { shutdown: true }],
      [true, {}],
    ] as const) {
      const { updates, stream, seen, finish } = await installed({ version: '1.1.0' });
      await finish();
      stream.live = live;
      updates.beforeClose(close);
      // The second close comes under conditions that would allow installing. It must not reverse
      // what the first one decided.
      stream.live = false;
      updates.beforeClose();
      expect(seen.installOnQuit).toBe(false);
      updates.stop();
    }
    // A download that ends while the app closes comes too late.
    const { updates, seen, finish } = await installed({ version: '1.1.0' });
    updates.beforeClose({ shutdown: true });
    await finish();
    expect(seen.installOnQuit).toBe(false);
    updates.stop();
  });

  it('tells of the third failure in a row, and keeps trying', async () => {
    const { updates, app, seen, finish } = await installed({ version: '1.1.0' });
    // Failures one and two stay quiet and are followed by waits of 10 and 20 minutes. Checking one
    // minute before the end and again at the end pins each wait from both sides.
    for (const wait of [10, 20]) {
      await finish('socket hang up');
      expect(app()).toMatchObject({ status: 'available', error: '' });
      await vi.advanceTimersByTimeAsync((wait - 1) * MINUTE);
      expect(app().status).toBe('available');
      await vi.advanceTimersByTimeAsync(MINUTE);
      expect(app().status).toBe('downloading');
    }
    await finish('socket hang up');
    expect(app()).toMatchObject({ status: 'error', error: 'The download stopped. Press Try again.' });
    // The third failure is shown, yet another try still follows after 30 minutes. That makes four
    // downloads: the first one and three retries.
    await vi.advanceTimersByTimeAsync(29 * MINUTE);
    expect(app().status).toBe('error');
    await vi.advanceTimersByTimeAsync(MINUTE);
    expect([app().status, seen.downloads]).toEqual(['downloading', 4]);
    updates.stop();
  });

  it('drops a version that the feed took back, and replaces one that was overtaken', async () => {
    const { updates, feed, app, seen, finish } = await installed({ version: '1.1.0' });
    await finish();
    // 1.1.0 is already downloaded when 1.2.0 appears, so being ready must not stop a newer version
    // from being fetched.
    feed.version = '1.2.0';
    await updates.check();
    expect(app()).toMatchObject({ status: 'downloading', version: '1.2.0' });
    await finish();
    // A feed that is being replaced may answer with its older state.
    feed.version = '1.1.0';
    await updates.check();
    expect(app()).toMatchObject({ status: 'ready', version: '1.2.0' });
    // An older version is ignored, but no version at all counts as taken back: the finished
    // download is dropped and a later close must not install it.
    feed.version = null;
    await updates.check();
    expect(app()).toMatchObject({ status: 'current', version: '' });
    updates.beforeClose();
    expect(seen.installOnQuit).toBe(false);
    updates.stop();
  });
});

describe('asked by the streamer', () => {
  it('takes over a quiet download and installs as soon as it is done', async () => {
    const { updates, app, seen, finish } = await installed({ version: '1.1.0' });
    // The press answers at once, while the quiet download is still running. It is remembered in
    // updateAsked, which is cleared when the install takes its place.
    expect(await updates.update({})).toEqual({ ok: true });
    expect(app().updateAsked).toBe(true);
    await finish();
    expect(app()).toMatchObject({ installing: true, updateAsked: false });
    // `installing` is set a moment before the updater is called, so the call is seen only after
    // pending work has run.
    await vi.advanceTimersByTimeAsync(0);
    expect(seen.installed).toBe(1);
    updates.stop();
  });

  it('can try again when the installer did not start', async () => {
    const { updates, app, seen, finish, emit } = await installed({ version: '1.1.0' });
    await finish();
    await updates.update({});
    await vi.advanceTimersByTimeAsync(0);
    // A failed start is told by an event alone, after update() has already answered. The status
    // goes back to ready, so the next press installs the same file without a new download.
    emit('error', new Error('spawn EACCES'));
    expect(app()).toMatchObject({
      status: 'ready',
      installing: false,
      installError: expect.stringContaining("couldn't start"),
    });
    await updates.update({});
    await vi.advanceTimersByTimeAsync(0);
    expect(seen.installed).toBe(2);
    // As macOS says it of a copy on the disk image.
    emit('error', new Error('Cannot update while running on a read-only volume.'));
    // The wording depends on the failure: a copy that can't be replaced where it lies needs
    // moving, and trying again wouldn't help.
    expect(app().installError).toContain('Applications folder');
    updates.stop();
  });

  it('goes on while live, but installs then only with a yes', async () => {
    const { updates, app, seen, finish, emit } = await installed({ version: '1.1.0', live: true });
    await updates.update({});
    // In a quiet download this event during a stream would cancel it. One that the streamer asked
    // for goes on.
    emit('progress', { percent: 30 });
    expect(app().status).toBe('downloading');
    // The first press carried no liveOk, so the finished download waits as ready. A second press
    // without it is refused, and only one with it installs.
    await finish();
    expect(app()).toMatchObject({ status: 'ready', installing: false });
    expect(await updates.update({})).toEqual({
      ok: false,
      error: "You're live: update after your stream.",
    });
    expect(await updates.update({ liveOk: true })).toEqual({ ok: true });
    await vi.advanceTimersByTimeAsync(0);
    expect(seen.installed).toBe(1);
    updates.stop();
  });

  // Runs with and without a stream. The press carries liveOk, so the outcome must be the same in
  // both.
  it.each([true, false])('looks again once when the file is gone, and keeps the press', async live => {
    const { updates, feed, app, seen, finish } = await installed({ version: '1.1.0', live });
    await updates.update({ liveOk: true });
    feed.version = '1.2.0';
    // A 404 can mean that the feed has moved on, so it is read again at once, without the
    // 10-minute wait. Here it names 1.2.0, and the press carries over to that download.
    await finish('HTTP 404');
    expect(app()).toMatchObject({ status: 'downloading', version: '1.2.0', updateAsked: true });
    // A second 404 ends in an error and drops the press, which keeps a missing file from causing
    // an endless round of looking and downloading.
    await finish('HTTP 404');
    expect(app()).toMatchObject({ status: 'error', updateAsked: false });
    expect(seen.downloads).toBe(2);
    updates.stop();
  });

  it('opens the download page where the app cannot replace itself', async () => {
    // A manual copy stops at available. The press opens a page whose address carries the chip,
    // here arm64, and the updater is neither asked to download nor left to install at quit.
    const { updates, app, seen, openExternal } = await installed({ version: '1.1.0', manual: true });
    expect(app().status).toBe('available');
    expect(await updates.update({})).toEqual({ ok: true, opened: true });
    expect(openExternal).toHaveBeenCalledWith('https://service.test/download/mac?arch=arm64');
    expect(seen).toMatchObject({ downloads: 0, installOnQuit: false });
    updates.stop();
  });
});

it('says in plain words why an update failed', () => {
  // The second case has its reason only in `code`, the third only in lower case in the message.
  // ENOSPC is matched with case, so 'enospc' falls through to the general text for a download. A
  // null failure must also give a sentence.
  const failures: [error: unknown, stage: 'check' | 'download', says: string][] = [
    [
      new Error('net::ERR_INTERNET_DISCONNECTED'),
      'check',
      "Couldn't reach the update server. Check your internet connection. Sendaro tries again later.",
    ],
    [
      Object.assign(new Error('x'), { code: 'ENOSPC' }),
      'check',
      "There isn't enough free space on this drive to download the update.",
    ],
    [new Error('enospc'), 'download', 'The download stopped. Press Try again.'],
    [
      new Error('sha512 mismatch'),
      'download',
      'The download came through damaged. Press Try again to fetch it fresh.',
    ],
    [null, 'check', "Couldn't check for updates. Sendaro tries again later."],
  ];
  for (const [error, stage, says] of failures) expect(whyUpdateFailed(error, stage)).toBe(says);
});

it('writes one log line for each change of outcome', () => {
  const { updaterLogger, report } = createUpdaterLog();
  // This array grows with each later call, so it can be taken before anything is logged.
  const lines = vi.spyOn(console, 'log').mock.calls;
  const warn = vi.spyOn(console, 'warn');
  // Three rounds with the same result give a single line, and the lines that announce a check give
  // none.
  for (let minute = 0; minute < 3; minute++) {
    updaterLogger.info('Checking for update');
    updaterLogger.info('Update for version 1.0.0 is not available (latest version: 1.0.0)');
  }
  // The same failure by two routes: a string with doubled prefixes and a stack, then an Error.
  // Both come down to 'read ECONNRESET', and the fake clock stands still between them, so only one
  // warning is written.
  updaterLogger.error('Error: Error: read ECONNRESET\n at x');
  report(new Error('read ECONNRESET'));
  // Being up to date is written a second time because the failure came between.
  updaterLogger.info('Update for version 1.0.0 is not available');
  updaterLogger.info('Found version 1.1.0 (url: a.exe)');
  expect(lines.map(([line]) => line)).toEqual([
    '[updater] up to date (1.0.0)',
    '[updater] up to date (1.0.0)',
    '[updater] new version found (1.1.0)',
  ]);
  expect(warn).toHaveBeenCalledTimes(1);
});
