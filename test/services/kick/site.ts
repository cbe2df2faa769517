/*
 * Serves channel pages, the followers list and the two steps that lead a guest into the chat:
 * where to connect, then a token to connect with. The answers are built from the shared state on
 * each request, so a change there shows in the next one. The token route also writes to that
 * state, and the realtime chat server looks there when a client connects.
 */
import { randomUUID } from 'node:crypto';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { StandIn } from '../standIn.ts';
import type { State } from './state.ts';

/** The website, as everybody can read it. */
export function answerSite(server: StandIn, state: State) {
  server.answer('GET /api/v2/channels/:slug', ({ params, headers }) => {
    // Programs that only claim to be a browser are turned away.
    if (headers['user-agent'] !== 'Mozilla/5.0')
      return { status: 403, body: { error: 'Request blocked by security policy.' } };
    // `personOf` keeps people under lower-case slugs, and nothing is lower-cased here: "streamer"
    // is found, "Streamer" is not.
    const person = state.people.get(params.slug!);
    if (!person) return { status: 404, body: { message: 'Not found' } };
    const { stream } = state;
    return {
      body: {
        id: person.id,
        slug: person.slug,
        chatroom: { id: person.chatroomId },
        user: { username: person.name, bio: '', profile_pic: person.picture },
        verified: null,
        followers_count: person === state.me ? state.followers : 0,
        livestream:
          person === state.me && stream
            ? {
                session_title: stream.title,
                created_at: stream.startedAt,
                viewer_count: stream.viewers,
                categories: [{ name: 'Just Chatting' }],
                thumbnail: { url: 'https://pictures.test/stream.png' },
                is_mature: false,
              }
            : null,
      },
    };
  });

  // Dates follow the position in the list: the name at index 2 is two seconds later than the one
  // at index 0, so the newest stays last.
  server.answer('GET /api/v1/channels/:slug/followers', () => ({
    body: {
      data: state.followerNames.map((username, at) => ({
        user: { username },
        followed_at: new Date(1_700_000_000_000 + at * 1000).toISOString(),
      })),
    },
  }));

  server.answer('POST /api/v1/realtime/channels/:id/chat/connection', ({ body, headers }) => {
    const { key, cluster, region, isMoved } = state.chat;
    if (headers.origin !== `http://${headers.host}`) return { status: 403 };
    const accepted = itemsOf(own(own(body, 'capabilities'), 'accepted_providers')).map(one =>
      own(one, 'provider'),
    );
    const url = `wss://realtime.${region}.platform.kick.com/connection/websocket`;
    const pusher = { provider: 'pusher', credentials: { app_key: key, cluster } };
    const isOwn = accepted.includes('centrifugo');
    // Whoever accepts "centrifugo" gets that alone, whatever `isMoved` says. Others get Pusher, or
    // an empty list once `isMoved` is true.
    const connections = isOwn ? [{ provider: 'centrifugo', credentials: { url } }] : isMoved ? [] : [pusher];
    return { body: { data: { connections } } };
  });

  /** For a guest. */
  server.answer('POST /api/v1/realtime/auth/connection', ({ body }) => {
    const client = toText(own(body, 'client_id'));
    if (!client) return { status: 422, body: { message: 'client_id is required' } };
    const token = randomUUID();
    state.chat.tokens.set(token, client);
    return { body: { data: { token } } };
  });
}
