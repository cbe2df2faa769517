/*
 * Runs bug reports end to end in a temporary folder, against a local service that the tests can
 * read and steer. open() builds everything anew from the same folder, so stopping and opening
 * again plays a restart of the app. The account, the lock and the windows are read through
 * closures, so a change to them needs no new open(); the key, however, is opened just once, while
 * open() runs.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { t } from '../../src/i18n/node.ts';
import { keeperIn, saveAll } from '../../test/keeper.ts';
import { type Sendaro, startSendaro } from '../../test/services/sendaro.ts';
import { fakeWindow } from '../../test/shell.ts';
import { createSendaroService } from '../connectors/sendaroService.ts';
import type { NoticeRequest } from '../notices/index.ts';
import { type BugReports, createBugReports, MAX_FILE } from './bugReports.ts';

let home: string;
let sendaro: Sendaro;
let bugs: BugReports;
let account: { url: string; email: string; token: string } | null;
let locked = false;
const notices: NoticeRequest[] = [];
const windows: ReturnType<typeof fakeWindow>[] = [];

/** Sealed is the text backwards. */
const flip = (text: string) => [...text].reverse().join('');

function open() {
  bugs = createBugReports({
    keeper: keeperIn(home),
    logFolder: () => join(home, 'logs'),
    version: '1.2.3',
    service: createSendaroService({ addresses: { sendaro: sendaro.address }, account: () => account }),
    shell: { secrets: { available: () => !locked, seal: flip, open: flip }, windows: () => windows },
    notifications: {
      add(notice) {
        notices.push(notice);
        return null;
      },
    },
    isLive: () => true,
    i18n: {
      t,
      // German, so the expected texts below also show that messages go through the translation.
      lang: () => 'de',
    },
  });
}

beforeEach(async () => {
  home = mkdtempSync(join(tmpdir(), 'bugs-'));
  sendaro = await startSendaro();
  account = null;
  locked = false;
  notices.length = 0;
  windows.length = 0;
  open();
});
afterEach(async () => {
  bugs.stop();
  await sendaro.stop();
  rmSync(home, { recursive: true, force: true });
});

const form = { message: 'It broke', email: '', files: [], includeLog: false, where: 'Home' };
const stored = () => readFileSync(join(home, 'bug-reports.json'), 'utf8');

// Follows the whole life of a report: sent, asked about, answered, fixed. Each piece of news must
// bring one notice, although the status is asked for several times.
test('a report is followed until its fix was told of, once', async () => {
  expect(await bugs.send(form)).toEqual({ ok: true, id: 1, signedIn: false });
  const bug = sendaro.state.bugs.get(1)!;
  expect(bug.report).toMatchObject({
    message: 'It broke',
    log: '',
    app: { version: '1.2.3', live: 'yes', lang: 'de' },
  });
  expect(stored()).not.toContain(bug.key);

  // Question 5 is newer than the mark of a fresh report, so the first check announces it and moves
  // the mark to 5; later checks find nothing above it.
  bug.messages.push({ id: 5, fromOwner: true, body: 'Which version?', at: 1 });
  bugs.stop();
  open();
  // Two checks at the same moment share one request, and the third asks again.
  await Promise.all([bugs.check(), bugs.check()]);
  await bugs.check();
  expect(await bugs.reply('1', 'The newest')).toMatchObject({ ok: true });
  expect(bugs.mine()[0]?.messages.map(message => message.body)).toEqual(['Which version?', 'The newest']);

  bug.status = 'fixed';
  await bugs.check();
  await bugs.check();
  // The seen request is sent without being waited for, so its arrival has to be polled for.
  await expect.poll(() => bug.seen).toBe(true);
  expect(notices.map(notice => [notice.kind, notice.body])).toEqual([
    ['bugQuestion', 'Which version?'],
    ['bugFixed', 'Der Fehler, den du gemeldet hast („It broke“), ist behoben.'],
  ]);
});

test("the account's token goes to its own address only", async () => {
  // An empty url doesn't match the service's address, so the report travels without the token.
  // With the address set, even with a slash at its end, the token goes along.
  account = { url: '', email: 'ann@example.com', token: 'secret' };
  expect(await bugs.send(form)).toMatchObject({ signedIn: false });
  account.url = `${sendaro.address}/`;
  expect(await bugs.send(form)).toMatchObject({ signedIn: true });
  expect(sendaro.requests.map(request => request.headers.authorization)).toEqual([
    undefined,
    'Bearer secret',
  ]);
});

test('a picture is refused before it travels, and each failure says what to do', async () => {
  // Exactly MAX_FILE bytes still pass; one byte more gives 413 and an empty picture 400, both
  // before a request is made.
  expect(await bugs.upload(new Uint8Array(MAX_FILE), 'a b.png')).toEqual({
    ok: true,
    file: { id: 'picture-1' },
  });
  expect(sendaro.state.pictures).toEqual([{ name: 'a b.png', size: MAX_FILE }]);
  expect(await bugs.upload(new Uint8Array(MAX_FILE + 1), 'x')).toMatchObject({ status: 413 });
  expect(await bugs.upload(new Uint8Array(0), 'x')).toMatchObject({ status: 400 });
  expect(await bugs.screenshot()).toMatchObject({
    status: 409,
    error: 'Das Fenster der App ist nicht zu sehen.',
  });
  expect(await bugs.reply(9, 'x')).toMatchObject({
    status: 404,
    error: 'Diese Meldung ist nicht auf diesem PC.',
  });

  sendaro.answer('POST /api/bugs', () => ({ status: 404, body: 'nothing here' }));
  expect(await bugs.send(form)).toMatchObject({
    status: 404,
    error: expect.stringContaining('noch keine Fehlermeldungen annehmen'),
  });
  sendaro.answer('POST /api/bugs', () => ({ status: 500, body: {} }));
  expect(await bugs.send(form)).toMatchObject({ status: 502, error: 'sendaro.app hat mit 500 geantwortet.' });
  // A 200 that carries an error counts as a failure: its text is shown as it is, and as 200 is no
  // 4xx, the status becomes 502.
  sendaro.answer('POST /api/bugs', () => ({ body: { error: 'One report a minute.' } }));
  expect(await bugs.send(form)).toMatchObject({ status: 502, error: 'One report a minute.' });
  // Success without an id is no confirmation: the report could not be followed, and the picture
  // could not be attached.
  for (const path of ['', '/files']) sendaro.answer(`POST /api/bugs${path}`, () => ({ body: { ok: true } }));
  const unconfirmed = { status: 502, error: expect.stringContaining('nicht bestätigt') };
  expect(await bugs.send(form)).toMatchObject(unconfirmed);
  expect(await bugs.upload(new Uint8Array(1), 'x')).toMatchObject(unconfirmed);
  account = { url: 'http://127.0.0.1:1', email: '', token: '' };
  expect(await bugs.send(form)).toMatchObject({
    status: 502,
    error: expect.stringMatching(/^sendaro.app ist nicht erreichbar \(/),
  });
  expect(bugs.mine()).toEqual([]);
});

test("a screenshot shows the app, and never another site's page", async () => {
  for (const address of ['https://site.example/messages', 'http://127.0.0.1:14563/']) {
    // The picture's bytes are the window's address, so the result tells which window was captured.
    const window = { ...fakeWindow(), capturePng: async () => Buffer.from(address) };
    window.now.address = address;
    windows.push(window);
  }
  expect(await bugs.screenshot()).toEqual({ ok: true, png: Buffer.from('http://127.0.0.1:14563/') });
  windows.pop();
  expect(await bugs.screenshot()).toMatchObject({ status: 409 });
});

test('a keychain that is locked for one start costs no report', async () => {
  await bugs.send(form);
  // The locked start works with a temporary key but leaves the sealed one in the file. The
  // unlocked start after it opens the old key again, so the first report can still be asked about.
  for (const state of [true, false]) {
    locked = state;
    bugs.stop();
    open();
  }
  sendaro.state.bugs.get(1)!.status = 'closed';
  expect((await bugs.check())[0]?.status).toBe('closed');
});

test('a damaged list is set aside, and opens as it was before its last save', async () => {
  // Two sends give two saves, so the copy from before the last one holds report 1 alone, with the
  // same key.
  await bugs.send(form);
  await bugs.send(form);
  bugs.stop();
  writeFileSync(join(home, 'bug-reports.json'), '{"reports":[{"id":1');
  open();
  expect(bugs.mine().map(({ id }) => id)).toEqual([1]);
  sendaro.state.bugs.get(1)!.status = 'closed';
  expect((await bugs.check())[0]?.status).toBe('closed');
  await saveAll();
  const aside = readdirSync(home).find(name => name.includes('.corrupt.'));
  expect(readFileSync(join(home, aside!), 'utf8')).toContain('"id":1');
});

test('the log travels short, counted and without keys', async () => {
  const line = (message: string, more = {}) =>
    `${JSON.stringify({ iso: '2026-01-31T18:04:05.678Z', level: 'log', source: 'main', message, ...more })}\n`;
  mkdirSync(join(home, 'logs'));
  mkdirSync(join(home, 'relay'));
  writeFileSync(join(home, 'logs', 'console-2026-01-29.jsonl'), line('too old'));
  // About 450 KB, more than the first 128 KB read from the end, so the reader has to go back
  // several times. The printed time comes from the stamp in the record, not from the file's name.
  writeFileSync(
    join(home, 'logs', 'console-2026-01-30.jsonl'),
    line('z '.repeat(4500)).repeat(50) + line('yesterday'),
  );
  // An empty message is still a line, three tries that differ in their number become one with a
  // count, and the line that isn't JSON is dropped. The last message has 380 characters before a
  // 60-character key, so a cut at 400 would leave 20 characters of the key.
  writeFileSync(
    join(home, 'logs', 'console-2026-01-31.jsonl'),
    line('') +
      ['try 1', 'try 2', 'try 33'].map(message => line(message)).join('') +
      line('{"half') +
      'not json\n' +
      // The key would survive if the line were cut before it is cleaned.
      line(`${'y '.repeat(190)}${'a1'.repeat(30)}`, { level: 'warn', source: 'renderer:docks' }),
  );
  writeFileSync(
    join(home, 'logs', 'crash-2026-01-31.jsonl'),
    line('boom', {
      kind: 'windowError',
      source: 'window.onerror',
      stack: 'Error: boom\n    at draw (x.js:1:2)',
    }),
  );
  const kick = { platform: 'kick', drops: 2, failed: true, lastError: 'rtmp://kick/app/abc refused' };
  writeFileSync(
    join(home, 'relay', 'reports.json'),
    JSON.stringify([{ startedAt: '2026-01-31T16:00:00Z', durationMs: 5_400_000, destinations: [kick] }]),
  );

  await bugs.send({ ...form, includeLog: true });
  const log = String(sendaro.state.bugs.get(1)!.report.log).split('\n');
  expect(log[0]).toBe(`01-31 18:04:05 log   ${'z '.repeat(200)}`);
  // The stream's 5,400,000 ms come out as 90 min, and the second line of the stack as the place of
  // the crash.
  expect(log.slice(1)).toEqual([
    '   (the line above 49 more times)',
    '01-31 18:04:05 log   yesterday',
    '01-31 18:04:05 log   ',
    '01-31 18:04:05 log   try 1',
    '   (the line above 2 more times)',
    '01-31 18:04:05 log   {"half',
    `01-31 18:04:05 warn  [docks] ${'y '.repeat(190)}[hidden]`,
    '--- recent crashes ---',
    '01-31 18:04:05 windowError [window.onerror] boom at draw (x.js:1:2)',
    '--- last stream ---',
    '01-31 16:00, 90 min: kick drops 2 gave up (rtmp://kick/app/[hidden] refused)',
  ]);
});
