import { apiRequest } from '../../../services/api.ts';
import { identifierOf, type Viewer } from '../open.ts';

const PAGE = 100;

export interface HistoryQuestion {
  viewer: Viewer;
  /** Also what they wrote on streams of others that the app has heard. */
  withGuests: boolean;
  /** The same for all pages: what comes in between would push lines onto the next one once more. */
  to: number;
}

/** What a viewer has written and done, the newest first. */
export function askHistory({ viewer, withGuests, to }: HistoryQuestion, offset = 0) {
  const params = { platform: viewer.platform, identifier: identifierOf(viewer) };
  const query = { limit: String(PAGE), offset: String(offset), to: String(to) };
  return apiRequest('GET /api/metrics/user-history/:platform/:identifier', {
    params,
    query: withGuests ? { ...query, channel: 'all' } : query,
  });
}

/** How many the next page has. */
export const nextPage = (total: number, shown: number) => Math.min(PAGE, total - shown);
