import { isList, own, toText } from '#shared/settings/rules.ts';
import type { HelixResult } from '../../../connectors/twitchAuth.ts';

export type AskChannel = (path: string) => Promise<HelixResult>;

/** Who moderates the channel, as Twitch said last. */
export function createTwitchModerators(note: (what: string, status: number, scope: string) => void) {
  let logins = new Set<string>();
  let readAt = Number.NEGATIVE_INFINITY;

  return {
    has: (login: string) => logins.has(login),
    isKnown: () => Number.isFinite(readAt),
    /** Another channel has other moderators. */
    forget() {
      logins = new Set();
      readAt = Number.NEGATIVE_INFINITY;
    },
    /** A refused or failed question leaves the list as it was, and the next call asks again. */
    async refreshIfOlder(ms: number, userId: string, ask: AskChannel) {
      if (performance.now() - readAt < ms) return;
      try {
        const { status, body } = await ask(
          `/moderation/moderators?broadcaster_id=${encodeURIComponent(userId)}&first=100`,
        );
        const data = own(body, 'data');
        if (status === 200 && isList(data)) {
          logins = new Set(data.map(one => toText(own(one, 'user_login')).toLowerCase()));
          readAt = performance.now();
        }
        note('mods', status, 'moderation:read');
      } catch (error) {
        console.warn('[TWITCH] mods poll failed:', (error as Error).message);
      }
    },
  };
}
