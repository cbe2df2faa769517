/*
 * Connects Hue, Discord and VRChat with the stored settings and offers them to the routes and to
 * other features. Settings are read through functions, so a change counts at the next call without
 * rebuilding anything.
 */
import { createDiscordWebhook } from '../../connectors/discordWebhook.ts';
import { createHue } from '../../connectors/hue/index.ts';
import { createVrchat } from '../../connectors/vrchat.ts';
import type { PostToDiscord } from '../../features/actions/steps/services.ts';
import { mountIntegrationRoutes } from '../routes/integrations.ts';
import type { Ground, Wired } from './ground.ts';

/** Lights, channels and a status elsewhere, which actions change. */
export function wireIntegrations(ground: Ground) {
  const { services: addresses, store, t } = ground;
  const hue = createHue({
    addresses,
    saved: () => store.settings.integrations.hue,
    onIdentified: bridgeId => store.updateSettings({ integrations: { hue: { bridgeId } } }),
    t,
  });
  const discord = createDiscordWebhook({ addresses, t });
  const vrchat = createVrchat({
    addresses,
    account: () => store.settings.actions.vrchat,
    changed: store.persist,
    t,
  });

  // Takes a post with a webhook's id and swaps the id for the stored address. Without an id the
  // first webhook is used. With webhooks `a` and `c`, a step that names `b` throws and doesn't
  // fall back to `a`.
  const postToDiscord: PostToDiscord = ({ webhookId, ...post }) => {
    const { webhooks } = store.settings.actions.discord;
    // Another channel may have other readers.
    const webhook = webhookId ? webhooks.find(({ id }) => id === webhookId) : webhooks[0];
    if (!webhook && webhookId) throw new Error(t("This step's webhook was deleted. Pick another one."));
    // Also reached when the webhook exists but has no address yet.
    if (!webhook?.url) throw new Error('no discord webhook configured');
    return discord.send({ ...post, url: webhook.url });
  };

  const wired: Wired = {
    routes: ({ route }) => mountIntegrationRoutes(route, { store, t, hue, discord, vrchat }),
  };
  return { ...wired, hue, discord, vrchat, postToDiscord };
}
