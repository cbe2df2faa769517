import { own } from '#shared/settings/rules.ts';
import type { StandIn } from '../standIn.ts';
import type { State } from './state.ts';

/** The website, as everybody can read it. */
export function answerSite(server: StandIn, state: State) {
  server.answer('GET /api/v2/channels/:slug', ({ params }) => {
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

  server.answer('GET /api/v1/channels/:slug/followers', () => ({
    body: {
      data: state.followerNames.map((username, at) => ({
        user: { username },
        followed_at: new Date(1_700_000_000_000 + at * 1000).toISOString(),
      })),
    },
  }));

  server.answer('POST /api/v1/realtime/channels/:id/chat/connection', ({ body, headers }) => {
    const [accepted] = own(own(body, 'capabilities'), 'accepted_providers') as { provider: string }[];
    if (accepted?.provider !== 'pusher' || headers.origin !== `http://${headers.host}`)
      return { status: 400 };
    const { key, cluster } = state.chat;
    return {
      body: { data: { connections: [{ provider: 'pusher', credentials: { app_key: key, cluster } }] } },
    };
  });
}
