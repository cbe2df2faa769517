/*
 * Answers Twitch's Helix routes from a state that tests can change, and sends events to the
 * sessions that subscribed to them. Routes registered with answer pass through guarded, which
 * checks the token, client, scope and allowance before the handler reads or changes the state. The
 * returned functions let a test play the viewers and the stream, and they use the same state and
 * the same notify as the routes. A subscription has to exist before something happens, because
 * events are not kept for later.
 */
import { randomUUID } from 'node:crypto';
import { clamp, own, toText } from '#shared/settings/rules.ts';
import type { Answer, Responder, SeenRequest, StandIn } from '../standIn.ts';
import type { EventSub } from './eventSub.ts';
import type { State, Stream, User, Vote } from './state.ts';
import { KINDS, toldOf } from './votes.ts';

/**
 * What a caller may choose about a line or notice; the rest is filled in. The user defaults to
 * Viewer, and the text to "hello" for a chat line but to nothing for a notice.
 */
interface Said {
  user?: string;
  text?: string;
  /** Whose line it answers, by Twitch's own button. */
  replyTo?: string;
  /** Another streamer, in whose chat it was written. The two share theirs. */
  from?: string;
  /** Of Twitch's own event, over those that are made up. */
  fields?: object;
}

const refused = (status: number, message: string): Answer => ({ status, body: { status, message } });
/**
 * Each argument is one entry of data, so a list has to be spread, and no argument gives an empty
 * list.
 */
const found = (...data: unknown[]): Answer => ({ body: { data } });

/** One page of a list, and the cursor to the next one. Few lists give more than a hundred at once. */
function page(list: unknown[], query: URLSearchParams, most = 100): Answer {
  // The cursor is the position where the next page starts. With 45 entries and no query, the first
  // page is 0 to 20 with the cursor "20", the second ends with "40", and the third has none, since
  // 60 is past the end.
  const from = Number(query.get('after') ?? 0);
  const to = from + clamp(Number(query.get('first') ?? 20), 1, most);
  const pagination = to < list.length ? { cursor: String(to) } : {};
  return { body: { data: list.slice(from, to), total: list.length, pagination } };
}

const person = ({ id, login, display_name }: User) => ({
  user_id: id,
  user_login: login,
  user_name: display_name,
});

/** Twitch's programming interface. What it changes is told over the event socket too. */
export function answerHelix(server: StandIn, state: State, events: EventSub) {
  const { me } = state;
  // Events call the channel broadcaster_user_id and so on, while the answers of the interface say
  // broadcaster_id, hence two objects. Both copy the details of me once, when the routes are set
  // up.
  const here = {
    broadcaster_user_id: me.id,
    broadcaster_user_login: me.login,
    broadcaster_user_name: me.display_name,
  };
  const broadcaster = {
    broadcaster_id: me.id,
    broadcaster_login: me.login,
    broadcaster_name: me.display_name,
  };

  /** Every request needs a token, and the client that it was made for. */
  type Respond = (request: SeenRequest, asker: User) => Answer | Promise<Answer>;
  function answer(route: string, respond: Respond, scope?: string) {
    // "GET /users" is registered as "GET /helix/users".
    const [method, path] = route.split(' ');
    server.answer(`${method} /helix${path}`, guarded(respond, scope));
  }
  const guarded =
    (respond: Respond, scope?: string): Responder =>
    async request => {
      // The order of the checks decides which refusal is seen: the token, its client, the scope,
      // then the allowance. A request refused here costs nothing, while one that the handler
      // itself refuses still uses up one.
      const token = state.tokens.get(String(request.headers.authorization).replace('Bearer ', ''));
      if (!token) return refused(401, 'Invalid OAuth token');
      if (token.clientId !== request.headers['client-id']) {
        return refused(401, 'Client ID and OAuth token do not match');
      }
      if (scope && !token.scopes.includes(scope)) return refused(401, `Missing scope: ${scope}`);
      // The present time, rounded up to whole seconds, so a client that waits for it waits no more
      // than a second.
      const reset = { 'ratelimit-reset': String(Math.ceil(Date.now() / 1000)) };
      if (state.requestsLeft <= 0) return { ...refused(429, 'Too Many Requests'), headers: reset };
      const answer = await respond(request, token.user);
      // The count drops after the handler is done: with 1 left, the request is served and told
      // that 0 remain, and the next one gets 429. These headers replace those of the handler's
      // answer.
      return { ...answer, headers: { ...reset, 'ratelimit-remaining': String(--state.requestsLeft) } };
    };

  /** What lines and notices of the chat have in common. */
  function said({ user = 'Viewer', text = '', from }: Said) {
    const { id, login, display_name } = state.userOf(user);
    // A line from a shared chat names the other streamer in its source fields and has a second id
    // there. For a line of this channel they are all null.
    const source = from ? state.userOf(from) : null;
    // The whole text is a single plain fragment, and an empty text has no fragments at all.
    const plain = { type: 'text', text, cheermote: null, emote: null, mention: null };
    return {
      ...here,
      chatter_user_id: id,
      chatter_user_login: login,
      chatter_user_name: display_name,
      message_id: randomUUID(),
      message: { text, fragments: text ? [plain] : [] },
      badges: [],
      color: '',
      source_broadcaster_user_id: source?.id ?? null,
      source_broadcaster_user_login: source?.login ?? null,
      source_broadcaster_user_name: source?.display_name ?? null,
      source_message_id: source ? randomUUID() : null,
      source_badges: source ? [] : null,
    };
  }

  /** A line in the chat, with the id that Twitch gave it. */
  function chat({ text = 'hello', replyTo, fields, ...more }: Said = {}) {
    const parent = replyTo ? state.userOf(replyTo) : null;
    const line = said({ text: parent ? `@${parent.display_name} ${text}` : text, ...more });
    events.notify('channel.chat.message', {
      ...line,
      message_type: 'text',
      cheer: null,
      reply: parent && {
        parent_message_id: randomUUID(),
        parent_user_id: parent.id,
        parent_user_login: parent.login,
        parent_user_name: parent.display_name,
      },
      channel_points_custom_reward_id: null,
      ...fields,
    });
    // This is the id made by said, even where fields put another message_id into the event.
    return line.message_id;
  }

  /** Something that Twitch notes in the chat, with the words that the viewer added. */
  function note(notice_type: string, { fields, ...more }: Said = {}) {
    // A replyTo has no effect here, as said does not read it. The fields come last in the event,
    // so they can add the details of the notice or replace its system_message.
    const line = { ...said(more), chatter_is_anonymous: false, system_message: `a ${notice_type}` };
    events.notify('channel.chat.notification', { ...line, notice_type, ...fields });
    return line.message_id;
  }

  answer('GET /users', ({ query }, asker) => {
    // Ids and logins can be mixed, and the users come in the order of the state, not of the
    // request. With neither, the answer is the user whose token it is.
    const wanted = [...query.getAll('id'), ...query.getAll('login')];
    if (wanted.length === 0) return found(asker);
    return found(...state.users.filter(({ id, login }) => wanted.includes(id) || wanted.includes(login)));
  });

  answer('GET /channels', () => found({ ...broadcaster, ...state.channel }));
  answer('PATCH /channels', ({ body }) => {
    // What the body leaves out keeps its value.
    Object.assign(state.channel, body);
    return { status: 204 };
  });
  answer('GET /channels/followers', ({ query }) => {
    const wanted = query.get('user_id');
    const all = [...state.followers].map(user => ({
      ...person(user),
      followed_at: state.followedAt.get(user) ?? '2025-01-01T00:00:00Z',
    }));
    // The filter comes before the paging, so total counts just the matches when a user_id is
    // given.
    return page(wanted ? all.filter(({ user_id }) => user_id === wanted) : all, query);
  });

  answer('GET /videos', ({ query }) => {
    const ids = query.getAll('id');
    const wanted = ids.length > 0 ? state.videos.filter(video => ids.includes(video.id)) : state.videos;
    // Unknown ids are passed over as long as one is found; 404 is for ids of which none is known.
    // Without ids, an empty list is a normal answer.
    if (ids.length > 0 && wanted.length === 0)
      return { status: 404, body: { error: 'Not Found', status: 404, message: 'video not found' } };
    // The width and height stay in the address as placeholders for the client to fill in, here
    // with a percent sign and for streams without. A video with its own thumbnail_url keeps it,
    // since it is spread later.
    const thumbnail_url = `${server.address}/pictures/%{width}x%{height}.jpg`;
    return page(
      wanted.map(video => ({ thumbnail_url, ...video })),
      query,
    );
  });
  // Registered on the server itself, so a picture loads without a token and takes nothing from the
  // allowance.
  server.answer('GET /pictures/:name', () => ({
    headers: { 'content-type': 'image/jpeg' },
    body: Buffer.concat([Buffer.from([0xff, 0xd8]), Buffer.alloc(1000)]),
  }));
  // The list stays empty whatever the total is. Points equal the total, so each subscriber counts
  // as one point.
  answer(
    'GET /subscriptions',
    () => ({ body: { data: [], total: state.subscribers, points: state.subscribers } }),
    'channel:read:subscriptions',
  );
  answer(
    'GET /bits/leaderboard',
    () => {
      // Sorted from the highest score down, then ranked from 1: scores of 50 and 200 give 200 the
      // rank 1 and 50 the rank 2. Equal scores get ranks of their own. The spread makes a new
      // array, so sorting leaves the state as it is.
      const board = [...state.bits].sort(([, a], [, b]) => b - a);
      return found(...board.map(([user, score], index) => ({ ...person(user), score, rank: index + 1 })));
    },
    'bits:read',
  );

  answer('GET /streams', () => {
    // Being offline is an empty list, not an error.
    if (!state.stream) return found();
    const thumbnail_url = `${server.address}/pictures/{width}x{height}.jpg`;
    const language = state.channel.broadcaster_language;
    return found({ ...person(me), id: '1', type: 'live', language, thumbnail_url, ...state.stream });
  });
  answer('GET /streams/key', () => found({ stream_key: 'live_100_stream' }));
  answer('POST /streams/markers', ({ body }) =>
    state.stream
      ? found({ id: randomUUID(), position_seconds: 10, description: toText(own(body, 'description')) })
      : refused(404, ''),
  );

  answer('GET /chat/badges/global', () => found(...state.badges));
  answer('GET /chat/badges', () => found(...state.channelBadges));
  answer('GET /chat/chatters', ({ query }) => page([...state.chatters].map(person), query, 1000));
  answer('GET /moderation/moderators', ({ query }) => page([...state.moderators].map(person), query));
  answer('POST /chat/messages', ({ body }, asker) => {
    // A dropped message is no failed request: the caller learns of it from is_sent and
    // drop_reason, and no chat event is sent.
    if (state.drops) {
      const drop_reason = { code: 'msg_rejected', message: state.drops };
      return found({ message_id: '', is_sent: false, drop_reason });
    }
    // The message comes back to the app as a chat event with the same id that this answer gives.
    const message_id = chat({ user: asker.display_name, text: toText(own(body, 'message')) });
    return found({ message_id, is_sent: true });
  });
  /** How long, where a mode is on; Twitch has a usual time for each. */
  function chatSettings() {
    // The times are set after the spread, so they replace the stored ones. With slow mode off the
    // wait is null even if 60 is stored; turned on again it is 60, or 30 where none was stored.
    const { slow_mode, follower_mode, slow_mode_wait_time, follower_mode_duration } = state.chatSettings;
    return {
      broadcaster_id: me.id,
      unique_chat_mode: false,
      ...state.chatSettings,
      slow_mode_wait_time: slow_mode ? (slow_mode_wait_time ?? 30) : null,
      follower_mode_duration: follower_mode ? (follower_mode_duration ?? 0) : null,
    };
  }
  answer('GET /chat/settings', () => found(chatSettings()));
  answer('PATCH /chat/settings', ({ body }) => {
    Object.assign(state.chatSettings, body);
    return found(chatSettings());
  });
  answer('POST /chat/shoutouts', () => ({ status: 204 }));

  answer('DELETE /moderation/chat', ({ query }) => {
    const message_id = query.get('message_id');
    // Without a message_id the whole chat is cleared, and the event then carries null for it.
    events.notify(message_id ? 'channel.chat.message_delete' : 'channel.chat.clear', { ...here, message_id });
    return { status: 204 };
  });
  answer('POST /moderation/bans', ({ body }) => {
    const data = own(body, 'data');
    const target_user_id = toText(own(data, 'user_id'));
    // A timeout can be replaced by another or by a ban for good, but after a ban for good both are
    // refused until it is lifted.
    if (state.banned.get(target_user_id) === 'for good')
      return refused(400, 'The user specified in the user_id field is already banned.');
    // A missing duration, or one of 0, means for good. Nothing here counts a timeout down.
    state.banned.set(target_user_id, own(data, 'duration') ? 'for a while' : 'for good');
    events.notify('channel.chat.clear_user_messages', { ...here, target_user_id });
    return found({ user_id: target_user_id });
  });
  // The map's delete tells whether there was an entry, so lifting the same ban twice gives 204 and
  // then 400.
  answer('DELETE /moderation/bans', ({ query }) =>
    state.banned.delete(query.get('user_id') ?? '')
      ? { status: 204 }
      : refused(400, 'The user specified in the user_id query parameter is not banned.'),
  );

  answer('GET /clips', ({ query }) => {
    const from = query.get('started_at') ?? '';
    const to = query.get('ended_at') ?? '\uffff';
    const inTime = state.clips.filter(({ created_at }) => created_at >= from && created_at <= to);
    // The filter has made a new array, so sorting by views does not disturb the order in
    // state.clips.
    return page(
      inTime.sort((a, b) => b.view_count - a.view_count),
      query,
    );
  });
  answer('POST /clips', (_, asker) => {
    if (!state.stream) return refused(404, '');
    const id = randomUUID();
    // GET /clips finds the new clip at once, although 202 says that it is still being made.
    state.clips.push({
      id,
      url: `https://clips.twitch.tv/${id}`,
      title: state.channel.title,
      creator_id: asker.id,
      creator_name: asker.display_name,
      created_at: new Date().toISOString(),
      view_count: 1,
    });
    return { status: 202, body: { data: [{ id, edit_url: `https://clips.twitch.tv/${id}/edit` }] } };
  });

  answer('GET /games', ({ query }) => found(...state.games.filter(({ name }) => name === query.get('name'))));
  answer('GET /search/categories', ({ query }) => {
    // The query has to be there, since null has no toLowerCase. Unlike GET /games, which wants the
    // exact name, "chess" finds "Speed Chess" here.
    const wanted = query.get('query')!.toLowerCase();
    return found(...state.games.filter(({ name }) => name.toLowerCase().includes(wanted)));
  });

  const rewards = '/channel_points/custom_rewards';
  // These defaults are added to answers and not stored; a reward's own values win.
  const wholeReward = (reward: object) => ({
    is_user_input_required: false,
    should_redemptions_skip_request_queue: false,
    cooldown_expires_at: null,
    background_color: '#00E5CB',
    ...reward,
  });
  const rewardOf = ({ query }: SeenRequest) => state.rewards.find(({ id }) => id === query.get('id'));
  answer(`GET ${rewards}`, ({ query }) => {
    // The other rewards can be listed but not changed: PATCH and DELETE look in state.rewards
    // alone and answer 404 for them.
    const others = query.get('only_manageable_rewards') === 'true' ? [] : state.otherRewards;
    const [all, id] = [[...state.rewards, ...others], query.get('id')];
    const wanted = id ? all.filter(reward => reward.id === id) : all;
    return id && wanted.length === 0 ? refused(404, 'no such reward') : found(...wanted.map(wholeReward));
  });
  answer(`POST ${rewards}`, ({ body }) => {
    const made = { id: randomUUID(), title: '', cost: 1, is_enabled: true, is_paused: false };
    // Object.assign returns made itself, so the stored reward and the answered one both have the
    // fields of the body.
    state.rewards.push(Object.assign(made, body));
    return found(wholeReward(made));
  });
  answer(`PATCH ${rewards}`, request => {
    const reward = rewardOf(request);
    return reward ? found(wholeReward(Object.assign(reward, request.body))) : refused(404, 'no such reward');
  });
  answer(`DELETE ${rewards}`, request => {
    const reward = rewardOf(request);
    // The list becomes a new array, so read state.rewards afresh instead of holding on to it. If
    // no reward was found, everything stays.
    state.rewards = state.rewards.filter(one => one !== reward);
    return reward ? { status: 204 } : refused(404, 'no such reward');
  });
  answer(`GET ${rewards}/redemptions`, ({ query }) =>
    found(
      ...state.redemptions.filter(
        ({ reward, status }) => reward.id === query.get('reward_id') && status === query.get('status'),
      ),
    ),
  );
  answer(`PATCH ${rewards}/redemptions`, ({ query, body }) => {
    const known = state.redemptions.find(({ id }) => id === query.get('id'));
    // Once fulfilled or canceled, a redemption cannot be changed again. An id that is not in the
    // state is answered with the body's fields, but not stored.
    if (known && known.status !== 'UNFULFILLED') return refused(404, 'no such redemption');
    return found(Object.assign(known ?? { id: query.get('id') }, body));
  });

  /** Polls and predictions live alike, but for the names of what can be chosen. */
  function answerVotes(name: 'poll' | 'prediction', votes: Vote[]) {
    const kind = KINDS[name];
    const tell = (moment: string, vote: Vote) =>
      events.notify(`channel.${name}.${moment}`, { ...here, ...toldOf(kind, vote, moment) });
    answer(`POST /${name}s`, ({ body }) => {
      // Object() turns a missing body into an empty object. What kind.begin returns comes last and
      // can replace the values before it.
      const vote = { id: randomUUID(), ...broadcaster, status: 'ACTIVE', ...kind.begin(Object(body)) };
      // The newest comes first, also in the pages of GET.
      votes.unshift(vote);
      tell('begin', vote);
      return found(vote);
    });
    answer(`PATCH /${name}s`, ({ body }) => {
      const vote = votes.find(({ id }) => id === own(body, 'id'));
      if (!vote) return refused(404, `no such ${name}`);
      Object.assign(vote, kind.end(vote, Object(body)));
      // The status is read after the merge, because the changes from kind.end decide which event
      // is told.
      tell(vote.status === 'LOCKED' ? 'lock' : 'end', vote);
      return found(vote);
    });
    answer(`GET /${name}s`, ({ query }) => {
      const wanted = query.getAll('id');
      return page(wanted.length > 0 ? votes.filter(({ id }) => wanted.includes(id)) : votes, query);
    });
  }
  // The routes hold on to this very array, so a test should change state.polls in place; a new
  // array there would not be seen.
  answerVotes('poll', state.polls);
  answerVotes('prediction', state.predictions);

  // A Helix path without a route of its own still needs a valid token, uses up one request and
  // gets an empty list.
  server.answerOthers(request =>
    request.path.startsWith('/helix/') ? guarded(() => found())(request) : { status: 404 },
  );

  /** A viewer spends points on a reward, and Twitch repeats in chat what they wrote. Answers the redemption. */
  function redeem(user: string, title: string, text: string) {
    const reward = state.rewards.find(one => one.title === title);
    // Throwing makes a test fail right here, instead of waiting for an event that will not come.
    if (!reward || reward.is_paused || !reward.is_enabled)
      throw new Error(`nobody can redeem "${title}" now`);
    const redemption = {
      id: randomUUID(),
      status: 'UNFULFILLED',
      reward: { id: reward.id, title, cost: reward.cost },
      user_name: user,
      user_input: text,
      redeemed_at: new Date().toISOString(),
    };
    // The stored object is also the one returned, so a test sees the app's PATCH on the redemption
    // that it holds.
    state.redemptions.push(redemption);
    events.notify('channel.channel_points_custom_reward_redemption.add', {
      ...here,
      ...person(state.userOf(user)),
      ...redemption,
    });
    // Sent after the redemption event and even with an empty text; the reward's id is what links
    // the two.
    chat({ user, text, fields: { channel_points_custom_reward_id: reward.id } });
    return redemption;
  }

  return {
    chat,
    note,
    redeem,
    /** A viewer does something else, as Twitch's events call it. */
    act(type: string, user: string, fields: object = {}) {
      // The fields come last, so they can also replace who did it or in which channel.
      events.notify(type, { ...here, ...person(state.userOf(user)), ...fields });
    },
    raid(user: string, viewers: number) {
      const { id, login, display_name } = state.userOf(user);
      // A raid names two channels, so the usual channel fields are left out. The condition of a
      // raid subscription is compared with to_broadcaster_user_id.
      events.notify('channel.raid', {
        from_broadcaster_user_id: id,
        from_broadcaster_user_login: login,
        from_broadcaster_user_name: display_name,
        to_broadcaster_user_id: me.id,
        viewers,
      });
    },
    goLive(stream: Partial<Stream> = {}) {
      const started_at = new Date().toISOString();
      const { title, game_name } = state.channel;
      // Set before the event goes out, so an app that asks for the stream on hearing of it finds
      // it. Title and game are copied, and a later change of the channel leaves them as they were.
      state.stream = { title, game_name, viewer_count: 10, started_at, ...stream };
      events.notify('stream.online', { ...here, type: 'live', started_at });
    },
    endStream() {
      // Cleared first for the same reason: whoever hears of the end and asks gets an empty list.
      state.stream = null;
      events.notify('stream.offline', here);
    },
  };
}
