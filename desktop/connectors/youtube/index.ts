import type { Wake } from '../../platforms/index.ts';
import type { LiveChat } from './following.ts';
import { type ConnectOptions, startSession, type YoutubeServices } from './session.ts';

export type { GetAccessToken } from './broadcasts.ts';
export type { LiveChat } from './following.ts';

interface Deps extends YoutubeServices {
  wake: Pick<Wake, 'onWake'>;
}

const NOTHING: LiveChat = { liveChatId: null, broadcastId: null, channelId: null, startedAt: 0 };

/** YouTube's live chat. Each copy follows one channel; `create` makes a further one. */
export function createYoutube({ wake, ...services }: Deps) {
  let copies = 0;

  function create() {
    const name = ++copies === 1 ? 'youtube chat' : `youtube chat #${copies}`;
    let session: ReturnType<typeof startSession> | null = null;
    let sending = false;

    return {
      /** Connecting again starts from nothing. */
      connect(options: ConnectOptions) {
        session?.stop();
        wake.onWake(name, () => session?.wakeUp());
        session = startSession(services, { ...options, isSending: () => sending });
      },
      disconnect() {
        session?.stop();
        session = null;
      },
      /** Fails when it wasn't posted. */
      async sendMessage(text: string) {
        if (!session) throw new Error('youtube not connected');
        return session.sendMessage(text);
      },
      currentChat: (): LiveChat => session?.chat() ?? NOTHING,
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

  return { ...create(), create };
}
export type Youtube = ReturnType<typeof createYoutube>;
export type YoutubeCopy = ReturnType<Youtube['create']>;
