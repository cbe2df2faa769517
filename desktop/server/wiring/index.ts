import { mountConnectRoutes } from '../routes/connect.ts';
import { mountShareRoutes } from '../routes/share.ts';
import { wireAccount } from './account.ts';
import { wireActions } from './actions.ts';
import { wireAnalytics } from './analytics.ts';
import { wireBot } from './bot.ts';
import { wireFacebook } from './facebook.ts';
import { wireGiveaway } from './giveaway.ts';
import type { Ground, Wired } from './ground.ts';
import { wireInstagram } from './instagram.ts';
import { wireIntegrations } from './integrations.ts';
import { wireKick } from './kick.ts';
import { wireModeration } from './moderation.ts';
import { wireMusic } from './music.ts';
import { wireObs } from './obs.ts';
import { wireOverlays } from './overlays.ts';
import { wireRumble } from './rumble.ts';
import { wireSpeech } from './speech.ts';
import { wireStreamInfo } from './streamInfo.ts';
import { wireTiktok } from './tiktok.ts';
import { wireTips } from './tips.ts';
import { wireTwitch } from './twitch.ts';
import { wireWidgets } from './widgets.ts';
import { wireYoutube } from './youtube.ts';

export type { Ground, Wired } from './ground.ts';

/** The features by name, from top to bottom: each is handed the few things that it may use of those above it. */
export function wireFeatures(ground: Ground) {
  const { wake, pending } = ground;
  const twitch = wireTwitch(ground);
  const kick = wireKick(ground);
  const youtube = wireYoutube(ground);
  const widgets = wireWidgets(ground, twitch);
  const bot = wireBot(ground, twitch);
  const moderation = wireModeration(ground, { twitch, bot });
  const speech = wireSpeech(ground);
  const streamInfo = wireStreamInfo(ground, { twitch, kick, youtube });
  const obs = wireObs(ground);
  const integrations = wireIntegrations(ground);

  return {
    'waking up': { stop: wake.stop },
    'pending sign-ins': { stop: pending.stop },
    connections: { routes: ({ route }) => mountConnectRoutes(route, ground) },
    analytics: wireAnalytics(ground),
    twitch,
    tiktok: wireTiktok(ground),
    kick,
    youtube,
    account: wireAccount(ground, { twitch, kick, youtube }),
    bot,
    giveaway: wireGiveaway(ground, { bot, widgets }),
    moderation,
    facebook: wireFacebook(ground),
    instagram: wireInstagram(ground),
    rumble: wireRumble(ground),
    widgets,
    speech,
    music: wireMusic(ground, twitch),
    tips: wireTips(ground),
    streamInfo,
    overlays: wireOverlays(ground, twitch),
    obs,
    integrations,
    actions: wireActions(ground, { twitch, widgets, moderation, speech, streamInfo, obs, integrations }),
    'share codes': { routes: ({ route }) => mountShareRoutes(route, ground) },
  } satisfies Record<string, Wired>;
}
