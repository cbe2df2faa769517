import { own, toText } from '#shared/settings/rules.ts';
import { type AskChannel, readPages } from './twitchPages.ts';

export interface Chatter {
  id: string;
  /** Lower case. */
  login: string;
  name: string;
}

/** Everybody in the chat: after the first page alone, everyone behind it would seem to come and go. */
export async function readChatters(userId: string, ask: AskChannel) {
  const query = { broadcaster_id: userId, moderator_id: userId, first: '1000' };
  const { status, entries } = await readPages(ask, '/chat/chatters', query);
  const chatters = entries?.map((one): Chatter => {
    const login = toText(own(one, 'user_login'));
    return {
      id: toText(own(one, 'user_id')),
      login: login.toLowerCase(),
      name: toText(own(one, 'user_name')) || login,
    };
  });
  return { status, chatters: chatters ?? null };
}
