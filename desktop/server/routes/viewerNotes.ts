/*
 * Reads and saves the note kept for a viewer, who is named by platform and identifier, and passes
 * the answers of `notes` on.
 */
import type { ViewerNotes } from '../../features/analytics/viewerNotes.ts';
import { type Route, reply } from '../router.ts';

export function mountViewerNoteRoutes(route: Route, notes: ViewerNotes) {
  route('GET /api/viewer-notes/:platform/:identifier', ({ params: { platform, identifier }, res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...notes.get(platform, identifier) };
  });
  route('POST /api/viewer-notes/:platform/:identifier', ({ params: { platform, identifier }, body }) => {
    // `set` decides whether the note is accepted; a refusal goes out whole, with status 400.
    const saved = notes.set(platform, identifier, body.note);
    return saved.ok ? saved : reply(400, saved);
  });
}
