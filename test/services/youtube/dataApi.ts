/*
 * Answers the YouTube Data API's calls for channel, broadcasts, videos and chat from the shared
 * state. Handlers are listed under short paths; at the end each gets the API's prefix and a guard
 * that checks token and quota before the handler runs. Chat pages use the count of messages as
 * their token, which works because messages are only appended or marked, and not taken out.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { Responder } from '../standIn.ts';
import { broadcastCalls, listBroadcasts } from './broadcasts.ts';
import { apiId, CHANNEL, iso, isTitle, itemOf, PAST, refusal, type State } from './state.ts';

/** What takes a key of the streamer, and units of the day. */
export function dataApi(world: State): Record<string, Responder> {
  const { state, onAir, find, chatOf, say, newId } = world;

  const calls: Record<string, Responder> = {
    'GET /channels'() {
      const { id, title, handle: customUrl } = CHANNEL;
      const statistics = { subscriberCount: '1200', viewCount: '50000', videoCount: '12' };
      const channel = { id, snippet: { title, customUrl }, statistics };
      return { body: { items: state.hasChannel ? [channel] : [] } };
    },
    'GET /liveBroadcasts'({ query }) {
      // Comes before the normal listing, which may start waiting broadcasts as a side effect.
      if (state.standing && query.get('broadcastType') === 'persistent') {
        return { body: { items: [{ id: 'standing-00', snippet: { liveChatId: 'chat-standing-00' } }] } };
      }
      return { body: { items: listBroadcasts(world, query) } };
    },
    ...broadcastCalls(world),
    'GET /videos'({ query }) {
      // The answer follows the order of the ids asked for; unknown ones are left out, so it can be
      // shorter than the question.
      const wanted = toText(query.get('id')).split(',').map(find);
      const items = wanted
        .filter(broadcast => broadcast !== undefined)
        .map(({ id, live, viewers, startedAt, title, views }) => ({
          id,
          snippet: { title, categoryId: '20', liveBroadcastContent: live ? 'live' : 'none' },
          statistics: { viewCount: String(views) },
          liveStreamingDetails: {
            concurrentViewers: String(viewers),
            actualStartTime: iso(startedAt),
            ...(!live && { actualEndTime: iso(startedAt + 3_600_000) }),
          },
        }));
      return { body: { items } };
    },
    'GET /playlistItems'({ query }) {
      // A channel's uploads are a playlist whose id has "UU" in place of the leading "UC".
      if (query.get('playlistId') !== CHANNEL.id.replace(/^UC/, 'UU'))
        return refusal(404, 'playlistNotFound');
      const items = state.broadcasts.map(({ id }) => ({ contentDetails: { videoId: id } }));
      // `items` is a new array, so reversing it in place leaves the order of `state.broadcasts`
      // alone. Of five broadcasts, a `maxResults` of 2 gives the fifth and the fourth. Without
      // that parameter the count is 0 and the list empty.
      return { body: { items: items.reverse().slice(0, Number(query.get('maxResults'))) } };
    },
    'PUT /videos'({ body }) {
      const broadcast = find(own(body, 'id'));
      if (!broadcast) return refusal(404, 'videoNotFound');
      const title = toText(own(own(body, 'snippet'), 'title'));
      if (!isTitle(title)) return refusal(400, 'invalidTitle');
      broadcast.title = title;
      return { body: Object(body) };
    },

    'GET /liveChat/messages'({ query }) {
      const broadcast = chatOf(query.get('liveChatId'));
      if (!broadcast?.live) return refusal(403, 'liveChatEnded', 'The live chat is no longer live.');
      const { messages } = broadcast;
      const from = query.get('pageToken');
      // With 100 messages, a first call gives numbers 25 to 99 and the token "100". If two more
      // are written, the call with that token gives 100 and 101.
      const items = messages.slice(from ? Number(from) : -PAST).map(message => itemOf(message, broadcast));
      return { body: { items, nextPageToken: String(messages.length), pollingIntervalMillis: 3000 } };
    },
    'POST /liveChat/messages'({ body }) {
      const snippet = own(body, 'snippet');
      const broadcast = chatOf(own(snippet, 'liveChatId'));
      if (!broadcast?.live) return refusal(403, 'liveChatEnded');
      const text = toText(own(own(snippet, 'textMessageDetails'), 'messageText'));
      // The broadcast is passed on, as `say` would otherwise write in the newest live chat.
      return { body: { id: apiId(say(CHANNEL.title, text, {}, broadcast), broadcast) } };
    },
    'DELETE /liveChat/messages'({ query }) {
      // Messages don't store their API id, so it is built anew for each one in the live chats and
      // compared.
      const message = onAir()
        .flatMap(broadcast => broadcast.messages.filter(one => apiId(one, broadcast) === query.get('id')))
        .at(0);
      if (!message) return refusal(404, 'liveChatMessageNotFound');
      if (message.author === CHANNEL.title) return refusal(403, 'modificationNotAllowed');
      // The message keeps its place: a new one's `number` is the length of the list, and page
      // tokens count from its start.
      message.deleted = true;
      return { status: 204 };
    },

    'POST /liveChat/bans'({ body }) {
      const snippet = own(body, 'snippet');
      const broadcast = chatOf(own(snippet, 'liveChatId'));
      if (!broadcast) return refusal(404, 'liveChatNotFound');
      const id = newId('ban');
      const channelId = toText(own(own(snippet, 'bannedUserDetails'), 'channelId'));
      // Without a duration `seconds` is undefined, which makes the ban permanent.
      broadcast.bans.push({ id, channelId, seconds: own(snippet, 'banDurationSeconds') });
      return { body: { id, snippet } };
    },
    'DELETE /liveChat/bans'({ query }) {
      const id = query.get('id');
      const broadcast = onAir().find(({ bans }) => bans.some(ban => ban.id === id));
      if (!broadcast) return refusal(404, 'liveChatBanNotFound');
      broadcast.bans = broadcast.bans.filter(ban => ban.id !== id);
      return { status: 204 };
    },
  };

  // Token first, then quota: an unknown token gets 401 even when the quota is used up. A refused
  // call never reaches its handler, so it changes nothing.
  const guarded =
    (respond: Responder): Responder =>
    request => {
      const token = toText(request.headers.authorization).replace('Bearer ', '');
      if (!state.tokens.has(token)) return refusal(401, 'authError', 'Invalid Credentials');
      return state.usedUp ? refusal(403, 'quotaExceeded', 'You have exceeded your quota.') : respond(request);
    };
  // Only the first space is replaced: "GET /videos" becomes "GET /youtube/v3/videos".
  return Object.fromEntries(
    Object.entries(calls).map(([call, respond]) => [call.replace(' ', ' /youtube/v3'), guarded(respond)]),
  );
}
