import { fetchOutside } from './fetchOutside.ts';
import { orElse } from './guard.ts';
import { withoutQuotedKeys } from './quotedKeys.ts';

interface Question extends Omit<RequestInit, 'signal'> {
  /** Until the whole answer is there; `Infinity` for one that stays open. */
  timeoutMs?: number;
  /** Ends the request early. */
  signal?: AbortSignal;
  /** Sent as JSON. */
  json?: unknown;
  /** Sent as a form. */
  form?: Record<string, string>;
  /** The address of the service whose answer named this one. */
  namedBy?: string;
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
/** No service has that much to say. A few packed bytes can stand for more than the memory holds. */
const MOST_BYTES = 64 * 1024 * 1024;

/** Any other scheme could start a program of this computer. */
export const isWebAddress = (address: unknown): address is string =>
  typeof address === 'string' && /^https?:\/\//i.test(address);

/**
 * Why a request got no answer, without its address, which may hold a key. Whoever shows an error to the streamer knows
 * these words and says them plainly.
 */
function whyUnreachable(error: unknown): string {
  const { name, message, cause } = error as Error & { cause?: { code?: string } };
  if (name === 'TimeoutError') return 'the request timed out';
  return cause?.code ?? (name === 'TypeError' ? 'fetch failed' : message);
}

const contentOf = ({ json, form }: Pick<Question, 'json' | 'form'>) => {
  if (json !== undefined) return { type: 'application/json', body: JSON.stringify(json) };
  return form && { type: 'application/x-www-form-urlencoded', body: String(new URLSearchParams(form)) };
};

const reach = async (
  address: string,
  { timeoutMs = TIMEOUT_MS, signal, json, form, namedBy, fetch, ...init }: Question,
) => {
  const content = contentOf({ json, form });
  const limit = timeoutMs === Number.POSITIVE_INFINITY ? [] : [AbortSignal.timeout(timeoutMs)];
  const request: RequestInit = {
    cache: 'no-store',
    ...init,
    ...(content && { body: content.body }),
    headers: {
      ...(content && { 'content-type': content.type }),
      ...(init.headers as Record<string, string>),
    },
    signal: AbortSignal.any(signal ? [signal, ...limit] : limit),
  };
  if (fetch) return fetch(address, request);
  return init.redirect ? globalThis.fetch(address, request) : fetchOutside(address, request, namedBy);
};

/** The whole answer, unless it is endless. */
export async function bytesOf({ body }: Pick<Response, 'body'>) {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of body ?? []) {
    size += chunk.length;
    if (size > MOST_BYTES) throw new Error('the answer was too long');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

async function answered<T>(address: string, question: Question, read: (response: Response) => Promise<T>) {
  try {
    return await read(await reach(address, question));
  } catch (error) {
    throw new Error(whyUnreachable(error), { cause: error });
  }
}

/**
 * Asks an outside service, always with a time limit. Every status is an answer; it throws only when none came, with
 * the reason as its message.
 */
export const askOutside = (address: string, question: Question = {}): Promise<OutsideAnswer> =>
  answered(address, question, async response => {
    const said = new TextDecoder().decode(await bytesOf(response));
    const text = response.ok ? said : withoutQuotedKeys(said, address, question);
    return {
      ok: response.ok,
      status: response.status,
      headers: response.headers,
      text,
      body: orElse(null, () => JSON.parse(text)),
    };
  });
export type AskOutside = typeof askOutside;

export interface OutsideFile {
  ok: boolean;
  status: number;
  /** "Not Found"; empty where the service has no words for it. */
  statusText: string;
  /** Empty when the service doesn't name it. */
  contentType: string;
  body: Buffer;
}

/** The same for a sound or a picture: byte for byte. */
export const loadOutside = (address: string, question: Question = {}): Promise<OutsideFile> =>
  answered(address, question, async response => {
    const body = await bytesOf(response);
    return {
      ok: response.ok,
      status: response.status,
      statusText: response.statusText,
      contentType: response.headers.get('content-type') ?? '',
      body: response.ok ? body : Buffer.from(withoutQuotedKeys(String(body), address, question)),
    };
  });

/** The same for an answer that is read while it arrives. The time limit holds until its end. */
export const openOutside = (address: string, question: Question = {}): Promise<Response> =>
  answered(address, question, async response => response);

/** The same where only the status counts: what follows it is left unread, however long it would be. */
export const knockOutside = (address: string, question: Question = {}): Promise<number> =>
  answered(address, question, async ({ status, body }) => {
    await body?.cancel();
    return status;
  });
