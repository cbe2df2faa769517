import type { TriggerParam } from '../actions/triggerTypes.ts';
import type { LegacyWebhook } from '../settings/legacyWebhooks.ts';

/** What can start a webhook of the older kind, which knows no further steps. */
export interface WebhookTriggerType {
  id: string;
  label: string;
  /** A platform's id, or "any". */
  platform: string;
  params: TriggerParam[];
}

/** What an event sets off. */
export interface MatchReport {
  /** False: all webhooks of this kind are off. */
  enabled: boolean;
  matched: { eventId: string; trigger: string; actions: { name: string; enabled: boolean }[] }[];
}

export interface WebhookTriggerRoutes {
  'GET /api/triggers/types': { answer: WebhookTriggerType[] };
  /** Calls a webhook as it is being edited, for a made-up gift. */
  'POST /api/triggers/test': { body: { action: LegacyWebhook }; answer: { ok: true } };
  /** `fire: false` only says what would happen. */
  'POST /api/triggers/simulate': {
    body: { coins?: number; giftName?: string; user?: string; repeatCount?: number; fire?: boolean };
    answer: { ok: true; report: MatchReport };
  };
}
