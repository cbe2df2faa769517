/*
 * Judges what Ko-fi posts and turns it into a tip event. A notice passes the checks for readable
 * JSON, the token, the switches and repeats in that order, and only then reaches onEvent. The
 * settings live in the store, which is read anew for each notice and written by save. Bad input or
 * a bad token is refused with 400 or 401, while a genuine notice that isn't wanted gets a 200 that
 * says why it was skipped.
 */
import type { KofiSwitches, KofiView } from '#shared/contract/tips.ts';
import { verbatim } from '#shared/msg.ts';
import type { ConnectorCallbacks } from '#shared/records.ts';
import { isSwitch, isText, type Members, own, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { sameSecret } from '../../lib/sameSecret.ts';
import { createSparingWarn } from '../../lib/sparingWarn.ts';
import type { Store } from '../../store/index.ts';
import { tipEvent } from './event.ts';
import { createRepeats } from './repeats.ts';
import type { WebhookAnswer } from './webhooks.ts';

interface Deps extends Pick<ConnectorCallbacks, 'onEvent'> {
  store: Pick<Store, 'kofi' | 'updateKofi'>;
}

const ACCEPTS = ['acceptDonation', 'acceptSubscription', 'acceptShopOrder', 'acceptCommission'] as const;
const SWITCHES = ['enabled', ...ACCEPTS] as const;
/**
 * `reached` is shown but is no switch, so save takes no value for it from what was sent.
 */
const SHOWN = [...SWITCHES, 'reached'] as const;

/** Which switch lets a kind of payment in. Ko-fi names the kinds in words; an unknown one is a donation. */
function switchFor(kind: string): (typeof ACCEPTS)[number] {
  // The first word that fits decides, whatever the case: "Shop Order" asks acceptShopOrder, and an
  // empty kind falls through to acceptDonation.
  const name = kind.toLowerCase();
  if (name.includes('donation')) return 'acceptDonation';
  if (name.includes('subscription')) return 'acceptSubscription';
  if (name.includes('shop')) return 'acceptShopOrder';
  return name.includes('commission') ? 'acceptCommission' : 'acceptDonation';
}

export function createKofi({ store, onEvent }: Deps) {
  const isRepeat = createRepeats();
  const warn = createSparingWarn();

  function refuse(status: number, error: string): WebhookAnswer {
    // Only trouble with the token is worth a line in the log; malformed input is just answered.
    if (status === 401) warn('[kofi] a tip was refused:', error);
    return { status, body: { error } };
  }

  return {
    /** A tip as Ko-fi posts it, JSON as text, whichever way it came. */
    ingest(data: unknown): WebhookAnswer {
      if (!isText(data) || !data) return refuse(400, 'missing data field');
      // JSON never parses to undefined, so that value can stand for text that failed to parse. The
      // text "null" is valid and goes on to the token check.
      const sent = orElse<unknown>(undefined, () => JSON.parse(data));
      if (sent === undefined) return refuse(400, 'data is not valid JSON');
      const { kofi } = store;
      if (!kofi.verificationToken) return refuse(401, 'verification_token not configured on this server');
      if (!sameSecret(own(sent, 'verification_token'), kofi.verificationToken)) {
        return refuse(401, 'bad verification_token');
      }
      // Comes before the look at `enabled`: a right token shows that the connection works, even
      // while Ko-fi is switched off.
      if (!kofi.reached) store.updateKofi({ reached: true });
      if (!kofi.enabled) return { status: 200, body: { ok: true, skipped: 'kofi disabled' } };
      const kind = toText(own(sent, 'type'));
      if (!kofi[switchFor(kind)]) {
        return { status: 200, body: { ok: true, skipped: `type ${kind} filtered` } };
      }
      // Comes after the switches, so a notice that was filtered out isn't remembered as seen. If
      // it comes again once its switch is on, it counts.
      if (isRepeat(own(sent, 'message_id'), data)) return { status: 200, body: { ok: true } };

      const tip = {
        user: own(sent, 'from_name'),
        amount: own(sent, 'amount'),
        currency: own(sent, 'currency'),
        // Supporters can write to the streamer alone: that belongs on no stream.
        message: own(sent, 'is_public') === false ? '' : own(sent, 'message'),
      };
      // What the notice leaves out becomes null, so `tier` and `kofiType` are there on every event
      // from here.
      const event = tipEvent(tip, {
        isSubscription: Boolean(own(sent, 'is_subscription_payment')),
        tier: own(sent, 'tier_name') ?? null,
        kofiType: own(sent, 'type') ?? null,
      });
      onEvent(event);
      console.log(`[kofi] ${kind || 'tip'} from ${event.user}: ${event.value}`);
      return { status: 200, body: { ok: true } };
    },

    view(): KofiView {
      const { kofi } = store;
      // A switch that was never saved shows as false. Of the token, only whether there is one gets
      // out.
      const switches = Object.fromEntries(SHOWN.map(name => [name, Boolean(kofi[name])]));
      return { ...(switches as KofiSwitches), tokenConfigured: Boolean(kofi.verificationToken) };
    },

    /** What wasn't sent stays. The first token switches Ko-fi on. */
    save(sent: Members) {
      const { verificationToken } = sent;
      const patch: Parameters<Store['updateKofi']>[0] = {};
      // Values that aren't switches are left out of the patch, and so keep what is saved.
      for (const name of SWITCHES) if (isSwitch(sent[name])) patch[name] = sent[name];
      if (isText(verificationToken)) {
        patch.verificationToken = verificationToken.trim();
        // Compared after trimming, so the same token pasted with a space around it keeps
        // `reached`.
        if (patch.verificationToken !== store.kofi.verificationToken) patch.reached = false;
        // `??=` lets a switch that was sent win. With no token saved, sending "abc" alone turns
        // Ko-fi on, while "abc" with enabled false leaves it off. Clearing the token doesn't touch
        // the switch.
        if (patch.verificationToken && !store.kofi.verificationToken) patch.enabled ??= true;
      }
      store.updateKofi(patch);
    },

    test() {
      const tip = {
        user: 'TestSupporter',
        amount: 5,
        currency: 'USD',
        message: verbatim('Thanks for the great stream!'),
      };
      // Skips ingest and all its checks, so it works without a token and with every switch off.
      onEvent(tipEvent(tip, { simulated: true }));
    },
  };
}
export type Kofi = ReturnType<typeof createKofi>;
