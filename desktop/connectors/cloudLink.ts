import type { Translate } from '#shared/platforms/capabilities.ts';
import { askOutside } from '../lib/outside.ts';

const TIMEOUT_MS = 20_000;

interface SavedSignIn {
  url: string;
  email: string;
  /** Empty while signed out. */
  token: string;
}

interface Deps {
  /** Read at every request. */
  saved: () => SavedSignIn | null;
  save: (signIn: SavedSignIn) => void;
  version: string;
  t: Translate;
}

export interface CloudRequest {
  method: string;
  path: string;
  body?: unknown;
}

/** The app's sign-in to the streamer's Sendaro account. Whatever belongs to the account is asked through it. */
export function createCloudLink({ saved, save, version, t }: Deps) {
  /** Unless the streamer has signed in anew meanwhile. */
  function forget(refused: string) {
    const now = saved();
    if (now?.token === refused) save({ ...now, token: '' });
  }

  return {
    status: () => ({ signedIn: Boolean(saved()?.token) }),

    /** Never throws: without an answer of the service, it answers in its place. */
    async forward({ method, path, body }: CloudRequest): Promise<{ status: number; body: unknown }> {
      const { url, token } = saved() ?? {};
      if (!token) return { status: 401, body: { error: t('Connect your Sendaro account.') } };
      try {
        const answer = await askOutside(url + path, {
          method,
          json: body,
          headers: { authorization: `Bearer ${token}`, 'x-sendaro-version': version },
          timeoutMs: TIMEOUT_MS,
        });
        if (answer.status === 401) forget(token);
        return answer;
      } catch (error) {
        const why = (error as Error).message;
        return { status: 502, body: { error: t("Couldn't reach Sendaro Cloud ({why}).", { why }) } };
      }
    },
  };
}
export type CloudLink = ReturnType<typeof createCloudLink>;
