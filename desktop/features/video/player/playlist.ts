/** One prepared video as it is to be played. */
export interface PlayItem {
  id: string;
  name: string;
  file: string;
  seconds: number;
  /** Seconds from its start, on a key picture; 0 for the very start. */
  trimIn: number;
  /** 0 for the very end. */
  trimOut: number;
}

export type Trimmed = Pick<PlayItem, 'seconds' | 'trimIn' | 'trimOut'>;

/** What is left of its length. */
export function playLength({ seconds, trimIn, trimOut }: Trimmed): number {
  const length = seconds || 0;
  const end = trimOut > 0 ? Math.min(trimOut, length) : length;
  return Math.max(0, end - Math.max(0, trimIn || 0));
}

/**
 * The last pictures of a trimmed end are shown a little later than they are sent. What follows begins behind them: the
 * media server throws out all platforms over pictures that go back in time.
 */
const LAST_PICTURES_S = 0.1;
const endsEarly = ({ seconds, trimOut }: Trimmed) => trimOut > 0 && (!seconds || trimOut < seconds);
const timeTaken = (item: Trimmed) => playLength(item) + (endsEarly(item) ? LAST_PICTURES_S : 0);

export const totalLength = (items: readonly Trimmed[]) =>
  items.reduce((total, item) => total + playLength(item), 0);

export const playable = (items: readonly PlayItem[]) =>
  items.filter(item => item.file && playLength(item) > 0).map(item => ({ ...item }));

const quoted = (path: string) => `'${path.replaceAll('\\', '/').replaceAll("'", "'\\''")}'`;

/** What FFmpeg reads: the files in play order, the first one from `offset` seconds into what it plays. */
export const concatList = (items: readonly PlayItem[], offset = 0) =>
  items
    .flatMap((item, index) => {
      const { file, trimIn, trimOut } = item;
      const start = Math.max(0, trimIn) + (index === 0 ? Math.max(0, offset) : 0);
      return [
        `file ${quoted(file)}`,
        ...(start > 0 ? [`inpoint ${start.toFixed(3)}`] : []),
        ...(endsEarly(item)
          ? [`outpoint ${trimOut.toFixed(3)}`, `duration ${(trimOut - start + LAST_PICTURES_S).toFixed(3)}`]
          : []),
      ];
    })
    .map(line => `${line}\n`)
    .join('');

/** Of one that repeats. */
const LAPS_S = 6 * 60 * 60;

/**
 * The same for hours, without a break. FFmpeg's own way to repeat it goes back in time where the first file is trimmed:
 * the media server then throws out all platforms.
 */
export function repeatedList(items: readonly PlayItem[], offset = 0) {
  const laps = Math.ceil(LAPS_S / Math.max(1, totalLength(items)));
  return concatList(items, offset) + concatList(items).repeat(laps);
}

/** Where so many seconds of playing lead. */
export function locate(items: readonly Trimmed[], seconds: number, loop: boolean) {
  const total = items.reduce((sum, item) => sum + timeTaken(item), 0);
  const last = Math.max(0, items.length - 1);
  if (total <= 0) return { index: 0, offset: 0 };
  let left = Math.max(0, seconds);
  if (loop) left %= total;
  else if (left >= total) return { index: last, offset: playLength(items[last]!) };
  for (const [index, item] of items.entries()) {
    if (timeTaken(item) > left) return { index, offset: left };
    left -= timeTaken(item);
  }
  return { index: last, offset: 0 };
}

const FLV = ['-f', 'flv', '-flvflags', 'no_duration_filesize'];
/** By the kind of address; anything else is RTMP. */
const FORMATS: [RegExp, string[]][] = [
  [/^rtsp:/i, ['-f', 'rtsp', '-rtsp_transport', 'tcp']],
  [/^srt:/i, ['-f', 'mpegts']],
  [/^/, FLV],
];
const QUIET = ['-hide_banner', '-nostats', '-loglevel', 'error'];
const COPY = ['-map', '0:v:0', '-map', '0:a:0', '-c', 'copy'];

/** Plays the list as fast as people watch it, from `at` seconds of the stream on. How far it is stands among its errors. */
export const playArgs = ({ list, at }: { list: string; at: number }) => [
  ...[...QUIET, '-progress', 'pipe:2', '-re'],
  ...['-f', 'concat', '-safe', '0', '-protocol_whitelist', 'file', '-i', list, ...COPY],
  ...['-output_ts_offset', at.toFixed(3), ...FLV, 'pipe:1'],
];

/** Sends on what is played. */
export const sendArgs = (url: string) => [
  ...[...QUIET, '-f', 'flv', '-i', 'pipe:0', ...COPY],
  ...FORMATS.find(([kind]) => kind.test(url))![1],
  url,
];

/** In a random order, which never opens with `lastId` where it has a choice. */
export function shuffled<Item extends { id: string }>(
  items: readonly Item[],
  random: () => number,
  lastId = '',
): Item[] {
  const list = [...items];
  const swap = (one: number, other: number) => {
    [list[one], list[other]] = [list[other]!, list[one]!];
  };
  for (let index = list.length - 1; index > 0; index--) swap(index, Math.floor(random() * (index + 1)));
  if (list.length > 1 && list[0]!.id === lastId) swap(0, 1);
  return list;
}
