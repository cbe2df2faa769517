/** The webhook triggers of older versions. They become actions at the first load. */
import { asText, type Kept, list, type Members, notFalse, onOff, record, toText } from './rules.ts';
import { section } from './schema.ts';

export const webhook = record(
  {
    id: asText(64),
    name: asText(200),
    enabled: notFalse,
    // "post" becomes POST; anything else, "PUT" included, becomes GET.
    method: value => (toText(value).toUpperCase() === 'POST' ? 'POST' : 'GET'),
    url: asText(2000),
    body: asText(4000),
  },
  ({ id }) => id !== '',
);
export type LegacyWebhook = Kept<typeof webhook>;

/**
 * Ties a trigger to the ids of up to 20 actions. As with a webhook, one whose id comes out empty
 * is refused.
 */
const binding = record(
  {
    id: asText(64),
    active: notFalse,
    user: asText(100, 'any'),
    trigger: asText(64, 'tiktok_gift_min'),
    // Members stay as they were sent, without a check of their own; null, texts and numbers become
    // an empty object.
    params: (value): Members => (typeof value === 'object' && value ? (value as Members) : {}),
    actionIds: list(20, asText(64)),
  },
  ({ id }) => id !== '',
);
export type LegacyTrigger = Kept<typeof binding>;

export const legacyWebhooks = section({
  enabled: onOff(true),
  actions: list(200, webhook),
  events: list(200, binding),
});
