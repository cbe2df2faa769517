import { isObject, own } from '#shared/settings/rules.ts';
import type { WebhookTipService } from '#shared/tipServices.ts';
import type { Tip } from '../../connectors/tipSockets/index.ts';

/** What a service is told, with the status of the answer. */
export interface WebhookAnswer {
  status: number;
  body: { ok: true; skipped?: string } | { error: string };
}

interface Read {
  /** Of the notice, the same when it comes again. */
  id: unknown;
  tip: Tip;
}

function readTipeee(body: unknown): Read {
  const event = own(body, 'event');
  const sent = [own(event, 'parameters'), own(body, 'parameters')].find(isObject) ?? body;
  return {
    id: own(event, 'id'),
    tip: {
      user: own(sent, 'username') || own(sent, 'name'),
      amount: own(sent, 'amount'),
      currency: own(sent, 'currency'),
      message: own(sent, 'formattedMessage') || own(sent, 'message'),
    },
  };
}

function readFourthwall(body: unknown): Read {
  const data = own(body, 'data');
  const sent = isObject(data) ? data : body;
  const amount = own(sent, 'amount');
  const total = own(sent, 'total') ?? own(own(sent, 'amounts'), 'total');
  return {
    id: own(body, 'id'),
    tip: {
      // The notice also carries the supporter's e-mail address, which must never show on stream.
      user: own(sent, 'username') || own(sent, 'name'),
      amount: own(amount, 'value') ?? amount ?? own(total, 'value'),
      currency: own(amount, 'currency') || own(sent, 'currency') || own(total, 'currency'),
      message: own(sent, 'message'),
      isTest: own(body, 'testMode'),
    },
  };
}

export const READERS: Record<WebhookTipService, (body: unknown) => Read> = {
  tipeee: readTipeee,
  fourthwall: readFourthwall,
};
