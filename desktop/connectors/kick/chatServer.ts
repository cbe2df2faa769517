import type { ServiceAddresses } from '../serviceAddresses.ts';
import { type CentrifugoServer, openCentrifugo } from './centrifugo.ts';
import { createOffers, type Offer } from './offers.ts';
import { openPusher } from './pusher.ts';
import type { ChatSocket, SocketOptions } from './socket.ts';

type Addresses = Pick<ServiceAddresses, 'kickSite' | 'kickWeb' | 'kickPusher' | 'kickRealtime'>;

const PUSHER_QUERY = 'protocol=7&client=sendaro&version=1.0.0&flash=false';

/**
 * Knows which server carries Kick's chat. Kick's website has left Pusher, and whoever asks for Pusher alone still gets
 * it: once that ends, or Pusher refuses, Kick's own server takes over.
 */
export function createChatServer(addresses: Addresses) {
  const { fetchOffer, fetchToken } = createOffers(addresses);
  let known: Offer | null = null;
  let isRefused = false;

  async function ask(channelId: string) {
    const usual = isRefused ? null : await fetchOffer(channelId, ['pusher']).catch(() => null);
    const offer = usual ?? (await fetchOffer(channelId, ['pusher', 'centrifugo']));
    if (!offer) throw new Error('Kick named no server');
    return offer;
  }

  async function centrifugo({ region, clientId }: Extract<Offer, { provider: 'centrifugo' }>) {
    const renewToken = () => fetchToken(clientId);
    // Who gets no token comes as another guest next time.
    known = null;
    const token = await renewToken();
    known = { provider: 'centrifugo', region, clientId };
    const address = addresses.kickRealtime.replace('{region}', region);
    return { address, origin: addresses.kickSite, token, renewToken } satisfies CentrifugoServer;
  }

  /** The last one stays where Kick doesn't answer. */
  async function renew(channelId: string) {
    try {
      known = await ask(channelId);
    } catch (error) {
      console.warn('[kick] asking for the chat server failed:', (error as Error).message);
      if (!known) throw error;
    }
    return known;
  }

  return {
    /** What opens a connection there. Without an answer it fails in Kick's own words. `isFirst`: asks in any case. */
    async find(channelId: string, isFirst: boolean): Promise<(options: SocketOptions) => ChatSocket> {
      const offer = isFirst || !known ? await renew(channelId) : known;
      if (offer.provider === 'pusher') {
        const { key, cluster } = offer;
        const address = `${addresses.kickPusher.replace('{cluster}', cluster)}/app/${key}?${PUSHER_QUERY}`;
        return options => openPusher(address, options);
      }
      const server = await centrifugo(offer);
      return options => openCentrifugo(server, options);
    },
    /** It would turn the same guest away again. */
    refuse() {
      known = null;
      isRefused = true;
    },
  };
}
export type ChatServer = ReturnType<typeof createChatServer>;
