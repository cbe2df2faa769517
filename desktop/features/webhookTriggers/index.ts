/*
 * Calls web addresses when events arrive. processMessage looks up the triggers that fit a message
 * and fires their webhooks without waiting; report shows the same matches but calls nothing, and
 * `test` calls one webhook with an invented gift. Placeholders such as {user} are filled from the
 * message, encoded for the address or the body. The only state is when each trigger last fired;
 * settings are read afresh each time.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { MatchReport, WebhookTriggerType } from '#shared/contract/webhookTriggers.ts';
import { holdsKeyId } from '#shared/keyId.ts';
import { msg } from '#shared/msg.ts';
import type { PlatformEvent } from '#shared/records.ts';
import type { LegacyTrigger, LegacyWebhook } from '#shared/settings/legacyWebhooks.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';
import { loginKey, viewerList } from '#shared/viewerNames.ts';
import { ACTION_CALLER, CALLER_HEADER } from '../../lib/caller.ts';
import { knockOutside } from '../../lib/outside.ts';
import { inAddress } from '../../lib/viewersWords.ts';
import { normalize } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import { TYPES } from './types.ts';

const TIMEOUT_MS = 5000;
/** Likes come in bursts. */
const REST_MS = 250;
export const LACKS_KEY = msg('This webhook lacks its key: it was saved for another website. Type it again.');

type Log = (line: string) => void;
type Tokens = Record<string, string>;

/**
 * An empty name or 'any' stands for everybody.
 */
const isFrom = (wanted: string, message: ShownMessage) =>
  ['', 'any'].includes(loginKey(wanted)) || viewerList([wanted])(message);

function matches({ active, user, trigger, params }: LegacyTrigger, message: ShownMessage) {
  // A trigger whose type is unknown here never fires.
  const type = TYPES.find(({ id }) => id === trigger);
  if (!active || !type || !isFrom(user, message)) return false;
  return ['any', message.platform].includes(type.platform) && type.matches(message, params);
}

/**
 * Every field becomes a text under the name that a template uses; `nickname` and `user` are the
 * same. Coins that are missing or no number become 0, a repeat count 1, so a count of 0 also reads
 * as 1.
 */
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
  // Goes through the template once and never through what it inserted: a viewer called {coins}
  // stays as that text. Unknown names leave nothing behind. `insert` also gets the text so far,
  // since the encoding in an address can depend on the place.
  let filled = '';
  let end = 0;
  for (const { 0: token, 1: name = '', index } of template.matchAll(/\{(\w+)\}/g)) {
    filled += template.slice(end, index);
    filled += insert(toText(own(tokens, name)), filled);
    end = index + token.length;
  }
  return filled + template.slice(end);
}
/**
 * encodeURIComponent throws on half of a surrogate pair, which a cut emoji can leave; toWellFormed
 * replaces it first.
 */
const encoded = (value: string) => encodeURIComponent(value.toWellFormed());

/** Answers whom it asked and with which result. Throws when nobody was reached. */
async function callWebhook({ method, url, body }: LegacyWebhook, tokens: Tokens) {
  // Gives null instead of throwing when the filled text is no address, and the callers tell that
  // apart from a failed call.
  const link = URL.parse(fill(url, tokens, inAddress));
  if (!link) return null;
  // Looks at the templates, not the filled text, so a viewer's words can't set it off. It has to
  // come before the request.
  if (holdsKeyId(url + body)) throw new Error(LACKS_KEY);
  const status = await knockOutside(link.href, {
    method,
    redirect: 'manual',
    timeoutMs: TIMEOUT_MS,
    headers: {
      [CALLER_HEADER]: ACTION_CALLER,
      ...(method === 'POST' && { 'content-type': 'application/json' }),
    },
    ...(method === 'POST' && { body: fill(body, tokens, encoded) }),
  });
  return { origin: link.origin, status };
}

async function fireWebhook(webhook: LegacyWebhook, tokens: Tokens, log: Log) {
  const { name, method } = webhook;
  // Catches everything, because processMessage doesn't wait for this promise and a rejection would
  // go unhandled. `test` uses callWebhook directly, so there the error reaches the page.
  try {
    const called = await callWebhook(webhook, tokens);
    // Every page reads it, and the rest of an address often is the key.
    if (called) log(`[triggers] ${name} → ${method} ${called.origin} (${called.status})`);
    else log(`[triggers] bad URL for action ${name}: it names no website`);
  } catch (error) {
    log(`[triggers] ${name} webhook failed: ${(error as Error).message}`);
  }
}

/** A gift on TikTok that nobody sent. */
export const madeUpGift = ({ coins = 50, giftName = 'Rose', user = 'test_gifter', repeatCount = 1 } = {}) =>
  normalize({
    kind: 'event',
    type: 'gift',
    platform: 'tiktok',
    user,
    uniqueId: user,
    userId: '0',
    giftName,
    giftId: 0,
    coins,
    repeatCount,
    value: `${repeatCount}x ${giftName}`,
    simulated: true,
  } satisfies PlatformEvent);

/** The older way to call a web address when something happens. Most of what it did is done by actions now. */
export function createWebhookTriggers(store: Pick<Store, 'settings' | 'withKeys'>) {
  /** By event id, when it fired last. */
  const fired = new Map<string, number>();

  /** The events that a message sets off, each with its webhooks. */
  function matching(message: ShownMessage) {
    const { events, actions } = store.settings.triggers;
    // Ids of actions that no longer exist drop out, and a trigger may end up with no webhooks.
    // Switched-off actions stay in, because the report shows them.
    return events
      .filter(event => matches(event, message))
      .map(event => ({
        event,
        linked: event.actionIds.flatMap(wanted => actions.find(({ id }) => id === wanted) ?? []),
      }));
  }

  return {
    types: (): WebhookTriggerType[] => TYPES.map(({ matches: _, ...type }) => type),

    /** Waits for no answer. */
    processMessage(message: ShownMessage, log: Log) {
      const { enabled, events, actions } = store.settings.triggers;
      if (!enabled || events.length === 0 || actions.length === 0) return;
      // This clock only moves forward, so setting the PC's time can't block or double a trigger.
      const now = performance.now();
      for (const { event, linked } of matching(message)) {
        // Skipped messages don't prolong the rest: after firing at 1000 ms, one at 1200 is dropped
        // and one at 1250 fires. A trigger that never fired passes at once.
        if (now - (fired.get(event.id) ?? Number.NEGATIVE_INFINITY) < REST_MS) continue;
        fired.set(event.id, now);
        // The webhooks of one trigger start together, and a slow one holds up neither the others
        // nor the next message.
        for (const action of linked) if (action.enabled) void fireWebhook(action, tokensOf(message), log);
      }
    },

    // Ignores both the main switch and the rest between calls, so matches show even while triggers
    // are off; `enabled` tells the page which it is.
    report: (message: ShownMessage): MatchReport => ({
      enabled: store.settings.triggers.enabled,
      matched: matching(message).map(({ event, linked }) => ({
        eventId: event.id,
        trigger: event.trigger,
        actions: linked.map(({ name, enabled }) => ({ name, enabled })),
      })),
    }),

    /** Calls a webhook as a page shows it. Null when its address names no website. */
    test: (webhook: LegacyWebhook) => callWebhook(store.withKeys(webhook), tokensOf(madeUpGift())),
  };
}
export type WebhookTriggers = ReturnType<typeof createWebhookTriggers>;
