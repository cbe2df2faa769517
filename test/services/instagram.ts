import { type Answer, startStandIn } from './standIn.ts';

interface Comment {
  pk: string;
  text: string;
  created_at: number;
  /** 1 tells that somebody joined. */
  type: number;
  user: { pk: string; username: string; full_name: string; profile_pic_url: string };
}

const html = (body: string): Answer => ({ headers: { 'content-type': 'text/html; charset=utf-8' }, body });

const ME = {
  pk: '7',
  username: 'Luma.Streams',
  full_name: 'Luma',
  profile_pic_url: 'https://pictures.test/luma',
};

/** Instagram's website and its private API, with the account of a streamer who signs in as soon as asked. */
export async function startInstagram() {
  const server = await startStandIn();
  const state = {
    /** The id of the running live. */
    live: '',
    comments: [] as Comment[],
  };
  let now = 1000;

  server.answer('GET /accounts/login/', () =>
    html(`<input name="password"><script>
      document.cookie = 'ds_user_id=7; path=/';
      document.cookie = 'sessionid=secret-session; path=/';
      location.replace('/accounts/onetap/');
    </script>`),
  );
  server.answer('GET /accounts/onetap/', () =>
    html("Save your login?<script>setTimeout(() => location.replace('/'), 300)</script>"),
  );
  server.answer('GET /', () =>
    html(`<a href="/direct/inbox/">Messages</a>
      <script type="application/json">${JSON.stringify({ feed: [{ user: { pk: '8', username: 'other' } }] })}</script>
      <script type="application/json">${JSON.stringify({ require: [[{ viewer: ME }]] })}</script>`),
  );

  server.answer('GET /api/v1/feed/user/:id/story/', ({ params }) => {
    const isLive = params.id === ME.pk && state.live !== '';
    return {
      body: { status: 'ok', broadcast: isLive ? { id: state.live, broadcast_status: 'active' } : null },
    };
  });
  server.answer('GET /api/v1/live/:id/get_comment/', ({ query }) => {
    const since = Number(query.get('last_comment_ts'));
    return { body: { status: 'ok', comments: state.comments.filter(one => one.created_at > since) } };
  });

  return {
    ...server,
    services: { instagram: server.address, instagramApi: server.address },
    state,
    comment(name: string, text: string, type = 0) {
      const user = { pk: `id-${name}`, username: name, full_name: '', profile_pic_url: '' };
      state.comments.push({ pk: `${state.comments.length}`, text, created_at: now++, type, user });
    },
  };
}
