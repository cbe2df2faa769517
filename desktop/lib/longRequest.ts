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

/** A request for files, which are too large for the memory and for any time limit. Follows no redirect. */
export async function longRequest(address: URL, options: Options): Promise<http.IncomingMessage> {
  const { method = 'GET', headers, body, signal, silenceMs, onSilence, lookup } = options;
  const { request } = address.protocol === 'https:' ? https : http;
  const answered = Promise.withResolvers<http.IncomingMessage>();
  const sending = request(
    address,
    // A connection of its own: nothing waits on it afterwards.
    { method, headers, signal, lookup, timeout: silenceMs, agent: false },
    answered.resolve,
  );
  sending.on('timeout', () => {
    onSilence?.();
    sending.destroy(new Error('the connection fell silent'));
  });
  sending.on('error', answered.reject);
  if (body) pipeline(body, sending).catch(answered.reject);
  else sending.end();
  return answered.promise;
}
