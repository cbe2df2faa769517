/** Song requests from chat and channel points. */
import { msg } from '../msg.ts';
import { everyPlatform, within } from './rules.ts';
import { section } from './schema.ts';

type Reply = { enabled: boolean; template: string };

const on = (template: string): Reply => ({ enabled: true, template });
const off = (template: string): Reply => ({ enabled: false, template });

/** By what happened to the request. */
const replies: Record<string, Reply> = {
  queued: on(msg('@{user} queued {track}: {artist}')),
  useRedeem: on(
    msg(
      '@{user} song requests are via the "{reward}" channel point redeem on Twitch: spend points there instead of typing {command}',
    ),
  ),
  notFound: on(msg('Sorry @{user}, couldn\'t find that song "{query}"')),
  usage: on(msg('@{user} Usage: {command} <song> - <artist>')),
  notConnected: on(msg("Spotify isn't connected right now")),
  searchFailed: off(msg('@{user} search failed: {error}')),
  cooldown: on(msg('@{user} wait {seconds}s before your next request')),
  perUserCap: on(msg('@{user} you already have {count} song(s) queued (max {max})')),
  queueFull: on(msg('Queue is full (max {max}), try again later')),
  explicit: on(msg("@{user} explicit tracks aren't allowed right now")),
  alreadyQueued: on(msg('@{user} "{track}" is already queued')),
  noDevice: on(msg('No active Spotify device: open Spotify and start playback')),
  noPremium: on(msg('Spotify Premium is required for song requests')),
  queueFailed: off(msg('@{user} queue failed: {error}')),
  audienceFollowers: on(msg('@{user} {command} is for followers only')),
  audienceSubs: on(msg('@{user} {command} is for subscribers only')),
  audienceMods: on(msg('@{user} {command} is for mods only')),
  audienceOther: off(msg('@{user} {command} is restricted')),
  skipModOnly: on(msg('@{user} only mods can skip')),
  skipped: on(msg('@{user} skipped the current track')),
  skipFailed: off(msg('Skip failed: {error}')),
  revoked: on(msg('@{user} revoked "{track}"')),
  revokeEmpty: on(msg('@{user} nothing to revoke')),
  revokeFailed: off(msg('Revoke failed: {error}')),
  nowPlaying: off(msg('Now playing: {track}: {artist} (req by @{requester})')),
  requestsOff: on(msg('@{user} song requests are off right now')),
  perUserStreamCap: on(msg('@{user} you already had {count} song(s) this stream (max {max})')),
  streamCap: on(msg('No more song requests this stream (max {max})')),
  tooLong: on(msg('@{user} "{track}" is too long: {length} (max {max})')),
  blockedGenre: on(msg('@{user} "{track}" isn\'t allowed right now ({reason})')),
  blockedArtist: on(msg("@{user} songs by {artist} aren't allowed right now")),
  blockedKeyword: on(msg('@{user} "{track}" isn\'t allowed right now')),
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
