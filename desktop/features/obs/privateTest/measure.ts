/** What FFmpeg's log tells of a stream, without a picture being decoded. */

interface Packet {
  size: number;
  isKey: boolean;
  /** In seconds. */
  at: number;
}

export interface ParsedStream {
  video: {
    codec: string;
    profile: string;
    width: number;
    height: number;
    /** What the stream says of itself; 0 when it says nothing. */
    declaredFps: number;
  } | null;
  /** Members are 0 or "" where they can't be read. */
  audio: { codec: string; profile: string; sampleRate: number; channels: number } | null;
  packets: Packet[];
}

/** Of AV1, whose packets tell it themselves. */
const SIZE = /max_frame_(width|height)_minus_1 .*= (\d+)$/;
const STREAM = /Stream #\d+:(\d+).*?: (Video|Audio): (\w+)(?: \(([^)]*)\))?/;
/** Of a packet, under the number of its stream. */
const DUMPED = /^ +(keyframe|dts|size)=(\S+)(?: +pts=(\S+))?/;

function channelsOf(layout: string) {
  if (layout.includes('stereo')) return 2;
  if (layout.startsWith('mono')) return 1;
  return layout.startsWith('5.1') ? 6 : 0;
}

/** Each is told in several lines, its size last. */
function packetsOf(lines: readonly string[], stream: string) {
  const packets: Packet[] = [];
  let [told, isKey, at] = ['', false, Number.NaN];
  for (const line of lines) {
    told = /^stream #(\d+):/.exec(line)?.[1] ?? told;
    const [, name, value, other] = DUMPED.exec(line) ?? [];
    if (told !== stream) continue;
    if (name === 'keyframe') isKey = value === '1';
    // Either may be missing, which reads "NOPTS".
    if (name === 'dts') at = [value, other].map(Number).find(Number.isFinite) ?? Number.NaN;
    if (name === 'size' && Number.isFinite(at)) packets.push({ size: Number(value), isKey, at });
  }
  return packets;
}

export function parseStream(lines: readonly string[]): ParsedStream {
  const parsed: Omit<ParsedStream, 'packets'> = { video: null, audio: null };
  let pictures = '';
  let isTraced = false;
  for (const line of lines) {
    isTraced ||= line.includes('Packet: ');
    const [, side, lessOne] = SIZE.exec(line) ?? [];
    if (side && parsed.video) {
      // What comes before the first packet is the media server's guess.
      if (isTraced) parsed.video[side as 'width' | 'height'] = Number(lessOne) + 1;
      continue;
    }
    const [, index = '', kind, codec = '', profile = ''] = STREAM.exec(line) ?? [];
    const number = (pattern: RegExp) => Number(pattern.exec(line)?.[1] ?? 0);
    if (kind === 'Video' && !parsed.video) {
      pictures = index;
      parsed.video = {
        codec,
        profile,
        width: number(/, (\d{2,5})x\d{2,5}/),
        height: number(/, \d{2,5}x(\d{2,5})/),
        declaredFps: number(/, ([\d.]+) fps/),
      };
    } else if (kind === 'Audio' && !parsed.audio) {
      const [, rate = '0', layout = ''] = /, (\d+) Hz, ([^,]+)/.exec(line) ?? [];
      parsed.audio = { codec, profile, sampleRate: Number(rate), channels: channelsOf(layout) };
    }
  }
  return { ...parsed, packets: packetsOf(lines, pictures) };
}

function median(values: readonly number[]) {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = Math.floor(sorted.length / 2);
  if (sorted.length === 0) return 0;
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
}
const gaps = (times: readonly number[]) => times.slice(1).map((time, index) => time - times[index]!);

/** A stream counts milliseconds, in which 60 frames a second come 17 and 16 apart. */
function frameRate(steps: readonly number[]) {
  const usual = median(steps);
  const alike = steps.filter(step => Math.abs(step - usual) < 0.0015);
  return alike.length > 0 ? alike.length / alike.reduce((sum, step) => sum + step, 0) : 0;
}
const twoDecimals = (value: number) => Math.round(value * 100) / 100;

export function measure({ video, audio, packets }: ParsedStream) {
  const times = packets.map(({ at }) => at);
  const keyTimes = times.filter((_, index) => packets[index]!.isKey);
  const [first = 0, last = 0] = [times[0], times.at(-1)];
  const seconds = last - first;
  const bytes = packets.reduce((sum, { size }) => sum + size, 0);
  const between = gaps(keyTimes);
  const longest = Math.max(0, ...between);
  // Each stretch is at most the real interval: a long one proves that this is too long.
  const before = (keyTimes[0] ?? last) - first;
  const after = last - (keyTimes.at(-1) ?? first);
  return {
    video,
    audio,
    /** 0 where it can't be measured. */
    fps: twoDecimals(frameRate(gaps(times).filter(step => step > 0))),
    kbps: seconds > 0 ? Math.round((bytes * 8) / seconds / 1000) : 0,
    keyframes: keyTimes.length,
    /** Seconds from one keyframe to the next: as a rule, and at most. */
    keyint: twoDecimals(median(between)),
    keyintMax: twoDecimals(longest),
    longestNoKey: twoDecimals(Math.max(longest, before, after)),
  };
}
export type StreamMetrics = ReturnType<typeof measure>;
