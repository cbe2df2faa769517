/*
 * Follows usage events from recording to arrival at a test service, and checks the bounds of
 * normalize and the install id along the way. Before each test the service, the reports and the
 * notes are set up afresh. The switches enabled and signedIn are read through functions, so a test
 * can change them while a flush is running. What the service received is then compared with what
 * is still queued.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Sendaro, startSendaro } from '../../test/services/sendaro.ts';
import { createSendaroService } from '../connectors/sendaroService.ts';
import { installIdAt } from './installId.ts';
import { normalize } from './usageEvents.ts';
import { createUsageReports, MAX_QUEUE, type UsageReports } from './usageReports.ts';

let sendaro: Sendaro;
let usage: UsageReports;
let enabled: boolean;
let signedIn: boolean;
const notes: string[] = [];

beforeEach(async () => {
  sendaro = await startSendaro();
  enabled = true;
  signedIn = false;
  notes.length = 0;
  usage = createUsageReports({
    account: {
      status: () => ({ signedIn }),
      forward: ({ method, path, body }) =>
        fetch(sendaro.address + path, {
          method,
          headers: { 'content-type': 'application/json' },
          body: JSON.stringify(body),
        }),
    },
    service: createSendaroService({ addresses: { sendaro: sendaro.address }, account: () => null }),
    app: { version: '1.2.3', packaged: false, storeCopy: false },
    installId: 'f'.repeat(32),
    enabled: () => enabled,
    // push returns the new length, so the comparison makes this true.
    noteFail: (tag, text) => notes.push(`${tag}: ${text}`) > 0,
  });
});
afterEach(async () => {
  usage.stop();
  await sendaro.stop();
});

const labels = () => usage.queued().map(event => event.label);
const click = (label: string) => ({ kind: 'click', label });

test('before the first sign-in errors and settings wait, and what is recorded on the way stays', async () => {
  usage.error({ kind: 'uncaughtException', message: 'boom\n  at x' });
  usage.setting({ label: 'TTS › Enabled', detail: 'turned on' });
  usage.feature('Went live', 'On: TTS');
  const sending = usage.flush();
  // A flush during another one joins it instead of sending the same events again.
  expect(usage.flush()).toBe(sending);
  // Recorded while the batch is on its way, so it must still be queued afterwards.
  usage.feature('Stream ended');
  await sending;
  // Nothing here records "App opened": creating the reports queues it.
  expect(sendaro.state.events.map(event => event.label)).toEqual(['App opened', 'Went live']);
  expect(sendaro.state.events[0]?.detail).toMatch(/^v1\.2\.3 · \w+ .+ · run from source$/);
  // KINDS marks errors and settings as not allowed before the first sign-in, so they stay, in
  // their order.
  expect(labels()).toEqual(['App error', 'TTS › Enabled', 'Stream ended']);

  signedIn = true;
  await usage.flush();
  expect(usage.queued()).toEqual([]);
  expect(sendaro.state.events[2]).toMatchObject({ kind: 'error', path: 'main', detail: 'boom' });
});

test('a full queue loses its oldest events, and a batch on its way takes no others with it', async () => {
  signedIn = true;
  for (let n = 0; n < MAX_QUEUE; n++) usage.record(click(`${n}`));
  // "App opened" was already queued, so MAX_QUEUE clicks are one too many and it is the one that
  // falls out.
  expect(labels()[0]).toBe('0');
  const sending = usage.flush();
  // These push into a full queue while its events are being sent. Removing the sent ones by
  // position alone could then take unsent ones.
  for (let n = 0; n < 300; n++) usage.record(click(`late ${n}`));
  await sending;
  const sent = sendaro.state.events.map(event => event.label);
  // No event may arrive twice, and the late ones must be either sent or still queued.
  expect(new Set(sent).size).toBe(sent.length);
  expect([...sent, ...labels()]).toContain('late 0');
  expect([...sent, ...labels()]).toContain('late 299');
});

test('refused events go, others are tried ten times', async () => {
  signedIn = true;
  sendaro.trouble('/api/pc/activity', { status: 400 });
  await usage.flush();
  // A 400 is final, so "App opened" is dropped after one attempt.
  expect(notes).toEqual(['usage.send: the cloud answered 400; 1 dropped']);

  sendaro.trouble('/api/pc/activity', { status: 429 });
  usage.record(click('again'));
  // A 429 may pass, so the event survives nine failed attempts and goes with the tenth.
  for (let n = 0; n < 9; n++) await usage.flush();
  expect(labels()).toEqual(['again']);
  await usage.flush();
  expect(labels()).toEqual([]);
  expect(notes.at(-1)).toBe('usage.send: gave up: 1 dropped');
});

test('switched off, nothing is kept; switched on, what OBS is set up with is told then', () => {
  const pieces = [{ label: 'OBS', detail: 'OBS 31' }];
  enabled = false;
  expect(usage.obs(pieces)).toBe(0);
  expect(labels()).toEqual([]);
  enabled = true;
  // The first call succeeds because the one made while switched off did not count as told. The
  // second brings the same pieces again and adds nothing.
  expect([usage.obs(pieces), usage.obs(pieces)]).toEqual([1, 0]);
});

test('switched off while many are on their way, no more of them leave', async () => {
  signedIn = true;
  for (let n = 0; n < MAX_QUEUE; n++) usage.record(click(`${n}`));
  const sending = usage.flush();
  enabled = false;
  await sending;
  // The first batch was under way before the switch; the rest of the queue must not follow it.
  expect(sendaro.state.events).toHaveLength(200);
});

test('a page only tells what pages know', () => {
  const template = { kind: 'setting', label: 'BRB screen template', detail: 'Calm' };
  // A kind that pages may not send, a setting with an unknown label, no event at all, and a blank
  // label.
  const forged = [{ kind: 'error', label: 'x' }, { kind: 'setting', label: 'Stream key' }, null, click(' ')];
  // 196 is the template and 195 clicks: with the four forged entries that makes 200 entries
  // considered out of 305.
  expect(usage.fromApp([...forged, template, ...Array(300).fill(click('Go live'))])).toBe(196);
  expect(usage.fromApp('events')).toBe(0);
});

test('an event leaves in bounds', () => {
  const now = Date.now();
  const DAY = 86_400_000;
  // Each field breaks a bound: the label is over 120, the duration over 30 days, the time over
  // seven days old, and the path blank.
  const event = { kind: 'click', label: 'x'.repeat(130), ms: 40 * DAY, at: now - 8 * DAY, path: ' ' };
  expect(normalize(event, now)).toEqual({
    kind: 'click',
    label: `${'x'.repeat(119)}…`,
    ms: 30 * DAY,
    at: now,
    path: 'main',
  });
  // A negative duration is left out instead of being set to zero. Six days is recent enough to
  // keep, with the fraction rounded off.
  expect(normalize({ kind: 'click', label: 'x', ms: -1, at: now - 6 * DAY + 0.4 }, now)).toEqual({
    kind: 'click',
    label: 'x',
    at: now - 6 * DAY,
    path: 'main',
  });
  expect(normalize({ kind: 'constructor', label: 'x' })).toBeNull();
});

test.each([
  [{ kind: 'windowError', url: 'http://127.0.0.1:1/?view=docks' }, 'overlay:docks', 'Page script error'],
  [
    { kind: 'renderProcessGone', url: 'http://127.0.0.1:1/', reason: 'oom', exitCode: 0 },
    'app',
    'A window crashed',
  ],
  [{ kind: 'rendererError', url: null }, 'app', 'Page error'],
  [{ kind: 'tokenDecryptFailed' }, 'main', 'tokenDecryptFailed'],
])('an error tells its place: %o', (crash, path, label) => {
  usage.error(crash);
  expect(usage.queued().at(-1)).toMatchObject({ path, label });
  if (crash.kind === 'renderProcessGone') expect(usage.queued().at(-1)?.detail).toBe('oom, exit 0');
});

test('an install keeps its id', () => {
  const folder = mkdtempSync(join(tmpdir(), 'id-'));
  const path = join(folder, 'install-id');
  const id = installIdAt(folder);
  // A line break after the id must not make it count as a new install.
  writeFileSync(path, `${id}\n`);
  expect(installIdAt(folder)).toBe(id);
  // Capital letters do not pass as an id, so a new one is made and written back.
  writeFileSync(path, 'F'.repeat(32));
  const next = installIdAt(folder);
  expect(next).toMatch(/^[\da-f]{32}$/);
  expect(readFileSync(path, 'utf8')).toBe(next);
  rmSync(folder, { recursive: true });
});

test('a moment without the service costs nothing', async () => {
  await sendaro.stop();
  // The flush has to resolve although nobody answers, and the event stays queued for a later
  // attempt.
  await usage.flush();
  expect(labels()).toEqual(['App opened']);
  expect(notes[0]).toMatch(/^usage.send: couldn't send before sign-in: /);
  // afterEach stops the service once more, so it needs a running one.
  sendaro = await startSendaro();
});
