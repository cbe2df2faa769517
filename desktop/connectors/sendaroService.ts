import { askOutside } from '../lib/outside.ts';
import type { ServiceAddresses } from './serviceAddresses.ts';

/** The saved sign-in. Signed out keeps the address and e-mail, with an empty token. */
interface Account {
  url: string;
  email: string;
  token: string;
}

interface Deps {
  addresses: Pick<ServiceAddresses, 'sendaro'>;
  /** Read at every request. */
  account: () => Account | null;
}

/** Every request that the app sends on its own, with what travels. An answer is read by whoever asked. */
export interface ServiceRequests {
  'GET /api/app-rules': { query: { v: string; os: string; pc?: string } };
  'POST /api/client-error': { body: { message: string; source: string; stack: string; page: string } };
  'POST /api/install-events': { body: { installId: string; version: string; events: object[] } };
  /** The body is the raw picture. */
  'POST /api/bugs/files': { query: { name: string }; body: Uint8Array<ArrayBuffer> };
  'POST /api/bugs': { body: object };
  'POST /api/bugs/status': { body: { reports: { id: number; key: string }[] } };
  'POST /api/bugs/seen': { body: { id: number; key: string } };
  'POST /api/bugs/reply': { body: { id: number; body: string } };
  /** Units and counts of one day, under a random id: nothing of the streamer's channel. */
  'POST /api/app/youtube-usage': { body: object };
}
type Name = keyof ServiceRequests;

const TIMEOUT_MS: Record<Name, number> = {
  'GET /api/app-rules': 15_000,
  'POST /api/client-error': 8_000,
  'POST /api/install-events': 15_000,
  'POST /api/bugs/files': 30_000,
  'POST /api/bugs': 30_000,
  'POST /api/bugs/status': 30_000,
  'POST /api/bugs/seen': 30_000,
  'POST /api/bugs/reply': 30_000,
  'POST /api/app/youtube-usage': 15_000,
};

interface Identity {
  /** Adds the account's sign-in, when there is one. */
  asAccount?: boolean;
  headers?: Record<string, string>;
}

export interface ServiceAnswer {
  ok: boolean;
  status: number;
  /** Null when the answer was no JSON. */
  json: unknown;
}

/** The Sendaro service, without the account's own data: reports, rules and bugs. */
export function createSendaroService({ addresses, account }: Deps) {
  /** Where the account was signed in, which also holds while it is signed out. */
  const address = () => (account()?.url || addresses.sendaro).replace(/\/+$/, '');
  /** A token belongs to its address and goes nowhere else. */
  const token = () => (account()?.url && account()?.token) || '';

  return {
    address,
    signedIn: () => token() !== '',
    email: () => account()?.email ?? '',

    /** Throws when no answer came, with the reason as its message. */
    async send<K extends Name>(
      name: K,
      sent: ServiceRequests[K],
      { asAccount, headers }: Identity = {},
    ): Promise<ServiceAnswer> {
      const { body, query } = sent as { body?: object; query?: object };
      const [method, path] = name.split(' ') as [string, string];
      const search = query ? `?${new URLSearchParams({ ...query })}` : '';
      const raw = body instanceof Uint8Array;
      const answer = await askOutside(address() + path + search, {
        method,
        ...(raw ? { body: body as Uint8Array<ArrayBuffer> } : { json: body }),
        headers: {
          ...(raw && { 'content-type': 'application/octet-stream' }),
          ...(asAccount && token() && { authorization: `Bearer ${token()}` }),
          ...headers,
        },
        timeoutMs: TIMEOUT_MS[name],
      });
      return { ok: answer.ok, status: answer.status, json: answer.body };
    },
  };
}
export type SendaroService = ReturnType<typeof createSendaroService>;
