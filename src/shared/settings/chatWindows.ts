/** The windows that show chat to the streamer: in VR, on the desktop, and the dashboards beside them. */

import { BADGE_COLORS } from './badgeColors.ts';
import { cleanTitleArray } from './chatOverlay.ts';
import { makeDefaultQuickCommands, sanitizeQuickCommands } from './quickCommands.ts';
import { everyPlatform, isObject, type Kept, type Switches, strict } from './rules.ts';
import { section } from './schema.ts';

/** Per platform, the event types that differ from the window's own switches. A missing type follows them. */
type EventOverrides = Record<string, Record<string, boolean>>;

const EVENT_OVERRIDE_KEY = /^[a-z][a-z0-9_]{0,31}$/;

const idsOnly = (map: object) => Object.entries(map).filter(([id]) => EVENT_OVERRIDE_KEY.test(id));

/** An empty map of a platform is kept: it clears that platform's overrides. */
function sanitizeEventTypesByPlatform(value: unknown): EventOverrides | undefined {
  if (!isObject(value)) return undefined;
  return Object.fromEntries(
    idsOnly(value)
      .filter(([, types]) => isObject(types))
      .map(([platform, types]) => [
        platform,
        Object.fromEntries(idsOnly(types as object).map(([type, on]) => [type, Boolean(on)])),
      ]),
  );
}

const chime = (enabled: boolean, preset: string, volume: number) => ({ enabled, preset, volume });

const look = {
  newestPosition: 'bottom',
  alignment: 'left',
  edgeX: 32,
  edgeY: 32,
  maxVisible: 12,
  scrollbackEnabled: true,
  scrollbackMax: 200,
  spacing: 6,
  width: 720,
  baseFontSize: 22,
  usernameFontSize: 18,
  avatarSize: 40,
  borderRadius: 12,
  paddingX: 12,
  paddingY: 8,
  fontFamily: 'Nunito',
  fontWeight: 800,
  textColor: '#ffffff',
  usernameColor: '#ffffff',
  bubbleColor: '#0f0c29',
  /** A fraction here, unlike the chat overlay's percent. */
  bubbleOpacity: 0,
  bubbleBlur: 8,
  bubbleShadow: false,
  badgeTintBackground: false,
  badgeTintOpacity: 0.35,
  badgeTints: BADGE_COLORS,
  textShadow: false,
  textShadowStrength: 4,
  textOutline: false,
  textOutlineColor: '#000000',
  textOutlineWidth: 2,
  showAvatar: true,
  showUsername: true,
  showPlatformIcon: true,
  showBadges: true,
  gigantifyScale: 4,
  showEvents: true,
  hoverActionsEnabled: true,
  actionBarScale: 1.4,
  showInOverlayControls: true,
  showDragHandle: true,
  censorHighlight: { enabled: false, color: '#fb7185' },
  /** 0: messages stay. */
  messageDurationMs: 0,
  fadeOutMs: 400,
  enterDurationMs: 220,
  eventTypes: {
    follow: true,
    sub: true,
    gift: true,
    tip: true,
    cheer: true,
    raid: true,
    join: true,
    share: true,
    member: true,
    kofi_tip: true,
    superchat: true,
    reward: true,
    mod_delete: true,
  } as Switches,
  platforms: everyPlatform(true),
  showLikesLeaderboard: false,
  showViewerList: false,
  showTwitchViewerList: false,
  showKickViewerList: false,
  showWatchersPanel: false,
  showStreamStatus: false,
  showQuickCommands: false,
  showTopGifters: false,
  showTiktokJoins: false,
  showSongRequests: false,
  tiktokJoinSoundEnabled: false,
  sidePanelsCollapsed: true,
  sidePanelWidth: 220,
  sidePanelMax: 10,
  sidePanelsTwoColumns: false,
  windowWidth: 760,
  windowHeight: 900,
  showWindowOutline: true,
  windowOutlineColor: '#25f4ee',
  windowClickThrough: true,
  messageChimeEnabled: false,
  messageChimeVolume: 0.18,
  messageChimeFreq: 520,
  messageChimeWaveform: 'sine',
  messageChimeForEvents: false,
  /** What these windows played before the chat sounds had a section of their own. */
  chimes: {
    message: chime(false, 'tick', 0.18),
    event: chime(false, 'bell', 0.3),
    gift: chime(true, 'coin', 0.35),
    activity: chime(false, 'pop', 0.2),
    firstTime: chime(true, 'chord', 0.32),
  },
  firstTimeHighlight: { enabled: true, color: '#ffd166', label: 'NEW' },
  translation: { enabled: false, target: 'en', display: 'both' },
  hiddenUsers: [] as string[],
  redeemHiddenTitles: [] as string[],
  /** Declared so that collapsing a panel reaches every open copy of the window. */
  panelCollapsed: {
    streamStatus: false,
    quickCommands: false,
    watchers: false,
    topLikers: false,
    topGifters: false,
    tiktokJoins: false,
    songRequests: false,
  },
  quickCommands: strict(sanitizeQuickCommands, makeDefaultQuickCommands()),
  /** Not there until the streamer changes an event for one platform. */
  eventTypesByPlatform: sanitizeEventTypesByPlatform,
};

export const vrChatOverlay = section({ ...look, redeemHiddenTitles: strict(cleanTitleArray, []) });
export type ChatWindow = Kept<typeof vrChatOverlay>;

/** The same page as in VR, set up apart. */
export const desktopChatOverlay = section({
  ...look,
  showInOverlayControls: false,
  showDragHandle: false,
  bubbleOpacity: 0.85,
  bubbleBlur: 0,
  textShadow: false,
  textOutline: false,
  hoverActionsEnabled: true,
  actionBarScale: 1,
  edgeX: 12,
  edgeY: 12,
  width: 560,
  baseFontSize: 16,
  usernameFontSize: 14,
  avatarSize: 32,
  paddingX: 10,
  paddingY: 7,
  borderRadius: 10,
  spacing: 4,
  windowWidth: 480,
  windowHeight: 720,
  windowClickThrough: false,
});

export const vrDashboard = {
  showWatchers: true,
  showTopLikers: true,
  showQuickCommands: true,
  showConnections: true,
  showModules: true,
  showChatPlatformFilter: true,
  showVrFilter: true,
  showTest: true,
  showSystem: true,
  windowWidth: 380,
  windowHeight: 820,
};

export const docks = {
  widgets: { connections: true, chat: true, alerts: true, joins: true, nowPlaying: true },
  chatMaxMessages: 30,
  alertsMaxHistory: 30,
};
