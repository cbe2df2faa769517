import { expect, test } from 'vitest';
import { type RelayDestination, sanitize } from '#shared/relay/destinations.ts';
import { t } from '../../../../src/i18n/node.ts';
import { startPlatform } from '../../../../test/services/platform.ts';
import { ffmpegArgs, outputUrl } from './args.ts';
import { hideSecrets } from './hiddenOptions.ts';
import { createMask, maskedUrl } from './mask.ts';
import { probeRoute } from './route.ts';
import { classify } from './whyItFailed.ts';

const FEED = 'rtmp://127.0.0.1:14570/live/main';
const to = (fields: Partial<RelayDestination>) => sanitize([{ id: 'one', key: 'k', ...fields }])[0]!;
const twitch = to({ platform: 'twitch' });

test.each<[Partial<RelayDestination>, string]>([
  [{ platform: 'custom', server: 'rtmp://a.example/app/' }, 'rtmp://a.example/app/k'],
  [{ platform: 'srt', server: 'srt://a.example:9', key: 'a &b' }, 'srt://a.example:9?streamid=a%20%26b'],
  [{ platform: 'srt', server: 'srt://a.example:9?latency=9' }, 'srt://a.example:9?latency=9&streamid=k'],
  [{ platform: 'srt', server: 'srt://a.example:9?streamid=own' }, 'srt://a.example:9?streamid=own'],
  [{ platform: 'srt', server: 'srt://a.example:9', key: '' }, 'srt://a.example:9'],
])('%o is sent to %s', (fields, address) => {
  expect(outputUrl(to(fields))).toBe(address);
});

test.each<[Partial<RelayDestination>, string, object]>([
  [
    { server: 'rtmp://a.example:1935/app?token=t/', key: 'k?v=1' },
    'rtmp://a.example:1935/',
    { rtmp_app: 'app?token=t', rtmp_playpath: 'k?v=1' },
  ],
  [{ server: 'rtmp://a.example' }, 'rtmp://a.example/', { rtmp_app: 'k' }],
  [
    { server: 'srt://a.example:9?passphrase=a+b%20&latency=9', key: 'a &b' },
    'srt://a.example:9?latency=9',
    { passphrase: 'a b%20', srt_streamid: 'a &b' },
  ],
  [
    { server: 'srt://a.example:9?streamid=%23!::r=x,m=publish' },
    'srt://a.example:9',
    { srt_streamid: '#!::r=x,m=publish' },
  ],
  [{ server: 'srt://a.example:9', key: '' }, 'srt://a.example:9', {}],
])('of %o, other programs see only %s', (fields, url, options) => {
  expect(hideSecrets(to(fields))).toEqual({ url, options });
});

test('only a server of one’s own may have signed its certificate itself', () => {
  const verifies = (fields: Partial<RelayDestination>) => {
    const args = ffmpegArgs({ url: FEED }, to(fields));
    return args[args.indexOf('-tls_verify') + 1] === '1';
  };
  expect(verifies({ platform: 'twitch' })).toBe(true);
  expect(verifies({ platform: 'twitch', server: 'rtmps://other.example:443/app/' })).toBe(true);
  expect(verifies({ platform: 'kick', server: 'rtmps://own.example' })).toBe(true);
  expect(verifies({ platform: 'custom', server: 'rtmps://a.example/app' })).toBe(false);
  expect(verifies({ platform: 'x' })).toBe(false);
});

test('a file plays over and over, and SRT has a line of its own', () => {
  expect(ffmpegArgs({ url: 'C:\\brb.mp4' }, twitch).join(' ')).toContain(
    '-re -stream_loop -1 -i C:\\brb.mp4',
  );
  const srt = ffmpegArgs({ url: FEED }, to({ platform: 'srt', server: 'srt://a.example:9' })).join(' ');
  expect(srt).toContain('-f mpegts');
  expect(srt).not.toContain('-rw_timeout');
  expect(srt).toContain('-latency 3000000');
  const own = to({ platform: 'srt', server: 'srt://a.example:9?latency=200000' });
  expect(ffmpegArgs({ url: FEED }, own)).not.toContain('-latency');
});

test('each new picture brings what is needed to read it, and newer video is asked for', () => {
  const args = (video: string) => ffmpegArgs({ url: FEED, video }, twitch).join(' ');
  expect(args('H264')).toContain('-bsf:v h264_mp4toannexb,extract_extradata');
  expect(args('H265')).toContain(`-rtmp_enhanced_codecs hvc1 -i ${FEED}`);
  expect(args('H265')).not.toContain('-bsf');
});

test('no key, password or passphrase is left in a text', () => {
  const secret = to({ platform: 'custom', server: 'rtmp://me:pass@a.example/app', key: 'a/b?c' });
  const said = `${outputUrl(secret)}: I/O error, also as a%2Fb%3Fc, and srt://a.example:9?passphrase=hush1&mode=caller`;
  const masked = createMask(secret)(said);
  for (const word of ['pass@', 'a/b?c', 'a%2Fb', 'hush1']) expect(masked).not.toContain(word);
  expect(masked).toContain('mode=caller');
  expect(maskedUrl(secret)).toBe('rtmp://****@a.example/app/****');
  const srt = to({ platform: 'srt', server: 'srt://a.example:9?streamid=own&passphrase=hush' });
  expect(maskedUrl(srt)).toBe('srt://a.example:9?streamid=****&passphrase=****');
  expect(createMask(srt)(`${outputUrl(srt)}: Input/output error`)).not.toMatch(/own|hush/);
  const whole = to({ platform: 'custom', server: 'rtmp://a.example/app/hush', key: '' });
  for (const text of [maskedUrl(whole), createMask(whole)(`${outputUrl(whole)}: Input/output error`)]) {
    expect(text).toMatch(/^rtmp:\/\/a\.example\/app\/?\*/);
    expect(text).not.toContain('hush');
  }
});

const judge = (said: string, destination = twitch, everLive = true) =>
  classify(said, { destination, inputUrl: FEED, everLive }, t);

test.each([
  // As FFmpeg 5 says it.
  [
    '[rtmp @ 0x5] Server error: Invalid stream key.\nrtmp://a/app/****: Operation not permitted',
    'key_rejected',
  ],
  ['[rtmp @ 0x5] Server error: Too many viewers. \nrtmp://a/app/****: Operation not permitted', 'error'],
  ['[tls @ 0x5] Peer certificate failed verification\n[rtmps @ 0x5] Cannot open connection tls://a', 'tls'],
  [
    '[tcp @ 0x5] Connection to tcp://a:1 failed: Connection refused\nrtmp://a/app/****: Connection refused',
    'unreachable',
  ],
  ['[tcp @ 0x5] Failed to resolve hostname a: Name or service not known', 'unreachable'],
  ['nonsense://x/app/****: Protocol not found', 'unreachable'],
  ['[flv @ 0x5] Video codec hevc not compatible with flv', 'format'],
  [
    'av_interleaved_write_frame(): Broken pipe\nError writing trailer of rtmp://a/app/****: Broken pipe',
    'dropped',
  ],
  // As current ones do.
  [
    '[out#0/flv @ 0x5] Error opening output http:x: Invalid argument\nError opening output files: Invalid argument',
    'unreachable',
  ],
  ['[out#0/flv @ 0x5] Error writing trailer: Connection timed out', 'timeout'],
  [
    '[vost#0:0/copy @ 0x5] Error submitting a packet to the muxer: Broken pipe\n[out#0/flv @ 0x5] Error muxing a packet',
    'dropped',
  ],
  ['[out#0/flv @ 0x5] Error opening output rtmp://a/app/****: Error number -10061 occurred', 'unreachable'],
  ['Error number -10054 occurred', 'dropped'],
  ['Error number -10060 occurred', 'timeout'],
  ['An attempt was made to access a socket in a way forbidden by its access permissions.', 'blocked'],
  // Others.
  ['Server returned 403 Forbidden', 'key_rejected'],
  ['Server returned 429 Too Many Requests', 'busy'],
  ['HTTP error 503 Service Unavailable', 'platform_down'],
  ['connect: No route to host', 'offline'],
  ['[h264 @ 0x5] Invalid data found when processing input', 'input'],
  ['rtmp://127.0.0.1:14570/live/main: 401 Unauthorized', 'input'],
  ['', 'error'],
])('"%s" is a matter of %s', (said, kind) => {
  expect(judge(said).kind).toBe(kind);
});

test.each([
  // Over RTMPS, before and after the platform took the stream.
  [
    '[tls @ 0x5] Error in the pull function.\n[tls @ 0x5] IO error: End of file\nrtmps://a/app/****: Input/output error',
    'key_suspect',
    'dropped',
  ],
  ['[tls @ 0x5] The specified session has been invalidated for some reason.', 'key_suspect', 'dropped'],
  ['[rtmps @ 0x5] Cannot read RTMP handshake response', 'key_suspect', 'dropped'],
  [
    '[tls @ 0x5] Error in the pull function.\n[rtmps @ 0x5] Cannot open connection tls://a\nrtmps://a/app/****: End of file',
    'tls',
    'tls',
  ],
  ['[tls @ 0x5] IO error: Connection timed out', 'timeout', 'timeout'],
  [
    '[tls @ 0x5] Error in the pull function.\n[tls @ 0x5] IO error: Connection timed out\n[rtmps @ 0x5] Cannot open connection tls://a',
    'timeout',
    'timeout',
  ],
  [
    'processAsyncConnectRequest: REJECT reported from HS processing: Peer rejected connection',
    'key_suspect',
    'dropped',
  ],
])('"%s" is a matter of %s at first, of %s later', (said, atFirst, later) => {
  expect([judge(said, twitch, false).kind, judge(said).kind]).toEqual([atFirst, later]);
});

test('a platform that hangs up for a minute may have a new key', () => {
  const [atFirst, later] = [59_000, 60_000].map(downMs =>
    classify('Connection reset', { destination: twitch, inputUrl: FEED, downMs }, t),
  );
  expect(atFirst).toEqual({ kind: 'dropped', message: 'Twitch closed the connection.' });
  expect(later!.kind).toBe('dropped');
  expect(later!.message).toContain('If you have a new stream key there, copy it from Twitch.');
});

test('the sentence names the platform, its words and what to do', () => {
  expect(judge('Server error: Come back later. ').message).toBe(
    'Twitch refused the stream and said: "Come back later".',
  );
  expect(judge('Video codec hevc not compatible with flv').message).toMatch(
    /can't pass on HEVC video\. In OBS/,
  );
  const refused = 'Connection to tcp://a:1 failed: Connection refused';
  expect(judge(refused, twitch, false).message).toContain('Check the server address');
  expect(judge(refused).message).toContain('gone for the moment');
  const early = judge('rtmp://a/app/****: Input/output error', twitch, false);
  expect(early).toMatchObject({
    kind: 'key_suspect',
    message: expect.stringMatching(/^Twitch hung up before/),
  });
  const own = judge('rtmp://a/app/****: Input/output error', to({ platform: 'custom' }), false);
  expect(own.message).toMatch(/path in its server address .* somebody else streams/);
  const srt = 'Connection to srt://a:9 failed: Input/output error\nsrt://a:9: Input/output error';
  expect(judge(srt, to({ platform: 'srt', key: '' }), false).message).toContain('Check the server address');
  expect(judge('Unauthorized', to({ platform: 'facebook' })).message).toContain('persistent stream key');
  expect(judge('what?\n', to({ platform: 'custom' }))).toMatchObject({
    message: 'The platform stopped the stream without saying why. Trying again.',
    detail: 'what?',
  });
});

const WRONG = 'processAsyncConnectRequest: REJECT reported from HS processing: Incorrect passphrase';
test.each([
  [{ platform: 'srt' }, WRONG, /another passphrase, or none.*\?passphrase=/],
  [{ platform: 'srt' }, 'failed to set option SRTO_PASSPHRASE on socket', /10 to 79 characters/],
  [{ platform: 'srt' }, 'REJECT reported from HS processing: Peer rejected connection', /somebody else/],
  [{}, 'Server error: authentication failed', /path .* key, and the user name and password/],
  [
    { server: 'rtmp://a/app' },
    '[rtmp @ 0x5] Cannot read RTMP handshake response\nrtmp://a/app/****: End of file',
    /doesn't answer to rtmp:\/\/\. Try rtmps:\/\//,
  ],
  [
    { server: 'rtmps://a/app' },
    '[tls @ 0x5] An unexpected TLS packet was received.\n[rtmps @ 0x5] Cannot open connection tls://a',
    /doesn't answer to rtmps:\/\/\. Try rtmp:\/\//,
  ],
] as const)('a server of one’s own, %o, that says "%s" is quoted truly', (fields, said, sentence) => {
  const server = to({ platform: 'custom', name: 'Ann', ...fields });
  expect(judge(said, server, false).message).toMatch(sentence);
});

test('only a secured line can fail to shake hands securely', () => {
  expect(judge('handshake failed').kind).toBe('tls');
  expect(judge('handshake failed', to({ platform: 'x' })).kind).toBe('error');
});

test('the way to a server is timed without sending anything', async () => {
  const platform = await startPlatform();
  expect(await probeRoute(platform.server)).toBeGreaterThanOrEqual(1);
  expect(platform.seen.tries).toBe(0);
  await platform.stop();
  expect(await probeRoute(platform.server)).toBeNull();
  expect([await probeRoute('srt://127.0.0.1:9'), await probeRoute('rtmp://')]).toEqual([null, null]);
});
