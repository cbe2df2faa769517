/*
 * Tells the page how the chat share stands, never from a cache, and makes a new link on request.
 */
import type { ChatShare } from '../../features/chatShare/index.ts';
import type { Route } from '../router.ts';

export function mountChatShareRoutes(route: Route, chatShare: ChatShare) {
  route('GET /api/chatshare/info', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return chatShare.status();
  });
  route('POST /api/chatshare/regenerate', () => ({ ok: true, url: chatShare.newLink() }));
}
