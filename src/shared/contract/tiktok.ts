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

export interface TiktokRoutes {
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
