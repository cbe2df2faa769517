import type { TriggerParam } from '../actions/triggerTypes.ts';

/** What can start a webhook of the older kind, which knows no further steps. */
export interface WebhookTriggerType {
  id: string;
  label: string;
  /** A platform's id, or "any". */
  platform: string;
  params: TriggerParam[];
}
