/**
 * The settings tree: its defaults, its type, and the cleaning of every change.
 *
 * A new setting needs one line: its default in its section. The default is its type, and a saved value is
 * brought to that type. Only lists of records and maps with free keys need a rule of their own, in `SPECIAL`.
 */

import { carrouselOverlay, sanitizeTipRules } from './carrousel.ts';
import { chatContent, chatLook, cleanTitleArray } from './chatOverlay.ts';
import { chatSounds } from './chatSounds.ts';
import {
  desktopChatOverlay,
  docks,
  sanitizeEventTypesByPlatform,
  vrChatOverlay,
  vrDashboard,
} from './chatWindows.ts';
import { general, homeDashboard, notify, streamDeck } from './general.ts';
import { nowPlaying } from './nowPlaying.ts';
import { sanitizeQuickCommands } from './quickCommands.ts';
import { tts } from './readAloud.ts';
import { type Members, own, type Rule } from './rules.ts';
import { sanitizeAgainstSchema } from './schema.ts';
import * as signIns from './signIns.ts';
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
import { sanitizeVideoScheduler, videoScheduler } from './videoScheduler.ts';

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
  settings: {
    ...general,
    ...chatLook,
    ...chatContent,
    tts,
    chatSounds,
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
    obsControl,
    relay,
    sendaro,
    analytics,
    integrations,
  },
};
export type SettingsTree = typeof DEFAULTS;
export type Settings = SettingsTree['settings'];
/** What a page or module saves: any part of the settings. Lists are replaced whole. */
export type SettingsPatch = Partial<{ [K in keyof Settings]: Part<Settings[K]> }>;
type Part<T> = T extends readonly unknown[] ? T : T extends object ? { [K in keyof T]?: Part<T[K]> } : T;

/** Rules for what the defaults can't describe: for a whole section, or for members of it. */
const SPECIAL: { [K in keyof Settings]?: Rule<unknown> | Record<string, Rule<unknown>> } = {
  redeemTitlesSeen: cleanTitleArray,
  redeemHiddenTitles: cleanTitleArray,
  vrChatOverlay: {
    redeemHiddenTitles: cleanTitleArray,
    quickCommands: sanitizeQuickCommands,
    eventTypesByPlatform: sanitizeEventTypesByPlatform,
  },
  desktopChatOverlay: {
    quickCommands: sanitizeQuickCommands,
    eventTypesByPlatform: sanitizeEventTypesByPlatform,
  },
  carrouselOverlay: { tipRules: sanitizeTipRules },
  videoScheduler: sanitizeVideoScheduler,
};

/** The cleaned part of a change, holding only what the change carried. Never fails, whatever it is given. */
export function sanitizeSettingsPatch(patch: unknown): SettingsPatch {
  const clean = sanitizeAgainstSchema(patch, DEFAULTS.settings) ?? {};
  for (const [name, rules] of Object.entries(SPECIAL)) {
    const sent = own(patch, name);
    if (sent === undefined) continue;
    if (typeof rules === 'function') clean[name] = rules(sent) ?? clean[name];
    else clean[name] = withMembers(clean[name], sent, rules);
  }
  return clean as SettingsPatch;
}

function withMembers(section: unknown, sent: unknown, rules: Record<string, Rule<unknown>>) {
  const special = Object.entries(rules)
    .map(([name, rule]) => [name, rule(own(sent, name))] as const)
    .filter(([, kept]) => kept !== undefined);
  return special.length ? { ...(section as Members), ...Object.fromEntries(special) } : section;
}

export type { EventOverrides } from './chatWindows.ts';
