/*
 * Builds a snapshot of the request limits and how far each is used up, from the music settings and
 * the live counts in Requests. It changes nothing there: both lists are fresh arrays, sorted with
 * the highest values first and then cut to MOST_LISTED.
 */
import type { MusicState } from '#shared/contract/music.ts';
import { musicRequestSource } from '#shared/music/rules.ts';
import type { Settings } from '#shared/settings/index.ts';
import type { Requests } from './requests.ts';

const MOST_LISTED = 20;

/** How requests stand now, for the streamer who wonders why a viewer was refused. */
export function readState(music: Settings['music'], { counts, people }: Requests): MusicState {
  const requestSource = musicRequestSource(music);
  const perUserQueues = people().map(viewer => ({ user: viewer.user, count: counts.waitingOf(viewer) }));
  // What is left of each wait: with a cooldown of 60,000 ms, a viewer accepted 45,000 ms ago has
  // 15,000 left. One accepted 70,000 ms ago gets -10,000, which the filter below drops.
  const cooldowns = counts.served().map(viewer => ({
    user: viewer.user,
    remainingMs: music.cooldownMs - counts.sinceAccepted(viewer),
  }));
  return {
    audience: music.audience || 'everyone',
    enabled: music.enabled,
    playEnabled: requestSource === 'chat',
    redeemEnabled: requestSource === 'redeem',
    requestSource,
    platforms: music.platforms,
    queueOverall: counts.waiting(),
    queueOverallMax: music.maxQueueOverall,
    perUserMax: music.maxQueuePerUser,
    cooldownMs: music.cooldownMs,
    perUserQueues: perUserQueues.sort((a, b) => b.count - a.count).slice(0, MOST_LISTED),
    cooldowns: cooldowns
      .filter(({ remainingMs }) => remainingMs > 0)
      .sort((a, b) => b.remainingMs - a.remainingMs)
      .slice(0, MOST_LISTED),
    streamTotal: counts.stream(),
    streamTotalMax: music.maxPerStreamOverall,
    streamPerUserMax: music.maxPerStreamPerUser,
    maxDurationSec: music.maxDurationSec,
  };
}
