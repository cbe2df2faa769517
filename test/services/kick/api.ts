/*
 * Answers the public API from the shared `state`, after checking the key that comes with each
 * request. Every route goes through `answer`, which finds the key's owner and hands it on; an
 * app's own key has none, and several routes treat it differently. Messages, deletions and bans
 * are also passed to `chat`, so whoever listens there hears of them as events.
 */
import { randomUUID } from 'node:crypto';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { Answer, SeenRequest, StandIn } from '../standIn.ts';
import type { Chat } from './chat.ts';
import type { Person, State } from './state.ts';

const found = (data: unknown): Answer => ({ body: { data, message: 'OK' } });
const refused = (status: number, message: string): Answer => ({ status, body: { data: {}, message } });

/** Kick's public API. What it changes is told in the chat too. */
export function answerApi(server: StandIn, state: State, chat: Chat) {
  /** An app's own key is no user's. */
  function answer(route: string, respond: (request: SeenRequest, user: Person | null) => Answer, scope = '') {
    const [method, path] = route.split(' ');
    // The prefix matches the API address that `startKick` gives to the app.
    server.answer(`${method} /public${path}`, request => {
      // A missing header turns into the text "undefined", which is looked up like any other key.
      const key = state.keys.get(String(request.headers.authorization).replace('Bearer ', ''));
      if (!key) return refused(401, 'Unauthorized');
      // Scopes are checked for users' keys only; an app's own key passes. They are compared as
      // whole words of a list separated by spaces.
      if (key.user && scope && !key.scopes.split(' ').includes(scope)) return refused(403, 'Forbidden');
      return respond(request, key.user);
    });
  }
  // Gives the whole person, not the name. The comparison is strict, so an id sent as text doesn't
  // match a number.
  const nameOf = (id: unknown) => [...state.people.values()].find(person => person.id === id);

  answer('GET /v1/users', (_, user) =>
    found(user ? [{ user_id: user.id, name: user.name, profile_picture: user.picture }] : []),
  );

  answer('GET /v1/channels', ({ query }) => {
    // The query is always text, so the own id is turned into text first. Another channel's id
    // gives an empty list, not an error.
    if (query.get('broadcaster_user_id') !== String(state.me.id)) return found([]);
    const { stream, title, tags, category } = state;
    return found([
      {
        broadcaster_user_id: state.me.id,
        slug: state.me.slug,
        stream_title: title,
        category: state.categories.find(({ id }) => id === category),
        stream: {
          key: state.streamKey,
          url: 'rtmps://ingest.test/app',
          custom_tags: tags,
          is_live: stream !== null,
          viewer_count: stream?.viewers ?? 0,
          start_time: stream?.startedAt ?? '0001-01-01T00:00:00Z',
        },
      },
    ]);
  });
  answer(
    'PATCH /v1/channels',
    ({ body }) => {
      const { stream_title, category_id, custom_tags } = body as Record<string, unknown>;
      // Only fields that were sent change anything. The test is for `undefined`, so an empty list
      // of tags clears them, while leaving the field out keeps them.
      if (stream_title !== undefined) state.title = toText(stream_title);
      if (category_id !== undefined) state.category = Number(category_id);
      if (custom_tags !== undefined) state.tags = itemsOf(custom_tags).map(toText);
      return { status: 204 };
    },
    'channel:write',
  );

  // Part of a name is enough, in upper or lower case. An empty text is contained in every name and
  // so finds all categories.
  const search = (text: string) =>
    found(state.categories.filter(({ name }) => name.toLowerCase().includes(text.toLowerCase())));
  answer('GET /v2/categories', ({ query }) => search(query.get('name') ?? ''));
  answer('GET /v1/categories', ({ query }) => search(query.get('q') ?? ''));

  answer('POST /v1/chat', ({ body }, user) => {
    // Compared by identity: only the streamer's own person object gets the badge.
    const badges = user === state.me ? ['broadcaster'] : [];
    // An app's own key has no user, so the name is left undefined and `say` falls back to its
    // default, "Viewer".
    const message_id = chat.say({ user: user?.name, badges, text: toText(own(body, 'content')) });
    return found({ is_sent: true, message_id });
  });
  answer('DELETE /v1/chat/:id', ({ params }) => {
    // Nothing is looked up or removed: any id is accepted and told to the listeners.
    chat.tell('MessageDeletedEvent', { id: randomUUID(), message: { id: params.id } });
    return { status: 204 };
  });
  answer('POST /v1/moderation/bans', ({ body }) => {
    const { user_id, duration, reason } = body as Record<string, unknown>;
    const person = nameOf(user_id);
    if (!person) return refused(404, 'User not found');
    // A duration of 10 is kept as 10 minutes. A missing one, or 0, is kept as null, meaning no
    // end.
    state.banned.set(person.id, { minutes: duration ? Number(duration) : null, reason: toText(reason) });
    chat.tell('UserBannedEvent', { id: randomUUID(), user: { id: person.id, username: person.name } });
    return found({});
  });
  // `delete` tells whether there was an entry, so lifting the same ban twice gives 204 and then
  // 404. The chat isn't told.
  answer('DELETE /v1/moderation/bans', ({ body }) =>
    state.banned.delete(Number(own(body, 'user_id'))) ? { status: 204 } : refused(404, 'Not banned'),
  );

  answer('GET /v1/events/subscriptions', () => found(state.subscriptions));
  answer('POST /v1/events/subscriptions', ({ body }, user) => {
    const named = own(body, 'broadcaster_user_id');
    // Exactly one side may name the channel: a user's key implies it and must not send an id,
    // while an app's own key must send one. Both or neither gives 400.
    if ((named === undefined) !== (user !== null)) return refused(400, 'Invalid request');
    const id = randomUUID();
    const broadcaster_user_id = user?.id ?? Number(named);
    state.subscriptions.push({ id, event: 'channel.followed', broadcaster_user_id });
    return found([{ name: 'channel.followed', version: 1, subscription_id: id }]);
  });
  answer('DELETE /v1/events/subscriptions', ({ query }) => {
    const at = state.subscriptions.findIndex(({ id }) => id === query.get('id'));
    // Has to come before the `splice`, because an index of -1 would remove the last subscription.
    if (at < 0) return refused(404, 'Not found');
    state.subscriptions.splice(at, 1);
    return { status: 204 };
  });
}
