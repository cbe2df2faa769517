/** What FFmpeg says of a file when it is asked for nothing else. */
import { parseProbe } from '../../../media/clips/index.ts';

export interface Picture {
  /** Lower case, such as "h264". */
  codec: string;
  /** As it is shown: a phone's upright video lies on its side. 0 where that isn't known. */
  width: number;
  height: number;
  fps: number;
  /** Eight bits, and the colours at half the detail: what every platform takes. */
  yuv420p: boolean;
  /** It lies on its side or upside down, and only the file says so: a stream can't. */
  rotated: boolean;
}
export interface Sound {
  codec: string;
  sampleRate: number;
  /** 0 for a layout that no stream has. */
  channelCount: number;
}
export interface MediaInfo {
  /** 0 where it can't be read. */
  seconds: number;
  /** The cover of a song is no picture to play. */
  picture: Picture | null;
  hasCover: boolean;
  sound: Sound | null;
  kbps: number;
}

const CHANNELS: { [layout: string]: number } = {
  mono: 1,
  stereo: 2,
  '2.1': 3,
  quad: 4,
  '4.0': 4,
  '4.1': 5,
  '5.1': 6,
  '5.1(side)': 6,
  '7.1': 8,
};
const IS_COVER = /\(attached pic\)/;

const numberIn = (text: string, pattern: RegExp) => Number(pattern.exec(text)?.[1] ?? 0);

/** By how many degrees, either way. */
function turnIn(said: string) {
  // "Display Matrix" since FFmpeg 8.1.
  const angle = /display ?matrix: rotation of (-?\d+(?:\.\d+)?)|rotate\s*:\s*(-?\d+)/i.exec(said);
  return Math.abs(Math.round(Number(angle?.[1] ?? angle?.[2] ?? 0)));
}

function pictureOf(line: string, said: string): Picture {
  const [, across = 0, down = 0] = /, (\d{2,5})x(\d{2,5})[ ,[]/.exec(`${line} `)?.map(Number) ?? [];
  const turn = turnIn(said);
  const isOnItsSide = turn % 180 === 90;
  return {
    codec: codecIn(line),
    width: isOnItsSide ? down : across,
    height: isOnItsSide ? across : down,
    fps: numberIn(line, /, (\d+(?:\.\d+)?) fps/) || numberIn(line, /, (\d+(?:\.\d+)?) tbr/),
    yuv420p: /\byuvj?420p\b/.test(line),
    rotated: turn % 360 !== 0,
  };
}

const soundOf = (line: string): Sound => ({
  codec: codecIn(line),
  sampleRate: numberIn(line, /, (\d+) Hz/),
  channelCount: CHANNELS[/Hz, ([^,]+)/.exec(line)?.[1]?.trim() ?? ''] ?? 0,
});

const codecIn = (line: string) => /: (?:Video|Audio): (\w+)/.exec(line)?.[1]?.toLowerCase() ?? '';

export function parseInfo(said: string): MediaInfo {
  const streams = said.split('\n').filter(line => /^ *Stream #\d+:\d+.*: (?:Video|Audio): \w/.test(line));
  const pictures = streams.filter(line => line.includes(': Video: '));
  const picture = pictures.find(line => !IS_COVER.test(line));
  const sound = streams.find(line => line.includes(': Audio: '));
  return {
    seconds: parseProbe(said).seconds,
    picture: picture ? pictureOf(picture, said) : null,
    hasCover: pictures.some(line => IS_COVER.test(line)),
    sound: sound ? soundOf(sound) : null,
    kbps: numberIn(said, /^ *Duration:.*bitrate: (\d+) kb\/s/m),
  };
}

/** The longest stretch without a key picture, which is where a player can begin. */
export function longestGap(times: readonly number[], seconds: number): number {
  if (times.length === 0) return Number.POSITIVE_INFINITY;
  const sorted = times.toSorted((a, b) => a - b);
  const ends = seconds > 0 ? [...sorted.slice(1), seconds] : sorted.slice(1);
  // Where each picture is a key picture, there are too many for one call.
  return ends.reduce((longest, end, index) => Math.max(longest, end - sorted[index]!), 0);
}
