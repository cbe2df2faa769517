import { expect, test } from 'vitest';
import { createCleaners, redact, scrub } from './privacy.ts';

const run = (length: number) => 'a1'.repeat(length).slice(0, length);

test.each([
  ['token=abc123', 'token=[hidden]'],
  ['Authorization: Bearer xyz', 'Authorization: [hidden] [hidden]'],
  ['Authorization: Basic dXNlcjpw', 'Authorization: Basic [hidden]'],
  ['monkey: yes, keyboard=3', 'monkey: [hidden], keyboard=3'],
  ['{"client_secret":"abc","n":1}', '{"client_secret":"[hidden]","n":1}'],
  ['{"body":"{\\"token\\":\\"abc\\"}"}', '{"body":"{\\"token\\":\\"[hidden]"}"}'],
  ['GET https://x.tv/a/b?code=1#z failed', 'GET https://x.tv/a/b?[hidden] failed'],
  ['rtmp://live.example/app/my-key/more', 'rtmp://live.example/app/[hidden]/more'],
  ['mail ann.b+c@example.co.uk now', 'mail [email] now'],
  ['C:\\Users\\Ann Lee\\AppData\\x.js', 'C:\\Users\\[user]\\AppData\\x.js'],
  ['at C:\\Users\\Ann', 'at C:\\Users\\[user]'],
  ['file:///home/ann/x.js and /Users/bob/y', 'file:///home/[user]/x.js and /Users/[user]/y'],
  ['x'.repeat(28), 'x'.repeat(28)],
  [`${'x'.repeat(24)}1`, '[hidden]'],
  [null, ''],
])('what leaves in reports: %s', (text, clean) => {
  expect(scrub(text)).toBe(clean);
});

test.each([
  ['streaming with live_abcd1234', 'streaming with [hidden]'],
  ['password=hunter22 next', 'password=[hidden] next'],
  ['?access_token=abc123def&x=1', '?access_token=[hidden]'],
  ['{"client_secret":"abc123def","n":1}', '{"client_secret":"[hidden]","n":1}'],
  ['{"body":"{\\"refreshToken\\":\\"abc123def\\"}"}', '{"body":"{\\"refreshToken\\":\\"[hidden]"}"}'],
  ['apiKey: abc123def', 'apiKey: [hidden]'],
  ['Authorization: Bearer abc123def', 'Authorization: Bearer [hidden]'],
  ['rtmp://host/app/one/secret!', 'rtmp://host/app/one/[hidden]'],
  ['rtmp://host', 'rtmp://host'],
  ['rtmp://ann:hunter2@host/app/secret', 'rtmp://[hidden]@host/app/[hidden]'],
  ['srt://host:9000?passphrase=hunter22', 'srt://host:9000?passphrase=[hidden]'],
  [`PASS oauth:${run(30)}`, 'PASS [hidden]'],
  [run(40), '[hidden]'],
  [run(31), run(31)],
  // Ordinary words that only look like names of secrets.
  ['the monkey jumped over the keyboard', 'the monkey jumped over the keyboard'],
])('what a bug report shows of the log: %s', (line, clean) => {
  expect(redact(line)).toBe(clean);
});

test.each([
  'live_hunter22',
  'oauth:hunter2222',
  'eyJhunter22.hunter22',
  'https://ann:hunter22@host/feed',
  'secret = hunter22',
  '"srtPassphrase":"hunter22"',
  'srt://host:9000?latency=200&streamid=publish:hunter22',
  'https://host/feed?apiKey=hunter22',
])('no report of any kind shows the key in %s', text => {
  for (const clean of [redact(text), scrub(text)]) expect(clean).not.toContain('hunter');
});

test.each([
  ['at C:\\Users\\Ann Lee', 'at C:\\Users\\[user]'],
  ['"C:\\\\Users\\\\Ann Lee" is gone', '"C:\\\\Users\\\\[user]" is gone'],
  ['c:/users/ann lee was not found', 'c:/users/[user] was not found'],
  ['C:\\Users\\Bob O. Hill\\x', 'C:\\Users\\[user]\\x'],
  ['/Users/Ann Lee/Movies', '/Users/[user]/Movies'],
])('neither log nor report tells who uses the PC: %s', (text, clean) => {
  const { redact, scrub } = createCleaners('Ann Lee');
  expect([redact(text), scrub(text)]).toEqual([clean, clean]);
});

test('a huge line of one word takes no noticeable time', () => {
  const long = 'auth'.repeat(50_000);
  const started = process.threadCpuUsage();
  scrub(long);
  redact(long.slice(0, 8000));
  expect(process.threadCpuUsage(started).user / 1000).toBeLessThan(500);
});
