import { msg } from '#shared/msg.ts';
import type { ShellWindow } from '../../shell/index.ts';

/** An account as Instagram writes it into its pages. */
export interface InstagramAccount {
  pk?: unknown;
  id?: unknown;
  username?: unknown;
  full_name?: unknown;
  profile_pic_url?: unknown;
}

const UNREADABLE = msg("Sendaro could not read the signed-in account from Instagram's page.");

/** Pages between the password and the account: the streamer still has something to do there. */
const PROMPTS = '^/(accounts/(login|onetap|two_factor)|challenge)(/|$)';

/** Runs in the page: looks until it shows who is signed in, or ten seconds have passed. */
const probeScript = (userId: string) => `(async () => {
  const user = ${JSON.stringify(userId)};
  const isPrompt = () =>
    new RegExp(${JSON.stringify(PROMPTS)}).test(location.pathname) || document.querySelector('input[name="password"]');
  const isOwnPage = ({ origin, pathname }) =>
    origin === location.origin && (pathname.startsWith('/direct/') || pathname === '/accounts/edit/');

  const idOf = ({ pk, id, user_id }) => String(pk ?? id ?? user_id);
  const find = (root, left) => {
    const waiting = [[root, 0]];
    while (waiting.length > 0 && left.objects > 0) {
      const [node, depth] = waiting.pop();
      if (typeof node !== 'object' || node === null) continue;
      left.objects--;
      if (node.username && idOf(node) === user) return node;
      if (depth < 30) for (const value of Object.values(node).reverse()) waiting.push([value, depth + 1]);
    }
    return null;
  };
  const known = new Map();
  const read = block => {
    const text = block.textContent;
    if (known.get(block)?.text !== text) {
      let data = null;
      try {
        data = JSON.parse(text);
      } catch {}
      known.set(block, { text, data });
    }
    return known.get(block).data;
  };

  const end = Date.now() + 10000;
  for (;;) {
    if (isPrompt()) return { pending: true };
    const signedIn = [...document.links].some(isOwnPage);
    const left = { objects: 80000 };
    let me = null;
    for (const block of document.querySelectorAll('script[type="application/json"]')) me ??= find(read(block), left);
    if ((signedIn && me) || Date.now() > end) {
      const { pk, id, user_id, username, full_name, profile_pic_url } = me ?? {};
      return { pending: false, signedIn, me: me && { pk: pk ?? id ?? user_id, username, full_name, profile_pic_url } };
    }
    await new Promise(wait => setTimeout(wait, 250));
  }
})()`;

type Seen = { pending: true } | { pending: false; signedIn: boolean; me: InstagramAccount | null };

/** Null while the page still asks the streamer for something. Fails when it doesn't show the cookies' account. */
export async function probeBrowserSession(
  window: ShellWindow,
  userId: string,
  site: string,
): Promise<InstagramAccount | null> {
  const address = window.address();
  if (!URL.canParse(address)) return null;
  const { origin, pathname } = new URL(address);
  if (origin !== site || new RegExp(PROMPTS).test(pathname)) return null;
  const seen = (await window.run(probeScript(userId), 'isolated')) as Seen;
  if (seen.pending) return null;
  if (!seen.signedIn || !seen.me?.username || String(seen.me.pk) !== userId) throw new Error(UNREADABLE);
  return seen.me;
}
