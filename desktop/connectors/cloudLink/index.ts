import type { Translate } from '#shared/platforms/capabilities.ts';
import { toText } from '#shared/settings/rules.ts';
import type { CloudSignIn } from '#shared/settings/signIns.ts';
import { askOutside, openOutside } from '../../lib/outside.ts';
import { plainPath } from '../../lib/plainPath.ts';
import { createBrowserSignIn } from './browserSignIn.ts';
import { createPcLink } from './pcLink.ts';
import { createService, TIMEOUT_MS } from './service.ts';

export type { LinkHandlers } from './pcLink.ts';

const FILE_TIMEOUT_MS = 10 * 60_000;

interface Deps {
  /** Read at every request. */
  saved: () => CloudSignIn | null;
  save: (signIn: CloudSignIn | null) => unknown;
  /** Where the service is, unless the streamer signs in elsewhere. */
  address: string;
  version: string;
  t: Translate;
}

export interface CloudRequest {
  method: string;
  /** With its query. */
  path: string;
  /** Sent as JSON. */
  body?: unknown;
  /** Sent as it is, in its place. */
  file?: RequestInit['body'];
  headers?: Record<string, string>;
  /** A file travels, which may take minutes. */
  isSlow?: boolean;
}

/** The app's sign-in to the streamer's Sendaro account. Whatever belongs to the account is asked through it. */
export function createCloudLink({ saved, save, address, version, t }: Deps) {
  const service = createService({ usual: address, t });
  const status = () => {
    const { url = '', email = '', token = '' } = saved() ?? {};
    return { url, email, signedIn: token !== '', defaultUrl: address };
  };

  /** Unless the streamer has signed in anew meanwhile. */
  function forget(refused: string) {
    const now = saved();
    if (now?.token === refused) save({ ...now, token: '' });
  }

  /** Never throws: without an answer of the service, it answers in its place. */
  async function ask<Answer extends { status: number }>(
    { method, path, body, file, headers, isSlow = file !== undefined }: CloudRequest,
    send: (address: string, question: Parameters<typeof askOutside>[1]) => Promise<Answer>,
    instead: (status: number, error: string) => Answer,
  ): Promise<Answer> {
    const { url = '', token } = saved() ?? {};
    if (!token) return instead(401, t('Connect your Sendaro account.'));
    // It would carry the token to another part of the service.
    if (!plainPath(path)) return instead(400, t("That isn't a page of the app."));
    try {
      const answer = await send(url + path, {
        method,
        json: body,
        ...(file !== undefined && { body: file, duplex: 'half' }),
        headers: { authorization: `Bearer ${token}`, 'x-sendaro-version': version, ...headers },
        timeoutMs: isSlow ? FILE_TIMEOUT_MS : TIMEOUT_MS,
      });
      if (answer.status === 401) forget(token);
      return answer;
    } catch (error) {
      return instead(502, service.unreachable(url, error).message);
    }
  }

  const forward = (request: CloudRequest): Promise<{ status: number; body: unknown }> =>
    ask(request, askOutside as never, (status, error) => ({ status, body: { error } }));

  const pcLink = createPcLink({ saved, forget, forward });

  function keep(signIn: CloudSignIn) {
    save(signIn);
    pcLink.restart();
  }
  const browser = createBrowserSignIn({
    service,
    signedIn: (url, { email, token, account }) =>
      keep({ url, email: toText(email), token: toText(token), account: toText(account) }),
    t,
  });

  return {
    status,
    /** The service's id of the account; empty where it isn't known. */
    account: () => saved()?.account ?? '',
    forward,
    /** The same with an answer that is read while it arrives, byte for byte. */
    open: (request: CloudRequest): Promise<Response> =>
      ask(request, openOutside, (status, error) => Response.json({ error }, { status })),
    browser,
    pcLink,

    /** A failure's message is for the streamer. The password goes to the service and is kept nowhere. */
    async signIn(typed: { url?: unknown; email?: unknown; password?: unknown }) {
      const url = service.originOf(typed.url);
      const { email, password } = typed;
      const answer = await service.post(url, '/api/auth/app-token', { email, password }, { typed: true });
      const { token, account, error } = answer.body;
      if (!answer.ok || !token) {
        throw new Error(
          toText(error) || t('Sendaro Cloud had a problem signing you in. Try again in a minute.'),
        );
      }
      keep({
        url,
        email: toText(answer.body.email) || toText(email),
        token: toText(token),
        account: toText(account),
      });
      return status();
    },

    async signOut() {
      pcLink.stop();
      const before = saved();
      // Signed out here at once, whether or not the service hears of it.
      if (before?.token) {
        const headers = { authorization: `Bearer ${before.token}` };
        save({ ...before, token: '' });
        await askOutside(`${before.url}/api/auth/logout`, {
          method: 'POST',
          headers,
          timeoutMs: TIMEOUT_MS,
        }).catch(() => {});
      }
      return status();
    },
  };
}
export type CloudLink = ReturnType<typeof createCloudLink>;
/** What most of the app needs of it. */
export type CloudAccount = Pick<CloudLink, 'forward'> & { status(): { signedIn: boolean } };
