import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import type { AmfValue } from '../rtmp/amf.ts';
import { decode } from '../rtmp/amf.ts';
import { KIND, type Message } from '../rtmp/chunks.ts';
import { flvHeader, flvTag } from '../rtmp/flv.ts';

const SAMPLE_RATES = [
  96_000, 88_200, 64_000, 48_000, 44_100, 32_000, 24_000, 22_050, 16_000, 12_000, 11_025, 8000,
];
const AAC = 10;

export interface Sound {
  sampleRate: number;
  channelCount: number;
}

/** Each key picture brings what is needed to read it: another source may have been there before. */
const REPEATED = ['-bsf:v', 'h264_mp4toannexb'];
const RTSP = ['-f', 'rtsp', '-rtsp_transport', 'tcp'];

/** What it says goes into our own log, which the app reads. */
export function ffmpeg(args: string[]) {
  const child = spawn('ffmpeg', ['-hide_banner', '-nostats', '-loglevel', 'error', ...args], {
    stdio: ['pipe', 'ignore', 'inherit'],
  });
  child.stdin.on('error', () => {});
  return child;
}

const PICTURE = ['-re', '-f', 'lavfi', '-i', 'color=c=0x202040:s=640x360:r=30'];
const ENCODED = [
  ...['-c:v', 'libx264', '-preset', 'ultrafast', '-tune', 'zerolatency', '-g', '30', '-pix_fmt', 'yuv420p'],
  ...['-x264-params', 'repeat-headers=1', '-c:a', 'aac'],
];

/** What MediaMTX shows while nobody publishes: a clip over and over, or its own picture with silence. */
export function showStandIn(address: string, { file, sound }: { file: string; sound: Sound }) {
  const { sampleRate, channelCount } = sound;
  const silence = `anullsrc=r=${sampleRate}:cl=${channelCount === 1 ? 'mono' : 'stereo'}`;
  return ffmpeg(
    file
      ? ['-re', '-stream_loop', '-1', '-i', file, '-c', 'copy', ...REPEATED, ...RTSP, address]
      : [...PICTURE, '-f', 'lavfi', '-i', silence, ...ENCODED, ...RTSP, address],
  );
}

export function soundOfClip(file: string): Sound {
  const args = ['-v', 'error', '-select_streams', 'a', '-show_streams', '-of', 'json', file];
  const [{ sample_rate, channels }] = JSON.parse(execFileSync('ffprobe', args, { encoding: 'utf8' })).streams;
  return { sampleRate: Number(sample_rate), channelCount: channels };
}

/** "MPEG-4 Audio", as the first packet of the sound describes it. */
function soundOf(body: Buffer): Sound | null {
  if (body[0]! >> 4 !== AAC || body[1] !== 0) return null;
  const settings = body.readUInt16BE(2);
  return { sampleRate: SAMPLE_RATES[(settings >> 7) & 15] ?? 0, channelCount: (settings >> 3) & 15 };
}

/** One that sends: what is known of its stream, and the FFmpeg that announces it to the readers. */
export function createPublisher(address: string, onKnown: () => string | null) {
  let told: { [name: string]: AmfValue } = {};
  let sound: Sound | null = null;
  let waiting: Message[] = [];
  let child: ChildProcess | null = null;
  let bytes = 0;

  const hasSound = () => Number(told.audiocodecid ?? 0) !== 0;
  const number = (name: string) => Number(told[name] ?? 0);

  return {
    bytes: () => bytes,
    sound: () => sound,
    tracks: () => [
      { codec: 'H264', codecProps: { width: number('width'), height: number('height') } },
      ...(sound ? [{ codec: 'MPEG-4 Audio', codecProps: sound }] : []),
    ],
    /** Answers why it is turned away, once that is known. */
    take(message: Message): string | null {
      bytes += message.body.length;
      if (message.type === KIND.data) {
        told =
          (decode(message.body).find(value => typeof value === 'object' && value !== null) as typeof told) ??
          {};
      }
      if (message.type === KIND.audio) sound ??= soundOf(message.body);
      if (!child) {
        waiting.push(message);
        const isKnown = message.type === KIND.video && waiting.length > 2 && (sound || !hasSound());
        if (!isKnown) return null;
        const refusal = onKnown();
        if (refusal) return refusal;
        child = ffmpeg(['-f', 'flv', '-i', 'pipe:0', '-c', 'copy', ...REPEATED, ...RTSP, address]);
        child.stdin?.write(flvHeader());
        for (const early of waiting) child.stdin?.write(flvTag(early));
        waiting = [];
      } else child.stdin?.write(flvTag(message));
      return null;
    },
    end: () => child?.kill('SIGKILL'),
  };
}
export type StreamPublisher = ReturnType<typeof createPublisher>;
