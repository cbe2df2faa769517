/*
 * Serves song requests over HTTP: their state and log, trial runs, a look into a search, a test of
 * the Last.fm key and the on/off switch. The handlers keep nothing themselves; they read the
 * settings at each call and hand the work to `music`, `spotify` and `lastFm`. `simulate` only
 * weighs the rules, while `simulate-play` sends a made-up chat line through the real handling and
 * can queue a song. The switches are mounted with `control`, so a plain GET link works for them as
 * well.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { musicCommands } from '#shared/chatCommands/allCommands.ts';
import { callsIn } from '#shared/chatCommands/calls.ts';
import type { PretendViewer } from '#shared/contract/music.ts';
import { commandWord, musicRequestSource } from '#shared/music/rules.ts';
import type { ChatLine } from '#shared/records.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { cut, itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { LastFm } from '../../connectors/lastFm.ts';
import { readTrack, type Spotify } from '../../connectors/spotify/index.ts';
import type { Music } from '../../features/music/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

/** What happens within it is told to whoever tries a request. */
const TRIAL_MS = 1200;
/** For the genres of all that a search found. */
const GENRES_MS = 15_000;

interface Deps extends Pick<Ground, 'store'> {
  music: Music;
  spotify: Spotify;
  lastFm: LastFm;
}

/**
 * Takes whatever the page sent and fills the gaps. A flag counts only when it is literally true,
 * so "true" or 1 reads as false. The role is lowercased: "Broadcaster" becomes "broadcaster".
 */
function readViewer(body: { [Field in keyof PretendViewer]?: unknown }): PretendViewer {
  const { user, platform, role, isFollower, isSubscriber, isModerator } = body;
  return {
    user: toText(user) || 'SampleViewer',
    platform: toText(platform) || 'tiktok',
    role: (toText(role) || 'viewer').toLowerCase(),
    isFollower: isFollower === true,
    isSubscriber: isSubscriber === true,
    isModerator: isModerator === true,
  };
}

export function mountMusicRoutes({ route, control }: { route: Route; control: Route }, deps: Deps) {
  const { store, music, spotify, lastFm } = deps;
  const { events } = music;
  // A function, so that each handler sees the settings as they are now and not as they were at
  // mounting.
  const settings = () => store.settings.music;

  route('GET /api/music/state', music.state);
  route('GET /api/music/log', () => ({ entries: events.log() }));
  route('POST /api/music/log/clear', () => {
    events.clearLog();
    return { ok: true };
  });
  route('POST /api/music/requests/reset-stream', () => {
    music.resetStream();
    return { ok: true };
  });
  route('POST /api/music/skip', async () => {
    await spotify.skip();
    return { ok: true };
  });

  route('POST /api/music/simulate', ({ body }) => music.dryRun(readViewer(body)));
  route('POST /api/music/simulate-play', async ({ body }) => {
    const viewer = readViewer(body);
    // With the command "!song" and the query " paper heron " this gives "!song paper heron". An
    // empty query is filtered out and leaves no trailing space.
    const commandText = [commandWord(settings().commandPlay, '!play'), toText(body.query).trim()]
      .filter(Boolean)
      .join(' ');
    // Taken before the line is handled, or events fired at once would be missed.
    const before = events.lastId();
    // Shaped like a chat line but without all its fields, hence the cast. The `sim:` prefix keeps
    // its user id apart from a real viewer's.
    const message = {
      ...viewer,
      _test: true,
      kind: 'chat',
      userId: `sim:${viewer.user}`,
      timestamp: Date.now(),
      text: commandText,
    } as unknown as ChatLine;
    const calls = callsIn(message, musicCommands(store.settings));
    const handled = music.maybeHandle(message, calls, commandText);
    // The search goes on after `maybeHandle` has returned, so its events are gathered for a while.
    // Whatever comes later is not in the answer.
    await wait(TRIAL_MS);
    return { handled, commandText, eventsFired: events.since(before) };
  });

  route('GET /api/music/debug-inspect', async ({ query }) => {
    const q = cut(toText(query.q).trim(), 200);
    if (!q) return reply(400, { error: 'missing q' });
    const { lastFmApiKey, blockedGenres, blockedArtists, blockedTitleKeywords } = settings();
    const answer = await spotify.ask('GET', '/search', { q, type: 'track', limit: '10' });
    const results = [];
    // One limit shared by all lookups below, not one for each: they run one after another, and a
    // long list uses up the same 15 seconds.
    const signal = AbortSignal.timeout(GENRES_MS);
    for (const [rank, found] of itemsOf(own(own(answer, 'tracks'), 'items')).entries()) {
      const track = readTrack(found);
      // An entry that cannot be read is left out, but `rank` still counts it, so ranks can have
      // gaps.
      if (!track) continue;
      const genresByArtist = [];
      for (const artist of track.artists) {
        genresByArtist.push({ artist, tags: await lastFm.getArtistTags(artist, lastFmApiKey, signal) });
      }
      const pictures = itemsOf(own(own(found, 'album'), 'images')).slice(0, 3);
      const { name, uri, explicit, durationMs } = track;
      // `genresByArtist` keeps a missing tag list as it came, while `genres` treats it as empty
      // and names each tag once. The picture is the last of at most three, or null if there are
      // none.
      results.push({
        rank,
        name,
        uri,
        explicit,
        durationMs,
        genresByArtist,
        artists: track.artist,
        artistList: track.artists,
        albumArt: toText(own(pictures.at(-1), 'url')) || null,
        genres: [...new Set(genresByArtist.flatMap(({ tags }) => tags ?? []))],
      });
    }
    // The verdict of `music.inspect` is spread in early, so the fields after it win where names
    // coincide.
    return {
      q,
      ...(await music.inspect(q)),
      results,
      lastFmConfigured: lastFmApiKey !== '',
      blockedGenres,
      blockedArtists,
      blockedTitleKeywords,
    };
  });
  route('GET /api/lastfm/test', ({ query }) => {
    const key = toText(query.key);
    // The page holds only the mask of a saved key. Getting the mask back means "test the saved
    // one"; other text is tested as typed.
    return lastFm.testApiKey(key === SECRET_MASK ? settings().lastFmApiKey : key);
  });

  const switchState = () => ({ enabled: settings().enabled, requestSource: musicRequestSource(settings()) });
  function turn(enabled: boolean) {
    music.turn(enabled);
    // Read after the switch, so the answer tells the new state.
    return switchState();
  }
  control('POST /api/music/requests/state', switchState);
  control('POST /api/music/requests/toggle', () => turn(!settings().enabled));
  control('POST /api/music/requests/on', () => turn(true));
  control('POST /api/music/requests/off', () => turn(false));
}
