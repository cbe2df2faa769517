/*
 * Takes in tips from two sides, the live sockets that the app dials and the webhooks that services
 * call, and turns both into stream events through emitTip. The store's donations hold each
 * service's switch, its token and whether it was ever reached; saving changes them and then syncs
 * the sockets. A token watch reads the sockets' status and tells of a token that is refused or
 * running out. Starting syncs the sockets before the watch sets its timer, and stopping ends the
 * two in the opposite order.
 */
import type { TipServicesView } from '#shared/contract/tips.ts';
import { verbatim } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectorCallbacks } from '#shared/records.ts';
import { isObject, isSwitch, isText, own, toText } from '#shared/settings/rules.ts';
import {
  dialsOut,
  type LiveTipService,
  TIP_SERVICE_IDS,
  TIP_SERVICES,
  type TipService,
} from '#shared/tipServices.ts';
import type { ServiceAddresses } from '../../connectors/serviceAddresses.ts';
import { createTipSockets, type Tip } from '../../connectors/tipSockets/index.ts';
import type { Tell } from '../../hub/index.ts';
import { sameSecret } from '../../lib/sameSecret.ts';
import type { Store } from '../../store/index.ts';
import { moneyOf, tipEvent } from './event.ts';
import { createRepeats } from './repeats.ts';
import { createTokenWatch } from './tokens.ts';
import { READERS, type WebhookAnswer, type WebhookService } from './webhooks.ts';

export * from './kofi.ts';
export type { WebhookService } from './webhooks.ts';

interface Deps extends Pick<ConnectorCallbacks, 'onEvent'> {
  store: Pick<Store, 'donations' | 'updateDonations'>;
  addresses: Pick<ServiceAddresses, LiveTipService>;
  tell: Tell;
  t: Translate;
}

/** The tips of Streamlabs, StreamElements, TipeeeStream and Fourthwall. */
export function createTips({ store, addresses, onEvent, tell, t }: Deps) {
  const isRepeat = createRepeats();

  function emitTip(provider: TipService, tip: Tip) {
    const simulated = tip.isTest === true;
    // The fields given here win over those that tipEvent sets. A real tip gets no `simulated` key
    // at all, since spreading false adds nothing. For 5 USD the event holds the text "5.00 USD" as
    // well as the number 5 and the currency on their own.
    const event = tipEvent(tip, { provider, ...moneyOf(tip), ...(simulated && { simulated }) });
    onEvent(event);
    console.log(`[tips] ${TIP_SERVICES[provider].name}: ${event.value} from ${event.user}`);
  }

  function noteReached(service: TipService) {
    // Written once per token, so a service that connects again and again doesn't save the settings
    // each time.
    if (!store.donations[service].reached) store.updateDonations({ [service]: { reached: true } });
  }

  const feeds = createTipSockets({
    addresses,
    // A function, so that the sockets see what is saved now and not what was there at the start.
    saved: () => store.donations,
    onLetIn: noteReached,
    onTip: emitTip,
    // `tokens` is only declared below. That works because this runs when a status changes; a call
    // while createTipSockets is still building would throw.
    onChange: service => tokens.look(service),
  });
  const tokens = createTokenWatch({ statusOf: feeds.status, renew: feeds.wake, tell, t });

  return {
    start() {
      feeds.sync();
      tokens.start();
    },
    wake: feeds.wake,
    stop() {
      tokens.stop();
      feeds.stop();
    },
    troubles: tokens.troubles,

    view() {
      const views = TIP_SERVICE_IDS.map(service => {
        const saved = store.donations[service];
        const view = { enabled: Boolean(saved.enabled), tokenConfigured: Boolean(saved.token) };
        const state = dialsOut(service)
          ? { live: feeds.status(service) }
          : { reached: Boolean(saved.reached) };
        return [service, { ...view, ...state }];
      });
      return Object.fromEntries(views) as TipServicesView;
    },

    /** Takes up what was sent of each service. A token alone switches its service on. */
    save(sent: object) {
      const patch: Parameters<Store['updateDonations']>[0] = {};
      for (const service of TIP_SERVICE_IDS) {
        const entry = own(sent, service);
        if (!isObject(entry)) continue;
        const token = isText(entry.token) ? entry.token.trim() : undefined;
        // A switch that was sent wins over the token. Sending only the token " abc " gives "abc"
        // and enabled true; an empty token gives undefined here, so the switch stays as it was.
        const enabled = isSwitch(entry.enabled) ? entry.enabled : Boolean(token) || undefined;
        // Another token has yet to prove itself, so `reached` goes back to false. Sending the
        // saved token again keeps it.
        const isOther = token !== undefined && token !== store.donations[service].token;
        patch[service] = {
          ...(token !== undefined && { token }),
          ...(isOther && { reached: false }),
          ...(enabled !== undefined && { enabled }),
        };
      }
      store.updateDonations(patch);
      // Has to follow the store update, because the sockets read their settings from the store.
      // Named are the services for which a token that isn't empty was sent, even an unchanged one.
      feeds.sync(TIP_SERVICE_IDS.filter(service => patch[service]?.token));
    },

    test(provider: unknown) {
      const service = TIP_SERVICE_IDS.find(id => id === provider) ?? 'streamlabs';
      const tip = { user: 'TestDonor', amount: 5, currency: 'USD', message: verbatim('Test donation!') };
      // Goes straight to emitTip, so a test shows even when the service is switched off or has no
      // token.
      emitTip(service, { ...tip, isTest: true });
    },

    /** A notice at the service's webhook. Of the secrets that came along, the first one counts. */
    receive(service: WebhookService, secrets: unknown[], body: object): WebhookAnswer {
      const refuse = (status: number, error: string) => ({ status, body: { error } });
      const { enabled, token } = store.donations[service];
      if (!enabled) return refuse(403, `${service} donations disabled`);
      const wanted = token.trim();
      // Stops here so that a secret is never compared with an empty token.
      if (!wanted) return refuse(401, `no ${service} token configured`);
      // Blank secrets are passed over: of "", " abc " and "xyz", only "abc" is compared, and a
      // right one further back doesn't help.
      const given = secrets.map(secret => toText(secret).trim()).find(Boolean);
      if (!sameSecret(given, wanted)) return refuse(401, 'bad token');
      // A right secret is enough, even if the notice turns out to be no tip. Services that are
      // dialled get this mark from their socket through onLetIn.
      if (!dialsOut(service)) noteReached(service);
      const { id, tip } = READERS[service](body);
      // Tips of a dialled service go to the feeds with their id and skip isRepeat, which only
      // serves the services without a socket.
      if (tip && dialsOut(service)) feeds.take(service, id, tip);
      else if (tip && !isRepeat(id, JSON.stringify(body))) emitTip(service, tip);
      // Repeats and notices that are no tip get this answer too: they were understood, and sending
      // them again would change nothing.
      return { status: 200, body: { ok: true } };
    },
  };
}
export type Tips = ReturnType<typeof createTips>;
