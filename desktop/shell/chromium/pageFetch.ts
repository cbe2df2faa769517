import type { FetchInit } from '../types.ts';
import type { RunningBrowser } from './browser.ts';
import { openUnseenPage } from './unseenPage.ts';

interface Evaluated {
  result: { value: { status: number; headers: [string, string][]; body: string } };
  exceptionDetails?: { exception?: { description?: string } };
}

/** Runs in the page. The body travels as base64, since it may be a picture. */
const request = (address: string, init: object) => `(async () => {
  const answer = await fetch(${JSON.stringify(address)}, ${JSON.stringify(init)});
  const bytes = new Uint8Array(await answer.arrayBuffer());
  let text = '';
  for (let at = 0; at < bytes.length; at += 32768) text += String.fromCharCode(...bytes.subarray(at, at + 32768));
  return { status: answer.status, headers: [...answer.headers], body: btoa(text) };
})()`;

/**
 * A request that a site can't tell from its own page's: an empty page is served under the site's name, and
 * fetches from there.
 */
export async function pageFetch(
  browser: RunningBrowser,
  address: string,
  { headers = {}, signal, ...init }: FetchInit,
  identity: { userAgent: string; acceptLanguage?: string },
): Promise<Response> {
  signal?.throwIfAborted();
  const aborted = new Promise<never>((_, reject) => {
    signal?.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
  // A busy computer takes its time for this too.
  const opening = openUnseenPage(browser);
  try {
    return await Promise.race([aborted, opening.then(ask)]);
  } finally {
    opening.then(
      page => page.close(),
      () => {},
    );
  }

  async function ask(page: Awaited<typeof opening>) {
    page.on('Fetch.requestPaused', ({ requestId }) => {
      const responseHeaders = [{ name: 'content-type', value: 'text/html' }];
      page
        .send('Fetch.fulfillRequest', { requestId, responseCode: 200, responseHeaders, body: '' })
        .catch(() => {});
    });
    await page.send('Fetch.enable', { patterns: [{ urlPattern: '*', resourceType: 'Document' }] });
    await page.send('Network.enable');
    await page.send('Network.setUserAgentOverride', identity);
    await page.send('Page.navigate', { url: new URL('/', address).href });
    // Not as the request's own: a page can't set some of them itself (Referer, User-Agent).
    await page.send('Network.setExtraHTTPHeaders', { headers });
    const { result, exceptionDetails } = (await page.send('Runtime.evaluate', {
      expression: request(address, { ...init, credentials: 'include' }),
      awaitPromise: true,
      returnByValue: true,
    })) as Evaluated;
    if (exceptionDetails) throw new TypeError(exceptionDetails.exception?.description ?? 'fetch failed');
    const { status, headers: received, body } = result.value;
    const bodiless = [204, 205, 304].includes(status);
    return new Response(bodiless ? null : Buffer.from(body, 'base64'), { status, headers: received });
  }
}
