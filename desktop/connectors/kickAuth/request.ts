import { isList, own, toText } from '#shared/settings/rules.ts';
import { askOutside, type OutsideAnswer } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';

interface Options {
  method?: 'POST' | 'PATCH' | 'DELETE';
  query?: Record<string, string>;
  json?: object;
}

/** Asks Kick's public API. Every status is an answer. */
export const createRequest =
  ({ kickApi }: Pick<ServiceAddresses, 'kickApi'>) =>
  (token: string, path: string, { query, ...options }: Options = {}) =>
    askOutside(`${kickApi}${path}${query ? `?${new URLSearchParams(query)}` : ''}`, {
      ...options,
      headers: { authorization: `Bearer ${token}` },
    });
export type AskKick = ReturnType<typeof createRequest>;

/** The first entry of a list, or the answer's only one. */
export function entryOf(body: unknown): unknown {
  const data = own(body, 'data');
  return isList(data) ? data[0] : data;
}

/** In Kick's own words where it has some. */
export const refusal = ({ status, body }: OutsideAnswer, what: string) =>
  new Error(toText(own(body, 'message')) || `${what} (${status})`);

/** What is gone already needs no deleting. */
export const isDone = ({ ok, status }: OutsideAnswer) => ok || status === 404;

export const naming = (broadcasterId: string) =>
  broadcasterId ? { broadcaster_user_id: broadcasterId } : undefined;
