import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type StandIn, startStandIn } from '../../../../test/services/standIn.ts';
import { directUrl } from './directUrl.ts';
import { download, TooBig } from './download.ts';
import { fileNameOf } from './fileName.ts';

const t = (text: string) => text;
const DRIVE = 'https://drive.usercontent.google.com/download?id=1234567890abc&export=download&confirm=t';

test.each([
  ['https://drive.google.com/file/d/1234567890abc/view?usp=sharing', DRIVE],
  [' https://docs.google.com/uc?id=1234567890abc ', DRIVE],
  ['https://dropbox.com/s/x/a.mp4?dl=0&rlkey=1', 'https://www.dropbox.com/s/x/a.mp4?rlkey=1&dl=1'],
  ['https://a.example/video?download=1', 'https://a.example/video?download=1'],
])('%s leads to its file', (link, address) => {
  expect(directUrl(link, t)).toBe(address);
});

test.each([
  ['ftp://a.example/b', 'Paste a link'],
  ['word', 'Paste a link'],
  ['https://me:secret@a.example/b', 'without a name and password'],
  ['https://drive.google.com/drive/folders/123', "isn't to a file"],
  ['https://youtu.be/abc123', 'gives no file at that link'],
])('%s is refused', (link, reason) => {
  expect(() => directUrl(link, t)).toThrow(reason);
});

test.each([
  ["attachment; filename*=UTF-8''My%20Clip.mp4; filename=other.mp4", 'My Clip.mp4'],
  ['attachment; filename="../../C:evil.mp4"', 'Cevil.mp4'],
  ['', 'last part.mkv'],
])('"%s" names the file', (disposition, name) => {
  expect(fileNameOf(disposition, 'https://a.example/x/last%20part.mkv')).toBe(name);
});

let web: StandIn;
let folder: string;
const path = () => join(folder, 'file.part');

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'links-'));
  const sent = (body: unknown, headers = {}) => ({
    body,
    headers: { 'content-type': 'video/mp4', ...headers },
  });
  const cut = () => Readable.from([Buffer.alloc(1000)]);
  web = await startStandIn({
    'GET /video': () =>
      sent(Buffer.alloc(5000, 1), { 'content-disposition': 'filename="a.mp4"', 'content-length': '5000' }),
    'GET /hops/:left': ({ params }) => {
      const left = Number(params.left);
      return { status: 302, headers: { location: left > 1 ? `/hops/${left - 1}` : '/video' } };
    },
    'GET /page': () => ({ headers: { 'content-type': 'text/html; charset=utf-8' }, body: '<p>Sign in</p>' }),
    'GET /private': () => ({ status: 403 }),
    'GET /empty': () => sent(''),
    'GET /file': () => ({ status: 302, headers: { location: 'file:///etc/passwd' } }),
    'GET /broken': () => sent(cut(), { 'content-length': '5000' }),
    'GET /endless': () =>
      sent(
        Readable.from(
          (function* () {
            for (;;) yield Buffer.alloc(60_000);
          })(),
        ),
      ),
    'GET /stalled': () => sent(new Readable({ read() {} })),
  });
});
afterAll(async () => {
  await web.stop();
  rmSync(folder, { recursive: true });
});

const get = (address: string, options = {}) =>
  download({
    url: web.address + address,
    path: path(),
    maxBytes: 1_000_000,
    signal: new AbortController().signal,
    onProgress: () => {},
    t,
    ...options,
  });

test('a file comes whole, also by way of five others', async () => {
  const seen: number[][] = [];
  const onProgress = (...progress: number[]) => seen.push(progress);
  expect(await get('/hops/5', { onProgress })).toEqual({ name: 'a.mp4', bytes: 5000 });
  expect(readFileSync(path())).toHaveLength(5000);
  expect(seen.at(-1)).toEqual([5000, 5000]);
});

test.each([
  ['/hops/6', 'kept sending us somewhere else'],
  ['/page', 'opens a web page, not the file'],
  ['/private', "isn't shared publicly"],
  ['/nothing', 'Nothing was found'],
  ['/empty', 'an empty file'],
  ['/file', "somewhere that isn't a web address"],
  ['/broken', 'The download broke off.'],
])('%s fails with a sentence, and leaves nothing', async (address, reason) => {
  await expect(get(address)).rejects.toThrow(reason);
  expect(existsSync(path())).toBe(false);
});

test('where nobody answers, the link says so in words', async () => {
  // No program listens there.
  await expect(get('', { url: 'http://127.0.0.1:1/a.mp4' })).rejects.toThrow("The link didn't answer.");
});

test.each(['http://127.0.0.1/', 'http://localhost:1/', 'http://[2001:db8::1]/', 'http://[::ffff:10.0.0.5]/'])(
  'for somebody else, %s is never fetched',
  async address => {
    const url = { url: address, publicOnly: true };
    await expect(get('', url)).rejects.toThrow('leads to a private network address');
  },
);

test('one that is too large is given up as soon as that shows', async () => {
  await expect(get('/endless')).rejects.toThrow(TooBig);
  await expect(get('/video', { maxBytes: 4999 })).rejects.toThrow(TooBig);
  expect(existsSync(path())).toBe(false);
});

test('silence ends it, and so does the streamer', async () => {
  await expect(get('/stalled', { silenceMs: 1500 })).rejects.toThrow('stalled');
  const stop = new AbortController();
  const stopped = get('/endless', { maxBytes: 1e12, signal: stop.signal, onProgress: () => stop.abort() });
  await expect(stopped).rejects.toThrow('The download was stopped.');
  expect(existsSync(path())).toBe(false);
});
