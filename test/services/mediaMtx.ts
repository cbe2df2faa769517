/**
 * Takes the place of MediaMTX where there is none: reads the configuration that the app wrote, takes the stream in
 * over RTMP, serves it over RTSP and answers the API in MediaMTX's words. Started as `mediamtx CONFIG`.
 */
import type { ChildProcess } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import {
  createPublisher,
  type Sound,
  type StreamPublisher,
  showStandIn,
  soundOfClip,
} from './mediaMtx/publisher.ts';
import { type RtspHub, startRtspHub } from './mediaMtx/rtspHub.ts';
import { type Publisher, startIntake } from './rtmp/intake.ts';

const config = readFileSync(process.argv[2]!, 'utf8');
const say = (level: 'INF' | 'ERR', text: string) =>
  console.log(`${new Date().toISOString()} ${level} ${text}`);
const value = (name: string) => new RegExp(`^ *(?:- )?${name}: "(.+)"$`, 'm').exec(config)?.[1] ?? '';
const portOf = (name: string) => Number(value(name).split(':')[1]);
const credentials = `Basic ${Buffer.from(`${value('user')}:${value('pass')}`).toString('base64')}`;
const rtsp = portOf('rtspAddress');

/** What stands in for the stream, where the path has that: a clip, whose tracks count, or a plain picture. */
function protectionOf(path: string): { sound: Sound; file: string } | null {
  const [, lines = ''] = new RegExp(`^  ${path}:\n((?:    .*\n)*)`, 'm').exec(config) ?? [];
  if (!lines.includes('alwaysAvailable: true')) return null;
  const file = /alwaysAvailableFile: (".*")/.exec(lines)?.[1];
  if (file) return { file: JSON.parse(file), sound: soundOfClip(JSON.parse(file)) };
  const number = (name: string) => Number(new RegExp(`${name}: (\\d+)`).exec(lines)?.[1] ?? 0);
  return {
    file: '',
    sound: { sampleRate: number('sampleRate') || 48_000, channelCount: number('channelCount') || 2 },
  };
}
const paths = new Map(['live/main', 'live/vertical'].map(name => [name, protectionOf(name)]));

const standIns = new Set<ChildProcess>();
const publishers = new Map<string, { from: Publisher; stream: StreamPublisher }>();
let hub: RtspHub | null = null;

const addressOf = (path: string) => `rtsp://127.0.0.1:${rtsp}/${path}`;
const describe = ({ sampleRate, channelCount }: Sound) =>
  `type=2, sampleRate=${sampleRate}, channelCount=${channelCount}`;

/** Whoever publishes in the stand-in's place must send what it sends. */
function misfit(path: string, sound: Sound | null) {
  const expected = paths.get(path)?.sound;
  if (!expected) return null;
  if (!sound) return 'wants to publish [H264], but stream expects [H264 MPEG-4 Audio]';
  if (describe(sound) === describe(expected)) return null;
  return `MPEG-4 audio configuration does not match, is ${describe(sound)}, but stream expects ${describe(expected)}`;
}

function closed({ address }: Publisher, reason: string) {
  say('INF', `[RTMP] [conn ${address}] closed: ${reason}`);
}

function end(code: number): never {
  for (const child of standIns) child.kill('SIGKILL');
  for (const { stream } of publishers.values()) stream.end();
  process.exit(code);
}
process.on('SIGTERM', () => end(0));
process.on('SIGINT', () => end(0));

const api = createServer((req, res) => {
  res.setHeader('Server', 'mediamtx');
  res.setHeader('Content-Type', 'application/json');
  if (req.headers.authorization !== credentials) {
    res.statusCode = 401;
    return res.end('{"status":"error","error":"authentication error"}');
  }
  const items = [...paths.keys()].map(name => {
    const live = hub?.has(name).live ? publishers.get(name)?.stream : undefined;
    return {
      name,
      available: Boolean(live || hub?.has(name).standIn),
      online: Boolean(live),
      inboundBytes: live?.bytes() ?? 0,
      tracks2: live?.tracks() ?? [],
    };
  });
  res.end(JSON.stringify({ itemCount: items.length, pageCount: 1, items }));
});

try {
  hub = await startRtspHub(rtsp, () => {});
  await startIntake({
    port: portOf('rtmpAddress'),
    admit(from) {
      const path = `${from.app}/${from.name}`;
      if (!paths.has(path)) {
        closed(from, `path '${path}' is not configured`);
        return 'hang up';
      }
      // The newer one takes its place.
      const before = publishers.get(path);
      before?.stream.end();
      before?.from.socket.destroy();
      const stream = createPublisher(addressOf(path), () => misfit(path, stream.sound()));
      publishers.set(path, { from, stream });
      return true;
    },
    onMedia(from, message) {
      const stream = [...publishers.values()].find(one => one.from === from)?.stream;
      const refusal = stream?.take(message);
      if (!refusal) return;
      closed(from, refusal);
      from.socket.destroy();
    },
    onGone(from) {
      for (const [path, one] of publishers) {
        if (one.from !== from) continue;
        one.stream.end();
        publishers.delete(path);
      }
    },
  });
  await new Promise<void>((resolve, reject) => {
    api.once('error', reject);
    api.listen(portOf('apiAddress'), '127.0.0.1', resolve);
  });
} catch (error) {
  const { port, message } = error as NodeJS.ErrnoException & { port?: number };
  say('ERR', port ? `listen tcp 127.0.0.1:${port}: bind: address already in use` : message);
  end(1);
}
for (const [path, standIn] of paths) {
  if (standIn) standIns.add(showStandIn(`${addressOf(path)}?standIn`, standIn));
}
say('INF', 'ready');
