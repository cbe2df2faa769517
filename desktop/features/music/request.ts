import type { Words } from '#shared/amountWords.ts';
import { clockTime } from '#shared/clockTime.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { MusicEventKind, MusicEventVars, Track } from '#shared/contract/music.ts';
import { msg } from '#shared/msg.ts';
import { blockedArtist, blockedGenre, blockedKeyword } from '#shared/music/blocks.ts';
import { commandWord } from '#shared/music/rules.ts';
import { rolesOf } from '#shared/roles.ts';
import { cut, toText } from '#shared/settings/rules.ts';
import type { LastFm } from '../../connectors/lastFm.ts';
import {
  findShorterVersion,
  linkedTrack,
  pageOf,
  refusalStatus,
  type Spotify,
} from '../../connectors/spotify/index.ts';
import { createLine } from '../../lib/inTurn.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { viewerOf } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import { limitRefusal, longestMs } from './entryGates.ts';
import type { MusicEvents } from './events.ts';
import type { Settle } from './redemptions.ts';
import type { Asker, Requests } from './requests.ts';

const LONGEST_QUERY = 200;

/** Apart from its own links, Spotify finds songs by their words alone. */
const LINK = /:\/\/|^spotify:|\w\.(?:com|be|link)\/\w/i;

/** Limits that end when a song has left Spotify's queue. */
const WAITING: (MusicEventKind | undefined)[] = ['perUserCap', 'queueFull'];

interface Arrival {
  isStreamer: boolean;
  arrivedAt: number;
}

interface Deps {
  store: Pick<Store, 'settings'>;
  spotify: Pick<Spotify, 'searchCandidates' | 'queueTrack'>;
  lastFm: Pick<LastFm, 'getArtistTagsForTrack'>;
  requests: Requests;
  events: MusicEvents;
  settle: Settle;
  /** Forgets the requests that the streamer has taken out of Spotify's queue. */
  checkQueue: () => Promise<void>;
  /** The player is looked at soon. */
  onQueued: () => void;
  viewerWords: Pick<Words, 't'>;
}

/** Thrown by the gate that a request fails at. */
class Refused {
  readonly kind: MusicEventKind;
  readonly vars: MusicEventVars;

  constructor(kind: MusicEventKind, vars: MusicEventVars = {}) {
    this.kind = kind;
    this.vars = vars;
  }
}

/** Spotify answers nobody for a while. Viewers hear no more than that; the streamer's log says why. */
const mustWait = (error: unknown) => new Refused('notConnected', { error: messageOf(error) });

export const askerOf = (message: ShownMessage): Asker => ({
  viewer: viewerOf(message),
  user: toText(message.user),
  platform: message.platform,
  redemptionId: toText(message.redemptionId),
  rewardId: toText(message.redemptionId) && toText(message.rewardId),
});

/** Takes one request through the streamer's rules into Spotify's queue. What costs no question is asked first. */
export function createPlay(deps: Deps) {
  const { store, spotify, lastFm, requests, events, settle, checkQueue, onQueued, viewerWords } = deps;

  async function search(query: string, isStreamer: boolean) {
    const { maxDurationSec, allowExplicit } = store.settings.music;
    let candidates: Track[];
    try {
      candidates = await spotify.searchCandidates(query);
    } catch (error) {
      const status = refusalStatus(error);
      // Refused by Spotify, or not even asked: nobody is signed in.
      if (status === 401 || status === 0) throw new Refused('notConnected');
      if (status === 429) throw mustWait(error);
      throw new Refused('searchFailed', { query, error: messageOf(error) || msg('Search failed') });
    }
    const [pick] = candidates;
    if (!pick) throw new Refused('notFound', { query });
    const maxMs = isStreamer ? Number.POSITIVE_INFINITY : longestMs(maxDurationSec);
    const track =
      (pick.durationMs > maxMs && findShorterVersion(candidates, { maxMs, allowExplicit })) || pick;
    const tooLong = track.durationMs > maxMs && {
      max: clockTime(maxDurationSec * 1000),
      length: clockTime(track.durationMs),
    };
    return { track, tooLong };
  }

  /** For the streamer's own requests too. */
  async function checkBlocks({ name, artists }: Track, about: MusicEventVars) {
    const { music } = store.settings;
    const artist = blockedArtist(music.blockedArtists, artists);
    if (artist) throw new Refused('blockedArtist', { ...about, reason: artist });
    const keyword = blockedKeyword(music.blockedTitleKeywords, name);
    if (keyword) throw new Refused('blockedKeyword', { ...about, reason: keyword });
    if (music.blockedGenres.length === 0 || !music.lastFmApiKey) return;
    const { tags, isWhole } = await lastFm.getArtistTagsForTrack(artists, music.lastFmApiKey);
    const genre = blockedGenre(music.blockedGenres, tags);
    if (genre) throw new Refused('blockedGenre', { ...about, reason: genre, genres: tags.join(', ') });
    if (!isWhole) throw new Refused('searchFailed', { ...about, error: msg("couldn't check its genre") });
  }

  async function checkSong(
    { track, tooLong }: Awaited<ReturnType<typeof search>>,
    { query, isStreamer }: { query: string; isStreamer: boolean },
  ) {
    const song = { track: track.name, artist: track.artist };
    const about = { query, ...song };
    if (track.explicit && !isStreamer && !store.settings.music.allowExplicit)
      throw new Refused('explicit', about);
    if (requests.isWaiting(track)) await checkQueue();
    if (requests.isWaiting(track)) throw new Refused('alreadyQueued', song);
    if (tooLong) throw new Refused('tooLong', { ...about, ...tooLong });
    await checkBlocks(track, about);
  }

  /** The first limit that stands in the way. */
  async function reached(asker: Asker, arrivedAt: number) {
    const refusal = () => limitRefusal(store.settings.music, requests.counts, asker, arrivedAt);
    if (!WAITING.includes(refusal()?.kind)) return refusal();
    await checkQueue();
    return refusal();
  }

  async function queue(track: Track) {
    // Whoever took it back has left it there: a second copy would play right behind the first.
    if (requests.revokedOf(track)) await checkQueue();
    if (requests.revokedOf(track)) return;
    try {
      await spotify.queueTrack(track.uri);
    } catch (error) {
      const status = refusalStatus(error);
      if (status === 404) throw new Refused('noDevice');
      if (status === 403) throw new Refused('noPremium');
      if (status === 429) throw mustWait(error);
      throw new Refused('queueFailed', { error: messageOf(error) || msg('Queue failed') });
    }
  }

  async function pass(asker: Asker, typed: string, { isStreamer, arrivedAt }: Arrival): Promise<Track> {
    const queuedAt = Date.now();
    // After a raid, dozens may have waited for their turn.
    if (!store.settings.music.enabled) throw new Refused('requestsOff');
    if (!typed || (LINK.test(typed) && !linkedTrack(typed))) {
      const { commandPlay, redeemRewardTitle } = store.settings.music;
      const command = asker.redemptionId
        ? redeemRewardTitle || viewerWords.t('Song Request')
        : commandWord(commandPlay, '!play');
      throw new Refused('usage', { command });
    }
    const query = cut(typed, LONGEST_QUERY);
    const limit = isStreamer ? undefined : await reached(asker, arrivedAt);
    if (limit) throw new Refused(limit.kind, limit.vars);

    const found = await search(query, isStreamer);
    const { track } = found;
    await checkSong(found, { query, isStreamer });
    await queue(track);
    requests.accept(asker, track, { arrivedAt, queuedAt, counts: !isStreamer });
    return track;
  }

  /** One at a time: each request finds the limits as the one before has left them. */
  const inTurn = createLine();

  /** What a viewer's request would bring now, and which rule about songs would refuse it. */
  async function inspect(query: string) {
    let picked: Track | null = null;
    try {
      const found = await search(query, false);
      picked = found.track;
      await checkSong(found, { query, isStreamer: false });
      return { picked, refusedAs: null };
    } catch (error) {
      if (!(error instanceof Refused)) throw error;
      if (!picked && error.kind !== 'notFound') throw new Error(toText(error.vars.error) || error.kind);
      return { picked, refusedAs: picked && error.kind };
    }
  }

  /** Ends once the song is queued or refused, and the viewer told. */
  async function play(message: ShownMessage, typed: string) {
    const asker = askerOf(message);
    const arrival = { isStreamer: rolesOf(message).broadcaster, arrivedAt: performance.now() };
    const { user, platform } = asker;
    const details = { user, platform, src: asker.redemptionId ? 'redeem' : 'chat', query: typed };
    try {
      const track = await inTurn(() => pass(asker, typed, arrival));
      const { id, uri, name, artist, albumArt, explicit, durationMs } = track;
      onQueued();
      events.audit('queued', { ...details, track: name, artist, uri });
      events.emit('queued', message, {
        track: name,
        artist,
        trackId: id || null,
        uri: uri || null,
        albumArt,
        explicit,
        durationMs: durationMs || null,
        spotifyUrl: pageOf(track) || null,
        query: cut(typed, LONGEST_QUERY),
      });
    } catch (error) {
      if (!(error instanceof Refused)) throw error;
      events.emit(error.kind, message, error.vars);
      events.audit(`fail-${error.kind}`, { ...details, ...error.vars });
      void settle(asker, 'failed');
    }
  }

  return { play, inspect };
}
