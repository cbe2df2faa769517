/*
 * Holds the guide's rules as pure functions, without React or stored state. routeOf gives the
 * ordered screens, stepOf groups them into three steps, and firstOf and progressOf work on a route
 * by those groups. The plugin's two states are derived from its status and feed footerOf, which
 * picks the button that leads on.
 */
import type { ObsPluginStatus } from '#shared/contract/obsCheck.ts';
import type { StepNumber } from '../frame/index.ts';
import type { ObsRoad } from '../test/index.ts';

export type Screen =
  'platforms' | 'source' | 'install' | 'signin' | 'open' | 'paste' | 'test' | 'connect' | 'live';
export type SourceKind = 'obs' | 'app' | 'phone';

/** The screens for what the streamer streams with, in their order. */
export function routeOf(kind: SourceKind, how: ObsRoad): readonly Screen[] {
  if (kind !== 'obs') return ['platforms', 'source', 'connect', 'live'];
  return how === 'plugin'
    ? ['platforms', 'source', 'install', 'signin', 'test', 'live']
    : ['platforms', 'source', 'open', 'paste', 'test', 'live'];
}

export const stepOf = (screen: Screen): StepNumber =>
  screen === 'platforms' ? 1 : screen === 'live' ? 3 : 2;

/**
 * Gives 1 for step 2, the place of 'source'. A route without the step would give -1, so each route
 * must hold a screen of all three steps.
 */
export const firstOf = (route: readonly Screen[], step: StepNumber) =>
  route.findIndex(screen => stepOf(screen) === step);

/** How far the second step is. */
export function progressOf(route: readonly Screen[], screen: Screen, connectPart: number) {
  // The stepper draws a total of 0 as a full bar.
  if (stepOf(screen) !== 2) return { part: 0, total: 0 };
  if (screen === 'connect') return { part: 1 + connectPart, total: 4 };
  // 'platforms' sits at 0, so the index is the part itself, and the total leaves out the first and
  // last screens: 'signin' is 3 of 6 - 2 = 4. Routes with 'connect' have just two screens in step
  // 2, and the page's own parts fill the rest up to 4.
  return { part: route.indexOf(screen), total: route.includes('connect') ? 4 : route.length - 2 };
}

/** Both are "" where this PC can't tell. */
export type InstallState = '' | 'missing' | 'old' | 'ok';
export type SignInState = '' | 'signed-out' | 'signed-in' | 'other';

export function pluginInstallState(plugin: ObsPluginStatus | undefined): InstallState {
  // null means not known, unlike false.
  if (!plugin || plugin.installed === null) return '';
  if (!plugin.installed) return 'missing';
  return plugin.outdated ? 'old' : 'ok';
}

export function pluginSignInState(plugin: ObsPluginStatus | undefined): SignInState {
  if (!plugin || plugin.signedIn === null) return '';
  if (!plugin.signedIn) return 'signed-out';
  // A plain false is needed to count as another account; an unknown answer is taken as signed in.
  return plugin.sameAccount === false ? 'other' : 'signed-in';
}

export interface FooterFacts {
  places: readonly { enabled: boolean }[];
  installState: InstallState;
  signInState: SignInState;
  isConnected: boolean;
  /** Of the last check: "fixes", "passed", or "" without one. */
  outcome: string;
}

type Look = 'ui-btn' | 'ui-btn-secondary' | 'ui-btn-ghost';
export type FooterText =
  'next' | 'privately' | 'skipPlugin' | 'installed' | 'test' | 'anyway' | 'goLive' | 'skipTest';

/** The button that leads on; null on screens that have a footer of their own. */
export function footerOf(
  screen: Screen,
  { places, installState, signInState, isConnected, outcome }: FooterFacts,
): { text: FooterText; look: Look } | null {
  switch (screen) {
    case 'platforms':
      if (places.length === 0) return { text: 'privately', look: 'ui-btn-ghost' };
      return { text: 'next', look: places.some(({ enabled }) => enabled) ? 'ui-btn' : 'ui-btn-secondary' };
    case 'install':
      if (installState === 'ok') return { text: 'next', look: 'ui-btn' };
      return installState === 'old'
        ? { text: 'skipPlugin', look: 'ui-btn-ghost' }
        : { text: 'installed', look: 'ui-btn-secondary' };
    case 'signin':
      return signInState === 'other'
        ? { text: 'anyway', look: 'ui-btn-secondary' }
        : { text: 'test', look: 'ui-btn' };
    case 'paste':
      return { text: 'test', look: 'ui-btn' };
    case 'test':
      // A stream that has arrived is enough to lead on without a check.
      if (!isConnected && !outcome) return { text: 'skipTest', look: 'ui-btn-ghost' };
      return { text: 'goLive', look: outcome === 'fixes' ? 'ui-btn-secondary' : 'ui-btn' };
    case 'connect':
    case 'live':
      return null;
    default:
      return { text: 'next', look: 'ui-btn' };
  }
}
