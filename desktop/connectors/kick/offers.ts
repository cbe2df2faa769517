import { pathPart } from '#shared/pathPart.ts';
import { cut, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';

const TIMEOUT_MS = 8000;
const SAID = 120;

type Provider = 'pusher' | 'centrifugo';

/** Which server carries Kick's chat right now, and what it wants of a guest. */
export type Offer =
  | { provider: 'pusher'; key: string; cluster: string }
  | { provider: 'centrifugo'; region: string; clientId: string };

/** Null where nothing in it can be right. */
function readOffer(connection: unknown, clientId: string): Offer | null {
  const credentials = own(connection, 'credentials');
  const provider = own(connection, 'provider');
  if (provider === 'pusher') {
    const key = toText(own(credentials, 'app_key'));
    const cluster = toText(own(credentials, 'cluster'));
    const isFine = /^[\da-f]{8,40}$/i.test(key) && /^[a-z\d-]{2,20}$/i.test(cluster);
    return isFine ? { provider, key, cluster } : null;
  }
  // A token goes there: no other host may have it.
  const [, region] =
    /^wss:\/\/realtime\.([a-z\d-]{1,40})\.platform\.kick\.com\//.exec(toText(own(credentials, 'url'))) ?? [];
  return provider === 'centrifugo' && region ? { provider, region, clientId } : null;
}

/** What Kick's own pages ask before they show a chat. */
export function createOffers({ kickSite, kickWeb }: Pick<ServiceAddresses, 'kickSite' | 'kickWeb'>) {
  async function ask(path: string, json: object): Promise<unknown> {
    const { ok, status, body } = await askOutside(`${kickWeb}/api/v1/realtime${path}`, {
      method: 'POST',
      timeoutMs: TIMEOUT_MS,
      headers: { accept: 'application/json', origin: kickSite, referer: `${kickSite}/` },
      json,
    });
    const said = toText(own(body, 'error')) || toText(own(body, 'message'));
    if (!ok) throw new Error(`${status}${said && `: ${cut(said, SAID)}`}`);
    return own(body, 'data');
  }

  return {
    /** Null when Kick has none of these servers for the chat. */
    async fetchOffer(channelId: string, providers: readonly Provider[]): Promise<Offer | null> {
      const id = crypto.randomUUID();
      const answer = await ask(`/channels/${pathPart(channelId)}/chat/connection`, {
        client: { id, type: 'web' },
        capabilities: { accepted_providers: providers.map(provider => ({ provider })) },
      });
      const offers = itemsOf(own(answer, 'connections')).map(one => readOffer(one, id));
      return offers.find(offer => offer?.provider === providers.at(-1)) ?? offers.find(Boolean) ?? null;
    },

    /** Good for 45 minutes. */
    async fetchToken(clientId: string): Promise<string> {
      const token = toText(own(await ask('/auth/connection', { client_id: clientId }), 'token'));
      if (!token) throw new Error('Kick gave no token');
      return token;
    },
  };
}
export type Offers = ReturnType<typeof createOffers>;
