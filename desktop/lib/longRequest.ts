import * as http from 'node:http';
import * as https from 'node:https';
import type { LookupFunction } from 'node:net';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

interface Options {
  method?: string;
  headers: http.OutgoingHttpHeaders;
  /** Its length stands in the headers. */
  body?: Readable;
  signal?: AbortSignal;
  /** Only so much silence ends it: a large file on a slow line takes hours. */
  silenceMs: number;
  /** Before the failure that it causes, also while the answer arrives. */
  onSilence?(): void;
  lookup?: LookupFunction;
}

/** For servers that never answer "continue". */
const CONTINUE_MS = 2000;

/**
 * A server that refuses a file may hang up at once, and whoever still sends sees a broken line instead of the reason.
 * So it is asked first, and the file begins when it agrees.
 */
function sendOnceAgreed(body: Readable, sending: http.ClientRequest, onFailure: (error: unknown) => void) {
  let isDecided = false;
  const decide = (begins: boolean) => () => {
    clearTimeout(patience);
    if (isDecided) return;
    isDecided = true;
    if (begins) pipeline(body, sending).catch(onFailure);
    else body.destroy();
  };
  const patience = setTimeout(decide(true), CONTINUE_MS);
  sending.on('continue', decide(true));
  sending.on('response', decide(false));
  sending.on('close', decide(false));
}

/** A request for files, which are too large for the memory and for any time limit. Follows no redirect. */
export async function longRequest(address: URL, options: Options): Promise<http.IncomingMessage> {
  const { method = 'GET', headers, body, signal, silenceMs, onSilence, lookup } = options;
  const { request } = address.protocol === 'https:' ? https : http;
  const answered = Promise.withResolvers<http.IncomingMessage>();
  const sending = request(
    address,
    // A connection of its own: nothing waits on it afterwards.
    {
      method,
      headers: { ...headers, ...(body && { expect: '100-continue' }) },
      signal,
      lookup,
      timeout: silenceMs,
      agent: false,
    },
    answered.resolve,
  );
  sending.on('timeout', () => {
    onSilence?.();
    sending.destroy(new Error('the connection fell silent'));
  });
  sending.on('error', answered.reject);
  if (body) sendOnceAgreed(body, sending, answered.reject);
  else sending.end();
  return answered.promise;
}
