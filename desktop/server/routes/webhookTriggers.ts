/*
 * Lets the streamer check webhooks from a page. One route really calls a single webhook and turns
 * the outcome into a text; the other makes up a gift, reports on it and, unless told otherwise,
 * sends it through the same `processMessage` with the log.
 */
import { msg } from '#shared/msg.ts';
import { webhook } from '#shared/settings/legacyWebhooks.ts';
import { toNumber, toText } from '#shared/settings/rules.ts';
import { LACKS_KEY, madeUpGift, type WebhookTriggers } from '../../features/webhookTriggers/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps {
  triggers: WebhookTriggers;
  log: (line: string) => void;
  t: Ground['t'];
}

/** Tries the older webhooks out, without a viewer who sends a gift. */
export function mountWebhookTriggerRoutes(route: Route, { triggers, log, t }: Deps) {
  route('GET /api/triggers/types', triggers.types);
  route('POST /api/triggers/test', async ({ body }) => {
    const action = webhook(body.action);
    // A body that yields no webhook and a URL of blanks only end here, before anything is called.
    if (!action?.url.trim()) return reply(400, { error: t('This webhook has no URL yet.') });
    try {
      const called = await triggers.test(action);
      if (!called) return reply(400, { error: t('This URL names no website.') });
      const { origin, status } = called;
      log(`[triggers] test: ${action.name} → ${action.method} ${origin} (${status})`);
      // Redirects count as success too: 302 is fine, while 404 is answered as 502 with the 404 in
      // its text.
      return status < 400
        ? { ok: true }
        : reply(502, { error: t('The website answered {status}.', { status }) });
    } catch (error) {
      const { message } = error as Error;
      log(`[triggers] test: ${action.name} failed: ${message}`);
      // Only the missing key is told to the page in its own words. Other failures get a general
      // sentence there, and their message stays in the log.
      return reply(502, { error: t(message === LACKS_KEY ? message : msg("The website can't be reached.")) });
    }
  });

  route('POST /api/triggers/simulate', ({ body }) => {
    // Missing or unreadable numbers, and 0, become 0 coins and a repeat count of 1.
    const gift = madeUpGift({
      coins: toNumber(body.coins) || 0,
      giftName: toText(body.giftName),
      user: toText(body.user),
      repeatCount: toNumber(body.repeatCount) || 1,
    });
    const report = triggers.report(gift);
    // Only a literal false holds the gift back; a body without `fire` sends it. The report is made
    // either way, and before the gift is processed.
    if (body.fire !== false) triggers.processMessage(gift, log);
    return { ok: true, report };
  });
}
