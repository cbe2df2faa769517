/** Song requests from chat and channel points. */
import { everyPlatform, within } from './rules.ts';
import { section } from './schema.ts';

type Reply = { enabled: boolean; template: string };

const on = (template: string): Reply => ({ enabled: true, template });
const off = (template: string): Reply => ({ enabled: false, template });

/** By what happened to the request. */
const replies: Record<string, Reply> = {
  queued: on('@{user} queued {track}: {artist}'),
  useRedeem: on(
    '@{user} song requests are via the "{reward}" channel point redeem on Twitch: spend points there instead of typing {command}',
  ),
  notFound: on('Sorry @{user}, couldn\'t find that song "{query}"'),
  usage: on('@{user} Usage: {command} <song> - <artist>'),
  notConnected: on("Spotify isn't connected right now"),
  searchFailed: off('@{user} search failed: {error}'),
  cooldown: on('@{user} wait {seconds}s before your next request'),
  perUserCap: on('@{user} you already have {count} song(s) queued (max {max})'),
  queueFull: on('Queue is full (max {max}), try again later'),
  explicit: on("@{user} explicit tracks aren't allowed right now"),
  alreadyQueued: on('@{user} "{track}" is already queued'),
  noDevice: on('No active Spotify device: open Spotify and start playback'),
  noPremium: on('Spotify Premium is required for song requests'),
  queueFailed: off('@{user} queue failed: {error}'),
  audienceFollowers: on('@{user} {command} is for followers only'),
  audienceSubs: on('@{user} {command} is for subscribers only'),
  audienceMods: on('@{user} {command} is for mods only'),
  audienceOther: off('@{user} {command} is restricted'),
  skipModOnly: on('@{user} only mods can skip'),
  skipped: on('@{user} skipped the current track'),
  skipFailed: off('Skip failed: {error}'),
  revoked: on('@{user} revoked "{track}"'),
  revokeEmpty: on('@{user} nothing to revoke'),
  revokeFailed: off('Revoke failed: {error}'),
  nowPlaying: off('Now playing: {track}: {artist} (req by @{requester})'),
  requestsOff: on('@{user} song requests are off right now'),
  perUserStreamCap: on('@{user} you already had {count} song(s) this stream (max {max})'),
  streamCap: on('No more song requests this stream (max {max})'),
  tooLong: on('@{user} "{track}" is too long: {length} (max {max})'),
  blockedGenre: on('@{user} "{track}" isn\'t allowed right now ({reason})'),
  blockedArtist: on("@{user} songs by {artist} aren't allowed right now"),
  blockedKeyword: on('@{user} "{track}" isn\'t allowed right now'),
};

export const music = section({
  enabled: false,
  commandPlay: '!play',
  commandSkip: '!skip',
  commandRevoke: '!revoke',
  /** "chat" or "redeem"; the two switches below follow it at every load. */
  requestSource: 'chat',
  playEnabled: true,
  redeemPlayEnabled: false,
  skipEnabled: true,
  revokeEnabled: true,
  skipRequiresMod: true,
  allowExplicit: false,
  blockedGenres: [] as string[],
  blockedArtists: [] as string[],
  blockedTitleKeywords: [] as string[],
  lastFmApiKey: '',
  /** For every limit, 0 means none. */
  maxQueueOverall: 10,
  maxQueuePerUser: 2,
  maxPerStreamOverall: 0,
  maxPerStreamPerUser: 0,
  maxDurationSec: 0,
  /** Up to three hours. */
  cooldownMs: within(0, 3 * 3_600_000, 15_000),
  audience: 'everyone',
  autoSkipRevoked: true,
  platforms: { ...everyPlatform(false), twitch: true, tiktok: true, kick: true },

  /** How the channel-point reward is recognised: by "title", by "id", or "any" with text. */
  redeemMatch: 'title',
  redeemRewardId: '',
  redeemRewardTitle: '',
  redeemRewardPrompt: '',
  redeemRewardBg: '',
  /** What it costs, to make it anew; 0 until Twitch has told. */
  redeemRewardCost: 0,
  /** The app made the reward, so Twitch lets it change and refund. */
  redeemManaged: false,
  redeemMissing: false,
  redeemHideWhenPaused: false,
  redeemRefundOnFailure: true,
  redeemRefundOnRevoke: false,
  redeemRefundOnSkip: false,
  redeemRefundOnExternalSkip: false,
  /** A track left with more than this to play counts as skipped. */
  externalSkipThresholdMs: 15_000,

  chatEvents: {
    enabled: true,
    botName: 'Sendaro Bot',
    types: replies,
  },
});
