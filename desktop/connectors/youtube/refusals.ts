import { isUsedUp } from '../youtubeUsage/index.ts';

const QUOTA_WAIT_MS = 15 * 60_000;
const TOO_FAST_WAIT_MS = 2 * 60_000;

/** How long YouTube wants to be left alone after a refusal that only time heals; 0 for every other one. */
export function restAfter({ status, reason }: { status: number; reason: string }): number {
  if (isUsedUp(reason)) return QUOTA_WAIT_MS;
  return status === 429 || /^(?:userR|r)ateLimitExceeded$/.test(reason) ? TOO_FAST_WAIT_MS : 0;
}
