/** What players can make up for by what they have in store. */
const WINDOW_S = 30;

/** Each packet of a file's picture in a line of its own, with its time and size. Nothing is decoded. */
export const packetArgs = ({ input, inputArgs }: { input: string; inputArgs: readonly string[] }) => [
  ...['-hide_banner', '-nostats', ...inputArgs, '-i', input],
  ...['-map', '0:v:0', '-c', 'copy', '-f', 'framecrc', 'pipe:1'],
];

/**
 * Reads those lines, and tells how many kbps the picture has where it is busiest: quiet parts even out the average.
 * `maxSeconds`: of any video. Damaged ones may tell of a packet in ten years.
 */
export function createBusiest(maxSeconds: number) {
  let tick = 0;
  /** By second. */
  const bytes: number[] = [];

  return {
    hear(line: string) {
      const [, from, per] = /^#tb 0: (\d+)\/(\d+)/.exec(line)?.map(Number) ?? [];
      if (from && per) tick = from / per;
      const [, time = 0, size] = /^0, *(-?\d+), *-?\d+, *\d+, *(\d+),/.exec(line)?.map(Number) ?? [];
      if (!size) return;
      const second = Math.max(0, Math.floor(time * tick));
      if (second <= maxSeconds) bytes[second] = (bytes[second] ?? 0) + size;
    },
    /** 0 where nothing was heard. */
    kbps() {
      let [sum, most] = [0, 0];
      for (let second = 0; second < bytes.length; second++) {
        sum += (bytes[second] ?? 0) - (bytes[second - WINDOW_S] ?? 0);
        most = Math.max(most, sum);
      }
      return Math.round((most * 8) / 1000 / Math.min(WINDOW_S, bytes.length || 1));
    },
  };
}
