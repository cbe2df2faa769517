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

/** Shows what is known of a viewer: by the id on that platform, or the name where there is none. */
export function openViewerHistory(platform: string, identifier: string) {
  openTab(VIEWERS_TAB);
  tell('analytics:open-viewer', { platform, identifier });
}
