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

export const totalLength = (items: readonly Trimmed[]) =>
  items.reduce((total, item) => total + playLength(item), 0);

export const playable = (items: readonly PlayItem[]) =>
  items.filter(item => item.file && playLength(item) > 0).map(item => ({ ...item }));

const quoted = (path: string) => `'${path.replaceAll('\\', '/').replaceAll("'", "'\\''")}'`;

/** What FFmpeg reads: the files in play order, the first one from `offset` seconds into what it plays. */
export const concatList = (items: readonly PlayItem[], offset = 0) =>
  items
    .flatMap(({ file, seconds, trimIn, trimOut }, index) => {
      const start = Math.max(0, trimIn) + (index === 0 ? Math.max(0, offset) : 0);
      const endsEarly = trimOut > 0 && (!seconds || trimOut < seconds);
      return [
        `file ${quoted(file)}`,
        ...(start > 0 ? [`inpoint ${start.toFixed(3)}`] : []),
        ...(endsEarly ? [`outpoint ${trimOut.toFixed(3)}`] : []),
      ];
    })
    .map(line => `${line}\n`)
    .join('');

/** Where so many seconds of playing lead. */
export function locate(items: readonly Trimmed[], seconds: number, loop: boolean) {
  const total = totalLength(items);
  const last = Math.max(0, items.length - 1);
  if (total <= 0) return { index: 0, offset: 0 };
  let left = Math.max(0, seconds);
  if (loop) left %= total;
  else if (left >= total) return { index: last, offset: playLength(items[last]!) };
  for (const [index, item] of items.entries()) {
    if (playLength(item) > left) return { index, offset: left };
    left -= playLength(item);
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
export const playArgs = ({ list, at, loop }: { list: string; at: number; loop: boolean }) => [
  ...[...QUIET, '-progress', 'pipe:2', '-re'],
  ...(loop ? ['-stream_loop', '-1'] : []),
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
