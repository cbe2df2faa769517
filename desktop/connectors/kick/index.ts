import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectorCallbacks } from '#shared/records.ts';
import { createChatServer } from './chatServer.ts';
import { type Connection, createConnection, TIMES } from './connection.ts';
import type { KnownChannels } from './knownChannels.ts';
import { createPictures } from './pictures.ts';
import type { KickSite } from './site.ts';

export { follow } from './events.ts';
export { createKnownChannels } from './knownChannels.ts';
export * from './site.ts';

interface Deps {
  site: KickSite;
  addresses: Parameters<typeof createChatServer>[0];
  knownChannels: KnownChannels;
  /** Runs it after every wake-up of the PC. Answers what ends that. */
  onWake: (reconnect: () => void) => () => void;
  t: Translate;
  /** The sign-in already brings every follow with its name. */
  followsAreNamed?: () => boolean;
  /** A stream has begun or ended there. Its chat hears of it ahead of Kick's website. */
  onStream?: () => void;
  times?: Partial<typeof TIMES>;
}

/** Reads the chat and alerts of one Kick channel by its name, without a sign-in. */
export function createKickChat({
  site,
  addresses,
  knownChannels,
  onWake,
  t,
  followsAreNamed = () => false,
  onStream = () => {},
  times,
}: Deps) {
  const chatServer = createChatServer(addresses);
  const pictureOf = createPictures(site);
  let reading: Connection | null = null;
  let letSleep = () => {};

  function reconnectNow() {
    reading?.reconnectNow();
  }

  function disconnect() {
    reading?.stop();
    reading = null;
    letSleep();
  }

  return {
    /** The same channel again keeps a running connection. */
    async connect(
      name: string,
      onChat: ConnectorCallbacks['onChat'],
      onStatus: ConnectorCallbacks['onStatus'],
    ) {
      const slug = name.trim().toLowerCase();
      if (reading?.slug === slug && reading.hasSocket()) return;
      disconnect();
      if (!slug) return onStatus({ platform: 'kick', state: 'idle' });
      letSleep = onWake(() => {
        console.log('[kick] PC woke up; reconnecting chat');
        reconnectNow();
      });
      reading = createConnection({
        slug,
        site,
        chatServer,
        knownChannels,
        pictureOf,
        followsAreNamed,
        onStream,
        onChat,
        onStatus,
        t,
        times: { ...TIMES, ...times },
      });
      await reading.ready;
    },
    disconnect,
    reconnectNow,
    currentChannel: () => reading?.slug ?? null,
  };
}
export type KickChat = ReturnType<typeof createKickChat>;
