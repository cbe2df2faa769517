import type { SettingsTree } from '../settings/index.ts';
import type { ViaAccount, YoutubeSignIn } from './signIns.ts';

interface Changed {
  ok: true;
  youtubeAuth: YoutubeSignIn;
}
type Channel = SettingsTree['youtubeAuth']['user'];

export interface YoutubeRoutes {
  'GET /api/youtube/status': { answer: YoutubeSignIn };
  /** Opens Google's consent page in the browser. */
  'POST /api/youtube/auth/start': { answer: { ok: true } | ViaAccount };
  /** Sent by the page to which Google sends the browser back. */
  'POST /api/youtube/auth/complete': {
    body: { code: string; state: string };
    answer: { ok: true; user: Channel };
  };
  'POST /api/youtube/auth/disconnect': { answer: Changed };
  /** The streamer's own Google project; an empty id goes back to the built-in one. Without a secret the old one stays. */
  'POST /api/youtube/auth/client-id': {
    body: { clientId: string; clientSecret?: string };
    answer: Changed;
  };
  /** After the channel's name or picture changed. */
  'POST /api/youtube/channel/refresh': { answer: { ok: true; user: Channel } };
}
