import { pathPart } from '#shared/pathPart.ts';
import { cut, isObject, own, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';

/** The name under which Instagram's own pages ask. */
const APP_ID = '936619743392459';

/** Only the streamer can help: by signing in again, or by confirming something on Instagram's own page. */
const WANTS_STREAMER = /login_required|checkpoint|challenge|consent_required/;

/** Instagram answered, and won't say what it was asked. */
export class InstagramRefusal extends Error {
  readonly wantsSignIn: boolean;

  constructor(message: string, wantsSignIn: boolean) {
    super(message);
    this.wantsSignIn = wantsSignIn;
  }
}

interface Deps {
  address: string;
  /** With the cookies of the window that the streamer has signed in with. */
  fetch(address: string, init: RequestInit): Promise<Response>;
}

/** What Instagram's website shows of a live, asked as its own pages ask. */
export function createInstagramSite({ address, fetch }: Deps) {
  async function get(path: string, query: Record<string, string>): Promise<unknown> {
    const { ok, status, body, text } = await askOutside(`${address}${path}?${new URLSearchParams(query)}`, {
      headers: { 'x-ig-app-id': APP_ID },
      credentials: 'include',
      fetch,
    });
    const isPage = !isObject(body);
    // Cut short on its way: it says nothing about the sign-in.
    const isTorn = ok && isPage && !text.trimStart().startsWith('<');
    if (status >= 500 || isTorn) throw new Error(`HTTP ${status}`);
    // It knows no such live.
    if (status === 404 && !isPage) return body;
    if (ok && !isPage && own(body, 'status') !== 'fail') return body;
    // Whoever is signed out is led to the page that asks for the password.
    const isSignedOut = status === 401 || status === 403 || (ok && isPage);
    const words = cut(toText(own(body, 'message')), 200) || `HTTP ${status}`;
    throw new InstagramRefusal(words, isSignedOut || WANTS_STREAMER.test(isPage ? '' : text));
  }

  return {
    /** The account's live; without an `id` while it isn't live. */
    live: (userId: string) => get('/api/v1/live/web_info/', { target_user_id: userId }),
    /** The comments of a live since a time, as Instagram counts it. */
    comments: (broadcastId: string, since: number) =>
      get(`/api/v1/live/${pathPart(broadcastId)}/get_comment/`, { last_comment_ts: String(since) }),
  };
}
export type InstagramSite = ReturnType<typeof createInstagramSite>;
