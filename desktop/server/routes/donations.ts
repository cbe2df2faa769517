/*
 * Receives tips from outside services and lets pages read, save and try the tip settings, all
 * through one Tips object. A webhook caller gets the status and body that tips.receive picks,
 * while save and test answer ok as long as they don't throw.
 */
import { own } from '#shared/settings/rules.ts';
import type { Tips, WebhookService } from '../../features/tips/index.ts';
import { lockedInLiveMode, type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps extends Pick<Ground, 'productionMode'> {
  tips: Tips;
}

export function mountDonationRoutes(route: Route, { tips, productionMode }: Deps) {
  function webhook(service: WebhookService) {
    route(`POST /api/webhooks/${service}`, ({ query, req, body }) => {
      // The token may come in the address, a header or the body. All three go along in this order,
      // absent ones included, and tips.receive judges them.
      const secrets = [query.token, req.get('x-webhook-token'), own(body, 'token')];
      const answer = tips.receive(service, secrets, body);
      return reply(answer.status, answer.body);
    });
  }
  webhook('tipeee');
  webhook('fourthwall');

  route('GET /api/donations/config', tips.view);
  route('POST /api/donations/config', ({ body }) => {
    tips.save(body);
    return { ok: true };
  });
  lockedInLiveMode(route, productionMode)('POST /api/donations/test', ({ body }) => {
    tips.test(body.provider);
    return { ok: true };
  });
}
