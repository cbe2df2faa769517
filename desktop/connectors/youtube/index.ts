import { createShown } from './delivery.ts';
import { NO_CHAT } from './following.ts';
import type { YoutubeHeard } from './heard.ts';
import { type ConnectOptions, startSession, type YoutubeServices } from './session.ts';

export { createYoutubeHeard } from './heard.ts';
export { createStickers } from './stickers.ts';

interface Deps extends YoutubeServices {
  /** Runs it after every wake-up of the PC. Answers what ends that. */
  onWake: (reconnect: () => void) => () => void;
  heard: YoutubeHeard;
}

/** Reads, and posts to, the live chats of one YouTube channel. */
export function createYoutubeChat({ onWake, heard, ...services }: Deps) {
  let session: ReturnType<typeof startSession> | null = null;
  let shown = createShown(heard);
  let sending = false;
  let letSleep = () => {};

  function disconnect() {
    session?.stop();
    session = null;
    letSleep();
  }

  return {
    /** Connecting again starts over, and only what was shown stays known: no line is lost to it. */
    connect(options: ConnectOptions) {
      if (!session) shown = createShown(heard);
      disconnect();
      const next = startSession(services, { ...options, shown, isSending: () => sending });
      session = next;
      letSleep = onWake(next.wakeUp);
    },
    disconnect,
    /** Fails when it wasn't posted. */
    async sendMessage(text: string) {
      if (!session) throw new Error('youtube not connected');
      return session.sendMessage(text);
    },
    currentChat: () => session?.chat() ?? NO_CHAT,
    /** The broadcast that is on, or stands ready; null where the last one is over. */
    openBroadcast: () => session?.openBroadcast() ?? null,
    /** A stream started on this PC. */
    lookNow: () => session?.expectBroadcast(),
    /** Whether this PC is streaming now. */
    setSending(on: boolean) {
      sending = on;
    },
    /** The Data API's id of a message that was read from the website. */
    apiMessageId: async (id: string, token: string) => session?.apiMessageId(id, token) ?? id,
  };
}
export type YoutubeChat = ReturnType<typeof createYoutubeChat>;
