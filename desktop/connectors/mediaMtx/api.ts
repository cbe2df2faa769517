import type { Feed } from '#shared/relay/destinations.ts';
import { askOutside } from '../../lib/outside.ts';
import {
  type ApiAuth,
  apiBase,
  type FeedProtection,
  pathName,
  pathSettings,
  type RelayPorts,
} from './config.ts';

const TIMEOUT_MS = 1500;
export const PATHS = '/v3/paths/list';
export const CONNECTIONS = '/v3/rtmpconns/list';

export function createApi({ ports, apiAuth }: { ports: RelayPorts; apiAuth: ApiAuth }) {
  const base = apiBase(ports);
  const authorization = `Basic ${Buffer.from(`${apiAuth.user}:${apiAuth.pass}`).toString('base64')}`;

  /** Fails on every answer that is no success. */
  async function ask(path: string, json?: object): Promise<unknown> {
    const options = {
      timeoutMs: TIMEOUT_MS,
      headers: { authorization },
      ...(json && { method: 'POST', json }),
    };
    const { ok, status, text, body } = await askOutside(base + path, options);
    if (!ok) throw new Error(`HTTP ${status}${text && `: ${text.slice(0, 200)}`}`);
    return body;
  }

  return {
    ask,
    /** Whoever streams there, or reads it, is thrown out. */
    setUp: (feed: Feed, protection: FeedProtection | undefined) =>
      ask(`/v3/config/paths/replace/${pathName(feed)}`, pathSettings(protection)),

    /**
     * A MediaMTX answers there, perhaps one of an earlier run that knows only that run's password. Wrong ones make it
     * wait before it answers, so it is sent none.
     */
    async isThere() {
      const { ok, status, headers } = await askOutside(base + PATHS, { timeoutMs: TIMEOUT_MS });
      return (
        ok ||
        (status === 401 && /mediamtx/i.test(headers.get('server') ?? headers.get('www-authenticate') ?? ''))
      );
    },
  };
}
