import type { InstagramUser } from '../settings/signIns.ts';
import type { InstagramSignIn } from './signIns.ts';

export interface InstagramRoutes {
  'GET /api/instagram/status': { answer: InstagramSignIn | null };
  /** Answers once the streamer has signed in, on Instagram's own page. */
  'POST /api/instagram/auth/start': { answer: { ok: true; user: InstagramUser } };
  'POST /api/instagram/auth/disconnect': { answer: { ok: true; instagramAuth: InstagramSignIn | null } };
  'GET /api/instagram/live-status': {
    answer: { connected: boolean; live: boolean; broadcastId?: string | null };
  };
}
