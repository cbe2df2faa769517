/*
 * Describes the chat replies of song requests for the page where they are edited. One table gives
 * each outcome its label and the tokens its reply can use, a second sorts the outcomes into
 * groups, and a third explains the tokens. The outcomes' keys tie the first two together and are
 * checked against the settings, while token names are plain strings that the compiler doesn't
 * compare. A new outcome therefore needs its entry, a place in a group, and a description for any
 * new token.
 */
import { msg } from '#shared/msg.ts';
import type { Settings } from '#shared/settings/index.ts';
import type { Token } from '../../components/controls/index.ts';

/**
 * Taken from the settings, so an outcome that has no reply there fails to compile. The table below
 * is checked as a Partial: a key of the settings may go without an entry.
 */
type ReplyKey = keyof Settings['music']['chatEvents']['types'];

/**
 * Used only to check the table. Its own type stays the exact one, thanks to "as const satisfies",
 * and that is what lets the groups name its keys.
 */
interface ReplyEvent {
  /**
   * Passed through msg in the table and not through t, because the table is built once as the
   * module loads, before anything is drawn in a chosen language.
   */
  label: string;
  /** The tokens that it fills in. */
  vars: readonly string[];
}

/** What a song request can come to, each with a reply in chat. */
export const MUSIC_REPLY_EVENTS = {
  queued: { label: msg('Song queued'), vars: ['user', 'track', 'artist'] },
  requestsOff: { label: msg('Song requests off'), vars: ['user'] },
  useRedeem: { label: msg('Use channel-point redeem'), vars: ['user', 'reward'] },
  notFound: { label: msg('No match found'), vars: ['user', 'query'] },
  usage: { label: msg('Bad usage'), vars: ['user'] },
  cooldown: { label: msg('Cooldown active'), vars: ['user', 'seconds'] },
  perUserCap: { label: msg('User queue full'), vars: ['user', 'count', 'max'] },
  queueFull: { label: msg('Overall queue full'), vars: ['max'] },
  explicit: { label: msg('Explicit blocked'), vars: ['user', 'track', 'artist'] },
  blockedGenre: { label: msg('Genre blocked'), vars: ['user', 'track', 'artist', 'reason', 'genres'] },
  blockedArtist: { label: msg('Artist blocked'), vars: ['user', 'track', 'artist', 'reason'] },
  blockedKeyword: { label: msg('Title keyword blocked'), vars: ['user', 'track', 'artist', 'reason'] },
  alreadyQueued: { label: msg('Already queued'), vars: ['user', 'track', 'artist'] },
  noDevice: { label: msg('No active device'), vars: [] },
  noPremium: { label: msg('Non-Premium account'), vars: [] },
  notConnected: { label: msg('Spotify not connected'), vars: [] },
  searchFailed: { label: msg('Search failed'), vars: ['user', 'query', 'error'] },
  queueFailed: { label: msg('Queue failed'), vars: ['user', 'error'] },
  audienceFollowers: { label: msg('Followers-only blocked'), vars: ['user'] },
  audienceSubs: { label: msg('Subs-only blocked'), vars: ['user'] },
  audienceMods: { label: msg('Mods-only blocked'), vars: ['user'] },
  audienceOther: { label: msg('Other audience blocked'), vars: ['user'] },
  skipModOnly: { label: msg('Skip blocked (not mod)'), vars: ['user'] },
  skipped: { label: msg('Skip success'), vars: ['user'] },
  skipFailed: { label: msg('Skip failed'), vars: ['error'] },
  revoked: { label: msg('Revoke success'), vars: ['user', 'track', 'artist'] },
  revokeEmpty: { label: msg('Revoke (nothing)'), vars: ['user'] },
  revokeFailed: { label: msg('Revoke failed'), vars: ['error'] },
  nowPlaying: { label: msg('Now playing (requested)'), vars: ['track', 'artist', 'requester'] },
} as const satisfies Partial<Record<ReplyKey, ReplyEvent>>;

/**
 * The order of the groups, and of the keys within one, is the order on the page.
 */
interface ReplyGroup {
  /**
   * A fixed name for the group, unlike label and hint not a text to translate.
   */
  key: string;
  label: string;
  hint: string;
  /**
   * A misspelled key fails to compile, but one that is left out or listed twice does not. At
   * present the four groups hold 3, 15, 6 and 5 keys, which covers all 29 outcomes once.
   */
  keys: readonly (keyof typeof MUSIC_REPLY_EVENTS)[];
}

/** How they stand on the page. */
export const MUSIC_REPLY_GROUPS: readonly ReplyGroup[] = [
  {
    key: 'added',
    label: msg('A song is added'),
    hint: msg("Confirms the request, or says it's already in the queue."),
    keys: ['queued', 'alreadyQueued', 'nowPlaying'],
  },
  {
    key: 'refused',
    label: msg('A request is turned down'),
    hint: msg("Tells the viewer why their song didn't go in."),
    keys: [
      'requestsOff',
      'useRedeem',
      'notFound',
      'usage',
      'cooldown',
      'perUserCap',
      'queueFull',
      'explicit',
      'blockedGenre',
      'blockedArtist',
      'blockedKeyword',
      'audienceFollowers',
      'audienceSubs',
      'audienceMods',
      'audienceOther',
    ],
  },
  {
    key: 'skip',
    label: msg('Skips and removals'),
    hint: msg('Replies to !skip and !revoke.'),
    keys: ['skipModOnly', 'skipped', 'skipFailed', 'revoked', 'revokeEmpty', 'revokeFailed'],
  },
  {
    key: 'spotify',
    label: msg('Spotify problems'),
    hint: msg("When Spotify can't play or find the song."),
    keys: ['noDevice', 'noPremium', 'notConnected', 'searchFailed', 'queueFailed'],
  },
];

/**
 * One description serves every outcome that names the token, so it has to fit them all: "max" is
 * the limit of one viewer in perUserCap and of the whole queue in queueFull, hence the general
 * wording. "reward" is marked for Twitch alone.
 */
export const MUSIC_REPLY_TOKENS: readonly Token[] = [
  { tok: 'user', desc: msg("Requester's display name") },
  { tok: 'track', desc: msg('Track name') },
  { tok: 'artist', desc: msg('Artist name') },
  { tok: 'query', desc: msg('The search text the viewer typed') },
  { tok: 'reward', desc: msg('Channel-point reward name'), platforms: ['twitch'] },
  { tok: 'seconds', desc: msg('Cooldown seconds remaining') },
  { tok: 'count', desc: msg('Songs the viewer has queued') },
  { tok: 'max', desc: msg('Queue limit') },
  { tok: 'length', desc: msg('Track length, like 5m 55s') },
  { tok: 'reason', desc: msg('Why a track was blocked') },
  { tok: 'genres', desc: msg('Matched genres, separated by commas') },
  { tok: 'requester', desc: msg('Who requested the now-playing track') },
  { tok: 'error', desc: msg('Error detail (failure events)') },
];
