import type { Express } from 'express';
import type { Words } from '#shared/amountWords.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import type { Config } from '../../config.ts';
import type { CloudLink } from '../../connectors/cloudLink/index.ts';
import type { Hub, Joining } from '../../hub/index.ts';
import type { Usage } from '../../logs/usage.ts';
import type { AlertMedia } from '../../media/index.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Wake } from '../../platforms/index.ts';
import type { AskAccount, PendingSignIns } from '../../signIns/index.ts';
import type { Callers } from '../callers.ts';
import type { ServerDeps } from '../deps.ts';
import type { Route } from '../router.ts';
import type { DebugSources } from '../routes/debug.ts';
import type { SaveSettings } from '../saveSettings.ts';
import type { ChatSteps } from './chatRoad.ts';
import type { wireKick } from './kick.ts';
import type { wireTwitch } from './twitch.ts';
import type { wireYoutube } from './youtube.ts';

/** What stands before any feature is made: each file beside this one makes one feature of it. */
export interface Ground
  extends Pick<
    ServerDeps,
    'windows' | 'shell' | 'build' | 'switches' | 'services' | 'service' | 'keeper' | 'store' | 'crashLogger'
  > {
  config: Config;
  callers: Callers;
  /** As the app's own pages save: everything that follows the settings hears of it. */
  saveSettings: SaveSettings;
  /** The app's sign-in to the streamer's Sendaro account. */
  cloud: CloudLink;
  hub: Hub;
  wake: Wake;
  notifications: Notifications;
  alertMedia: AlertMedia;
  /** What the maker hears of, where the streamer lets it. */
  usage: Pick<Usage, 'feature' | 'obsSnapshot' | 'setting'>;
  pending: PendingSignIns;
  /** The sign-ins that are kept in the streamer's account. */
  account: AskAccount;
  /** In the app's language, asked anew at every call. */
  t: Translate;
  tp: TranslateCount;
  language: () => string;
  /** In the language of the overlays: what viewers read. */
  viewerWords: Words;
  viewersLanguage: () => string;
  /** Viewers have a stream, or will in a moment. */
  isLive: () => boolean;
  /** Live mode: no test may reach the stream. */
  productionMode: () => boolean;
}

/** One feature as the server runs it. A failing step is logged and costs the others nothing. */
export interface Wired extends Joining {
  /** Its steps on the road of every chat line and platform event. */
  chatSteps?: ChatSteps;
  routes?(mount: { route: Route; control: Route; app: Express }): void;
  /** What it remembers for a look inside. */
  inside?: DebugSources;
  /** Once pages can be served. */
  start?(): unknown;
  /** After every save of the settings: it finds out itself what changed. */
  settingsSaved?(): unknown;
  /** Ends with the last writes; may run twice. All that it was handed still works then. */
  stop?(): unknown;
  /** How long the rest waits for that: a second, unless it says otherwise. */
  stopsWithinMs?: number;
}

/** Those that streamers sign in to. */
export interface Platforms {
  twitch: ReturnType<typeof wireTwitch>;
  kick: ReturnType<typeof wireKick>;
  youtube: ReturnType<typeof wireYoutube>;
}
