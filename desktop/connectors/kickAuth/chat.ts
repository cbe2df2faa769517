/*
 * Sends chat messages and carries out bans, unbans and deletions through Kick's API. Each call
 * checks the ids it needs before asking, shapes them into Kick's fields and throws if the answer
 * is a failure. Ids arrive as text, and those of users and channels are sent as numbers.
 */
import { pathPart } from '#shared/pathPart.ts';
import { longestLine } from '#shared/platforms/list.ts';
import { clamp, cut, membersOf, own } from '#shared/settings/rules.ts';
import { type AskKick, entryOf, isDone, refusal } from './request.ts';

const REASON_MAX = 100;
const LONGEST_TIMEOUT_MIN = 10_080;

function need(id: string, name: string) {
  if (!id) throw new Error(`missing ${name}`);
}

/** Who is meant, in which channel. */
function place(broadcasterId: string, userId: string) {
  // Checked as text, because `Number('')` is 0 and would pass for an id.
  need(broadcasterId, 'broadcaster_user_id');
  need(userId, 'user_id');
  return { broadcaster_user_id: Number(broadcasterId), user_id: Number(userId) };
}

/** Posting and moderating. */
export const createChatCalls = (ask: AskKick) => ({
  /** "bot" posts as the app's own identity, into the channel that the token belongs to. */
  async sendChat(token: string, broadcasterId: string, text: string, type: 'user' | 'bot' = 'user') {
    if (!text) throw new Error('empty message');
    // A bot's message carries no channel id, since its token already settles the channel.
    if (type === 'user') need(broadcasterId, 'broadcaster_user_id');
    const json = {
      content: cut(text, longestLine('kick')),
      type,
      ...(type === 'user' && { broadcaster_user_id: Number(broadcasterId) }),
    };
    const answer = await ask(token, '/v1/chat', { method: 'POST', json });
    if (!answer.ok) throw refusal(answer, 'chat send failed');
    const sent = entryOf(answer.body);
    // A successful answer can still say that the message wasn't sent. Only an explicit false
    // counts; a missing `is_sent` passes.
    if (own(sent, 'is_sent') === false) throw new Error('kick reported message not sent');
    return membersOf(sent);
  },

  /** For good, unless it is for some minutes. */
  async banUser(
    token: string,
    broadcasterId: string,
    userId: string,
    { durationMin, reason }: { durationMin?: number; reason?: string } = {},
  ) {
    // Without `duration` the ban is permanent, so a given time must not vanish: 0.4 rounds to 0
    // and is raised to 1 minute, while 20000 is lowered to 10080, which is seven days.
    const json = {
      ...place(broadcasterId, userId),
      ...(durationMin !== undefined && { duration: clamp(Math.round(durationMin), 1, LONGEST_TIMEOUT_MIN) }),
      ...(reason && { reason: cut(reason, REASON_MAX) }),
    };
    const answer = await ask(token, '/v1/moderation/bans', { method: 'POST', json });
    if (!answer.ok) throw refusal(answer, 'ban failed');
    return membersOf(entryOf(answer.body));
  },

  /** Ends a timeout too. */
  async unbanUser(token: string, broadcasterId: string, userId: string) {
    // Takes the same pair of ids as a ban, but in a DELETE.
    const json = place(broadcasterId, userId);
    const answer = await ask(token, '/v1/moderation/bans', { method: 'DELETE', json });
    if (!isDone(answer)) throw refusal(answer, 'unban failed');
  },

  async deleteMessage(token: string, messageId: string) {
    // An empty id would leave the path without a message to delete.
    need(messageId, 'message_id');
    const answer = await ask(token, `/v1/chat/${pathPart(messageId)}`, { method: 'DELETE' });
    if (!isDone(answer)) throw refusal(answer, 'delete message failed');
  },
});
