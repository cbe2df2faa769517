/**
 * Takes the place of MediaMTX where there is none: reads the configuration that the app wrote, takes the stream in
 * over RTMP, serves it the same way and answers the API in MediaMTX's words. Started as `mediamtx CONFIG`.
 */
import { readFileSync, watchFile } from 'node:fs';
import { createServer } from 'node:http';
import { json } from 'node:stream/consumers';
import { createPath, type Path } from './mediaMtx/path.ts';
import { loadStandIn } from './mediaMtx/standIn.ts';
import { type Sound, type Tracks, tracksOf } from './mediaMtx/tracks.ts';
import type { Message } from './rtmp/chunks.ts';
import { type Client, type Reader, startIntake } from './rtmp/intake.ts';

/** It looks at a stream for so long before anybody hears of it. */
const LOOKS_MS = 2400;
const SILENT_MS = 10_000;
const CONFIG_EVERY_MS = 500;

const configFile = process.argv[2]!;
let config = readFileSync(configFile, 'utf8');
const say = (level: 'INF' | 'ERR', text: string) =>
  console.log(`${new Date().toISOString()} ${level} ${text}`);
/**
 * Finds the first line that gives this name a quoted value, at any depth and also as a list item.
 * A missing name gives an empty string.
 */
const value = (name: string) => new RegExp(`^ *(?:- )?${name}: "(.+)"$`, 'm').exec(config)?.[1] ?? '';
/**
 * Takes what follows the first colon: ":1935" gives 1935.
 */
const portOf = (name: string) => Number(value(name).split(':')[1]);
const writeTimeoutMs = () => Number(/^writeTimeout: (\d+)s$/m.exec(config)?.[1]) * 1000;
/**
 * Worked out once at the start, so a later change of user or password in the file does not count
 * here.
 */
const credentials = `Basic ${Buffer.from(`${value('user')}:${value('pass')}`).toString('base64')}`;

/** Whatever follows a question mark is no part of the path, be it in the server's address or in the key. */
const pathOf = ({ app, name }: Client) => `${app}/${name}`.split('?')[0]!.replace(/\/$/, '');
/**
 * The block of a path: all lines right below its name that are indented by four spaces or more. It
 * reads the current `config`, so the same call can differ after a reload.
 */
const linesOf = (path: string) => new RegExp(`^  ${path}:\n((?:    .*\n)*)`, 'm').exec(config)?.[1] ?? '';

interface Settings {
  alwaysAvailable?: boolean;
  alwaysAvailableFile?: string;
  alwaysAvailableTracks?: Partial<Sound>[];
}
function settingsIn(lines: string): Settings {
  // A missing number is NaN and turns into undefined, as zero does, so that the defaults in
  // `openPath` apply.
  const number = (member: string) => Number(new RegExp(`${member}: (\\d+)`).exec(lines)?.[1]) || undefined;
  return {
    alwaysAvailable: lines.includes('alwaysAvailable: true'),
    alwaysAvailableFile: JSON.parse(/alwaysAvailableFile: (".*")/.exec(lines)?.[1] ?? '""'),
    alwaysAvailableTracks: [{ sampleRate: number('sampleRate'), channelCount: number('channelCount') }],
  };
}

/** With what stands in for the stream, where the path has that: a clip, whose tracks count, or a plain picture. */
function openPath(settings: Settings) {
  const { alwaysAvailable, alwaysAvailableFile: file = '', alwaysAvailableTracks: tracks } = settings;
  // The last track in the list decides the sound. Without any, it is 48,000 Hz in stereo.
  const { sampleRate = 48_000, channelCount = 2 } = tracks?.at(-1) ?? {};
  const standIn = alwaysAvailable ? loadStandIn({ file, sound: { sampleRate, channelCount } }) : null;
  return { ...createPath(standIn), settings };
}
const paths = new Map(
  ['live/main', 'live/vertical'].map(name => [name, openPath(settingsIn(linesOf(name)))]),
);

interface Connection {
  state: 'idle' | 'publish' | 'read';
  path: string;
  /** What a publisher has sent before it is heard. */
  early: Message[];
}
/**
 * Whoever is in here counts as connected. Late timers and repeated closings check this map first
 * and then do nothing.
 */
const connections = new Map<Client, Connection>();

const describe = ({ sampleRate, channelCount }: Sound) =>
  `type=2, sampleRate=${sampleRate}, channelCount=${channelCount}`;
const namesOf = ({ video, sound }: Tracks) => [video, sound && 'MPEG-4 Audio'].filter(Boolean).join(' ');

/** Whoever publishes in the stand-in's place must send what it sends. */
function misfit({ expects }: Path, tracks: Tracks) {
  if (!expects) return null;
  if (namesOf(tracks) !== namesOf(expects)) {
    return `wants to publish [${namesOf(tracks)}], but stream expects [${namesOf(expects)}]`;
  }
  const [is, should] = [describe(tracks.sound!), describe(expects.sound!)];
  if (is === should) return null;
  return `MPEG-4 audio configuration does not match, is ${is}, but stream expects ${should}`;
}

/**
 * Only the first call for a client logs and acts, because `leave` takes it out of the map. The
 * first reason is therefore the one in the log.
 */
function close(client: Client, reason: string) {
  if (!connections.has(client)) return;
  say('INF', `[RTMP] [conn ${client.address}] closed: ${reason}`);
  leave(client);
  client.socket.destroy();
}
function leave(client: Client) {
  const path = paths.get(connections.get(client)?.path ?? '');
  connections.delete(client);
  path?.leave(client as Reader);
  if (path?.publisher()?.from === client) path.unpublish();
}

/** It has been looked at for long enough. */
function hear(from: Client) {
  // The timer of `onMedia` is not cancelled when a client goes, so it may be gone by now.
  const connection = connections.get(from);
  if (!connection) return;
  const name = pathOf(from);
  const path = paths.get(name);
  if (!path) return close(from, `path '${name}' is not configured`);
  const tracks = tracksOf(connection.early);
  const refusal = misfit(path, tracks);
  if (refusal) return close(from, refusal);
  // The newer one takes its place.
  const before = path.publisher();
  path.publish(from, tracks);
  if (before) close(before.from, 'terminated');
  // This must follow `publish`, which forgets the headers of the source before. The early messages
  // bring the new ones.
  for (const message of connection.early) path.pass(message);
  connections.set(from, { state: 'publish', path: name, early: [] });
  const names = namesOf(tracks);
  // Splits at each space that does not come before "Audio": "H264 MPEG-4 Audio" makes two tracks,
  // not three.
  const count = names.split(/ (?!Audio)/).length;
  say('INF', `[RTMP] [conn ${from.address}] is publishing to path '${name}', ${count} tracks (${names})`);
}

/** It throws out whoever is there. */
function change(name: string, settings: Settings) {
  for (const [client, connection] of connections) if (connection.path === name) close(client, 'terminated');
  paths.get(name)!.close();
  paths.set(name, openPath(settings));
}
function readConfig() {
  // The old blocks must be read before `config` is replaced, since `linesOf` looks there.
  const before = new Map([...paths.keys()].map(name => [name, linesOf(name)]));
  config = readFileSync(configFile, 'utf8');
  // File is compared with file, so settings that came through the API stay until the path's own
  // lines change.
  for (const [name, lines] of before) if (linesOf(name) !== lines) change(name, settingsIn(linesOf(name)));
}

function end(code: number): never {
  process.exit(code);
}
// The app was killed: the next line of the log reaches nobody.
process.stdout.on('error', () => end(1));
process.on('SIGTERM', () => end(0));
process.on('SIGINT', () => end(0));

function pathItems() {
  return [...paths].map(([name, path]) => {
    const { from, tracks } = path.publisher() ?? {};
    const { video, width, height, sound } = tracks ?? path.expects ?? {};
    return {
      name,
      available: path.isAvailable(),
      online: Boolean(from),
      inboundBytes: from?.socket.bytesRead ?? 0,
      tracks2: [
        ...(video ? [{ codec: video, codecProps: { width, height } }] : []),
        ...(sound ? [{ codec: 'MPEG-4 Audio', codecProps: sound }] : []),
      ],
    };
  });
}
const connectionItems = () =>
  [...connections].map(([{ address, socket }, { state, path }]) => ({
    remoteAddr: address,
    state,
    path,
    bytesReceived: socket.bytesRead,
    bytesSent: socket.bytesWritten,
  }));
const LISTS: Record<string, () => object[]> = {
  '/v3/paths/list': pathItems,
  '/v3/rtmpconns/list': connectionItems,
};

const api = createServer(async (req, res) => {
  res.setHeader('Server', 'mediamtx');
  res.setHeader('Content-Type', 'application/json');
  if (req.headers.authorization !== credentials) {
    res.statusCode = 401;
    return res.end('{"status":"error","error":"authentication error"}');
  }
  // Any other address leaves the name empty, which is no path, so the request goes on to the lists
  // below.
  const [, how, name = ''] = /^\/v3\/config\/paths\/(get|replace)\/(.+)$/.exec(req.url ?? '') ?? [];
  // `change` has put the new path in place before the next line runs, so a replace is answered
  // with the new settings.
  if (how === 'replace' && paths.has(name)) change(name, (await json(req)) as Settings);
  if (paths.has(name)) return res.end(JSON.stringify(paths.get(name)!.settings));
  const items = LISTS[req.url ?? '']?.();
  if (!items) res.statusCode = 404;
  res.end(JSON.stringify(items ? { itemCount: items.length, pageCount: 1, items } : { status: 'error' }));
});

try {
  await startIntake({
    port: portOf('rtmpAddress'),
    admit(from) {
      connections.set(from, { state: 'idle', path: '', early: [] });
      // A socket's timeout counts from its last activity, so only a client that stays silent is
      // closed.
      from.socket.setTimeout(SILENT_MS, () => close(from, `read tcp ${from.address}: i/o timeout`));
      return true;
    },
    onMedia(from, message) {
      const connection = connections.get(from);
      if (!connection) return;
      if (connection.state === 'publish') return paths.get(connection.path)?.pass(message);
      // `push` returns the new length, so only the first message starts the timer. Those that
      // follow wait in `early` until `hear` passes them on.
      if (connection.early.push(message) === 1) setTimeout(hear, LOOKS_MS, from);
    },
    onReader(reader) {
      const name = pathOf(reader);
      const path = paths.get(name);
      // Entered before the check, because `close` ignores clients that are not in the map.
      connections.set(reader, { state: 'read', path: name, early: [] });
      if (!path?.isAvailable()) return close(reader, `no stream is available on path '${name}'`);
      reader.socket.setTimeout(writeTimeoutMs(), () =>
        close(reader, `write tcp ${reader.address}: i/o timeout`),
      );
      path.read(reader);
    },
    onGone: (client, error) =>
      close(client, error ? `read tcp ${client.address}: read: connection reset by peer` : 'EOF'),
  });
  await new Promise<void>((resolve, reject) => {
    // A failed `listen` is an event, not an exception. Rejecting here brings it to the same
    // `catch` as a failed intake.
    api.once('error', reject);
    api.listen(portOf('apiAddress'), '127.0.0.1', resolve);
  });
} catch (error) {
  const { port, message } = error as NodeJS.ErrnoException & { port?: number };
  say('ERR', port ? `listen tcp 127.0.0.1:${port}: bind: address already in use` : message);
  end(1);
}
// Compares the file's state at each interval, so a change takes up to half a second to be noticed.
watchFile(configFile, { interval: CONFIG_EVERY_MS }, readConfig);
say('INF', `[API] started with listener on 127.0.0.1:${portOf('apiAddress')} (TCP/HTTP)`);
