/*
 * Gathers the modules of this folder behind one import path and builds the object through which
 * platforms are looked up. createPlatforms keeps the registered adapters in a map of its own and
 * caches nothing else: each question about a platform's state calls the `runtime` dependency
 * again, and resolveCapability turns that state and the registry's facts into an answer. Asking
 * about an id that the registry doesn't hold gives an empty or negative answer, while registering
 * an adapter for one throws.
 */
import { msg } from '#shared/msg.ts';
import {
  type Capabilities,
  type CapabilityResult,
  type PlatformRuntime,
  type PlatformView,
  type RegistrySnapshot,
  resolveCapability,
  type Translate,
} from '#shared/platforms/capabilities.ts';
import { getPlatform, platformIds, platformLabel, queryPlatforms } from '#shared/platforms/list.ts';
import { type CapabilityKey, type PlatformInfo, platformRegistry } from '#shared/platforms/registry.ts';
import type { PlatformAdapter } from './adapter.ts';

export * from './adapter.ts';
export * as categoryMatch from './categoryMatch.ts';
export * from './chatText.ts';
export * from './emotePictures.ts';
export * from './errors.ts';
export type { ExtraAccountRow } from './extraAccount.ts';
export * from './liveEventGate.ts';
export * from './normalize.ts';
export * from './ownName.ts';
export * from './reconnectWatch.ts';
export * from './twitchChannelName.ts';
export * from './viewer.ts';
export * from './wake.ts';

interface Deps {
  t: Translate;
  /** What is true of a platform right now. A missing answer means no. */
  runtime: (id: string) => Partial<PlatformRuntime> | undefined;
}

const UNKNOWN_PLATFORM = msg('Unknown platform.');

/** The platforms as the main process sees them: the shared facts, this moment's state, and each one's own code. */
export function createPlatforms({ t, runtime: ask }: Deps) {
  const adapters = new Map<string, PlatformAdapter>();

  // Turns a partial, missing or failed answer into three plain booleans, so the callers below
  // never meet undefined. An answer of { enabled: true } becomes enabled true, connected false,
  // authed false.
  function runtime(id: string): PlatformRuntime {
    let now: Partial<PlatformRuntime> | undefined;
    try {
      now = ask(id);
    } catch {
      // Who can't tell says no, and the reason shown then asks for a sign-in.
    }
    return {
      enabled: Boolean(now?.enabled),
      connected: Boolean(now?.connected),
      authed: Boolean(now?.authed),
    };
  }

  // Takes the state as an argument so that all keys are judged by the same moment. The cast is
  // needed because Object.fromEntries forgets which keys it was given.
  const resolveAll = (platform: PlatformInfo, now: PlatformRuntime) =>
    Object.fromEntries(
      platformRegistry.capabilityKeys.map(key => [key, resolveCapability(platform, key, now, t)]),
    ) as Capabilities;

  function viewOf(platform: PlatformInfo): PlatformView {
    const { id, label, kind, colorKey, logo, connection, liveState } = platform;
    // Picked by name, so a field added to PlatformInfo stays out of the snapshot until it is
    // listed here too.
    const facts = { id, label, kind, colorKey, logo, connection, liveState };
    // Asked once per view: the runtime shown and the capabilities beside it can't contradict each
    // other.
    const now = runtime(id);
    return { ...facts, runtime: now, capabilities: resolveAll(platform, now) };
  }

  return {
    get: getPlatform,
    list: queryPlatforms,
    ids: platformIds,
    label: platformLabel,
    runtime,

    register(adapter: PlatformAdapter): PlatformAdapter {
      // The optional chaining lets a null adapter end in this message as well, and not in a
      // TypeError.
      if (!adapter?.id) throw new Error('platform adapter needs an id');
      if (!getPlatform(adapter.id)) throw new Error(`platform "${adapter.id}" is not in the registry`);
      // A second adapter with the same id replaces the first but keeps its place in the order.
      adapters.set(adapter.id, adapter);
      return adapter;
    },
    adapter: (id: string) => adapters.get(id) ?? null,
    /** In the order of their first registration. */
    adapterIds: () => [...adapters.keys()],

    /** An unknown platform has none. */
    capabilities(id: string): Partial<Capabilities> {
      const platform = getPlatform(id);
      return platform ? resolveAll(platform, runtime(platform.id)) : {};
    },
    capability(id: string, key: CapabilityKey): CapabilityResult {
      const platform = getPlatform(id);
      // Shaped like any other result, so a caller can show the reason without checking the id
      // first.
      if (!platform) return { supported: false, available: false, reason: t(UNKNOWN_PLATFORM) };
      return resolveCapability(platform, key, runtime(platform.id), t);
    },
    /** All that a page may see. */
    snapshot: (): RegistrySnapshot => ({
      version: platformRegistry.version,
      platforms: platformRegistry.platforms.map(viewOf),
    }),
  };
}
/**
 * Derived from the factory, so a method added there is part of the type at once.
 */
export type Platforms = ReturnType<typeof createPlatforms>;
