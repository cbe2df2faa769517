import type { ShownMessage } from '#shared/contract/hub.ts';
import type { WebhookTriggerType } from '#shared/contract/webhookTriggers.ts';
import type { LegacyTrigger, LegacyWebhook } from '#shared/settings/legacyWebhooks.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';
import { ACTION_CALLER, CALLER_HEADER } from '../../lib/caller.ts';
import { knockOutside } from '../../lib/outside.ts';
import { inAddress } from '../../lib/viewersWords.ts';
import type { Store } from '../../store/index.ts';
import { TYPES } from './types.ts';

const TIMEOUT_MS = 5000;
/** Likes come in bursts. */
const REST_MS = 250;

type Log = (line: string) => void;
type Tokens = Record<string, string>;

const lower = (value: unknown) => toText(value).toLowerCase();

function isFrom(wanted: string, { user, uniqueId }: ShownMessage) {
  const name = wanted.trim().toLowerCase();
  return ['', 'any'].includes(name) || [user, uniqueId].map(lower).includes(name.replace(/^@/, ''));
}

function matches({ active, user, trigger, params }: LegacyTrigger, message: ShownMessage) {
  const type = TYPES.find(({ id }) => id === trigger);
  if (!active || !type || !isFrom(user, message)) return false;
  return ['any', message.platform].includes(type.platform) && type.matches(message, params);
}

const tokensOf = ({
  user,
  userId,
  uniqueId,
  giftName,
  giftId,
  platform,
  text,
  value,
  ...more
}: ShownMessage): Tokens => ({
  ...Object.fromEntries(
    Object.entries({ nickname: user, user, userId, uniqueId, giftName, giftId, platform, text, value }).map(
      ([name, field]) => [name, toText(field)],
    ),
  ),
  coins: String(toNumber(more.coins ?? 0) || 0),
  repeatCount: String(toNumber(more.repeatCount ?? 1) || 1),
});

/** Values are encoded wherever they stand. */
function fill(template: string, tokens: Tokens, insert: (value: string, before: string) => string) {
  let filled = '';
  let end = 0;
  for (const { 0: token, 1: name = '', index } of template.matchAll(/\{(\w+)\}/g)) {
    filled += template.slice(end, index);
    filled += insert(toText(own(tokens, name)), filled);
    end = index + token.length;
  }
  return filled + template.slice(end);
}
const encoded = (value: string) => encodeURIComponent(value.toWellFormed());

async function fireWebhook({ name, method, url, body }: LegacyWebhook, tokens: Tokens, log: Log) {
  const link = URL.parse(fill(url, tokens, inAddress));
  if (!link) return log(`[triggers] bad URL for action ${name}: it names no website`);
  try {
    const init = {
      method,
      redirect: 'manual',
      timeoutMs: TIMEOUT_MS,
      headers: {
        [CALLER_HEADER]: ACTION_CALLER,
        ...(method === 'POST' && { 'content-type': 'application/json' }),
      },
      ...(method === 'POST' && { body: fill(body, tokens, encoded) }),
    } as const;
    // Every page reads it, and the rest of an address often is the key.
    log(`[triggers] ${name} → ${method} ${link.origin} (${await knockOutside(link.href, init)})`);
  } catch (error) {
    log(`[triggers] ${name} webhook failed: ${(error as Error).message}`);
  }
}

/** The older way to call a web address when something happens. Most of what it did is done by actions now. */
export function createWebhookTriggers(store: Pick<Store, 'settings'>) {
  /** By event id, when it fired last. */
  const fired = new Map<string, number>();

  return {
    types: (): WebhookTriggerType[] => TYPES.map(({ matches: _, ...type }) => type),

    /** Waits for no answer. */
    processMessage(message: ShownMessage, log: Log) {
      const { enabled, events, actions } = store.settings.triggers;
      if (!enabled || events.length === 0 || actions.length === 0) return;
      const now = Date.now();
      for (const event of events) {
        if (!matches(event, message) || now - (fired.get(event.id) ?? 0) < REST_MS) continue;
        fired.set(event.id, now);
        const linked = event.actionIds.map(wanted => actions.find(({ id }) => id === wanted));
        for (const action of linked) if (action?.enabled) void fireWebhook(action, tokensOf(message), log);
      }
    },
  };
}
