/*
 * Serves a small website whose pages are meant to be read by a browser, with traps beside the real
 * signs of a live. Tests change `state`, and the pages are built from it on each request. An open
 * video page fetches `/comments` every 100 ms and draws what is new, so a comment added by a test
 * shows up without a reload. In Spanish the wording changes, and a JSON flag on the video's page
 * tells whether it is live.
 */
import { type Answer, startStandIn } from './standIn.ts';

interface Comment {
  name: string;
  text: string;
  /** Sent along: the page itself tells of them. */
  stars?: string;
}

const html = (body: string): Answer => ({ headers: { 'content-type': 'text/html; charset=utf-8' }, body });

/** Facebook's pages are nested deeply: whatever stands near a link belongs to the same post. */
const post = (body: string) => `${'<div>'.repeat(8)}${body}${'</div>'.repeat(8)}`;

/** Draws each comment as it comes, as Facebook's own page does. */
const DRAW = `
  let drawn = 0;
  const add = (parent, tag, attributes, text = '') => {
    const node = parent.appendChild(document.createElement(tag));
    for (const [name, value] of Object.entries(attributes)) node.setAttribute(name, value);
    node.textContent = text;
    return node;
  };
  const write = (parent, line) => {
    for (const part of line.split(/(\\p{Emoji_Presentation})/u)) {
      if (/^\\p{Emoji_Presentation}/u.test(part)) add(parent, 'img', { alt: part });
      else parent.append(part);
    }
  };
  const draw = async () => {
    const { comments, status, isSpanish } = await (await fetch('/comments')).json();
    const by = name => (isSpanish ? 'Comentario de ' + name + ' hace un momento' : 'Comment by ' + name + ' just now');
    document.querySelector('#status').textContent = status;
    document.querySelector('#badge').textContent = status === 'Live' ? 'LIVE' : '';
    for (const { name, text, stars } of comments.slice(drawn)) {
      const row = add(document.querySelector('#comments'), 'div', { role: 'article', 'aria-label': by(name) });
      add(row, 'img', { src: 'https://pictures.test/' + encodeURIComponent(name) });
      add(row, 'a', { role: 'link', 'aria-hidden': 'true' });
      add(add(row, 'a', { role: 'link', href: '/' + encodeURIComponent(name) }), 'span', { dir: 'auto' }, name);
      if (stars) add(row, 'div', {}, 'sent ' + stars + ' Stars');
      for (const line of text.split('\\n')) if (line) write(add(row, 'div', { dir: 'auto' }), line);
      add(row, 'div', {}, 'Like');
      add(row, 'div', {}, 'Reply');
    }
    drawn = comments.length;
  };
  draw().then(() => setInterval(draw, 100));`;

/**
 * Facebook's website with one Page, "LumaStreams", whose live is video 42. Whoever presses the button on the login
 * page is signed in.
 */
export async function startFacebook() {
  const server = await startStandIn();
  const state = {
    live: false,
    /** What the video's page says of the live. */
    status: 'Live',
    comments: [] as Comment[],
    /** The language that the streamer's account has there. */
    isSpanish: false,
  };

  // The button's script sets the cookie in the browser itself. No password is compared, and no
  // request is sent for it.
  server.answer('GET /login/', () =>
    html(
      `<input name="pass"><button onclick="document.cookie = 'c_user=7; path=/; max-age=9999'">Log in</button>`,
    ),
  );
  // The flag stands in a JSON script, apart from the visible words, so it reads the same in
  // whatever language the page is.
  const inSpanish = (isLive: boolean) => `<script>document.documentElement.lang = 'es'</script>
    <script type="application/json">${JSON.stringify({ is_live_streaming: isLive })}</script>`;
  const posts = () => {
    if (state.isSpanish) {
      // While live this gives 42, then 41; otherwise 41 alone. Both links have the same text, so
      // the list doesn't tell which one is running.
      const links = [...(state.live ? [42] : []), 41].map(id =>
        post(`<a href="/LumaStreams/videos/${id}/">Luma</a>`),
      );
      // The flag is false here even during a live. Only the page of video 42 passes the real
      // state.
      return html(inSpanish(false) + links.join(''));
    }
    // Two posts' worth of bait: an older video that "was live", and a comment inside that post
    // whose author's name and badge claim a live on another page. Only the link to video 42, added
    // while `state.live` is set, is the streamer's running one, and its address carries a query.
    return html(
      post(`<a href="/LumaStreams/videos/41/">Yesterday's stream</a> was live
        <div role="article" aria-label="Comment by Troll just now">
          <a href="/Troll/videos/13/">Troll is live now</a> <span>LIVE</span>
        </div>`) +
        (state.live ? post('<a href="/LumaStreams/videos/42/?ref=page">Today</a> Luma is live now') : ''),
    );
  };
  // These addresses share one answer, so whichever of them is opened shows the same posts.
  for (const path of ['/LumaStreams/live', '/LumaStreams/videos', '/LumaStreams', '/profile.php'])
    server.answer(`GET ${path}`, posts);
  // The page arrives without comments or status, and its script fills them in. A reader that looks
  // only at the delivered HTML finds neither.
  server.answer('GET /LumaStreams/videos/42/', () =>
    html(`${state.isSpanish ? inSpanish(state.live) : ''}<div style="display: contents">
        <span id="badge"></span><p id="status"></p><div id="comments"></div>
      </div><script>${DRAW}</script>`),
  );
  // Sends the whole list each time. The page remembers how many it has drawn and takes the rest,
  // so comments may only be added at the end: after 3 drawn, a list of 5 draws the last two.
  server.answer('GET /comments', () => ({
    body: { comments: state.comments, status: state.status, isSpanish: state.isSpanish },
  }));

  return {
    ...server,
    services: { facebook: server.address },
    state,
    // Line breaks in `text` become separate rows, with empty lines left out. With `stars` "50" the
    // page also draws "sent 50 Stars".
    comment(name: string, text: string, stars?: string) {
      state.comments.push({ name, text, stars });
    },
  };
}
export type FacebookSite = Awaited<ReturnType<typeof startFacebook>>;
