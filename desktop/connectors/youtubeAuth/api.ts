import { clockAhead } from '../../lib/clockAhead.ts';
import type { AskOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { isUsedUp, type YoutubeUsage } from '../youtubeUsage/index.ts';
import { GoogleRefusal, readRefusal } from './refusal.ts';

export interface ApiAnswer {
  status: number;
  /** Null when the answer was no JSON. */
  body: unknown;
  /** Of this PC's clock. */
  aheadMs?: number;
}

interface ApiOptions {
  method?: string;
  /** Sent as JSON. */
  json?: object;
  headers?: Record<string, string>;
  /** What the call is for, where its path alone doesn't tell. */
  purpose?: string;
}

export const accepted = ({ status }: ApiAnswer) => status >= 200 && status < 300;

/** In Google's own words, where it has any. */
export function refusalOf({ status, body }: ApiAnswer, otherwise = `status ${status}`) {
  const { message, reason } = readRefusal(body);
  return new GoogleRefusal(message || otherwise, { status, reason });
}

interface Deps {
  addresses: Pick<ServiceAddresses, 'youtubeApi'>;
  usage: Pick<YoutubeUsage, 'spend' | 'hit'>;
  ask: AskOutside;
}

/** Every call of the Data API passes here, so that each one is counted. Fails only when no answer came. */
export function createYoutubeApi({ addresses, usage, ask }: Deps) {
  return async (token: string, path: string, options: ApiOptions = {}): Promise<ApiAnswer> => {
    const { purpose, headers, method = 'GET', json } = options;
    usage.spend(method, path, purpose);
    const answer = await ask(addresses.youtubeApi + path, {
      method,
      json,
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json', ...headers },
    });
    const { status, body } = answer;
    if (isUsedUp(readRefusal(body).reason)) usage.hit();
    return { status, body, aheadMs: clockAhead(answer.headers) };
  };
}
export type YoutubeApi = ReturnType<typeof createYoutubeApi>;
