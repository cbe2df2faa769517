/*
 * Builds every feature once and collects them by name in one map, whose order is the order of
 * their making. A feature can only be handed what was made before it, so moving a line up may
 * leave it without something it needs. Shared abilities travel as plain arguments from part to
 * part, while chat lines and events reach the features by way of the hub. The caller gets the map
 * and the few parts it needs by name.
 */
import { mountConnectRoutes } from '../routes/connect.ts';
import { mountShareRoutes } from '../routes/share.ts';
import { wireAccount } from './account.ts';
import { wireActions } from './actions.ts';
import { wireAnalytics } from './analytics.ts';
import { wireBot } from './bot.ts';
import { wireChatLog } from './chatLog.ts';
import { wireChatShare } from './chatShare.ts';
import { wireCloud } from './cloud.ts';
import { wireDeck } from './deck.ts';
import { wireFacebook } from './facebook.ts';
import { wireFollowers } from './followers.ts';
import { wireGiveaway } from './giveaway.ts';
import type { Ground, Wired } from './ground.ts';
import { wireInstagram } from './instagram.ts';
import { wireIntegrations } from './integrations.ts';
import { wireKick } from './kick.ts';
import { wireModeration } from './moderation.ts';
import { wireMusic } from './music.ts';
import { wireObs } from './obs.ts';
import { wireOverlays } from './overlays.ts';
import { wirePreflight } from './preflight.ts';
import { wireRelay } from './relay.ts';
import { wireRumble } from './rumble.ts';
import { wireShares } from './shares.ts';
import { wireSpeech } from './speech.ts';
import { wireStreamInfo } from './streamInfo.ts';
import { wireThisPc } from './thisPc.ts';
import { wireTiktok } from './tiktok.ts';
import { wireTips } from './tips.ts';
import { wireTranslation } from './translation.ts';
import { wireTwitch } from './twitch.ts';
import { wireUploads } from './uploads.ts';
import { wireVideo } from './video.ts';
import { wireVideoScheduler } from './videoScheduler.ts';
import { wireViewers } from './viewers.ts';
import { wireWidgets } from './widgets.ts';
import { wireYoutube } from './youtube.ts';

export type { Ground, Wired } from './ground.ts';

/**
 * Makes the features from top to bottom: each is handed the few things that it may use of those above it. They start in
 * this order and end in the reverse one.
 */
export function wireFeatures(ground: Ground) {
  // A `Map` keeps the order in which names were first set; starting and stopping rely on it.
  const parts = new Map<string, Wired>();
  // Gives back the very part it was handed, with its full type, so that members beyond `Wired`
  // remain usable below. Names have to be unique: a second part under the same name would take the
  // first one's place, and the first would never be started or stopped through the map.
  function add<Part extends Wired>(name: string, part: Part) {
    parts.set(name, part);
    return part;
  }

  // Being first here means being stopped last: while the features end, waking and pending sign-ins
  // are still in place.
  add('waking up', { stop: ground.wake.stop });
  add('pending sign-ins', { stop: ground.pending.stop });
  add('connections', { routes: ({ route }) => mountConnectRoutes(route, ground) });

  const twitch = add('twitch', wireTwitch(ground));
  add('tiktok', wireTiktok(ground));
  const kick = add('kick', wireKick(ground));
  const youtube = add('youtube', wireYoutube(ground));
  // Needs the three platforms that streamers sign in to, so it comes after all of them.
  const account = add('account', wireAccount(ground, { twitch, kick, youtube }));
  add('facebook', wireFacebook(ground));
  add('instagram', wireInstagram(ground));
  add('rumble', wireRumble(ground));

  const { chatLog, folder: chatLogFolder } = add('chat log', wireChatLog(ground));
  add('followers', wireFollowers(ground));
  add('translation', wireTranslation(ground));
  const widgets = add('widgets', wireWidgets(ground, twitch));
  const viewers = add('viewers', wireViewers(ground, { account }));
  const bot = add('bot', wireBot(ground, { twitch, kick, youtube, viewers }));
  add('giveaway', wireGiveaway(ground, { bot, widgets }));
  // Stands behind the bot and the chat log because it uses the bot's roles and rendering, and
  // reads saved lines from the log.
  const moderation = add('moderation', wireModeration(ground, { twitch, bot, chatLog }));
  const analytics = add(
    'analytics',
    wireAnalytics(ground, { twitch, kick, youtube, viewers, chatLog, moderation }),
  );
  const speech = add('speech', wireSpeech(ground, viewers));
  // Kept whole as well as unpacked: the deck needs `spotify` beside `music`, for skipping a song,
  // while the actions get along with `music` alone.
  const musicPart = add('music', wireMusic(ground, twitch));
  const { music } = musicPart;
  const tips = add('tips', wireTips(ground));
  const obs = add('obs', wireObs(ground));
  const relay = add('relay', wireRelay(ground, { twitch, kick, youtube, obs }));
  const streamInfo = add('streamInfo', wireStreamInfo(ground, { twitch, kick, youtube, relay }));
  add('video', wireVideo(ground, { relay, obs, streamInfo }));
  add('video scheduler', wireVideoScheduler(ground, { youtube, moderation }));
  const integrations = add('integrations', wireIntegrations(ground));
  const actions = add(
    'actions',
    wireActions(ground, { bot, twitch, widgets, moderation, speech, music, streamInfo, obs, integrations }),
  );
  add(
    'preflight',
    wirePreflight(ground, {
      twitch,
      chatLogFolder,
      speech,
      music: musicPart,
      obs,
      relay,
      integrations,
      tips: tips.tips,
    }),
  );
  add('overlays', wireOverlays(ground, { twitch, widgets, speech, music, obs, actions }));
  const { thisPc } = add('this PC', wireThisPc(ground, speech));
  add('chat share', wireChatShare(ground));
  const shares = add('shares', wireShares(ground, { bot, streamInfo, widgets }));
  const uploads = add('uploads', wireUploads(ground, { viewers, analytics, relay }));
  // Comes after everything that shares data over the link. As parts end in reverse, the link
  // closes before the uploads and shares behind it do.
  add('cloud', wireCloud(ground, { account, shares, tips, thisPc, uploads }));
  // A part made of routes only. Besides the whole ground they get `rebuild`, by which the actions
  // can follow what a share code brings in.
  add('share codes', {
    routes: ({ route }) => mountShareRoutes(route, { ...ground, followActions: actions.rebuild }),
  });

  // Last, since its keys reach into most features above; it is therefore the first to stop.
  add(
    'deck',
    wireDeck(ground, { twitch, widgets, moderation, speech, music: musicPart, obs, relay, actions }),
  );

  return { parts, youtube, account, relay, notes: viewers.notes };
}
