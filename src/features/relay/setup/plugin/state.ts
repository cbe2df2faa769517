/*
 * Reduces the plugin's part of an OBS check to one word for its install and one for its sign-in,
 * testing for unknown before anything else.
 */
import type { ObsPluginStatus } from '#shared/contract/obsCheck.ts';

/** Both are "" where this PC can't tell. */
export type InstallState = '' | 'missing' | 'old' | 'ok';
export type SignInState = '' | 'signed-out' | 'signed-in' | 'other';

export function pluginInstallState(plugin: ObsPluginStatus | undefined): InstallState {
  if (!plugin || plugin.installed === null) return '';
  if (!plugin.installed) return 'missing';
  return plugin.outdated ? 'old' : 'ok';
}

export function pluginSignInState(plugin: ObsPluginStatus | undefined): SignInState {
  if (!plugin || plugin.signedIn === null) return '';
  if (!plugin.signedIn) return 'signed-out';
  // Only an explicit false means another account; an unknown one counts as signed in.
  return plugin.sameAccount === false ? 'other' : 'signed-in';
}
