import { cut } from '#shared/settings/rules.ts';
import type { DiscordPost } from '../../../connectors/discordWebhook.ts';
import type { Hue } from '../../../connectors/hue/index.ts';
import type { Vrchat } from '../../../connectors/vrchat.ts';
import { type Insert, ON_SCREEN } from '../expand.ts';
import { orError, type Step, type Steps } from './step.ts';

/** A post to one of the streamer's saved webhooks, the first one without an id. */
export type PostToDiscord = (post: Omit<DiscordPost, 'url'> & { webhookId: string }) => Promise<unknown>;

interface Deps {
  postToDiscord: PostToDiscord;
  hue: Pick<Hue, 'setLight'>;
  vrchat: Pick<Vrchat, 'setStatus'>;
}

/**
 * A role may have thousands of members: only what the streamer typed in the step calls one. All that is filled in may be
 * a viewer's words, also a variable, and two of them may stand side by side.
 */
const callingNobody: Insert = value => value.replace(/^[@&]|(?<=<)@/g, '\u200b$&');

/** What other programs show: a message, a light, a status. */
export function createServiceSteps({ postToDiscord, hue, vrchat }: Deps): Steps {
  const discord = (step: Step) => orError('discord error', step);

  return {
    discord_webhook: discord(async ({ stored, fill, log }) => {
      const content = fill('content', callingNobody);
      const [username, avatarUrl] = [fill('username'), fill('avatarUrl')];
      await postToDiscord({ webhookId: stored('webhookId'), content, username, avatarUrl });
      log('discord ok');
    }),

    discord_embed: discord(async ({ stored, fill, log }) => {
      const title = cut(fill('title'), 256);
      const [, color] = /^#?([\da-f]{6})$/i.exec(stored('color')) ?? [];
      const [url, image, thumbnail] = [fill('url'), fill('imageUrl'), fill('thumbnailUrl')];
      const footer = cut(fill('footer'), 2048);
      const embed = {
        title,
        description: cut(fill('description'), 4096),
        ...(url && { url }),
        ...(color && { color: Number.parseInt(color, 16) }),
        ...(image && { image: { url: image } }),
        ...(thumbnail && { thumbnail: { url: thumbnail } }),
        ...(footer && { footer: { text: footer } }),
        timestamp: new Date().toISOString(),
      };
      await postToDiscord({ webhookId: stored('webhookId'), username: fill('username'), embeds: [embed] });
      log(`discord embed "${cut(title, 40)}"`);
    }),

    hue_light: orError('hue error', async ({ stored, fill, choice, number, isOn, log }) => {
      await hue.setLight(fill('lightId').trim() || 'all', {
        on: choice('on'),
        brightness: stored('brightness'),
        color: fill('color'),
        transitionMs: number('transitionMs', 400),
        flash: isOn('flash'),
      });
      log(`hue light ${stored('lightId')} set`);
    }),

    vrchat_status: orError('vrchat error', async ({ stored, fill, log }) => {
      const statusDescription = fill('statusDescription', ON_SCREEN);
      const availability = stored('availability').trim();
      await vrchat.setStatus({ statusDescription, availability });
      log(`vrchat status -> "${cut(statusDescription, 40)}"${availability && ` [${availability}]`}`);
    }),
  };
}
