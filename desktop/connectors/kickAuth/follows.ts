import { cut, itemsOf, membersOf, own, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';
import { type AskKick, isDone, refusal } from './request.ts';

const PATH = '/v1/events/subscriptions';

/** Kick names a follower only to the webhook of the streamer's Kick app, which is the relay's. */
export const createFollowCalls = (ask: AskKick) => ({
  async listSubscriptions(token: string) {
    const answer = await ask(token, PATH);
    if (!answer.ok) throw refusal(answer, 'list subscriptions failed');
    return itemsOf(own(answer.body, 'data'));
  },

  /** An app's own token has to name the channel; a user's token must not. */
  async subscribeFollows(token: string, broadcasterId: string, { app = false } = {}) {
    const payload = {
      method: 'webhook',
      events: [{ name: 'channel.followed', version: 1 }],
      ...(app && { broadcaster_user_id: Number(broadcasterId) }),
    };
    const { ok, status, body, text } = await ask(token, PATH, { method: 'POST', json: payload });
    if (ok) return membersOf(body);
    const why = toText(own(body, 'message')) || toText(own(body, 'error')) || cut(text, 200);
    const error = new Error(`subscribe failed (${status})${why && `: ${why}`}`);
    throw Object.assign(error, { status, body: text, payload });
  },

  async deleteSubscription(token: string, id: string) {
    if (!id) return;
    const answer = await ask(token, PATH, { method: 'DELETE', query: { id } });
    if (!isDone(answer)) throw refusal(answer, 'delete subscription failed');
  },

  /** Takes the follows that the relay has kept for the channel. */
  async pollEvents(relay: string, token: string, broadcasterId: string) {
    const query = new URLSearchParams({ broadcaster_user_id: broadcasterId });
    const { ok, status, body } = await askOutside(`${relay}/kick/events?${query}`, {
      headers: { authorization: `Bearer ${token}` },
    });
    if (!ok) throw new Error(toText(own(body, 'error')) || `poll failed (${status})`);
    return itemsOf(own(body, 'events'));
  },
});
