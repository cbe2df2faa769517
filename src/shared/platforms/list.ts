import type { PlatformId } from './ids.ts';
import { type CapabilityKey, type FeatureKey, type PlatformInfo, platformRegistry } from './registry.ts';

/** Which platforms a feature applies to. Without `order` they come in registry order. */
export interface PlatformQuery {
  kind?: PlatformInfo['kind'];
  /** Supported at all, whoever is signed in. */
  can?: CapabilityKey;
  feature?: FeatureKey;
  /** One of the named orders, or a list of ids that come first. */
  order?: string | readonly string[];
}

const byId = new Map<string, PlatformInfo>(
  platformRegistry.platforms.map(platform => [platform.id, platform]),
);

const textOf = (id: unknown) => (id === undefined || id === null ? '' : String(id));

export const getPlatform = (id: unknown): PlatformInfo | null => byId.get(textOf(id)) ?? null;

/** The name shown to people; an unknown id stands for itself. */
export const platformLabel = (id: unknown): string => getPlatform(id)?.label ?? textOf(id);

/** Viewers only pay there. Tips of every service come by way of it: its logo on them would be the wrong one. */
export const isTipService = (id: unknown) => getPlatform(id)?.kind === 'donations';

/** Its subscribers are called members. */
export const hasMembers = (id: unknown) => getPlatform(id)?.hasMembers === true;

/** It says how many watch. */
export const countsViewers = (id: unknown) =>
  getPlatform(id)?.capabilities.hasViewerCount?.supported === true;

/** What comes with a tip is a line of its chat, too. */
export const saysTipsInChat = (id: unknown) => getPlatform(id)?.saysTipsInChat === true;

/** Viewers can spend their points in its chat: the bot can say there what became of them. */
export const canSpendOn = (id: unknown) => getPlatform(id)?.capabilities.canSend?.supported === true;

/** It may call a stream live that has long ended. */
export const staysOpen = (id: unknown) => getPlatform(id)?.staysOpen === true;

const LONGEST_ELSEWHERE = 150;
/** The letters that one line of its chat has room for. */
export const longestLine = (id: unknown) => getPlatform(id)?.longestLine ?? LONGEST_ELSEWHERE;

const slashCommands = new Set(platformRegistry.platforms.flatMap(platform => platform.slashCommands ?? []));
/** "/raid" of "/raid LunaPlays": it works in a platform's own chat box alone. Empty for any other line. */
export function slashCommandIn(line: string) {
  const [, name = ''] = /^\/(\w+)(?!\S)/.exec(line.trim()) ?? [];
  return slashCommands.has(name.toLowerCase()) ? `/${name}` : '';
}

function orderNamed(order: NonNullable<PlatformQuery['order']>): readonly string[] {
  if (typeof order !== 'string') return order;
  return Object.hasOwn(platformRegistry.orders, order)
    ? platformRegistry.orders[order as keyof typeof platformRegistry.orders]
    : [];
}

export function queryPlatforms({ kind, can, feature, order }: PlatformQuery = {}): PlatformInfo[] {
  const matching = platformRegistry.platforms.filter(
    platform =>
      (!kind || platform.kind === kind) &&
      (!can || platform.capabilities[can]?.supported) &&
      (!feature || platform.features.includes(feature)),
  );
  if (!order) return matching;
  const ranks = orderNamed(order);
  const rank = ({ id }: PlatformInfo) => (ranks.includes(id) ? ranks.indexOf(id) : ranks.length);
  return matching.sort((a, b) => rank(a) - rank(b));
}

export const platformIds = (query?: PlatformQuery): PlatformId[] => queryPlatforms(query).map(({ id }) => id);

export const platformOptions = (query?: PlatformQuery) =>
  queryPlatforms(query).map(({ id, label }) => ({ value: id, label }));
