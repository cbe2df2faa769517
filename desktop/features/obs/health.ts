import { asNumber, isNumber, type Members } from '#shared/settings/rules.ts';

/** Samples of the frame counters: with a look every two seconds, the last ten seconds. */
const SAMPLES = 6;

/** Below the usual share of lost frames, or the streamer's own. */
const readLimit = asNumber(0.1, 100, 5);

export const numberIn = (value: unknown) => (isNumber(value) ? value : 0);
export const oneDecimal = (value: number) => Math.round(value * 10) / 10;

/** How well a running stream leaves the computer. */
export function createHealth() {
  let last: { bytes: number; at: number } | null = null;
  let frames: { skipped: number; total: number }[] = [];
  let isWarned = false;

  /** Null where it can't be told yet. */
  function bitrate(bytes: number): number | null {
    const at = performance.now();
    const before = last;
    last = { bytes, at };
    if (!before || bytes < before.bytes || at <= before.at) return null;
    return Math.round(((bytes - before.bytes) * 8) / (at - before.at));
  }

  function dropped(skipped: number, total: number) {
    frames = [...frames, { skipped, total }].slice(-SAMPLES);
    const sent = total - frames[0]!.total;
    return sent > 0 ? Math.max(0, oneDecimal((100 * (skipped - frames[0]!.skipped)) / sent)) : 0;
  }

  return {
    /** `isAlarm`: the streamer should know. It comes once, and again only after the stream was well in between. */
    read({ outputBytes, outputSkippedFrames, outputTotalFrames }: Members, limitPct: unknown) {
      const limit = readLimit(limitPct);
      const bitrateKbps = bitrate(numberIn(outputBytes));
      const droppedPct = dropped(numberIn(outputSkippedFrames), numberIn(outputTotalFrames));
      const isAlarm = !isWarned && frames.length === SAMPLES && droppedPct >= limit;
      if (isAlarm) isWarned = true;
      else if (droppedPct < limit / 2) isWarned = false;
      return { bitrateKbps, droppedPct, isAlarm };
    },
    reset() {
      last = null;
      frames = [];
      isWarned = false;
    },
  };
}
