import type { Failure } from './types.ts';

interface Report {
  answer: object | Failure;
}

/** Looking inside a copy that runs from source. An installed build answers 404 to every `/api/debug` path. */
export interface DebugRoutes {
  'GET /api/debug/music-audit': Report & { query: { user?: string; outcome?: string; since?: number } };
  'GET /api/debug/historical-gifter-log': Report & { query: { user?: string; decision?: string } };
  'POST /api/debug/user-metrics-merge': Report;
  'GET /api/debug/user-metrics': Report & { query: { platform?: string; user: string } };
  'GET /api/debug/tts-engine': Report;
  'GET /api/debug/auth-state': Report;
  'GET /api/debug/last-chats': Report & { query: { platform?: string; user?: string; limit?: number } };
  'GET /api/debug/tiktok-last-badges': Report;
  'GET /api/debug/tiktok-stats': Report;
  'GET /api/debug/tiktok-decoded-types': Report & {
    query: { user?: string; type?: string; since?: number; date?: string };
  };
  'GET /api/debug/logs': Report;
  /** The gifts that the live client knows; in every build, for the Test page. */
  'GET /api/tiktok/catalog': {
    answer: {
      connected: boolean;
      username?: string;
      count: number;
      sample?: { id: number | string; name: string; diamond_count: number; imageUrl: string | null }[];
    };
  };
}
