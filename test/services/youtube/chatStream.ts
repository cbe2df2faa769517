/*
 * Plays the server's side of a chat stream on a timer. Each tick looks at the shared state for a
 * reason to end, then passes on what was written since the last one. Failures resolve the promise
 * with a code too.
 */
import { CODE, type YtStream } from '../../../desktop/connectors/ytStream/index.ts';
import { itemOf, type State } from './state.ts';

const PUSH_MS = 1000;

/** The long call that pushes a chat's messages, once a second. */
export const chatStream =
  ({ state, chatOf }: State): YtStream =>
  ({ token, liveChatId, pageToken, signal, onOpen, onAnswer }) =>
    new Promise(resolve => {
      function end(code: number, message = '') {
        clearInterval(timer);
        resolve({ code, message, transport: false });
      }
      // The token is the count of messages already seen: "3" starts at the fourth.
      let from = Number(pageToken);
      let open = false;
      const timer = setInterval(() => {
        const broadcast = chatOf(liveChatId);
        if (state.streamsBroken) return end(CODE.UNAVAILABLE);
        if (!state.tokens.has(token)) return end(CODE.UNAUTHENTICATED);
        if (state.usedUp) return end(CODE.RESOURCE_EXHAUSTED, 'quota exceeded');
        if (!broadcast?.live) return end(CODE.NOT_FOUND);
        // Opening is reported only after a first tick without failure.
        if (!open) onOpen?.();
        open = true;
        const items = broadcast.messages.slice(from).map(message => itemOf(message, broadcast));
        from = broadcast.messages.length;
        if (items.length > 0) onAnswer({ items, nextPageToken: String(from), offlineAt: '' });
      }, PUSH_MS);
      signal.addEventListener('abort', () => end(CODE.OK));
    });
