/*
 * Runs `createR2` against a test server, with real files from a temporary folder. Server and
 * folder last for all tests, while `beforeEach` empties the progress list and resets several fault
 * switches in `service.state`. Stored files and parts aren't reset there, so the multipart test
 * clears them itself between its steps.
 */
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type R2StandIn, startR2 } from '../../test/services/r2.ts';
import { createR2 } from './r2.ts';

const MEGABYTE = 1024 * 1024;
const ACCOUNT = {
  accountId: 'account',
  accessKeyId: 'r2-key',
  secretAccessKey: 'r2-secret',
  bucketName: 'videos',
  publicUrl: 'https://cdn.example/',
};

let service: R2StandIn;
let folder: string;
let told: number[];
const at = (name: string) => join(folder, name);
/**
 * A single retry after 1 ms: a part is sent at most twice, and no test sits through the real
 * waits.
 */
const make = (account = {}) => createR2(service.services, { ...ACCOUNT, ...account }, { retriesMs: [1] });
const send = (name: string) =>
  make().upload(at(name), `videos/1-${name}`, 'video/mp4', done => told.push(done));

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'r2-'));
  service = await startR2();
  writeFileSync(at('small.mp4'), 'a few bytes');
  writeFileSync(at('empty.mp4'), '');
  writeFileSync(at('large.mp4'), 'begins here');
  // One byte above the limit for a single request, so this file goes up in parts. Truncating to a
  // larger size fills the rest with zeros.
  truncateSync(at('large.mp4'), 100 * MEGABYTE + 1);
  writeFileSync(at('whole.mp4'), '');
  // Below that limit, so it goes up as one request, yet large enough to be refused while it is
  // still being sent.
  truncateSync(at('whole.mp4'), 20 * MEGABYTE);
});
afterAll(async () => {
  await service.stop();
  rmSync(folder, { recursive: true });
});
beforeEach(() => {
  told = [];
  // `isPublic` isn't among these, so the test that switches it off also switches it on again.
  Object.assign(service.state, { losesPart: 0, failsAtTheEnd: false, aheadMs: 0, refusal: null });
});

test('the credentials are tried, and a wrong one is told', async () => {
  await make({ publicUrl: service.publicAddress }).test();
  await expect(make({ secretAccessKey: 'other' }).test()).rejects.toThrow(/HTTP 403.*SignatureDoesNotMatch/);
  const { message } = await make({ accessKeyId: 'r2-typo' })
    .test()
    .catch(error => error);
  expect(message).toBe('R2 connection test failed (HTTP 403): InvalidAccessKeyId: No.');
  await expect(make({ bucketName: 'none' }).test()).rejects.toThrow('NoSuchBucket');
});

test.each([
  ['AccessDenied', { accessKeyId: 'r2-reader' }, /may not write/],
  ['InvalidBucketName', { bucketName: 'My Videos' }, /small letters/],
  ['RequestTimeTooSkewed', {}, /clock/],
  ['InsufficientStorage', {}, /^The bucket is full\.$/],
])(
  '%s is told before anything is kept, and where a file is turned away on its way',
  async (code, account, words) => {
    if (code === 'RequestTimeTooSkewed') service.state.aheadMs = 3_600_000;
    if (code === 'InsufficientStorage') {
      const body = `<Error><Code>${code}</Code><Message>The bucket is full.</Message></Error>`;
      service.state.refusal = { status: 507, body };
    }
    const storage = make(account);
    const refusal = { message: expect.stringContaining(code), reason: expect.stringMatching(words) };
    await expect(storage.test()).rejects.toMatchObject(refusal);
    // Whether the refusal arrives before or after the last byte can differ from run to run, so one
    // pass would prove little.
    for (let tries = 0; tries < 5; tries++) {
      await expect(storage.upload(at('whole.mp4'), 'a', 'video/mp4', () => {})).rejects.toMatchObject(
        refusal,
      );
    }
  },
);

test('a file goes up whole, and everyone finds it', async () => {
  expect(await send('small.mp4')).toBe('https://cdn.example/videos/1-small.mp4');
  expect(String(service.state.files.get('videos/1-small.mp4'))).toBe('a few bytes');
  await send('empty.mp4');
  // For zero bytes the read stream's `end` would be -1, so no stream is made and the request goes
  // without a body.
  expect(service.state.files.get('videos/1-empty.mp4')).toHaveLength(0);
  const addressWith = (publicUrl: string) =>
    make({ publicUrl }).upload(at('small.mp4'), 'videos/b', 'video/mp4', () => {});
  // Without a public address the bucket's own is returned. The first `videos` is the bucket, the
  // second belongs to the key.
  expect(await addressWith('')).toBe(`${service.address}/videos/videos/b`);
  // As Cloudflare lists a domain of the streamer's own.
  expect(await addressWith('videos.example')).toBe('https://videos.example/videos/b');
});

test('what nobody else could open is told before anything is kept', async () => {
  await expect(make({ publicUrl: '' }).test()).rejects.toMatchObject({
    reason: expect.stringMatching(/^Enter the bucket's public/),
  });
  const open = make({ publicUrl: service.publicAddress });
  await open.test();
  service.state.isPublic = false;
  await expect(open.test()).rejects.toMatchObject({
    reason: expect.stringMatching(/^Nobody can open files/),
  });
  service.state.isPublic = true;
  // The probe file is deleted even when the check fails, and the trial upload in parts is taken
  // back without being completed, so neither leaves a key.
  expect([...service.state.files.keys()].filter(key => key.includes('test'))).toEqual([]);
});

test('a large file goes up in parts, and a failure never counts as done', async () => {
  await send('large.mp4');
  // Each part tells its share of 95, rounded. After the first, 10 MB of 100 MB and a byte give
  // just under 9.5, hence 9. The eleventh part is that single byte, which repeats 95, and 100
  // comes only after completion.
  expect(told).toEqual([9, 19, 28, 38, 47, 57, 66, 76, 85, 95, 95, 100]);
  const stored = service.state.files.get('videos/1-large.mp4')!;
  expect([stored.length, String(stored.subarray(0, 11))]).toEqual([100 * MEGABYTE + 1, 'begins here']);

  service.state.files.clear();
  // One that is lost on its way is sent again, and nothing else.
  Object.assign(service.state, { losesPart: 3, timesLost: 1 });
  const parts = () => service.requests.filter(({ query }) => query.has('partNumber')).length;
  const before = parts();
  await send('large.mp4');
  // Eleven parts, and the third once more.
  expect(parts() - before).toBe(12);
  Object.assign(service.state, { losesPart: 0, timesLost: Number.POSITIVE_INFINITY });
  service.state.files.clear();
  service.state.failsAtTheEnd = true;
  // The status is 200 here, so only the `<Error>` in the body shows that the upload failed.
  await expect(send('large.mp4')).rejects.toThrow('R2 complete multipart failed (HTTP 200)');
  // Clears what earlier uploads left, so that the count below speaks of the next one alone.
  service.state.parts.clear();
  // `timesLost` is still unlimited, so the retry of part 2 fails as well and the error gets out.
  service.state.losesPart = 2;
  await expect(send('large.mp4')).rejects.toThrow('R2 part 2 failed (HTTP 500)');
  // The upload rejects without waiting for its parts to be taken back, so they may vanish a little
  // later.
  await expect.poll(() => service.state.parts.size).toBe(0);
  expect(service.state.files.size).toBe(0);
});
