import { askOutside } from '../../lib/outside.ts';
import { type ApiAuth, apiBase, type RelayPorts } from './config.ts';

const TIMEOUT_MS = 1500;
export const PATHS = '/v3/paths/list';
export const CONNECTIONS = '/v3/rtmpconns/list';

export function createApi({ ports, apiAuth }: { ports: RelayPorts; apiAuth: ApiAuth }) {
  const base = apiBase(ports);
  const authorization = `Basic ${Buffer.from(`${apiAuth.user}:${apiAuth.pass}`).toString('base64')}`;

  return {
    /** Fails on every answer that is no success. */
    async ask(path: string): Promise<unknown> {
      const options = { timeoutMs: TIMEOUT_MS, headers: { authorization } };
      const { ok, status, text, body } = await askOutside(base + path, options);
      if (!ok) throw new Error(`HTTP ${status}${text && `: ${text.slice(0, 200)}`}`);
      return body;
    },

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
