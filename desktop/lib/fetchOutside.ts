import { isAtHome } from './netAddress.ts';

const REDIRECTS = [301, 302, 303, 307, 308];
const REDIRECTS_MAX = 10;
/** A browser keeps these from another site too. */
const FOR_ONE_SITE = ['authorization', 'cookie', 'proxy-authorization'];

function redirected(
  { method = 'GET', body, headers, ...request }: RequestInit,
  status: number,
  stays: boolean,
) {
  const sent = new Headers(headers);
  for (const name of stays ? [] : FOR_ONE_SITE) sent.delete(name);
  const isNewQuestion = status === 303 || (status < 303 && method === 'POST');
  if (!isNewQuestion) return { ...request, method, body, headers: sent };
  sent.delete('content-type');
  return { ...request, method: method === 'HEAD' ? method : 'GET', headers: sent };
}

/**
 * As `fetch`, but where a service leads the app, by a redirect or by an address in its answer (`namedBy` is then the
 * service's own), it leads to devices at home only from home, and never to the app's own controls.
 */
export async function fetchOutside(
  address: string,
  request: RequestInit,
  namedBy?: string,
): Promise<Response> {
  let [at, from, init] = [address, namedBy, request];
  for (let redirects = 0; redirects <= REDIRECTS_MAX; redirects++) {
    const headers = new Headers(init.headers);
    if (from && (await isAtHome(new URL(at).hostname))) {
      if (!(await isAtHome(new URL(from).hostname))) {
        throw new Error('the service named an address that is not on the internet');
      }
      // The app's own server turns away whatever another website sends.
      headers.set('sec-fetch-site', 'cross-site');
    }
    const response = await fetch(at, { ...init, headers, redirect: 'manual' });
    const next = REDIRECTS.includes(response.status) && response.headers.get('location');
    if (!next) return response;
    await response.body?.cancel();
    const to = new URL(next, at);
    init = redirected(init, response.status, to.origin === new URL(at).origin);
    [from, at] = [at, to.href];
  }
  throw new Error('the service sent the app round in circles');
}
