import { setTimeout as wait } from 'node:timers/promises';
import { looksLikeWebhookUrl } from '#shared/discordLink.ts';
import { msg } from '#shared/msg.ts';
import { whyInsecure } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { clamp, cut, isNumber, own, toText } from '#shared/settings/rules.ts';
import { askOutside, knockOutside } from '../lib/outside.ts';
import { isStandIn, type ServiceAddresses } from './serviceAddresses.ts';

const TRIES = 3;
const WAIT_MAX_S = 5;

export interface DiscordPost {
  /** The webhook's link, which is all that it takes to post. */
  url: string;
  content?: string;
  /** In place of the webhook's own name and picture. */
  username?: string;
  avatarUrl?: string;
  /** As Discord describes them. */
  embeds?: object[];
}

interface Deps {
  addresses: Pick<ServiceAddresses, 'discord'>;
  t: Translate;
}

/** Posts to Discord channels. Every failure is a sentence for the streamer. */
export function createDiscordWebhook({ addresses, t }: Deps) {
  function addressOf(link: string) {
    if (!link.trim()) throw new Error(t('Paste the webhook link first'));
    if (!looksLikeWebhookUrl(link)) throw new Error(t("This isn't a Discord webhook link"));
    const { href, pathname, search } = new URL(link.trim());
    return isStandIn('discord', addresses) ? addresses.discord + pathname + search : href;
  }

  // Rejects only when no answer came at all. An answer with an error status is returned, and the
  // caller judges it.
  async function post(address: string, json: object) {
    try {
      return await askOutside(address, { method: 'POST', json });
    } catch (error) {
      throw new Error(whyInsecure(error, 'Discord') ?? t("Couldn't reach Discord. Check your internet"));
    }
  }

  // The text comes from the `message` member of the answer, else from the raw text, cut to 160 so
  // that a whole error page can't end up in the sentence.
  function refusal(status: number, body: unknown, text: string) {
    if (status === 401 || status === 404) {
      return t(
        "Discord says this webhook was deleted. Make a new one in the channel's Integrations and paste it here",
      );
    }
    if (status >= 500) return t('Discord had a problem on its side. Try again in a minute');
    return t('Discord refused the message ({status}): {text}', {
      status,
      text: cut(toText(own(body, 'message')) || text, 160),
    });
  }

  return {
    /** Whether a link still works. Asking posts nothing; it fails without an answer. */
    async look(url: string, timeoutMs: number) {
      // Checked here first because `addressOf` would throw for such a link, while this method
      // answers 'error'.
      if (!looksLikeWebhookUrl(url)) return 'error';
      const status = await knockOutside(addressOf(url), { timeoutMs });
      if (status === 401 || status === 404) return 'deleted';
      return status < 300 ? 'ok' : 'error';
    },

    async send({ url, content, username, avatarUrl, embeds }: DiscordPost): Promise<true> {
      const address = addressOf(url);
      const message = {
        ...(content && { content: cut(content, 2000) }),
        ...(username && { username: cut(username, 80) }),
        ...(avatarUrl && { avatar_url: avatarUrl }),
        ...(embeds && { embeds }),
        // Whom the text names hears of it; "@everyone" is only a word.
        allowed_mentions: { parse: ['users', 'roles'] },
      };
      // Only a 429 leads to another turn. At most three posts are made, with two waits of up to 5
      // seconds between them.
      for (let tries = 1; ; tries++) {
        const { ok, status, body, text } = await post(address, message);
        if (ok) return true;
        if (status !== 429) throw new Error(refusal(status, body, text));
        const seconds = own(body, 'retry_after');
        // Comes before the wait, so the last refusal is reported at once. A `retry_after` of 12.3
        // reads as 13 seconds, and a missing one as 5.
        if (tries === TRIES) {
          const sentence = msg('Discord is asking us to slow down. Try again in {seconds} seconds');
          throw new Error(t(sentence, { seconds: Math.ceil(isNumber(seconds) ? seconds : 5) }));
        }
        // A `retry_after` of 0.7 waits 700 ms, 30 is held to 5 seconds, and none at all means 1
        // second. With `ref: false` a pending wait doesn't keep the process alive.
        await wait(1000 * clamp(isNumber(seconds) ? seconds : 1, 0, WAIT_MAX_S), null, { ref: false });
      }
    },
  };
}
export type DiscordWebhook = ReturnType<typeof createDiscordWebhook>;
