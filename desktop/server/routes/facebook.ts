/*
 * Signs in to and out of Facebook, tells the status and shows the reader window. A sign-in window
 * that throws becomes a 500 with the error's own words as detail, but a reader that isn't open is
 * an ordinary answer with ok false.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Facebook } from '../../connectors/facebook/index.ts';
import { type Route, reply } from '../router.ts';

interface Deps {
  facebook: Pick<Facebook, 'getStatus' | 'openSignIn' | 'signOut' | 'showReader'>;
  t: Translate;
}

/**
 * Put through t only when a request fails, so the text follows the language of that moment.
 */
const NO_WINDOW = msg("The Facebook sign-in window didn't open. Try again, or restart Sendaro.");
const NO_READER = msg("The Facebook reader isn't open right now. It opens while you're live.");

export function mountFacebookRoutes(route: Route, { facebook, t }: Deps) {
  // Handed over as a bare function here and below, so getStatus must work without its this.
  route('GET /api/facebook/status', facebook.getStatus);
  route('GET /api/debug/facebook', facebook.getStatus);
  route('POST /api/facebook/auth/start', () => {
    try {
      facebook.openSignIn();
      return { ok: true };
    } catch (error) {
      return reply(500, { error: t(NO_WINDOW), detail: (error as Error).message });
    }
  });
  route('POST /api/facebook/auth/disconnect', async () => {
    await facebook.signOut();
    return { ok: true, status: facebook.getStatus() };
  });
  route('POST /api/facebook/show-reader', () =>
    facebook.showReader() ? { ok: true } : { ok: false, error: t(NO_READER) },
  );
}
