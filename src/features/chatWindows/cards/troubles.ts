import type { ConnectionStatus } from '#shared/records.ts';
import type { Switches } from '#shared/settings/rules.ts';

/** Platforms that the page has seen connected and that aren't any more, and those whose connection keeps dropping. */
export function connectionTroubles(
  statuses: Readonly<Record<string, ConnectionStatus>>,
  everConnected: ReadonlySet<string>,
  platforms: Switches,
) {
  const isWanted = (platform: string) => platforms[platform] !== false;
  const lost = [...everConnected]
    .filter(platform => isWanted(platform) && statuses[platform]?.state !== 'connected')
    .map(platform => statuses[platform] ?? { platform, state: 'disconnected' as const });
  const unstable = Object.entries(statuses)
    .filter(([id, { unstable }]) => unstable && isWanted(id) && !lost.some(({ platform }) => platform === id))
    .map(([, status]) => status);
  return { lost, unstable };
}
