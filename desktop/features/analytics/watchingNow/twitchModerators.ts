import { own, toText } from '#shared/settings/rules.ts';
import { type AskChannel, readPages } from './twitchPages.ts';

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
        const query = { broadcaster_id: userId, first: '100' };
        const { status, entries } = await readPages(ask, '/moderation/moderators', query);
        if (entries) {
          logins = new Set(entries.map(one => toText(own(one, 'user_login')).toLowerCase()));
          readAt = performance.now();
        }
        note('mods', status, 'moderation:read');
      } catch (error) {
        console.warn('[TWITCH] mods poll failed:', (error as Error).message);
      }
    },
  };
}
