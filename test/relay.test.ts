import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest';
import type { DestinationPatch, RelayStatus } from '#shared/contract/relay.ts';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { TRIAL } from '../desktop/features/relay/pusher/optionsTrial.ts';
import { orElse } from '../desktop/lib/guard.ts';
import { connectPage, type TestPage } from './livePage.ts';
import { type RunningServer, startServer } from './server.ts';
import { type ObsStandIn, startObs } from './services/obs.ts';
import { type PlatformStandIn, startPlatform } from './services/platform.ts';
import { startStreamDeck } from './services/streamDeck.ts';
import { canStream, type Streaming, startStreaming } from './services/streamer.ts';
import { until } from './until.ts';

let app: RunningServer;
let page: TestPage;
let obs: ObsStandIn;
let one: PlatformStandIn;
let other: PlatformStandIn;
let streaming: Streaming | null = null;

const status = async (): Promise<RelayStatus> => (await app.request('GET /api/relay/status')).status;
const reached = (look: (status: RelayStatus) => unknown) => until(async () => look(await status()), 50);
/**
 * Undefined once the destination has been removed.
 */
const stateOf = async (id: string) => (await status()).destinations.find(each => each.id === id)?.state;
const save = (relay: object) => app.request('POST /api/settings', { relay });
/**
 * The texts of all alerts that the page has received since it connected. The list only grows, so
 * tests look at its last entry or compare its length.
 */
const alerts = () => page.of('relayAlert').map(({ text }) => text);

async function add(patch: DestinationPatch) {
  // The same route changes a destination that exists if the patch carries its id, which is how a
  // wrong key is corrected below.
  const answer = await app.request('POST /api/relay/destinations', patch);
  return answer.destination.id;
}
async function stream(options?: Parameters<typeof startStreaming>[1]) {
  // There is room for one sender only. Call `crash` before the next `stream`, or the earlier
  // sender can't be stopped any more.
  streaming = startStreaming((await status()).ingest.main, options);
}
/** It takes some seconds until the app counts a platform as live, and a stream that none had isn't held. */
const liveAll = () => reached(now => now.destinations.every(({ state }) => state === 'live'));
async function crash() {
  await streaming?.stop();
  streaming = null;
}
/**
 * Two readings of this tell whether the media server was restarted in between.
 */
const mediaServer = () => Number(readFileSync(join(app.userData, 'relay', 'mediamtx.pid'), 'utf8'));
const isAlive = (pid: number) => {
  try {
    // Signal 0 ends nothing: it only asks whether the process exists, and throws if it doesn't.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

/** How every program of this PC was started, as all others may read it. */
const startedPrograms = () =>
  readdirSync('/proc')
    .filter(name => /^\d+$/.test(name))
    .map(pid => orElse('', () => readFileSync(`/proc/${pid}/cmdline`, 'utf8')))
    .join('\n');

/** FFmpeg 9 is told its keys where others can read them, or it would forget them. */
function isForgetful() {
  // Asks the ffmpeg that is installed here instead of trusting a version number. The file is
  // passed by its bare name, which works because ffmpeg is started in the same folder.
  writeFileSync(join(app.userData, 'trial.txt'), TRIAL.options);
  return TRIAL.isForgotten(
    execFileSync('ffmpeg', TRIAL.args('trial.txt'), { cwd: app.userData, encoding: 'utf8' }),
  );
}

const STOPPED = { outputActive: false, outputState: 'OBS_WEBSOCKET_OUTPUT_STOPPED' };

describe.skipIf(!canStream)('what OBS sends to this PC', () => {
  beforeAll(async () => {
    [one, other, obs] = await Promise.all([startPlatform(), startPlatform({ secure: true }), startObs()]);
    // Must not occur anywhere else, since tests search the command lines, the page's frames and
    // the status for it.
    one.state.key = 'a-key-that-nobody-else-has';
    app = await startServer({ withTools: true });
    page = await connectPage(app.port);
    const link = { enabled: true, host: '127.0.0.1', port: obs.port, password: obs.state.password };
    const types = ['relay_destination_dropped', 'relay_destination_reconnected'];
    // One action for both triggers. Its log line names the trigger, the platform and the error,
    // and a test reads these lines back from the history.
    const triggers = types.map(type => ({ id: type, type, params: {} }));
    const events = [{ id: 's', type: 'log', text: '{trigger.type} {relayDestination}: {relayError}' }];
    // The relay gets its place but isn't enabled, because the first test expects to find it off.
    await app.request('POST /api/settings', {
      actions: { obs: link, items: [{ id: 'a', name: 'Tell', triggers, events }] },
      relay: { where: 'pc' },
    } as SettingsPatch);
    // One is added first and so is `destinations[0]`, which a test below relies on.
    await add({ platform: 'custom', name: 'One', server: one.server, key: one.state.key });
    await add({ platform: 'custom', name: 'Other', server: other.server, key: other.state.key });
    await reached(now => now.obsConnected);
  });
  afterEach(async () => {
    // With protection on, the platforms stay live after a crash, so a test that leaves a stream
    // held has to end that itself, or the wait below finds them still live.
    await crash();
    await until(() => !one.isLive() && !other.isLive());
  });
  afterAll(async () => {
    page.socket.close();
    await app.end();
    await Promise.all([one.stop(), other.stop(), obs.stop()]);
  });

  test('the relay is off until it is switched on, and twenty saves start it once', async () => {
    expect(await status()).toMatchObject({ enabled: false, running: false, toolsPresent: true });
    // All at once, so that they overlap while the relay is still starting.
    await Promise.all(Array.from({ length: 20 }, () => save({ enabled: true })));
    await reached(now => now.running);
    const pid = mediaServer();
    await save({ protectionHoldMin: 4 });
    // 4 minutes of 60,000 ms each. The pid from before the save must still be the same after it: a
    // new hold time may not restart the media server.
    await reached(now => now.holdMs === 240_000);
    expect(mediaServer()).toBe(pid);
    expect((await status()).destinations.map(({ state }) => state)).toEqual(['waiting', 'waiting']);
    // No right at all for the group or for others. A mode of 0o600 gives 0 here, while 0o644 would
    // leave 0o044. The file holds the login for the media server's API.
    expect(statSync(join(app.userData, 'relay', 'mediamtx.yml')).mode & 0o077).toBe(0);
  });

  test('one platform that refuses the key costs the others nothing', async () => {
    const refusing = await startPlatform();
    const id = await add({ platform: 'facebook', name: 'Wrong', server: refusing.server, key: 'wrong-key' });
    await stream();
    await until(() => one.isLive() && other.isLive());
    await reached(now => now.destinations.find(each => each.id === id)?.error?.kind === 'key_rejected');
    expect([one.isLive(), other.isLive(), refusing.isLive()]).toEqual([true, true, false]);
    // Shows that the command lines of the senders can be found at all. Without this, the search
    // for the key in the next line could come up empty for the wrong reason. The list is read from
    // /proc, so it needs Linux.
    expect(startedPrograms()).toContain(one.server.replace('/app', '/'));
    // The key may be seen there exactly when this ffmpeg can't take it any other way.
    expect(startedPrograms().includes(one.state.key)).toBe(isForgetful());

    // Corrected, it starts at once.
    await app.request('POST /api/relay/destinations', { id, key: refusing.state.key });
    await until(refusing.isLive);
    // The first argument is the route by its pattern, the last one the path that is really called.
    await app.request('DELETE /api/relay/destinations/:id', {}, `/api/relay/destinations/${id}`);
    await until(() => !refusing.isLive());
    await refusing.stop();

    // A line that breaks comes back by itself.
    await reached(now => now.destinations.every(({ state }) => state === 'live'));
    const { started } = one.seen;
    one.drop();
    // Being live isn't enough, as the app's side may not have noticed the drop yet. Only a further
    // start proves a new connection.
    await until(() => one.seen.started > started && one.isLive());
    // One start in all: Other kept its connection while One lost its own.
    expect(other.seen.started).toBe(1);
    await until(() => alerts().at(-1) === 'One is live again.');
    const { history } = await app.request('GET /api/actions/history');
    // The newest entry comes first. Coming back has no error, so that line ends after the colon
    // and a blank.
    expect(history.map(({ steps }) => steps[0]?.text)).toEqual([
      'relay_destination_reconnected One: ',
      'relay_destination_dropped One: One closed the connection.',
    ]);
    expect(JSON.stringify([page.frames, await status()])).not.toContain(one.state.key);
    // The folder has to become empty while the stream is still running, not just after its end.
    await until(() => readdirSync(join(app.userData, 'relay', 'sending')).length === 0);
  });

  test('a key of the Stream Deck takes one platform out of a running stream, and back in', async () => {
    const kick = await startPlatform();
    await add({ platform: 'kick', server: kick.server, key: kick.state.key });
    const deck = await startStreamDeck({ port: app.port });
    const shows = (words: string) =>
      until(async () => {
        // Each round looks at the deck anew before it compares the words.
        await deck.look();
        return deck.says('platform-kick') === words;
      });
    await shows('Kick Ready');
    await stream();
    await shows('Kick Live');
    // While live, the first press only asks for confirmation, and the platform must still be
    // receiving. The second press takes it out.
    expect(await deck.pressOnce('platform-kick')).toEqual({ confirm: true });
    expect(kick.isLive()).toBe(true);
    await deck.pressOnce('platform-kick');
    await until(() => !kick.isLive());
    await shows('Kick Off');
    expect(one.isLive()).toBe(true);
    await deck.press('platform-kick');
    await until(kick.isLive);

    const { destinations } = await status();
    const { id = '' } = destinations.find(({ platform }) => platform === 'kick') ?? {};
    // A destination that stayed behind without its platform would never be live, and later tests
    // wait until every one of them is.
    await app.request('DELETE /api/relay/destinations/:id', {}, `/api/relay/destinations/${id}`);
    await Promise.all([deck.stop(), kick.stop()]);
  });

  test('an OBS that is gone without a word is named as what ended the stream', async () => {
    await stream();
    await reached(now => now.destinations.every(({ state }) => state === 'live'));
    // `quit` leaves without a goodbye, and so the app blames OBS once the stream breaks off.
    // `close` below is the ordinary way out and must not bring an alert.
    obs.quit();
    await crash();
    await until(() => alerts().at(-1) === 'OBS closed or crashed, so your stream ended.');
    obs.open();
    await reached(now => now.obsConnected);

    // Whoever closes it knows.
    const { length } = alerts();
    await stream();
    await liveAll();
    obs.close();
    await reached(now => !now.obsConnected);
    await crash();
    // The app has dealt with the end of the stream by now, so an alert would be in the list
    // already.
    await reached(now => now.destinations.every(({ state }) => state === 'waiting'));
    expect(alerts()).toHaveLength(length);
    // The tests that follow need OBS to be connected again.
    obs.open();
    await reached(now => now.obsConnected);
  });

  test('a platform can be left out of one stream', async () => {
    await stream();
    await until(() => one.isLive() && other.isLive());
    const { id = '' } = (await status()).destinations[0] ?? {};
    await app.request('POST /api/relay/destinations/:id/stop', {}, `/api/relay/destinations/${id}/stop`);
    await until(() => !one.isLive());
    // Paused is a state of its own, and the other platform goes on receiving.
    expect([await stateOf(id), other.isLive()]).toEqual(['paused', true]);
    await app.request('POST /api/relay/destinations/:id/start', {}, `/api/relay/destinations/${id}/start`);
    await until(one.isLive);

    // A stand-in that is changed throws out whoever streams: it waits.
    const running = mediaServer();
    // Saved during a stream, protection only waits, and it takes effect after the crash below. It
    // stays on for the tests that follow.
    await save({ protection: true });
    await reached(now => now.protectionPending);
    expect(one.isLive()).toBe(true);
    await crash();
    await reached(now => now.feeds.main.ready && !now.feeds.main.online);
    // OBS may stream again at once: nobody was away in between.
    expect([mediaServer(), (await status()).protectionPending]).toEqual([running, false]);
  });

  test('with protection, OBS may crash and come back into the same connections', async () => {
    await stream();
    await liveAll();
    const { started } = one.seen;

    await crash();
    await reached(now => now.feeds.main.holdingSince > 0);
    const held = one.bytes();
    // More bytes keep coming although nobody streams, so something else is filling the connection.
    await until(() => one.bytes() > held);

    // Other sound can't take the stand-in's place.
    await stream({ sampleRate: 44_100 });
    await until(() => alerts().at(-1)?.startsWith('OBS is back with other sound settings'));
    // The status, the alert and the stored notification all carry the same words.
    expect((await status()).keptOut).toBe(alerts().at(-1));
    const { notifications } = await app.request('GET /api/notifications');
    expect(notifications).toContainEqual(expect.objectContaining({ kind: 'drop', body: alerts().at(-1) }));
    // OBS changes them only while it doesn't stream.
    obs.tell('StreamStateChanged', STOPPED);
    await crash();
    await stream();
    await reached(now => now.feeds.main.online);
    // The number of starts is the one from before the crash: the platform had a single connection
    // through the crash, the stream that was kept out and the return.
    expect([one.seen.started, one.isLive(), (await status()).keptOut]).toEqual([started, true, null]);

    // An ordinary end is told by OBS, and nobody is held.
    obs.tell('StreamStateChanged', STOPPED);
    await crash();
    await until(() => !one.isLive() && !other.isLive());
    // The same cut as before, but OBS has said that it stopped, so no hold begins.
    expect((await status()).feeds.main.holdingSince).toBe(0);
  });

  test('whom the stand-in keeps out gets in once protection is off', async () => {
    await stream();
    await liveAll();
    await crash();
    await reached(now => now.feeds.main.holdingSince > 0);
    await stream({ sampleRate: 44_100 });
    // The stream isn't started again after this: the sender that was kept out must get in by
    // itself.
    await save({ protection: false });
    await reached(now => now.feeds.main.online);
    await until(one.isLive);
    await crash();
    // Later tests count on protection. It is saved after the crash, when no stream is in its way.
    await save({ protection: true });
    await reached(now => now.running && !now.feeds.main.online);
  });

  test('a stream whose end nobody tells the app is ended by hand', async () => {
    await stream();
    await liveAll();
    await crash();
    await reached(now => now.feeds.main.holdingSince > 0);
    await app.request('POST /api/relay/end');
    await until(() => !one.isLive() && !other.isLive());
  });

  test('a stream that doesn’t fit the stand-in gets in without it', async () => {
    // The same sound settings as in the test where a stream was kept out, but here no stream is
    // being held. Nothing would be lost by letting it in, so protection steps aside instead.
    await stream({ sampleRate: 44_100 });
    await reached(now => now.protectionSuspended);
    await until(one.isLive);
    expect((await status()).protectionSuspended).toMatch(/^OBS's audio setup didn't match/);

    // Once it fits again, protection is back, for what comes after this stream.
    await crash();
    await reached(now => !now.feeds.main.online);
    await stream();
    await reached(now => now.protectionPending && !now.protectionSuspended);
  });

  test('OBS keeps its own settings while another program is in the way, and no longer', async () => {
    await save({ enabled: false, obsMode: 'main' });
    await reached(now => !now.running && !now.obsPointed);
    // The port on which the media server takes the stream, read while the relay is off so that
    // another program can sit on it.
    const port = Number(new URL((await status()).ingest.server.replace('rtmp', 'http')).port);
    const stranger = createServer(socket => socket.destroy());
    // The media server takes a moment to let go of it.
    await until(() => once(stranger.listen(port, '127.0.0.1'), 'listening'));
    await save({ enabled: true });
    // OBS must not be pointed at a port that answers for somebody else, so the app leaves its
    // settings alone and says why.
    await reached(now => now.obsNote.startsWith("Sendaro can't take your stream yet"));
    stranger.close();
    // Nothing is saved in between: the app has to notice by itself that the port is free.
    await reached(now => now.running && now.obsPointed);
  });

  test('a killed media server comes back, and the quit leaves nothing behind', async () => {
    await stream();
    await liveAll();
    const killed = mediaServer();
    // SIGKILL can't be caught, so the media server has no chance to clean up or say goodbye.
    process.kill(killed, 'SIGKILL');
    await until(() => alerts().some(text => text.startsWith('Sending your stream stopped unexpectedly')));
    // Both are needed: the status may still say `running` for a moment after the kill, with the
    // old pid in the file.
    await reached(now => now.running && mediaServer() !== killed);
    await until(() => one.isLive() && other.isLive());
    const told = page.of('notification').map(({ notification }) => notification.title);
    expect(told).toContain('Your stream broke off');
    const { notifications } = await app.request('GET /api/notifications');
    // The page is told at once, but the stored list doesn't keep this notification.
    expect(notifications.map(({ title }) => title)).not.toContain('Your stream broke off');
    const pid = mediaServer();
    // This has to remain the last test, as the app is gone afterwards.
    await app.stop();
    expect(isAlive(pid)).toBe(false);
    await until(() => !one.isLive() && !other.isLive());
  });
});
