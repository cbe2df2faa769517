import type { LookupAddress } from 'node:dns';
import { type ClientRequestArgs, get as getPlain, type IncomingMessage } from 'node:http';
import { get as getSecure } from 'node:https';
import { cut } from '#shared/settings/rules.ts';
import { type LookUp, publicAddresses } from '../../lib/netAddress.ts';

const TIMEOUT_MS = 5000;
const REQUESTS_MAX = 4;
const TEXT_MAX = 400;
/** Where a page begins with blanks, the text behind them is looked for up to here. */
const READ_MAX = 64 * 1024;

/** Handed in by tests alone, whose servers have private addresses. */
interface Network {
  lookUp?: LookUp;
  createConnection?: ClientRequestArgs['createConnection'];
}

/** Reads no more of the page than a chat line can use. */
async function beginningOf(response: IncomingMessage) {
  let text = '';
  let read = 0;
  const decoder = new TextDecoder();
  for await (const chunk of response as AsyncIterable<Buffer>) {
    text = (text + decoder.decode(chunk, { stream: true })).trimStart();
    read += chunk.length;
    if (text.length > TEXT_MAX || read > READ_MAX) break;
  }
  return cut(text, TEXT_MAX).trimEnd();
}

/**
 * The text of a web page, for templates. Empty for everything that isn't on the internet: a command must never reach
 * this PC or the devices around it.
 */
export function createPageFetch({ lookUp, createConnection }: Network = {}) {
  /** Connects to the addresses that were looked at, since the name may answer otherwise a moment later. */
  function ask(address: URL, found: LookupAddress[], signal: AbortSignal) {
    const get = address.protocol === 'https:' ? getSecure : getPlain;
    return new Promise<IncomingMessage>((resolve, reject) => {
      get(
        address,
        {
          headers: { 'User-Agent': 'Sendaro Bot' },
          signal,
          createConnection,
          lookup: (_host, { all }, answer) =>
            all ? answer(null, found) : answer(null, found[0]!.address, found[0]!.family),
        },
        resolve,
      ).on('error', reject);
    });
  }

  async function follow(start: string, signal: AbortSignal) {
    let address = new URL(start);
    for (let request = 0; request < REQUESTS_MAX; request++) {
      if (!/^https?:$/.test(address.protocol) || address.username || address.password) return '';
      const found = await publicAddresses(address.hostname, lookUp);
      if (found.length === 0) return '';
      const response = await ask(address, found, signal);
      const { statusCode = 0, headers } = response;
      if (statusCode < 300 || statusCode > 399 || !headers.location) return beginningOf(response);
      response.destroy();
      address = new URL(headers.location, address);
    }
    return '';
  }

  return async function fetchPage(address: string): Promise<string> {
    const signal = AbortSignal.timeout(TIMEOUT_MS);
    const late = new Promise<string>(resolve => {
      signal.addEventListener('abort', () => resolve(''));
    });
    // A look-up can't be ended, only left behind.
    return Promise.race([follow(address.trim(), signal).catch(() => ''), late]);
  };
}
