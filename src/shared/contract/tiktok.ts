/** What each of TikTok's two feeds delivered since the last connection from scratch. */
export interface TikTokFeedStats {
  since: number;
  both: number;
  /** Only the signed-in page had them, while the normal feed was up. */
  rescued: number;
  /** Only the page had them, while the normal feed was down. */
  pageCarried: number;
  primaryOnly: number;
  pageStale: number;
  duplicatesSuppressed: number;
  compared: number;
  /** Positive when the page was first. */
  avgPageLeadMs: number;
  /** Oldest first. */
  recentRescued: { at: number; user: string; preview: string }[];
}

/** What the signed-in page received since it was opened. Times are 0 for never. */
export interface TikTokPageCounts {
  startedAt: number;
  /** Binary frames of its sockets. */
  frames: number;
  messages: number;
  chats: number;
  decodeErrors: number;
  reloads: number;
  lastFrameAt: number;
  lastChatAt: number;
  wsHost: string;
  wsOpenedAt: number;
  stoppedReason: string;
  lastError: string;
}

export interface TikTokPageStatus extends TikTokPageCounts {
  /** "waiting": signed in, and nobody is live. "stalled": the page is open and brings nothing. */
  state: 'off' | 'signed_out' | 'waiting' | 'capturing' | 'loading' | 'stalled';
  enabled: boolean;
  signedIn: boolean;
  running: boolean;
  username: string;
  /** What it receives can be decoded. */
  available: boolean;
  /** How many messages of each of TikTok's types. */
  types: Record<string, number>;
}

/** The page's own state, beside what each feed was good for. */
export interface TikTokPageReport extends TikTokPageStatus {
  feeds: TikTokFeedStats;
}

export interface TiktokFrames {
  tiktokPage: { status: TikTokPageReport };
}

export interface TiktokRoutes {
  'GET /api/tiktok-page/status': { answer: TikTokPageReport };
  /** Opens TikTok's own sign-in page. */
  'POST /api/tiktok-page/signin': { answer: { ok: true } };
  'POST /api/tiktok-page/signout': { answer: { ok: true } & TikTokPageReport };
  /** Puts the page on screen, to clear a login prompt or a CAPTCHA. False while there is none. */
  'POST /api/tiktok-page/show': { answer: { ok: boolean } };
  'POST /api/tiktok/stats/reset': { answer: { ok: true } };
  'GET /api/tiktok/topgifters': {
    query: { n?: number; min?: number };
    answer: {
      topGifters: {
        user: string;
        value: number;
        count: number;
        avatarUrl: string | null;
        lastAt: number;
      }[];
    };
  };
}
