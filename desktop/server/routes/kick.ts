/*
 * Signs in to Kick through the online account or with the streamer's own Kick app. For the latter,
 * start keeps a verifier under a fresh state and opens the browser, Kick returns to the callback
 * page, and complete takes the code and state to finish the exchange. A state that pending doesn't
 * recognise ends the attempt.
 */
import type { Express } from 'express';
import { isText } from '#shared/settings/rules.ts';
import type { KickSession } from '../../adapters/kickAccount/session.ts';
import { type KickSignIn, WRONG_APP } from '../../adapters/kickAccount/signIn.ts';
import type { KickAuth } from '../../connectors/kickAuth/index.ts';
import { makePkce } from '../../lib/pkce.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { sendCodePage } from './callbackPage.ts';
import { notInThisCopy, olderSignIn, startViaAccount } from './startSignIn.ts';

interface Deps extends Pick<Ground, 'account' | 'shell' | 'pending' | 't' | 'language'> {
  kick: KickAuth;
  session: KickSession;
  signIn: KickSignIn;
}

export function mountKickRoutes(route: Route, app: Express, deps: Deps) {
  const { shell, pending, t, kick, session, signIn } = deps;

  route('GET /api/kick/status', session.view);

  route('POST /api/kick/auth/credentials', ({ body: { clientId, clientSecret } }) => {
    // Only fields that are text are passed on: a missing one is left out of the change, while ''
    // is passed as an empty value.
    signIn.changeApp({
      ...(isText(clientId) && { clientId: clientId.trim() }),
      ...(isText(clientSecret) && { clientSecret: clientSecret.trim() }),
    });
    return { ok: true, kickAuth: session.view() };
  });

  route('POST /api/kick/auth/start', async () => {
    // The account gets the first chance. Whatever it answers is final, and the own-app steps below
    // run only when it answers nothing.
    const viaAccount = await startViaAccount('kick', deps);
    if (viaAccount) return viaAccount;
    const { id, secret } = session.client();
    if (!id || !secret) {
      return reply(400, { error: t('Enter your Kick Client ID and Secret first.') });
    }
    // Reached with both id and secret present, so this is a different problem from the one above
    // and gets its own message.
    if (!session.configured()) return notInThisCopy('Kick', t);
    const { verifier, challenge } = makePkce();
    // Only the challenge made from the verifier travels in the address. The verifier waits here
    // under the state, and without it Kick would not accept the code.
    const state = pending.issue('kick', { verifier });
    await shell.openExternal(kick.buildAuthorizeUrl(id, state, challenge));
    return { ok: true };
  });

  // Registered on the app itself because sendCodePage writes straight to the response. The page is
  // given the path of the route below to finish the sign-in.
  app.get('/kick-callback', (_req, res) =>
    sendCodePage(res, deps, {
      service: 'Kick',
      complete: '/api/kick/auth/complete',
      who: t('Logged in as {name}.'),
      names: ['name'],
      refused: t(
        "Kick's page was closed or Cancel was clicked, so Kick isn't connected. Close this tab and click Connect Kick again.",
      ),
    }),
  );

  route('POST /api/kick/auth/complete', async ({ body: { code, state } }) => {
    if (!isText(code) || !code) return reply(400, { error: 'missing code' });
    if (!state) return reply(400, { error: 'missing state' });
    // Gives back the verifier that start stored. Nothing is found if the state is unknown, and the
    // exchange isn't tried.
    const started = pending.consume('kick', state);
    if (!started) return olderSignIn(t);
    try {
      return { ok: true, user: await signIn.complete(code, started.verifier ?? '') };
    } catch (error) {
      // Kick's word for an id or a secret that was copied wrong.
      if ((error as Error).message !== 'invalid_client') throw error;
      return reply(400, { error: t(WRONG_APP) });
    }
  });

  route('POST /api/kick/auth/disconnect', async () => {
    try {
      await signIn.disconnect();
      return { ok: true, kickAuth: session.view() };
    } catch (error) {
      return reply(400, { error: (error as Error).message });
    }
  });
}
