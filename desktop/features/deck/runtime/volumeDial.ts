import { clamp } from '#shared/settings/rules.ts';
import { oneAfterAnother } from '../../../lib/oneAfterAnother.ts';

const STEP = 0.02;
/** Until then, what was set counts, and not what somebody outside still says. */
const FRESH_MS = 1500;

interface Options {
  /** 0 to 1, and above where the streamer has made it louder than it was recorded; undefined while nobody knows. */
  read: () => Promise<number | undefined>;
  write: (level: number) => unknown;
}

/** Turns come many times a second: they are added up, and the last value is set, one request at a time. */
export function createVolumeDial({ read, write }: Options) {
  let wanted = 0;
  let wantedAt = Number.NEGATIVE_INFINITY;
  let ticks = 0;
  const fresh = () => (performance.now() - wantedAt < FRESH_MS ? wanted : undefined);

  const send = oneAfterAnother(async () => {
    const level = fresh() ?? (await read());
    if (level === undefined) return;
    wanted = clamp(level + ticks * STEP, 0, Math.max(1, level));
    ticks = 0;
    wantedAt = performance.now();
    await write(wanted);
  });

  return {
    turn(more: number) {
      ticks += more;
      return send();
    },
    level: async () => fresh() ?? (await read()),
  };
}
