import { isList, own, toText } from '#shared/settings/rules.ts';
import type { AskChannel } from './twitchModerators.ts';

/** The most that Twitch puts on one page; a crowd beyond all of them is cut. */
const PAGE_SIZE = 1000;
const PAGES_MAX = 50;

export interface Chatter {
  id: string;
  /** Lower case. */
  login: string;
  name: string;
}

/** Everybody in the chat, page by page: after the first page alone, everyone behind it would seem to come and go. */
export async function readChatters(userId: string, ask: AskChannel) {
  const chatters: Chatter[] = [];
  let after = '';
  for (let page = 0; page < PAGES_MAX; page++) {
    const query = new URLSearchParams({
      broadcaster_id: userId,
      moderator_id: userId,
      first: String(PAGE_SIZE),
      ...(after && { after }),
    });
    const { status, body } = await ask(`/chat/chatters?${query}`);
    const data = own(body, 'data');
    if (status !== 200 || !isList(data)) return { status, chatters: null };
    for (const one of data) {
      const login = toText(own(one, 'user_login'));
      const name = toText(own(one, 'user_name')) || login;
      chatters.push({ id: toText(own(one, 'user_id')), login: login.toLowerCase(), name });
    }
    after = toText(own(own(body, 'pagination'), 'cursor'));
    if (!after) break;
  }
  return { status: 200, chatters };
}
