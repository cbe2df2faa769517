import { orElse } from './guard.ts';

interface Question extends Omit<RequestInit, 'signal'> {
  /** Until the whole answer is there. */
  timeoutMs?: number;
  /** Ends the request early. */
  signal?: AbortSignal;
  /** Sent as JSON. */
  json?: unknown;
  /** Sent as a form. */
  form?: Record<string, string>;
  /** The shell's own network, for sites that turn every program but a browser away. */
  fetch?(address: string, init: RequestInit): Promise<Response>;
}

export interface OutsideAnswer {
  ok: boolean;
  status: number;
  headers: Headers;
  text: string;
  /** Null when the answer was no JSON. */
  body: unknown;
}

const TIMEOUT_MS = 15_000;

/** Any other scheme could start a program of this computer. */
export const isWebAddress = (address: unknown): address is string =>
  typeof address === 'string' && /^https?:\/\//i.test(address);

/** Why a request got no answer, in a few words and without its address, which may hold a key. */
export function whyUnreachable(error: unknown): string {
  const { name, message, cause } = error as Error & { cause?: { code?: string } };
  if (name === 'TimeoutError') return "it didn't answer in time";
  return cause?.code ?? (name === 'TypeError' ? "it can't be reached" : message);
}

const contentOf = ({ json, form }: Pick<Question, 'json' | 'form'>) => {
  if (json !== undefined) return { type: 'application/json', body: JSON.stringify(json) };
  return form && { type: 'application/x-www-form-urlencoded', body: String(new URLSearchParams(form)) };
};

const reach = async (
  address: string,
  { timeoutMs = TIMEOUT_MS, signal, json, form, fetch = globalThis.fetch, ...init }: Question,
) => {
  const content = contentOf({ json, form });
  const limit = AbortSignal.timeout(timeoutMs);
  return fetch(address, {
    cache: 'no-store',
    ...init,
    ...(content && { body: content.body }),
    headers: {
      ...(content && { 'content-type': content.type }),
      ...(init.headers as Record<string, string>),
    },
    signal: signal ? AbortSignal.any([signal, limit]) : limit,
  });
};

/**
 * Asks an outside service, always with a time limit. Every status is an answer; it throws only when none came, with
 * the reason as its message.
 */
export async function askOutside(address: string, question: Question = {}): Promise<OutsideAnswer> {
  try {
    const response = await reach(address, question);
    const text = await response.text();
    return {
      ok: response.ok,
      status: response.status,
      headers: response.headers,
      text,
      body: orElse(null, () => JSON.parse(text)),
    };
  } catch (error) {
    throw new Error(whyUnreachable(error), { cause: error });
  }
}
export type AskOutside = typeof askOutside;

/** The same where only the status counts: what follows it is left unread, however long it would be. */
export async function knockOutside(address: string, question: Question = {}): Promise<number> {
  try {
    const { status, body } = await reach(address, question);
    await body?.cancel();
    return status;
  } catch (error) {
    throw new Error(whyUnreachable(error), { cause: error });
  }
}
