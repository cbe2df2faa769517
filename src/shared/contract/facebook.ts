/** What the reader is doing, in one word. */
export type FacebookState =
  'off' | 'signed_out' | 'login_wall' | 'bad_target' | 'waiting' | 'looking' | 'not_found' | 'reading';

/** The counters run from the app's start. Times are 0 for never. */
export interface FacebookReaderStatus {
  state: FacebookState;
  enabled: boolean;
  signedIn: boolean;
  /** Facebook's own sign-in window is open. */
  signingIn: boolean;
  streaming: boolean;
  phase: 'idle' | 'looking' | 'reading';
  /** As the streamer typed it. */
  target: string;
  /** What is wrong with it; empty when nothing is. */
  targetError: string;
  liveUrl: string;
  /** Whether the app can open windows here. */
  available: boolean;
  startedAt: number;
  looks: number;
  /** Comment rows, and what became of them. */
  rows: number;
  chats: number;
  stars: number;
  skipped: number;
  reloads: number;
  lastChatAt: number;
  articles: number;
  lastError: string;
  lastUrl: string;
}

export interface FacebookRoutes {
  'GET /api/facebook/status': { answer: FacebookReaderStatus };
  'GET /api/debug/facebook': { answer: FacebookReaderStatus };
  'POST /api/facebook/auth/start': { answer: { ok: true } };
  'POST /api/facebook/auth/disconnect': { answer: { ok: true; status: FacebookReaderStatus } };
  /** Puts the hidden page on screen, so that the streamer sees what it sees. */
  'POST /api/facebook/show-reader': { answer: { ok: true } | { ok: false; error: string } };
}

export interface FacebookFrames {
  facebookStatus: { status: FacebookReaderStatus };
}
