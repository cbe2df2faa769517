/** What a page knows of the platforms, also before the app has told it who is signed in. */
import {
  type CapabilityResult,
  type PlatformView as LiveView,
  type PlatformRuntime,
  resolveCapability,
  type Translate,
} from './capabilities.ts';
import { CAPABILITY_KEYS, type CapabilityKey, type PlatformInfo, platformRegistry } from './registry.ts';

/** `runtime` is null until the app has answered. */
export type PlatformView = Omit<LiveView, 'runtime'> & { runtime: PlatformRuntime | null };

/** Nothing that a platform can do is held back before anybody knows better. */
const ALL_THERE: PlatformRuntime = { enabled: true, connected: true, authed: true };

function toPlatformView(platform: PlatformInfo, t: Translate): PlatformView {
  const { id, label, kind, colorKey, logo, connection, liveState } = platform;
  const resolved = (key: CapabilityKey): CapabilityResult => {
    const result = resolveCapability(platform, key, ALL_THERE, t);
    return { ...result, reason: t(result.reason) };
  };
  return {
    id,
    label,
    kind,
    colorKey,
    logo,
    connection,
    liveState,
    runtime: null,
    capabilities: Object.fromEntries(
      CAPABILITY_KEYS.map(key => [key, resolved(key)]),
    ) as PlatformView['capabilities'],
  };
}

/** The built-in list. Pages that stay open take the live one: `usePlatforms`. */
export const builtInViews = (t: Translate) =>
  platformRegistry.platforms.map(platform => toPlatformView(platform, t));

export const capabilityOf = (
  id: string,
  key: CapabilityKey,
  views: readonly PlatformView[],
  t: Translate,
): CapabilityResult =>
  views.find(view => view.id === id)?.capabilities[key] ?? {
    supported: false,
    available: false,
    reason: t('Unknown platform.'),
  };
