import { isNumber, type Members, toNumber } from '#shared/settings/rules.ts';
import type { AskedObs } from './obsSnapshot.ts';

const ANSWER_MS = 3000;
/** Fewer tell nothing. */
const LEAST_FRAMES = 150;

/** What OBS has drawn and sent since it was opened, and what it left out. */
export interface FrameCount {
  counts: Members;
  at: number;
}

/** Null where OBS doesn't tell. */
export async function countFrames(obs: Pick<AskedObs, 'request'>): Promise<FrameCount | null> {
  const counts = await obs.request('GetStats', {}, ANSWER_MS).catch(() => null);
  return counts && isNumber(counts.renderTotalFrames) ? { counts, at: Date.now() } : null;
}

/** What was left out between two counts, in per cent. */
export function lostShare(before: FrameCount, after: FrameCount, stage: 'render' | 'output') {
  const grown = (name: string) => toNumber(after.counts[name]) - toNumber(before.counts[name]);
  const [total, skipped] = [grown(`${stage}TotalFrames`), grown(`${stage}SkippedFrames`)];
  return total >= LEAST_FRAMES && skipped >= 0 ? (100 * skipped) / total : 0;
}
