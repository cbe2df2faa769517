/*
 * Lets the app's window sign in to Spotify, follow and skip what plays, and search its catalogue.
 * Signing in is spread over three requests: the start keeps a PKCE verifier in the pending store
 * and opens the browser, the callback page takes the browser's return, and the completing request
 * uses the state to get the verifier back and hands it on with the code. Sign-out and a change of
 * client id answer with a fresh view, so the caller needs no second request.
 */
import type { Express } from 'express';
import { clamp, cut, isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { closeness, readTrack, refusalStatus, type Spotify } from '../../connectors/spotify/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { makePkce } from '../../lib/pkce.ts';
import type { SpotifySignIns } from '../../signIns/spotify/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { sendCodePage } from './callbackPage.ts';
import { notInThisCopy, olderSignIn } from './startSignIn.ts';

interface Deps extends Pick<Ground, 'shell' | 'pending' | 't' | 'language'> {
  spotify: Spotify;
  signIn: SpotifySignIns;
  noteWatcher: () => void;
}

export function mountSpotifyRoutes(route: Route, app: Express, deps: Deps) {
  const { shell, pending, t, spotify, signIn, noteWatcher } = deps;

  route('GET /api/spotify/status', signIn.view);
  route('POST /api/spotify/watching', () => {
    noteWatcher();
    return { ok: true };
  });

  route('POST /api/spotify/auth/start', async () => {
    if (!signIn.view().hasClientId) return notInThisCopy('Spotify', t);
    if (!(await signIn.canSignIn())) {
      // Read again after the check, so the answer carries the problem as it stands once canSignIn
      // has finished.
      const spotifyAuth = signIn.view();
      return reply(503, { error: spotifyAuth.problem, spotifyAuth });
    }
    const { verifier, challenge } = makePkce();
    // Only the challenge goes into the address. The verifier stays in the pending entry, and the
    // state issued here is what finds it again.
    await shell.openExternal(signIn.authorizeUrl(pending.issue('spotify', { verifier }), challenge));
    return { ok: true };
  });

  app.get('/spotify-callback', (_req, res) =>
    sendCodePage(res, deps, {
      service: 'Spotify',
      complete: '/api/spotify/auth/complete',
      who: t('Logged in as {name}.'),
      names: ['display_name', 'id'],
      refused: t(
        "Spotify's page was closed or Cancel was clicked, so Spotify isn't connected. Close this tab and click Connect Spotify again.",
      ),
    }),
  );

  route('POST /api/spotify/auth/complete', async ({ body: { code, state } }) => {
    if (!isText(code) || !code) return reply(400, { error: 'missing code' });
    if (!state) return reply(400, { error: 'missing state' });
    // Comes after both checks, so a request without a code or state leaves the pending sign-in
    // untouched.
    const started = pending.consume('spotify', state);
    if (!started) return olderSignIn(t);
    return { ok: true, user: await signIn.complete(code, started.verifier ?? '') };
  });
  route('POST /api/spotify/auth/disconnect', () => {
    signIn.signOut();
    return { ok: true, spotifyAuth: signIn.view() };
  });
  route('POST /api/spotify/auth/client-id', ({ body }) => {
    signIn.changeClient(toText(body.clientId).trim());
    return { ok: true, spotifyAuth: signIn.view() };
  });

  route('GET /api/spotify/nowplaying', async () => ({ ok: true, nowplaying: await spotify.getNowPlaying() }));
  route('POST /api/spotify/skip', async () => {
    await spotify.skip();
    return { ok: true };
  });

  route('GET /api/spotify/search-artist', async ({ query }) => {
    const q = cut(toText(query.q).trim(), 100);
    if (!q) return { artists: [] };
    // Zero and unreadable numbers are falsy and become 8. Otherwise the fraction is dropped and
    // the range enforced: 2.9 gives 2, 50 gives 10 and -3 gives 1.
    const limit = clamp(Math.trunc(toNumber(query.limit ?? '')) || 8, 1, 10);
    try {
      const answer = await spotify.ask('GET', '/search', { q, type: 'artist', limit: String(limit) });
      return { artists: itemsOf(own(own(answer, 'artists'), 'items')).map(readArtist) };
    } catch (error) {
      const status = refusalStatus(error);
      // Status 0 is told to the client as a missing sign-in and 429 as a rate limit. Any other
      // failure is thrown on to the router.
      if (status === 0) return reply(401, { error: 'not authorized' });
      if (status === 429) return reply(429, { error: messageOf(error) });
      throw error;
    }
  });

  route('GET /api/spotify/debug-search', async ({ query }) => {
    const q = cut(toText(query.q), 200);
    if (!q) return reply(400, { error: 'missing q' });
    const answer = await spotify.ask('GET', '/search', { q, type: 'track', limit: '10' });
    const found = itemsOf(own(own(answer, 'tracks'), 'items'));
    // With no results this reads undefined, which is why the uses of the track below allow for an
    // empty one.
    const first = readTrack(found[0]);
    return {
      q,
      picked: await spotify.search(q),
      confidence: first && closeness(q, first),
      spotifyTop10: found.map((item, rank) => {
        const track = readTrack(item);
        return {
          rank,
          name: track?.name ?? '',
          artists: track?.artist ?? '',
          popularity: toNumber(own(item, 'popularity')) || 0,
          uri: track?.uri ?? '',
        };
      }),
    };
  });
}

/**
 * Reduces a raw search entry to what the client shows, with at most four genres, popularity 0 if
 * unreadable, and null for a missing picture. The avatar is the last image: of widths 640, 320 and
 * 160 it takes 160.
 */
const readArtist = (artist: unknown) => ({
  id: toText(own(artist, 'id')),
  name: toText(own(artist, 'name')),
  genres: itemsOf(own(artist, 'genres')).slice(0, 4).map(toText),
  popularity: toNumber(own(artist, 'popularity')) || 0,
  // The largest comes first.
  avatar: toText(own(itemsOf(own(artist, 'images')).at(-1), 'url')) || null,
});
