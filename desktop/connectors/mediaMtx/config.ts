/** What MediaMTX is told to do, and where it is then reached. */
import { randomBytes } from 'node:crypto';
import { FEEDS, type Feed } from '#shared/relay/destinations.ts';

export interface RelayPorts {
  /** Where the streaming program sends to, and where the stream is read from. */
  rtmp: number;
  api: number;
}

const HOST = '127.0.0.1';
const FROM_HERE = 'ips: ["127.0.0.1", "::1"]';

/** The feed's stand-in, which readers get while nobody publishes. */
export interface FeedProtection {
  /** A clip that fits the stream. Empty: MediaMTX's own picture. */
  file: string;
  /** The sound of that picture. A publisher with another one is turned away. */
  audio: { sampleRate: number; channelCount: number };
}
export type Protection = Partial<Record<Feed, FeedProtection>>;

export interface ApiAuth {
  user: string;
  pass: string;
}
/** Anew with each start: whoever knows it can make MediaMTX run programs. */
export const makeApiAuth = (): ApiAuth => ({ user: 'sendaro', pass: randomBytes(24).toString('hex') });

export const pathName = (feed: Feed) => `live/${feed}`;
export const feedOfPath = (name: unknown): Feed | null => FEEDS.find(feed => pathName(feed) === name) ?? null;

/** What people type as "Server"; the feed's name is its stream key. */
export const ingestServer = ({ rtmp }: RelayPorts) => `rtmp://${HOST}:${rtmp}/live`;
/** Where it is sent to, and read from. Any website could speak to a port for RTSP, and none speaks RTMP. */
export const feedUrl = (feed: Feed, ports: RelayPorts) => `${ingestServer(ports)}/${feed}`;
/**
 * The same for an OBS that the app has pointed here, whatever stream key it sends: signed in to a platform, it puts that
 * account's key in place of any other.
 */
export const anyKeyServer = (ports: RelayPorts) => `${feedUrl('main', ports)}?key=`;
export const apiBase = ({ api }: RelayPorts) => `http://${HOST}:${api}`;

/** What the lines below say, as the API takes it. */
export const pathSettings = (protection: FeedProtection | undefined) => ({
  source: 'publisher',
  ...(protection && {
    alwaysAvailable: true,
    ...(protection.file
      ? { alwaysAvailableFile: protection.file }
      : { alwaysAvailableTracks: [{ codec: 'H264' }, { codec: 'MPEG4Audio', ...protection.audio }] }),
  }),
});

function feedLines(feed: Feed, protection: FeedProtection | undefined) {
  const lines = [`  ${pathName(feed)}:`, '    source: publisher'];
  if (!protection) return lines;
  lines.push('    alwaysAvailable: true');
  const { file, audio } = protection;
  if (file) return [...lines, `    alwaysAvailableFile: ${JSON.stringify(file)}`];
  return [
    ...lines,
    '    alwaysAvailableTracks:',
    '      - codec: H264',
    '      - codec: MPEG4Audio',
    `        sampleRate: ${audio.sampleRate}`,
    `        channelCount: ${audio.channelCount}`,
  ];
}

interface Options {
  ports: RelayPorts;
  apiAuth: ApiAuth;
  protection?: Protection;
}

/**
 * Everyone on this PC may publish and read, but only we may use the API: a web page that is open in the streamer's
 * browser reaches these ports too.
 */
export function buildConfig({ ports, apiAuth, protection = {} }: Options) {
  const at = (port: number) => JSON.stringify(`${HOST}:${port}`);
  const lines = [
    '# Written by Sendaro on every relay start. Edits here are overwritten.',
    'logLevel: info',
    'logDestinations: [stdout]',
    'readTimeout: 10s',
    // Whoever reads for a platform waits for as long as the streamer's upload does, and gives up a dead line by itself.
    'writeTimeout: 40s',
    'writeQueueSize: 1024',
    'authMethod: internal',
    'authInternalUsers:',
    '  - user: any',
    '    pass:',
    `    ${FROM_HERE}`,
    '    permissions:',
    '      - action: publish',
    '      - action: read',
    `  - user: ${JSON.stringify(apiAuth.user)}`,
    `    pass: ${JSON.stringify(apiAuth.pass)}`,
    `    ${FROM_HERE}`,
    '    permissions:',
    '      - action: api',
    'api: true',
    `apiAddress: ${at(ports.api)}`,
    'metrics: false',
    'pprof: false',
    'playback: false',
    'rtsp: false',
    'rtmp: true',
    'rtmpEncryption: "no"',
    `rtmpAddress: ${at(ports.rtmp)}`,
    'hls: false',
    'webrtc: false',
    'srt: false',
    'moq: false',
    'pathDefaults:',
    '  source: publisher',
    '  overridePublisher: true',
    'paths:',
    ...FEEDS.flatMap(feed => feedLines(feed, protection[feed])),
  ];
  return `${lines.join('\n')}\n`;
}
