import { isObject, own, toText } from '#shared/settings/rules.ts';
import { readTipeee, type Tip } from '../../connectors/tipSockets/index.ts';

/** What a service is told, with the status of the answer. */
export interface WebhookAnswer {
  status: number;
  body: { ok: true; skipped?: string } | { error: string };
}

interface Read {
  /** Of the notice, the same when it comes again. */
  id: unknown;
  /** Null for a notice of something else. */
  tip: Tip | null;
}

/** Fourthwall's notices that money came in (October 2026). An older one names no type. */
const PAID = ['DONATION', 'ORDER_PLACED', 'GIFT_PURCHASE', 'SUBSCRIPTION_PURCHASED', ''];

function readFourthwall(body: unknown): Read {
  const id = own(body, 'id');
  if (!PAID.includes(toText(own(body, 'type')))) return { id, tip: null };
  const data = own(body, 'data');
  const sent = isObject(data) ? data : body;
  const amount = own(sent, 'amount') ?? own(own(own(sent, 'subscription'), 'variant'), 'amount');
  const total = own(sent, 'total') ?? own(own(sent, 'amounts'), 'total');
  return {
    id,
    tip: {
      // The notice also carries the supporter's e-mail address, which must never show on stream.
      user: own(sent, 'username') || own(sent, 'name') || own(sent, 'nickname'),
      amount: own(amount, 'value') ?? amount ?? own(total, 'value'),
      currency: own(amount, 'currency') || own(sent, 'currency') || own(total, 'currency'),
      message: own(sent, 'message'),
      isTest: own(body, 'testMode'),
    },
  };
}

/** TipeeeStream's tips come over its live socket. Whoever has built a way for them to call the app keeps it. */
export const READERS = {
  tipeee: readTipeee,
  fourthwall: readFourthwall,
} satisfies Record<string, (body: unknown) => Read>;
export type WebhookService = keyof typeof READERS;
