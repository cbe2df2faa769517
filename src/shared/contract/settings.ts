import type { OwnedEdit, ServerOwnedPath } from '../ownedSettings.ts';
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
  /** Any part of the settings. `_ownedEdits` names engine-written values that the streamer changed here. */
  'POST /api/settings': {
    body: SettingsPatch & { _ownedEdits?: OwnedEdit[] };
    answer: { ok: true };
  };
}

export interface SettingsFrames {
  /** Secrets are masked. */
  settings: { settings: Settings };
  /** Values that engines wrote by themselves, by their path. */
  settingsOwned: { values: Partial<Record<ServerOwnedPath, unknown>> };
}
