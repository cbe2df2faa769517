/*
 * Moderates viewers and the chat on the acting Twitch channel. Operations that name a viewer turn
 * the login into a user id first, remember it, and then send their request through the shared
 * `call`. That throws on a refusal, so a returned `true` means that Twitch accepted the request
 * or, for a deleted message, that it was gone already.
 */
import { asNumber, cut, own, toText } from '#shared/settings/rules.ts';
import { type Acting, TwitchRefusal } from './acting.ts';

const REASON_MAX = 500;
/**
 * The acting channel's id is sent under both names: the streamer moderates their own chat.
 */
const MODERATOR = ['broadcaster_id', 'moderator_id'] as const;

/**
 * Lowest, highest and fallback value. The tests hold two results: a timeout of 0 seconds becomes
 * 60, and a slow mode of 1 second becomes 3.
 */
const secondsOf = asNumber(1, Number.POSITIVE_INFINITY, 60);
const slowSecondsOf = asNumber(3, Number.POSITIVE_INFINITY, 5);
const minutesOf = asNumber(0, Number.POSITIVE_INFINITY, 0);

export interface ChatModeOptions {
  seconds?: unknown;
  minutes?: unknown;
}

/**
 * The wait or duration goes along only when a mode is switched on. An unknown mode gives an empty
 * body; the switch also keeps a name like "constructor" from matching an inherited property.
 */
function modeBody(mode: string, on: boolean, { seconds, minutes }: ChatModeOptions) {
  switch (mode) {
    case 'slow_mode':
      return { slow_mode: on, ...(on && { slow_mode_wait_time: slowSecondsOf(seconds) }) };
    case 'follower_mode':
      return { follower_mode: on, ...(on && { follower_mode_duration: minutesOf(minutes) }) };
    case 'emote_mode':
    case 'subscriber_mode':
      return { [mode]: on };
    default:
      return {};
  }
}

/** Viewers and the chat itself. */
export function createModeration({ call }: Acting) {
  // User ids are the same on every channel, so one map serves them all. Only ids that were found
  // are kept, so a failed lookup is asked again.
  const ids = new Map<string, string>();

  async function getUserIdByLogin(name: string): Promise<string> {
    const login = String(name ?? '')
      .trim()
      .toLowerCase()
      .replace(/^@/, '');
    if (!login) throw new Error('empty login');
    const known = ids.get(login);
    if (known) return known;
    const [user] = await call('GET /users', { query: { login }, failure: 'user lookup failed' });
    const id = toText(own(user, 'id'));
    // Twitch answers an unknown login with an empty list. Raising it as a 404 refusal lets
    // `plainNoOfTwitch` treat it as an ordinary no.
    if (!id) throw new TwitchRefusal(`user not found: ${login}`, 404, null);
    ids.set(login, id);
    return id;
  }

  // Without a `duration` the same request is a permanent ban.
  async function ban(login: string, reason: string | undefined, failure: string, duration?: number) {
    const user_id = await getUserIdByLogin(login);
    const data = { user_id, duration, reason: reason ? cut(String(reason), REASON_MAX) : undefined };
    await call('POST /moderation/bans', { me: MODERATOR, json: { data }, failure });
    return true;
  }

  return {
    getUserIdByLogin,

    /** By login or user id. */
    async shoutout(target: string | number) {
      const named = String(target ?? '').trim();
      // Digits alone are taken as a user id and skip the lookup: "200" is sent as it is.
      const to_broadcaster_id = /^\d+$/.test(named) ? named : await getUserIdByLogin(named);
      await call('POST /chat/shoutouts', {
        me: ['from_broadcaster_id', 'moderator_id'],
        query: { to_broadcaster_id },
        failure: 'shoutout failed',
      });
      return true;
    },
    async clearChat() {
      await call('DELETE /moderation/chat', { me: MODERATOR, failure: 'clear failed' });
      return true;
    },
    async setChatMode(mode: string, enabled: boolean, options: ChatModeOptions = {}) {
      const json = modeBody(mode, Boolean(enabled), options);
      await call('PATCH /chat/settings', { me: MODERATOR, json, failure: 'chat mode failed' });
      return true;
    },
    async getChatSettings(): Promise<unknown> {
      const failure = 'get chat settings failed';
      const [settings] = await call('GET /chat/settings', { me: MODERATOR, failure });
      return settings ?? null;
    },
    timeoutUser: (login: string, seconds?: unknown, reason?: string) =>
      ban(login, reason, 'timeout failed', secondsOf(seconds)),
    banUser: (login: string, reason?: string) => ban(login, reason, 'ban failed'),
    async deleteMessage(messageId: string) {
      // Without an id Twitch would clear the whole chat.
      if (!messageId) throw new Error('missing messageId');
      const query = { message_id: String(messageId) };
      try {
        await call('DELETE /moderation/chat', { me: MODERATOR, query, failure: 'delete message failed' });
      } catch (error) {
        // Gone already.
        if (!(error instanceof TwitchRefusal && error.status === 404)) throw error;
      }
      return true;
    },
    /** Since when somebody follows; null when they don't. */
    async getFollowAge(login: string) {
      const user_id = await getUserIdByLogin(login);
      const [follow] = await call('GET /channels/followers', {
        me: ['broadcaster_id'],
        query: { user_id },
        failure: 'followage failed',
      });
      return (follow as { user_login: string; user_name: string; followed_at: string }) ?? null;
    },
  };
}
