/*
 * Plays the website for a browser that signs in, lands on the home page and then asks the site's
 * JSON addresses. The sign-in page sets the cookies by script, and the later requests are answered
 * only with them. Tests set `state.live` and add comments, which the app fetches by asking for
 * what is newer than a given time.
 */
import { type Answer, type Responder, startStandIn } from './standIn.ts';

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

/** Instagram's website with what its own pages ask, and the account of a streamer who signs in as soon as asked. */
export async function startInstagram() {
  const server = await startStandIn();
  const state = {
    /** The id of the running live. */
    live: '',
    comments: [] as Comment[],
  };
  // A counter instead of the clock: each comment gets a time of its own, so asking for what is
  // newer neither repeats nor skips one. After 1000 and 1001, asking since 1000 gives the second
  // alone.
  let now = 1000;

  server.answer('GET /accounts/login/', () =>
    html(`<input name="password"><script>
      document.cookie = 'ds_user_id=7; path=/; max-age=9999';
      document.cookie = 'sessionid=secret-session; path=/; max-age=9999';
      location.replace('/accounts/onetap/');
    </script>`),
  );
  // The page in between stays for 300 ms, so the cookies are there before the home page is.
  server.answer('GET /accounts/onetap/', () =>
    html("Save your login?<script>setTimeout(() => location.replace('/'), 300)</script>"),
  );
  // Two JSON blocks hold a user, and the first is somebody else from the feed. The streamer is the
  // one under `viewer`, nested in lists.
  server.answer('GET /', () =>
    html(`<a href="/direct/inbox/">Messages</a>
      <script type="application/json">${JSON.stringify({ feed: [{ user: { pk: '8', username: 'other' } }] })}</script>
      <script type="application/json">${JSON.stringify({ require: [[{ viewer: ME }]] })}</script>`),
  );

  /** Another program than a signed-in browser gets the page to sign in. */
  const forPages =
    (answer: Responder): Responder =>
    request => {
      const { cookie = '', 'x-ig-app-id': app } = request.headers;
      // Both the app id header and the session cookie are needed. Without them comes an HTML page
      // with no error status, so a caller has to look at the content.
      return app && cookie.includes('sessionid=')
        ? answer(request)
        : html('<title>Login • Instagram</title>');
    };
  server.answer(
    'GET /api/v1/live/web_info/',
    forPages(({ query }) => {
      const isLive = query.get('target_user_id') === ME.pk && state.live !== '';
      // Without a live, or for another user's id, only `status` is left, since spreading `false`
      // adds nothing.
      return { body: { ...(isLive && { id: state.live, broadcast_status: 'active' }), status: 'ok' } };
    }),
  );
  server.answer(
    'GET /api/v1/live/:id/get_comment/',
    forPages(({ query }) => {
      // A missing time becomes 0, which gives all comments. The id in the path isn't compared with
      // the running live.
      const since = Number(query.get('last_comment_ts'));
      return { body: { status: 'ok', comments: state.comments.filter(one => one.created_at > since) } };
    }),
  );

  return {
    ...server,
    services: { instagram: server.address },
    state,
    // The same name always gets the same user id, so several comments can be told to be one
    // person's.
    comment(name: string, text: string, type = 0) {
      const user = { pk: `id-${name}`, username: name, full_name: '', profile_pic_url: '' };
      state.comments.push({ pk: `${state.comments.length}`, text, created_at: now++, type, user });
    },
  };
}
