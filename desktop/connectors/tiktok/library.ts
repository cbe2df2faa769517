import type { ProtoMessageFetchResult } from 'tiktok-live-connector';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { askWayIn } from './signing.ts';

const REQUEST_MS = 10_000;

export interface LibraryOptions {
  addresses: Pick<ServiceAddresses, 'tiktokSite' | 'tiktokSigning'>;
  username: string;
  signApiKey: string;
  /** Ends every request. */
  signal: AbortSignal;
  /** The signing service's answer, which brings the latest messages along. */
  onSigned: (answer: ProtoMessageFetchResult) => void;
  onOpen: () => void;
  onFrame: (frame: Uint8Array) => void;
  onClosed: () => void;
}

/**
 * A connection of the TikTok LIVE library that asks our addresses, gives up in time and leaves decoding to us.
 *
 * It stays at 2.1.0: from 2.4.2 on the library is under the AGPL, which would then hold for all of Sendaro, and since
 * 2.3 it reads messages with `tiktok-live-proto`, which may not be used commercially.
 */
export async function openLibrary(options: LibraryOptions) {
  const { addresses, username, signApiKey, signal, onSigned, onOpen, onFrame, onClosed } = options;
  const library = await import('tiktok-live-connector');
  const { ControlEvent, Device, EulerSigner, SignConfig, TikTokLiveConnection } = library;
  // Where it can't read one message, the library drops the whole frame. It is left the envelope only.
  library.WebcastDeserializeConfig.skipMessageTypes = Object.keys(library) as never[];
  const request = { timeout: REQUEST_MS, signal };
  const connection = new TikTokLiveConnection(
    username,
    {
      processInitialData: false,
      fetchRoomInfoOnConnect: false,
      webClientOptions: request,
      wsClientOptions: { handshakeTimeout: REQUEST_MS },
      async signedWebSocketProvider({ roomId = '' }) {
        const { answer, cookie, room } = await askWayIn({
          address: addresses.tiktokSigning,
          room: roomId,
          userAgent: Device.user_agent,
          signApiKey,
          headers: SignConfig.baseOptions?.headers,
          signal,
        });
        connection.webClient.cookieJar.processSetCookieHeader(cookie);
        connection.webClient.roomId = room;
        onSigned(answer);
        return answer;
      },
    },
    new EulerSigner({
      basePath: addresses.tiktokSigning,
      apiKey: signApiKey || undefined,
      // A copy: the library would keep the key in its own record, for a later connection without one.
      baseOptions: {
        ...SignConfig.baseOptions,
        ...request,
        headers: { ...SignConfig.baseOptions?.headers },
      },
    }),
  );
  connection.webClient.axiosInstance.interceptors.request.use(sent => {
    sent.url = sent.url?.replace('https://www.tiktok.com', addresses.tiktokSite);
    return sent;
  });
  connection.on(ControlEvent.WEBSOCKET_CONNECTED, onOpen);
  connection.on(ControlEvent.WEBSOCKET_DATA, onFrame);
  connection.on(ControlEvent.DISCONNECTED, onClosed);
  return connection;
}
