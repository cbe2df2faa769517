import type { AppInfo } from '#shared/contract/pages.ts';

/** The app runs from a development checkout, which shows what isn't ready for everyone. */
export const isSourceRun = ({ version, packaged }: AppInfo) => version !== '' && !packaged;

// What only a source run shows.
export const SOURCE_RUN_NAV_ITEMS: ReadonlySet<string> = new Set([
  'vrOverlay',
  'dashboard',
  'videoScheduler',
]);
export const SOURCE_RUN_TABS: ReadonlySet<string> = new Set([
  'vrWindow',
  'vrLayout',
  'vrStyle',
  'vrFilters',
  'vrAlerts',
  'desktopChat',
  'dashboard',
  'videoScheduler',
]);
export const SOURCE_RUN_OVERLAYS: ReadonlySet<string> = new Set(['vrchat']);
export const AI_FEATURE_PATTERN = /\bAI\b|Claude/;
