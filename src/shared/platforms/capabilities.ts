import { msg } from '../msg.ts';
import type { Written } from '../written.ts';
import type { CapabilityKey, PlatformInfo } from './registry.ts';

/** What is true of a platform at this moment. */
export interface PlatformRuntime {
  enabled: boolean;
  /** Its chat connection is up. */
  connected: boolean;
  /** A usable sign-in or link is held. */
  authed: boolean;
}

export interface CapabilityResult {
  supported: boolean;
  /** Supported, and all that it needs is there. */
  available: boolean;
  /** Empty when available, else why not, in words that the streamer can act on. */
  reason: string;
  maxSec?: number;
}

export type Capabilities = Record<CapabilityKey, CapabilityResult>;

/** A platform as any page may see it: never a token, never a connection setting. */
export type PlatformView = Pick<
  PlatformInfo,
  'id' | 'label' | 'kind' | 'colorKey' | 'logo' | 'connection' | 'liveState'
> & { runtime: PlatformRuntime; capabilities: Capabilities };

export interface RegistrySnapshot {
  version: number;
  platforms: PlatformView[];
}

export type Values = Record<string, string | number | Written>;
export type Translate = (text: string, values?: Values) => string;
/** A sentence with a number, in the wording for one and for many. */
export type TranslateCount = (count: number, one: string, other: string, values?: Values) => string;

const REASONS = {
  unsupported: msg('Not available on {platform} yet.'),
  auth: msg('Sign in to {platform} to use this.'),
  connected: msg('{platform} is not connected.'),
};

export function resolveCapability(
  platform: PlatformInfo,
  key: CapabilityKey,
  runtime: PlatformRuntime,
  t: Translate,
): CapabilityResult {
  const ceiling = Object.hasOwn(platform.capabilities, key) ? platform.capabilities[key] : undefined;
  const named = { platform: platform.label };
  if (!ceiling?.supported) {
    return { supported: false, available: false, reason: ceiling?.reason ?? t(REASONS.unsupported, named) };
  }
  const missing =
    ceiling.needs === 'auth' && !runtime.authed
      ? REASONS.auth
      : ceiling.needs === 'connected' && !runtime.connected
        ? REASONS.connected
        : null;
  return {
    supported: true,
    available: !missing,
    reason: missing ? t(missing, named) : '',
    ...(ceiling.maxSec !== undefined && { maxSec: ceiling.maxSec }),
  };
}
