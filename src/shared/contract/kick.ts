import type { KickSignIn, ViaAccount } from './signIns.ts';

export interface KickRoutes {
  'GET /api/kick/status': { answer: KickSignIn };
  /** The streamer's own Kick app. What isn't sent stays; an empty text clears. */
  'POST /api/kick/auth/credentials': {
    body: { clientId?: string; clientSecret?: string };
    answer: { ok: true; kickAuth: KickSignIn };
  };
  /** Opens Kick's consent page in the streamer's browser. */
  'POST /api/kick/auth/start': { answer: { ok: true } | ViaAccount };
  /** Called by the page that Kick sends the browser back to. */
  'POST /api/kick/auth/complete': {
    body: { code: string; state: string };
    answer: { ok: true; user: KickSignIn['user'] };
  };
  'POST /api/kick/auth/disconnect': { answer: { ok: true; kickAuth: KickSignIn } };
}
