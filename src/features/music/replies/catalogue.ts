/*
 * Lists the chat replies that can be edited, sorted into groups for the page, and previews a
 * template with sample words. Each reply names the tokens it can fill in, picked from one shared
 * table, and the same list drives both the hints in the editor and the preview. Names and hints
 * are marked with msg and translated where they are shown. A new reply needs a key that
 * MusicEventKind knows and a place in one of the groups, or the page won't show it.
 */
import type { MusicEventKind } from '#shared/contract/music.ts';
import { msg } from '#shared/msg.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { Token } from '../../../components/controls/index.ts';
import { viewerWords } from '../../../i18n/index.ts';

export interface Reply {
  /** Its name in the settings. */
  key: MusicEventKind;
  /**
   * Marked for translation but still the source text, so it must go through t before it is shown.
   */
  label: string;
  /** What is filled in for it. */
  tokens: readonly Token[];
}

/**
 * The key tells groups apart when the page lists them. The order of the replies here is their
 * order on the page.
 */
interface Group {
  key: string;
  label: string;
  hint: string;
  replies: readonly Reply[];
}

/**
 * The order here is the order in which tokens are offered, whatever order a reply names them in.
 * Each name used in a reply below must stand in this table, and needs an entry in SAMPLES to be
 * filled in by the preview.
 */
const TOKENS: readonly Token[] = [
  { tok: 'user', desc: msg("Requester's display name") },
  { tok: 'track', desc: msg('Track name') },
  { tok: 'artist', desc: msg('Artist name') },
  { tok: 'query', desc: msg('The search text the viewer typed') },
  { tok: 'command', desc: msg('The command the viewer typed') },
  { tok: 'reward', desc: msg('Channel-point reward name'), platforms: ['twitch'] },
  { tok: 'seconds', desc: msg('Cooldown seconds remaining') },
  { tok: 'count', desc: msg('Songs the viewer has queued') },
  { tok: 'max', desc: msg('Queue limit') },
  { tok: 'length', desc: msg('Track length, like 5:55') },
  { tok: 'reason', desc: msg('Why a track was blocked') },
  { tok: 'genres', desc: msg('Matched genres, separated by commas') },
  { tok: 'requester', desc: msg('Who requested the now-playing track') },
  { tok: 'error', desc: msg('Error detail (failure events)') },
];

/**
 * Picks by name from the shared table, so the descriptions are written once. Since it filters the
 * table, the result follows the table's order: tooLong names length before max, yet its tokens
 * come out as user, track, artist, max, length. A name that isn't in the table adds nothing and
 * raises no error, so check the spelling. With no names at all, as for noDevice, the list is empty
 * and the editor leaves out its line about tokens.
 */
const reply = (key: Reply['key'], label: string, ...vars: string[]): Reply => ({
  key,
  label,
  tokens: TOKENS.filter(({ tok }) => vars.includes(tok)),
});

/** Every answer that a request can get in chat, in the order of the page. */
export const REPLY_GROUPS: readonly Group[] = [
  {
    key: 'added',
    label: msg('A song is added'),
    hint: msg("Confirms the request, or says it's already in the queue."),
    replies: [
      reply('queued', msg('Song queued'), 'user', 'track', 'artist'),
      reply('alreadyQueued', msg('Already queued'), 'user', 'track', 'artist'),
      reply('nowPlaying', msg('Now playing (requested)'), 'track', 'artist', 'requester'),
    ],
  },
  {
    key: 'refused',
    label: msg('A request is turned down'),
    hint: msg("Tells the viewer why their song didn't go in."),
    replies: [
      reply('requestsOff', msg('Song requests off'), 'user'),
      reply('useRedeem', msg('Use channel-point redeem'), 'user', 'command', 'reward'),
      reply('notFound', msg('No match found'), 'user', 'query'),
      reply('usage', msg('Bad usage'), 'user', 'command'),
      reply('cooldown', msg('Cooldown active'), 'user', 'seconds'),
      reply('perUserCap', msg('User queue full'), 'user', 'count', 'max'),
      reply('queueFull', msg('Overall queue full'), 'max'),
      reply('perUserStreamCap', msg('User had enough this stream'), 'user', 'count', 'max'),
      reply('streamCap', msg('No more songs this stream'), 'max'),
      reply('tooLong', msg('Song too long'), 'user', 'track', 'artist', 'length', 'max'),
      reply('explicit', msg('Explicit blocked'), 'user', 'track', 'artist'),
      reply('blockedGenre', msg('Genre blocked'), 'user', 'track', 'artist', 'reason', 'genres'),
      reply('blockedArtist', msg('Artist blocked'), 'user', 'track', 'artist', 'reason'),
      reply('blockedKeyword', msg('Title keyword blocked'), 'user', 'track', 'artist', 'reason'),
      reply('audienceFollowers', msg('Followers-only blocked'), 'user', 'command'),
      reply('audienceSubs', msg('Subs-only blocked'), 'user', 'command'),
      reply('audienceMods', msg('Mods-only blocked'), 'user', 'command'),
    ],
  },
  {
    key: 'skip',
    label: msg('Skips and removals'),
    hint: msg('Replies to !skip and !revoke.'),
    replies: [
      reply('skipModOnly', msg('Skip blocked (not mod)'), 'user'),
      reply('skipped', msg('Skip success'), 'user'),
      reply('skipFailed', msg('Skip failed'), 'error'),
      reply('revoked', msg('Revoke success'), 'user', 'track', 'artist'),
      reply('revokeEmpty', msg('Revoke (nothing)'), 'user'),
      reply('revokeFailed', msg('Revoke failed'), 'error'),
    ],
  },
  {
    key: 'spotify',
    label: msg('Spotify problems'),
    hint: msg("When Spotify can't play or find the song."),
    replies: [
      reply('noDevice', msg('No active device')),
      reply('noPremium', msg('Non-Premium account')),
      reply('notConnected', msg('Spotify not connected')),
      reply('searchFailed', msg('Search failed'), 'user', 'query', 'error'),
      reply('queueFailed', msg('Queue failed'), 'user', 'error'),
    ],
  },
];

/** What they may come to. */
const SAMPLES = {
  user: 'Robin',
  track: 'Bohemian Rhapsody',
  artist: 'Queen',
  query: 'bohemian rhapsody',
  command: '!play',
  reward: msg('Song Request'),
  seconds: '15',
  count: '2',
  max: '5',
  length: '5:55',
  reason: 'metal',
  genres: 'rock, classic rock',
  requester: 'Robin',
  error: msg('search failed'),
};

/** As chat would read it: a word that this reply doesn't fill in stays as it was typed. */
export const previewOf = ({ tokens }: Reply, template: string) =>
  template.replace(/\{([\w.]+)\}/g, (typed, name: string) => {
    // The name is looked up among this reply's own tokens and not in all the samples, so the
    // preview doesn't promise a word that chat wouldn't fill in. Case doesn't matter: {User} finds
    // user.
    const token = tokens.find(({ tok }) => tok === name.toLowerCase());
    // An unknown name finds no sample, and the empty result falls back to the text as typed,
    // braces included. For the cooldown reply, which knows user and seconds, "{user}, wait
    // {seconds}s for {track}" reads "Robin, wait 15s for {track}". The samples go through the
    // viewers' translation, because some of them, such as the reward's name, are words and not
    // names.
    return viewerWords.t(toText(own(SAMPLES, token?.tok ?? ''))) || typed;
  });
