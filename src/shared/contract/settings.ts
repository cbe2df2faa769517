import type { ServerOwnedPath } from '../ownedSettings.ts';
import type { Edit } from '../settings/edits.ts';
import type { Settings, SettingsPatch, SettingsTree } from '../settings/index.ts';
import type { HelloFeatures } from './hub.ts';
import type { AppInfo } from './pages.ts';

/** Who is signed in where, without a token. Null while that platform's sign-in isn't there. */
export type SignInViews = Pick<
  HelloFeatures,
  'twitchAuth' | 'twitchBotAuth' | 'sharedBot' | 'spotifyAuth' | 'youtubeAuth' | 'instagramAuth' | 'kickAuth'
>;

export interface SettingsRoutes {
  /** Another id than the page was loaded with: it reloads itself. */
  'GET /api/build': { answer: { buildId: string } };
  /** What a page draws first, before its live connection is open. */
  'GET /api/config': {
    answer: { app: AppInfo; connections: SettingsTree['connections']; settings: Settings } & SignInViews;
  };
  /** What was edited, by its place. */
  'PATCH /api/settings': {
    query: Save;
    body: { edits: readonly Edit[] };
    /** On the service's website: the numbers of those edits that can't be made there, and what to do instead. */
    answer: { ok: true; refused?: readonly number[]; why?: string };
  };
  /**
   * Any part of the settings, from other programs and older pages. Their copy of what engines write may be
   * old: it is taken only where `_ownedEdits` names it.
   */
  'POST /api/settings': {
    query: Save;
    body: SettingsPatch & { _ownedEdits?: ServerOwnedPath[] };
    answer: { ok: true };
  };
}

interface Save {
  /** Chosen by the page: the frame that follows names it. */
  save?: string;
}

export interface SettingsFrames {
  /** What saves and engines have changed, in its order, for pages that follow the settings by edits. */
  settingsEdits: { edits: readonly Edit[]; save?: string };
  /** To everybody else, the whole after each save. Secrets are masked. */
  settings: { settings: Settings; save?: string };
  /** Values that engines wrote by themselves, by their path. */
  settingsOwned: { values: Partial<Record<ServerOwnedPath, unknown>> };
}
