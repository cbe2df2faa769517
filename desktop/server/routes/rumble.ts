import type { RumbleStatus } from '#shared/contract/rumble.ts';
import { isList, toText } from '#shared/settings/rules.ts';
import { parse, type Rumble, toMessages } from '../../connectors/rumble/index.ts';
import { lockedInLiveMode, type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps extends Pick<Ground, 'store' | 'hub' | 't' | 'productionMode'> {
  rumble: Pick<Rumble, 'getStatus' | 'validateUrl'>;
}

/** One line and one rant of five dollars, as Rumble tells of them. */
const sample = (t: Ground['t']) => ({
  user_id: '_test',
  username: 'YourChannel',
  followers: { num_followers: 1, num_followers_total: 120 },
  livestreams: [
    {
      id: 'test',
      title: 'Test stream',
      is_live: true,
      watching_now: 42,
      chat: {
        recent_messages: [
          {
            username: 'RumbleViewer',
            badges: [],
            text: t('Hello from Rumble!'),
            created_on: new Date(Date.now() - 1000).toISOString(),
          },
        ],
        recent_rants: [
          {
            username: 'RumbleFan',
            badges: ['premium'],
            text: t('Great stream, keep it up!'),
            created_on: new Date(Date.now() - 500).toISOString(),
            amount_cents: 500,
          },
        ],
      },
    },
  ],
});

export function mountRumbleRoutes(
  route: Route,
  control: Route,
  { store, hub, rumble, t, productionMode }: Deps,
) {
  const status = (): RumbleStatus => ({
    linkSaved: Boolean(store.rumble.apiUrl),
    enabled: Boolean(store.connections.rumble.enabled),
    ...rumble.getStatus(),
  });

  async function changeLink(apiUrl: string) {
    store.updateRumble({ apiUrl });
    const patch = { rumble: { enabled: apiUrl !== '' } };
    store.updateConnections(patch);
    await hub.connections.apply(patch);
    return { ok: true as const, status: status(), connections: store.safeConnections() };
  }

  route('GET /api/rumble/status', status);
  route('GET /api/debug/rumble', status);
  route('POST /api/rumble/link', ({ body }) => {
    const link = rumble.validateUrl(toText(body.url));
    return link.ok ? changeLink(link.url) : reply(400, { error: link.error });
  });
  route('POST /api/rumble/link/remove', () => changeLink(''));

  lockedInLiveMode(control, productionMode)('POST /api/simulate/rumble', ({ body }) => {
    const { messages, rants } = parse(isList(body.livestreams) ? body : sample(t));
    const { chat, events } = toMessages({ messages, rants, followers: [], subscribers: [], giftedSubs: [] });
    for (const line of chat) hub.onChat({ ...line, simulated: true });
    for (const event of events) hub.onEvent({ ...event, simulated: true });
    return { ok: true, chats: chat.length, events: events.length };
  });
}
