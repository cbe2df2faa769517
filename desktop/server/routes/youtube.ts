/*
 * Connects the app to YouTube through Google's sign-in in the browser. Starting issues a pending
 * entry and opens Google's page; the browser comes back to `/youtube-callback`, whose page is
 * given the address of the `complete` route, and there code and state are exchanged for a
 * connection. Further routes show the status, sign out, change the client and refresh the channel.
 */
import type { Express } from 'express';
import { verbatim } from '#shared/msg.ts';
import { isText, toText } from '#shared/settings/rules.ts';
import type { YoutubeAuth } from '../../connectors/youtubeAuth/index.ts';
import { makePkce } from '../../lib/pkce.ts';
import type { YoutubeClients, YoutubeSignIns } from '../../signIns/youtube/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { sendCodePage } from './callbackPage.ts';
import { olderSignIn, startViaAccount } from './startSignIn.ts';

interface Deps extends Pick<Ground, 'account' | 'shell' | 'pending' | 't' | 'language'> {
  auth: YoutubeAuth;
  clients: YoutubeClients;
  signIn: YoutubeSignIns;
}

/** For whoever builds the app: pages offer no sign-in then. */
const NO_CLIENT = verbatim(
  'App not configured: missing YouTube Client ID. Put YOUTUBE_CLIENT_ID into config.local.json, or post your own to /api/youtube/auth/client-id.',
);

export function mountYoutubeRoutes(route: Route, app: Express, deps: Deps) {
  const { shell, pending, t, auth, clients, signIn } = deps;

  route('GET /api/youtube/status', signIn.view);

  route('POST /api/youtube/auth/start', async () => {
    // An answer from here ends the request; only without one does the app go on with its own
    // client.
    const viaAccount = await startViaAccount('youtube', deps);
    if (viaAccount) return viaAccount;
    const cid = clients.connectClientId();
    if (!cid) return reply(500, { error: NO_CLIENT });
    const { verifier, challenge } = makePkce();
    // Keeps the verifier and the client id under the state. The exchange needs the verifier that
    // matches the challenge, and the same client, even if the settings change in between.
    const state = pending.issue('youtube', { verifier, cid });
    // Only the challenge goes out with the address; the verifier stays behind until the code is
    // exchanged.
    await shell.openExternal(auth.buildAuthorizeUrl(cid, state, challenge));
    return { ok: true };
  });

  // Registered on Express itself, because `sendCodePage` writes a page to `res` instead of
  // returning an object.
  app.get('/youtube-callback', (_req, res) =>
    sendCodePage(res, deps, {
      service: 'YouTube',
      complete: '/api/youtube/auth/complete',
      who: t('Channel: {name}.'),
      names: ['title', 'handle', 'channelId'],
      refused: t(
        "Google's page was closed or Cancel was clicked, so YouTube isn't connected. Close this tab and click Authorize with YouTube again.",
      ),
    }),
  );

  route('POST /api/youtube/auth/complete', async ({ body: { code, state } }) => {
    // The body may hold anything, so a code that isn't text is refused like an empty one, before
    // the pending sign-in is consumed.
    if (!isText(code) || !code) return reply(400, { error: 'missing code' });
    if (!state) return reply(400, { error: 'missing state' });
    const started = pending.consume('youtube', state);
    // Nothing is pending under this state, so the code is never passed on.
    if (!started) return olderSignIn(t);
    const result = await signIn.complete(code, started);
    return result.ok ? result : reply(400, { error: result.error });
  });

  route('POST /api/youtube/auth/disconnect', async () => {
    try {
      await signIn.signOut();
    } catch (error) {
      // A failed sign-out reaches the page as 400 with its message, and no new view is sent.
      return reply(400, { error: (error as Error).message });
    }
    return { ok: true, youtubeAuth: signIn.view() };
  });

  route('POST /api/youtube/auth/client-id', ({ body }) => {
    // The secret is passed on only if the body has the field. `{ clientId: "" }` leaves the saved
    // secret alone, while an empty `clientSecret` is handed over as an empty text.
    signIn.changeClient({
      clientId: toText(body.clientId).trim(),
      ...('clientSecret' in body && { clientSecret: toText(body.clientSecret).trim() }),
    });
    return { ok: true, youtubeAuth: signIn.view() };
  });

  route('POST /api/youtube/channel/refresh', async () => {
    const token = await signIn.getAccessToken();
    // Without a token the channel can't be asked for, so the request stops with 401.
    if (!token) return reply(401, { error: 'not authorized' });
    return { ok: true, user: await signIn.refreshChannel(token) };
  });
}
