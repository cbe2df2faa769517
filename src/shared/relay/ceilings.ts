/** How much of a stream the platforms take, in kbps. */
import { verbatim } from '../msg.ts';
import type { Translate } from '../platforms/capabilities.ts';
import { amount, inARow } from '../written.ts';
import type { RelayDestination } from './destinations.ts';
import { presetOf, relayPlatformLabel } from './presets.ts';

/** What a measurement may be off by. */
const SLACK = 1.1;

const ceilingOf = (platform: string) => presetOf(platform).mostKbps ?? Number.POSITIVE_INFINITY;

/** The most that all of these platforms take; null when none of them minds. */
export function lowestCeiling(platforms: readonly string[]) {
  const lowest = Math.min(...platforms.map(ceilingOf));
  return Number.isFinite(lowest) ? lowest : null;
}

/** What is made once must suit those that are off, too: they may be on tomorrow. */
export const ceilingOfMain = (destinations: readonly Pick<RelayDestination, 'feed' | 'platform'>[]) =>
  lowestCeiling(destinations.filter(({ feed }) => feed === 'main').map(({ platform }) => platform));

export const isAbove = (kbps: number, ceiling: number | null) => ceiling !== null && kbps > ceiling * SLACK;

/** Those for which that is too much. */
export const overloadedBy = (kbps: number, platforms: readonly string[]) =>
  platforms.filter(platform => isAbove(kbps, ceilingOf(platform)));

/** "Twitch (6,000) and Kick (8,000)" */
export const withCeilings = (platforms: readonly string[], t: Translate) =>
  inARow(
    platforms.map(platform =>
      t(verbatim('{name} ({kbps})'), {
        name: relayPlatformLabel(platform),
        kbps: amount(ceilingOf(platform)),
      }),
    ),
  );
