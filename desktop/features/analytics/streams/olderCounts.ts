import type { CountWindow } from './leftOpen.ts';
import type { SessionBook } from './savedStreams.ts';

/** As good as all of a stream's lines are in the logs. */
const WHOLE = 0.98;

/** Older versions took the streamer and bots for chatters: those streams are counted again, once, the newest first. */
export async function recountOlder(book: SessionBook, countWindow: CountWindow, isStopped: () => boolean) {
  for (let session = book.newestOlder(); session; session = book.newestOlder()) {
    const { counts } = await countWindow(session.startedAt, session.endedAt);
    if (isStopped()) return;
    const { chats, uniqueChatters, topWords } = counts;
    const isWhole = chats > 0 && chats >= session.chats * WHOLE;
    book.recounted(session.id, isWhole ? { uniqueChatters, topWords } : {});
  }
}
