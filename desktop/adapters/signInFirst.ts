import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Sender } from '../platforms/adapter.ts';

/**
 * A line for a chat that nobody is signed in to fails at once instead of waiting its turn. Those of other accounts are
 * judged when they are sent.
 */
export const signInFirst =
  (name: string, signedIn: () => boolean, t: Translate) =>
  ({ channelId }: Sender) =>
    channelId || signedIn()
      ? ''
      : t("{name} isn't signed in, so the bot can't post there. Sign in on the bot's General page.", {
          name,
        });
