import type { RelayDestination } from '#shared/relay/destinations.ts';
import { type PlatformPreset, PRESETS } from '#shared/relay/platforms/index.ts';
import { serverFor } from '#shared/relay/presets.ts';

/** Where OBS's own stream goes, as OBS tells it. */
export interface ObsTarget {
  service: string;
  server: string;
}

const hostOf = (server: string) => /^[a-z]+:\/\/([^/:]+)/i.exec(server)?.[1]?.toLowerCase() ?? '';

/** Whether OBS streams to Twitch with these. Kick's servers stand under the same domain as Twitch's. */
export function isTwitchTarget({ service, server }: ObsTarget) {
  if (/twitch/i.test(service)) return true;
  const host = hostOf(server);
  return /(?:^|\.)twitch\.tv$/.test(host) || host === 'ingest.global-contribute.live-video.net';
}

/** A platform has many servers, mostly under one name: "a.rtmps.youtube.com". */
const domainOf = (host: string) =>
  host
    .split('.')
    .slice(/\.co\.\w\w$/.test(host) ? -3 : -2)
    .join('.');

const BY_NAME = Object.entries<PlatformPreset>(PRESETS).filter(([id]) => id !== 'twitch');

/** Which platform has viewers there; "custom" where the app knows none, null where OBS is set to nothing. */
export function platformOfTarget(target: ObsTarget, destinations: readonly RelayDestination[]) {
  if (isTwitchTarget(target)) return 'twitch';
  const service = `${target.service.toLowerCase()} `;
  const named = BY_NAME.find(([, { label }]) => service.startsWith(`${label.toLowerCase()} `));
  if (named) return named[0];
  const host = hostOf(target.server);
  if (!host) return target.service || target.server ? 'custom' : null;
  const added = destinations.find(one => hostOf(serverFor(one)) === host);
  const known = BY_NAME.find(([, { server = '' }]) => domainOf(hostOf(server)) === domainOf(host));
  return added?.platform ?? known?.[0] ?? 'custom';
}
