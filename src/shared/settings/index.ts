/**
 * The settings tree: its defaults, its type, and the cleaning of every change.
 *
 * A new setting needs one line: its default, in its section's file. That makes it a type, a default and a rule.
 */
import { actions } from './actions.ts';
import { alertBoxOverlay } from './alertBox.ts';
import { carrouselOverlay } from './carrousel.ts';
import { sanitizeCensor as censor } from './censor.ts';
import { chatContent, chatLook, translator } from './chatOverlay.ts';
import { chatSounds } from './chatSounds.ts';
import { desktopChatOverlay, docks, vrChatOverlay, vrDashboard } from './chatWindows.ts';
import { customScenes } from './customScenes.ts';
import { emoteWall } from './emoteWall.ts';
import { eventList } from './eventList.ts';
import { general, homeDashboard, notify, streamDeck } from './general.ts';
import { giftAlertOverlay } from './giftAlert.ts';
import { goals } from './goals.ts';
import { labels } from './labels.ts';
import { legacyWebhooks } from './legacyWebhooks.ts';
import { music } from './music.ts';
import { nativeTts } from './nativeTts.ts';
import { nowPlaying } from './nowPlaying.ts';
import { polls } from './polls.ts';
import { preflight } from './preflight.ts';
import {
  sanitizeCarrouselProfiles as carrouselProfiles,
  sanitizeChatProfiles as chatProfiles,
  sanitizeLikesProfiles as likesProfiles,
  sanitizeMusicProfiles as musicProfiles,
} from './profiles.ts';
import { tts } from './readAloud.ts';
import { type Part, section } from './schema.ts';
import { chatEvents, sendaroBot } from './sendaroBot/index.ts';
import { shieldMode } from './shieldMode.ts';
import * as signIns from './signIns.ts';
import { speakerBot, talkmodachi, ttsmonster } from './speechServices.ts';
import { streamInfo } from './streamInfo.ts';
import {
  analytics,
  chatShare,
  cloudRemote,
  dataLog,
  integrations,
  obsControl,
  relay,
  sendaro,
} from './streamSetup.ts';
import { tiktokJoinsOverlay, tiktokLikesOverlay } from './tiktokOverlays.ts';
import { timers } from './timers.ts';
import { videoScheduler } from './videoScheduler.ts';
import { wheel } from './wheel.ts';

const settings = section({
  ...general,
  ...chatLook,
  ...chatContent,
  tts,
  censor,
  chatSounds,
  chatProfiles,
  musicProfiles,
  carrouselProfiles,
  likesProfiles,
  homeDashboard,
  streamDeck,
  vrChatOverlay,
  desktopChatOverlay,
  vrDashboard,
  docks,
  tiktokJoinsOverlay,
  tiktokLikesOverlay,
  carrouselOverlay,
  nowPlaying,
  cloudRemote,
  chatShare,
  notify,
  dataLog,
  videoScheduler,
  preflight,
  obsControl,
  relay,
  sendaro,
  analytics,
  integrations,
  /** "native", "ttsmonster", "talkmodachi" or "speakerbot", in any case. */
  ttsEngine: 'native',
  nativeTts,
  speakerBot,
  ttsmonster,
  talkmodachi,
  translator,
  music,
  sendaroBot,
  chatEvents,
  shieldMode,
  goals,
  timers,
  polls,
  labels,
  wheel,
  streamInfo,
  alertBoxOverlay,
  giftAlertOverlay,
  eventList,
  emoteWall,
  customScenes,
  actions,
  triggers: legacyWebhooks,
});

/** What a fresh install starts with. Copy what you put into a tree: settings are changed in place. */
export const DEFAULTS = {
  meta: signIns.meta,
  connections: signIns.connections,
  twitchAuth: signIns.twitchAuth,
  twitchBotAuth: signIns.twitchBotAuth,
  spotifyAuth: signIns.spotifyAuth,
  youtubeAuth: signIns.youtubeAuth,
  instagramAuth: signIns.instagramAuth,
  kickAuth: signIns.kickAuth,
  rumble: signIns.rumble,
  kofi: signIns.kofi,
  donations: signIns.donations,
  relay: signIns.relaySlice,
  settings: settings.defaults,
};

export type SettingsTree = typeof DEFAULTS;
export type Settings = SettingsTree['settings'];
/** What a page or module saves: any part of the settings. Lists are replaced whole. */
export type SettingsPatch = Part<Settings>;

/** The cleaned part of a change, holding only what the change carried. Never fails, whatever it is given. */
export const sanitizeSettingsPatch = (patch: unknown): SettingsPatch => settings(patch) ?? {};
