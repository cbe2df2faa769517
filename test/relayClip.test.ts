/*
 * Tests the clip that fills a stream while OBS sends nothing: how it is made from an upload,
 * remade when OBS changes, refused, removed, and kept on a shelf. What the app says is compared
 * with the files in its relay folder and with what the media server itself reports. All tests
 * share one app with protection on, and the clip passes from one to the next: the second test
 * makes it, the third expects it to survive bad uploads, and the fourth removes it.
 */
import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { type RunningServer, startServer } from './server.ts';
import { type ObsStandIn, startObs } from './services/obs.ts';
import { startPlatform } from './services/platform.ts';
import { canStream, startStreaming } from './services/streamer.ts';
import { until } from './until.ts';

let app: RunningServer;
let obs: ObsStandIn;

const status = async (): Promise<RelayStatus> => (await app.request('GET /api/relay/status')).status;
const reached = (look: (status: RelayStatus) => unknown) => until(async () => look(await status()), 50);
const save = (relay: object) => app.request('POST /api/settings', { relay });

/** As a page sends a file. */
async function upload(path: string, name: string, body: BodyInit) {
  // The file is the raw body, so its name travels in a header. It is encoded because a header
  // can't carry every character that a file name may have.
  const answer = await fetch(app.address + path, {
    method: 'POST',
    headers: { 'content-type': 'application/octet-stream', 'x-filename': encodeURIComponent(name) },
    body,
  });
  return { code: answer.status, ...(await answer.json()) };
}
const picture = (colour: string) => {
  // ffmpeg draws a single frame of one colour and writes it as a PNG to its output, so no picture
  // has to be kept with the tests.
  const args = ['-v', 'error', '-f', 'lavfi', '-i', `color=${colour}:s=320x180`, '-frames:v', '1'];
  return execFileSync('ffmpeg', [...args, '-f', 'image2pipe', '-c:v', 'png', '-']);
};
/**
 * Finished clips and uploads only. The folder also holds files of the media server, which would
 * upset the counts.
 */
const files = () => readdirSync(join(app.userData, 'relay')).filter(name => /^(?:brb-|upload)/.test(name));

/** What stands in for the stream, as the media server has it. */
async function standIn() {
  const config = readFileSync(join(app.userData, 'relay', 'mediamtx.yml'), 'utf8');
  // The address and login of the API are read from the media server's own config. The pattern for
  // the login needs `pass` in the line right after `user`.
  const [, address] = /apiAddress: "(.+)"/.exec(config)!;
  const [, user, pass] = /user: "(.+)"\n *pass: "(.+)"/.exec(config)!;
  const answer = await fetch(`http://${address}/v3/config/paths/get/live/main`, {
    headers: { authorization: `Basic ${btoa(`${user}:${pass}`)}` },
  });
  return (await answer.json()).alwaysAvailableFile;
}

describe.skipIf(!canStream)('the clip that stands in for the stream', () => {
  beforeAll(async () => {
    obs = await startObs();
    // Set before the app starts, so that it finds this size and rate when it first asks OBS.
    Object.assign(obs.state.video, { outputWidth: 640, outputHeight: 360, fpsNumerator: 30 });
    app = await startServer({ withTools: true });
    await app.request('POST /api/settings', {
      actions: { obs: { enabled: true, host: '127.0.0.1', port: obs.port, password: obs.state.password } },
      relay: { where: 'pc', enabled: true, protection: true },
    });
    await reached(now => now.obsConnected && now.running && now.brb.obsOutput);
  });
  afterAll(async () => {
    await app.end();
    await obs.stop();
  });

  test('the streamer can end a stream that only the clip still fills', async () => {
    const { server, state, stop } = await startPlatform();
    await app.request('POST /api/relay/destinations', { platform: 'custom', server, key: state.key });
    const streaming = startStreaming((await status()).ingest.main);
    await reached(now => now.destinations[0]?.state === 'live');
    await streaming.stop();
    // The clip fills the stream from here on, as the sender stopped and OBS said nothing.
    await reached(now => now.feeds.main.holdingSince);
    // OBS is open again, and sends nothing.
    await app.request('POST /api/obs/stream/stop');
    expect((await status()).feeds.main.holdingSince).toBe(0);
    await stop();
  });

  test('a picture becomes the clip, whatever is saved meanwhile, and follows OBS', async () => {
    // The answer comes when the work has begun, not when the clip is ready, so the saves below
    // fall into the making of it.
    expect(await upload('/api/relay/brb', 'Back soon.png', picture('red'))).toMatchObject({ started: true });
    // Each save cleans up what nobody needs.
    for (const protectionHoldMin of [3, 4, 5]) await save({ protectionHoldMin });
    await reached(now => now.brb.ready && !now.brb.job);
    expect((await status()).brb).toMatchObject({ name: 'Back soon.png', stale: false, sourceKept: true });
    // Polled, since the media server may take up the new file a little after the status calls it
    // ready.
    await expect.poll(standIn).toMatch(/brb-\d+\.mp4$/);

    const { at } = (await status()).brb;
    obs.state.profile.set('Audio/ChannelSetup', 'Mono');
    // The changed profile alone would go unnoticed: this event is what tells the app.
    obs.tell('CurrentProfileChanged', { profileName: 'Untitled' });
    // A new `at` shows that the clip was made again, and the one channel that it follows the mono
    // setting.
    await reached(now => now.brb.at !== at && now.brb.made?.channelCount === 1);
    // Two files as before a remake: the clip that was replaced must not stay behind.
    await expect.poll(files).toHaveLength(2);
    const clip = await fetch(`${app.address}/api/relay/brb/file`);
    expect([clip.status, clip.headers.get('cache-control')]).toEqual([200, 'no-store']);
    // Reads the body to its end, so that the connection isn't left open.
    await clip.arrayBuffer();
  });

  test('what can’t be a clip is refused, and the one in use stays', async () => {
    const before = (await status()).brb.at;
    // Refused by its kind right away. The next upload has a fitting name, so it is accepted and
    // fails only when the clip is made.
    expect(await upload('/api/relay/brb', 'notes.txt', 'text')).toMatchObject({
      code: 400,
      error: 'Pick a video (MP4, MOV, MKV, WebM) or an image (PNG, JPG).',
    });
    await upload('/api/relay/brb', 'broken.mp4', 'no video at all');
    await reached(now => now.brb.job?.state === 'error');
    // The same `at` as before: the failed attempt hasn't touched the clip in use.
    expect((await status()).brb).toMatchObject({ at: before, ready: true });
    await expect.poll(files).toHaveLength(2);
  });

  test('a clip that is removed while it is made stays away', async () => {
    await upload('/api/relay/brb', 'other.png', picture('blue'));
    expect(await upload('/api/relay/brb', 'third.png', picture('green'))).toMatchObject({
      error: 'A clip is already being made. Wait for it to finish.',
    });
    // Comes while the blue picture is still being made. That work must not put its clip in place
    // afterwards.
    await app.request('DELETE /api/relay/brb');
    expect((await status()).brb).toMatchObject({ name: '', ready: false, job: null });
    await expect.poll(files).toEqual([]);
    // The media server has to let go of the clip too, as its file no longer exists.
    await expect.poll(standIn).not.toContain('brb-');
  });

  test('the shelf keeps clips to choose from', async () => {
    const { clips } = await upload('/api/brb-library', '../one.png', picture('red'));
    // The folder in the sent name is dropped, and only the file's own name is kept.
    expect(clips).toMatchObject([{ name: 'one.png', image: true }]);
    const file = await fetch(`${app.address}/api/brb-library/${clips[0].id}/file`);
    expect(file.headers.get('content-type')).toBe('image/png');
    await file.arrayBuffer();
    expect(await upload('/api/brb-library', 'two.png', '')).toMatchObject({ error: 'The file was empty.' });
    const path = `/api/brb-library/${clips[0].id}`;
    expect(await app.request('DELETE /api/brb-library/:id', {}, path)).toEqual({ clips: [] });
    // The shelf leaves neither clips nor uploads behind in the relay folder.
    expect(files()).toEqual([]);
  });
});
