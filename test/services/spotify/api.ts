/*
 * Answers search, tracks, the profile and the player. Each route is registered through one
 * wrapper, which goes through the state's limits, keys and refusal before the route's own answer
 * runs. Routes that change the player pass a second check on top. The songs come from the state
 * and what plays comes from the player, and both leave as the same kind of track object.
 */
import type { Answer, SeenRequest, StandIn } from '../standIn.ts';
import type { Player } from './player.ts';
import type { Song, State } from './state.ts';

const refused = (status: number, message: string): Answer => ({
  status,
  body: { error: { status, message } },
});
const picture = (name: string, size: number) => ({ url: `https://pictures.test/${name}-${size}.png` });

/**
 * Gives each pair of neighbouring letters once, without accents, case, blanks or signs: "Ab c"
 * becomes "abc" and then ab and bc. Fewer than two letters give an empty set.
 */
function letterPairs(text: string) {
  const letters = text
    .normalize('NFD')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, '');
  // The slice shifts the list by one, so `at` points to the letter before.
  return new Set([...letters].slice(1).map((letter, at) => letters[at] + letter));
}
function likeness(query: ReadonlySet<string>, text: string) {
  const pairs = letterPairs(text);
  // Shared pairs over the sum of both sizes, so equal texts reach 0.5, not 1. "abc" against "abcd"
  // shares 2 of 2 + 3, which is 0.4. The 1 keeps two empty sets from giving NaN, which would upset
  // the sorting.
  return [...query].filter(pair => pairs.has(pair)).length / Math.max(1, query.size + pairs.size);
}

/** The Web API of whoever the key belongs to. */
export function answerApi(server: Pick<StandIn, 'answer'>, state: State, player: Player) {
  function answer(route: string, respond: (request: SeenRequest) => Answer) {
    // Routes are written without /v1, which is added below. The route as written, such as "GET
    // /tracks/:id", is also the key in `state.spent`.
    const [method, path] = route.split(' ');
    server.answer(`${method} /v1${path}`, request => {
      // The order decides what a caller sees: while a limit holds, even an expired key gets 429
      // and not 401.
      if (state.limit > 0) {
        return {
          ...refused(429, 'API rate limit exceeded'),
          headers: { 'retry-after': String(state.limit) },
        };
      }
      const seconds = state.spent.get(`${method} ${path}`);
      if (seconds) {
        const error = { status: 429, message: 'Quota exceeded', reason: 'QUOTA_EXCEEDED' };
        return { status: 429, headers: { 'retry-after': String(seconds) }, body: { error } };
      }
      if (!state.keys.has(String(request.headers.authorization).replace('Bearer ', ''))) {
        return refused(401, 'The access token expired');
      }
      return state.refusal ? { status: 403, body: state.refusal } : respond(request);
    });
  }

  /** A recording keeps its number on every release. */
  const isrcOf = (id: string) => `TEST-${[...state.playedAs].find(([, played]) => played === id)?.[0] ?? id}`;

  // If playedAs leads from a to b, both releases get the isrc TEST-a, so they can be recognised as
  // one recording.
  const releaseOf = ({ id, name, artists, seconds, explicit }: Song) => ({
    id,
    name,
    explicit,
    uri: `spotify:track:${id}`,
    duration_ms: seconds * 1000,
    artists: artists.map(artist => ({ name: artist })),
    album: { name, images: [640, 300, 64].map(size => picture(id, size)) },
    popularity: 50,
    external_ids: { isrc: isrcOf(id) },
  });
  function trackOf(song: Song) {
    // A song with another release comes back as that release, and linked_from names the one asked
    // for. With `isOwnApp` the swap still happens, but the link is left out.
    const other = state.songs.find(({ id }) => id === state.playedAs.get(song.id));
    return { ...releaseOf(other ?? song), ...(other && !state.isOwnApp && { linked_from: { id: song.id } }) };
  }

  /** Typos and blanks matter little, foreign titles are found by their sound, and something always comes close. */
  function search(query: string) {
    const wanted = letterPairs(query);
    const found = state.songs.map(song => {
      // The best of the three spellings counts, so a query for the name alone doesn't suffer from
      // the artists missing in it.
      const names = [song.name, [song.name, ...song.artists].join(' '), song.inLatin];
      return { song, worth: Math.max(...names.map(name => likeness(wanted, name))) };
    });
    // There is no lowest worth, so even a poor query finds songs. Equal ones keep their order in
    // the state.
    const best = found.toSorted((a, b) => b.worth - a.worth).slice(0, 10);
    return best.map(({ song }) => song);
  }
  answer('GET /search', ({ query }) => {
    const found = search(query.get('q') ?? '');
    if (query.get('type') === 'track')
      return { body: { tracks: { items: found.map(state.isOwnApp ? releaseOf : trackOf) } } };
    // The artists of the best songs come first, each once. A limit has to be sent, as Number(null)
    // is 0 and leaves the list empty.
    const names = [...new Set(found.flatMap(({ artists }) => artists))].slice(0, Number(query.get('limit')));
    const items = names.map(name => ({
      id: name,
      name,
      genres: [],
      popularity: 50,
      images: [640, 160].map(size => picture(name, size)),
    }));
    return { body: { artists: { items } } };
  });

  answer('GET /tracks/:id', ({ params }) => {
    const song = state.songs.find(({ id }) => id === params.id);
    return song ? { body: trackOf(song) } : refused(404, 'Resource not found');
  });

  answer('GET /me', () => {
    // With `isOwnApp` the profile doesn't tell the product. The check for Premium below reads the
    // state and isn't touched by that.
    const { product, ...me } = state.me;
    return { body: state.isOwnApp ? me : { ...me, product } };
  });
  answer('GET /me/player/devices', () => ({ body: { devices: state.devices } }));
  answer('GET /me/player/currently-playing', () => {
    const { song, progressMs, isPlaying } = player.now();
    if (!song) return { status: 204 };
    return { body: { item: trackOf(song), progress_ms: progressMs, is_playing: isPlaying } };
  });
  answer('GET /me/player/queue', () => {
    const { song } = player.now();
    return { body: { currently_playing: song && trackOf(song), queue: player.queue().map(trackOf) } };
  });

  /** What changes the player takes Premium and a device that plays. */
  const control = (route: string, run: (request: SeenRequest) => Answer) =>
    answer(route, request => {
      // Comes before the device, so a listener without Premium gets 403 even when nothing is
      // active.
      if (state.me.product !== 'premium') return refused(403, 'Player command failed: Premium required');
      const isActive = state.devices.some(device => device.is_active);
      return isActive ? run(request) : refused(404, 'Player command failed: No active device found');
    });
  // The player looks up what is left of the uri among the songs. An unknown id adds nothing and
  // gets 400.
  control('POST /me/player/queue', ({ query }) =>
    player.add(query.get('uri')?.replace('spotify:track:', '') ?? '')
      ? { status: 204 }
      : refused(400, 'Invalid uri'),
  );
  control('POST /me/player/next', () => {
    player.next();
    return { status: 204 };
  });
}
