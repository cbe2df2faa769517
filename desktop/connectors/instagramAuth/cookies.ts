import type { Cookie } from '../../shell/index.ts';

function headerOf({ name, value, domain, path, secure, httpOnly, expires }: Cookie) {
  const parts = [
    `${name}=${value}`,
    domain && `Domain=${domain}`,
    `Path=${path || '/'}`,
    secure && 'Secure',
    httpOnly && 'HttpOnly',
    expires && `Expires=${new Date(expires * 1000).toUTCString()}`,
  ];
  return parts.filter(Boolean).join('; ');
}

/** The cookies as Instagram's client keeps them. One that it refuses is left out. */
export async function cookiesToJar(cookies: Cookie[], site: string): Promise<object> {
  const { CookieJar } = await import('tough-cookie');
  const jar = new CookieJar();
  for (const cookie of cookies) {
    const host = cookie.domain.replace(/^\./, '') || site;
    jar.setCookieSync(headerOf(cookie), `https://${host}/`, { ignoreError: true });
  }
  return jar.serializeSync();
}
