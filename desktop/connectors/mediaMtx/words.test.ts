/*
 * Checks the text the media server works with, with no server running: the YAML that buildConfig
 * writes, the paths that count as a feed, the log lines after redactKeys, and the closing lines
 * that readRefusal sorts into video or audio. Values go in and strings or results are compared, so
 * the tests share constants but no state and may run in any order.
 */
import { expect, test } from 'vitest';
import { buildConfig, feedOfPath } from './config.ts';
import { readRefusal } from './refusal.ts';
import { redactKeys } from './server.ts';

const ports = { rtmp: 1, api: 3 };
const apiAuth = { user: 'sendaro', pass: 'p' };
const audio = { sampleRate: 44_100, channelCount: 1 };

test('the API is ours alone, and a stand-in is a clip or a picture with the right sound', () => {
  const plain = buildConfig({ ports, apiAuth });
  expect(plain).toMatch(
    /paths:\n {2}live\/main:\n {4}source: publisher\n {2}live\/vertical:\n {4}source: publisher\n$/,
  );
  // The split parts what stands before this user from the user's own block, so the API permission
  // must be missing from the first and present in the second, tied to loopback.
  const [everyone, we] = plain.split('  - user: "sendaro"');
  expect(everyone).not.toContain('action: api');
  expect(we).toContain('pass: "p"\n    ips: ["127.0.0.1", "::1"]\n    permissions:\n      - action: api\n');

  const held = buildConfig({
    ports,
    apiAuth,
    protection: { main: { file: 'C:\\a "b".mp4', audio }, vertical: { file: '', audio } },
  });
  // Backslashes and quotes must come out escaped, or the quoted YAML value would end at the inner
  // quote.
  expect(held).toContain('alwaysAvailableFile: "C:\\\\a \\"b\\".mp4"\n');
  expect(held).toContain('- codec: MPEG4Audio\n        sampleRate: 44100\n        channelCount: 1\n');
});

test.each([
  ['live/main', 'main'],
  ['live/main/more', null],
  ['live/other', null],
  ['main', null],
  [undefined, null],
])('the path %s belongs to %s', (path, feed) => {
  expect(feedOfPath(path)).toBe(feed);
});

test('a stream key never stands in a log line', () => {
  expect(redactKeys('a live/main, live/vertical, live/short123')).toBe(
    'a live/main, live/vertical, live/****',
  );
  // "seven77" has seven characters, one short of the eight the pattern asks for, so it stays.
  expect(redactKeys('path live/abc_def-1234 and live/seven77')).toBe('path live/**** and live/seven77');
  // "main" is spared only where no word character or hyphen follows, and here an underscore does.
  expect(redactKeys('live/main_secret')).toBe('live/****');
  expect(redactKeys(`zr${'a1'.repeat(15)}!`)).toBe('zr****!');
});

const closed = (reason: string) => `2026/01/01 10:00:00 INF [RTMP] [conn 127.0.0.1:5] closed: ${reason}`;
test.each([
  ['wants to publish [H265 MPEG-4 Audio], but stream expects [H264 MPEG-4 Audio]', 'video'],
  ['wants to publish [H264], but stream expects [H264 MPEG-4 Audio]', 'audio'],
  [
    'MPEG-4 audio configuration does not match, is type=2, sampleRate=44100, channelCount=2, but stream expects type=2, sampleRate=48000, channelCount=2',
    'audio',
  ],
  ['terminated', undefined],
])('"%s" is about %s', (reason, misfit) => {
  expect(readRefusal(closed(reason))?.misfit).toBe(misfit);
});
