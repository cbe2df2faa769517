import { apiRequest } from '../../services/api.ts';
import { openTab, tell } from '../../services/pageEvents.ts';
import { keep } from '../../services/stored.ts';

export const STREAMS_TAB = 'analyticsStreams';
export const VIEWERS_TAB = 'analyticsViewers';

/** Kept until the stream is found: its page may not be drawn yet, and a stream that has just ended not be listed. */
export const WANTED_STREAM = 'analytics:sessionId';

export function openStream(sessionId: number) {
  keep(WANTED_STREAM, String(sessionId));
  openTab(STREAMS_TAB);
  tell('analytics:session-target', { sessionId });
}

/** The stream that runs or ran last; the list where the app has recorded none. */
export async function openNewestStream() {
  const asked = apiRequest('GET /api/stream-analytics/sessions', { query: { limit: '1' } });
  const newest = await asked.then(({ sessions }) => sessions[0]).catch(() => undefined);
  if (newest) openStream(newest.id);
  else openTab(STREAMS_TAB);
}

export interface Viewer {
  platform: string;
  user: string;
  /** Empty for who is known by name alone. */
  userId?: string | null;
}
export const identifierOf = ({ user, userId }: Viewer) => userId || user;

/** Shows what is known of a viewer. */
export function openViewerHistory({ platform, user, userId }: Viewer) {
  openTab(VIEWERS_TAB);
  tell('analytics:open-viewer', { platform, user, userId });
}
