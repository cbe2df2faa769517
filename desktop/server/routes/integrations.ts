/*
 * Connects pages to Hue lights, a Discord webhook and VRChat. The connectors do the talking, and
 * this code reads the request, saves the Hue pairing and gives each failure the shape its page
 * expects: Hue errors become a 400, Discord errors an ordinary answer with ok false, and VRChat
 * errors a 500. Discord and VRChat settings are saved elsewhere; here they are only read or used.
 */
import { SECRET_MASK } from '#shared/secretMask.ts';
import { isText, toText } from '#shared/settings/rules.ts';
import type { DiscordWebhook } from '../../connectors/discordWebhook.ts';
import type { Hue } from '../../connectors/hue/index.ts';
import type { Vrchat } from '../../connectors/vrchat.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps extends Pick<Ground, 'store' | 't'> {
  hue: Hue;
  discord: DiscordWebhook;
  vrchat: Vrchat;
}

export function mountIntegrationRoutes(route: Route, { store, t, hue, discord, vrchat }: Deps) {
  // Pairing and unpairing both end here; unpairing saves the same fields, emptied.
  const saveBridge = (bridge: Awaited<ReturnType<Hue['pair']>>) => {
    store.updateSettings({ integrations: { hue: bridge } });
    return { ok: true as const };
  };
  /** What the bridge says goes to the page as it is. */
  const orRefused = <T>(ask: () => Promise<T>) =>
    ask().catch(error => reply(400, { error: messageOf(error) }));

  route('GET /api/hue/status', () => {
    const { bridgeIp, username } = store.settings.integrations.hue;
    // Paired needs both the address and the username. The username itself isn't put in the answer.
    return { ok: true, paired: Boolean(bridgeIp && username), bridgeIp };
  });
  route('GET /api/hue/discover', async () => ({ ok: true, bridges: await hue.discover() }));
  // The async wrapper puts saving inside the promise too, so a throw from saveBridge is answered
  // just like a refusal by the bridge.
  route('POST /api/hue/pair', ({ body }) =>
    orRefused(async () => saveBridge(await hue.pair(toText(body.bridgeIp)))),
  );
  route('POST /api/hue/unpair', () => saveBridge({ bridgeIp: '', username: '', bridgeId: '' }));
  route('GET /api/hue/lights', () => orRefused(async () => ({ ok: true, lights: await hue.listLights() })));
  route('POST /api/hue/test', ({ body: { lightId, color, brightness } }) =>
    orRefused(async () => {
      // Without a light id, all lights flash.
      await hue.setLight(toText(lightId) || 'all', { flash: true, color, brightness });
      return { ok: true };
    }),
  );

  route('POST /api/discord/test', async ({ body }) => {
    // A mask counts as nothing typed, and then the link saved under webhookId is used. If there is
    // none either, send gets '' and its complaint becomes the answer.
    const isTyped = isText(body.url) && body.url !== SECRET_MASK;
    const saved = store.settings.actions.discord.webhooks.find(({ id }) => id === toText(body.webhookId));
    const content = t('Test from Sendaro: this channel will get your Discord posts.');
    try {
      await discord.send({ url: isTyped ? toText(body.url) : (saved?.url ?? ''), content });
      return { ok: true };
    } catch (error) {
      return { ok: false, error: messageOf(error) };
    }
  });

  /** VRChat's own refusals are answers; what is thrown means that it couldn't be asked. */
  const orFailed = <T>(ask: () => Promise<T>) =>
    ask().catch(error => reply(500, { ok: false, error: messageOf(error) }));
  // Has its own catch because a status failure is told as connected and reason, not as ok and
  // error.
  route('GET /api/vrchat/status', () =>
    vrchat.status().catch(error => reply(500, { connected: false, reason: messageOf(error) })),
  );
  // Passed without a call, so login must not rely on its this; the same goes for logout below.
  route('POST /api/vrchat/login', () => orFailed(vrchat.login));
  route('POST /api/vrchat/2fa', ({ body }) =>
    orFailed(() => vrchat.verifyTwoFactor(toText(body.type), toText(body.code))),
  );
  route('POST /api/vrchat/logout', vrchat.logout);
  route('POST /api/vrchat/setStatus', ({ body }) => orFailed(() => vrchat.setStatus(body)));
}
