import type { Translate } from '#shared/platforms/capabilities.ts';
import { SIGN_IN_NOTICE } from '../../notices/index.ts';
import type { Tell } from '../joining.ts';
import type { Quietly } from '../quietly.ts';

const KEY = 'bot_signin:twitch';

interface Deps {
  tell: Tell;
  t: Translate;
  quietly: Quietly;
  /** Pages show in the sign-in's own view whether the bot can use it. */
  onChange: () => void;
}

/** The relay turned the streamer's Twitch login down: the shared bot can't stay in their chat with it. */
export function createBotSignIn({ tell, t, quietly, onChange }: Deps) {
  let rejected = false;

  function set(next: boolean) {
    if (rejected === next) return;
    rejected = next;
    quietly('bot.sign-in', onChange);
  }

  return {
    /** `notify` is off while Twitch's own notice says the same. */
    rejected({ notify = true } = {}) {
      set(true);
      if (!notify) return;
      tell('notice', {
        ...SIGN_IN_NOTICE,
        title: t('Sendaro Bot needs you to sign in to Twitch again'),
        body: t(
          'Twitch stopped accepting your sign-in for the bot, so it left your chat and its replies may come from your own account. Open Platforms → Twitch and press Reconnect.',
        ),
        link: { connections: 'twitch' },
        dedupKey: KEY,
        cooldownMs: 6 * 3_600_000,
      });
    },
    accepted() {
      tell('noticeSettled', KEY);
      set(false);
    },
    isRejected: () => rejected,
  };
}
