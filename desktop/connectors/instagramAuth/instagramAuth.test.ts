import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { inspect } from 'node:util';
import { CookieJar } from 'tough-cookie';
import { afterEach, expect, test, vi } from 'vitest';
import { startInstagram } from '../../../test/services/instagram.ts';
import { fakePartition, fakeShell } from '../../../test/shell.ts';
import { buildClientFromSession, createInstagramAuth } from './index.ts';

const SITE = 'https://www.instagram.com';
const me = { pk: '7', username: ' luma ', full_name: 'Luma', profile_pic_url: '' };

afterEach(() => void vi.useRealTimers());

/** Also past the files that are read on the way. */
async function pass(ms: number) {
  await vi.advanceTimersByTimeAsync(ms);
  await vi.dynamicImportSettled();
  await vi.advanceTimersByTimeAsync(0);
}

/** A sign-in window whose page a test leads and answers for. */
function start() {
  vi.useFakeTimers();
  const web = fakePartition();
  const { shell, made } = fakeShell({ partition: () => web.partition });
  const auth = createInstagramAuth({
    shell,
    t: (text, values) => text.replace('{detail}', String(values?.detail)),
    language: () => 'pt-BR',
    addresses: { instagram: SITE, instagramApi: 'https://i.instagram.com' },
  });
  const signingIn = auth.startInteractiveLogin();
  const result = signingIn.then(
    ({ user }) => user,
    (error: Error) => error.message,
  );
  const window = made[0]!;
  let looks = 0;
  const answer = { now: { pending: false, signedIn: true, me } as unknown };
  window.asks.answer = () => {
    looks++;
    if (answer.now instanceof Error) throw answer.now;
    return answer.now;
  };
  const show = async (path: string) => {
    window.now.address = SITE + path;
    window.emit('navigated', window.now.address);
    await pass(0);
  };
  const signIn = () => {
    for (const [name, value] of Object.entries({ sessionid: 'secret', ds_user_id: '7' }))
      web.set(name, value, '.instagram.com');
  };
  return { auth, web, window, result, answer, show, signIn, looks: () => looks };
}

test('signs in once the page greets the account of the cookies', async () => {
  const { auth, window, result, show, signIn, looks } = start();
  expect(window.told).toEqual([`load ${SITE}/accounts/login/?hl=pt-br`]);
  await expect(auth.startInteractiveLogin()).rejects.toThrow('login window already open');
  expect(window.told.at(-1)).toBe('focus');
  await show('/accounts/two_factor/');
  signIn();
  await show('/accounts/onetap/?next=x');
  expect(looks()).toBe(0);
  await show('/');
  expect(await result).toEqual({ id: '7', username: 'luma', fullName: 'Luma', avatarUrl: '' });
  expect(window.now.destroyed).toBe(true);
});

test('gives up after three failures, or when the streamer closes the window', async () => {
  const failing = start();
  failing.answer.now = { pending: false, signedIn: true, me: { ...me, pk: '8' } };
  await failing.show('/');
  failing.signIn();
  await pass(0);
  // While it waits for the next try, nothing else starts one.
  await failing.show('/');
  expect(failing.looks()).toBe(1);
  await pass(1500);
  await pass(2999);
  expect(failing.looks()).toBe(2);
  await pass(1);
  expect(await failing.result).toBe(
    "Instagram login validation failed: Sendaro could not read the signed-in account from Instagram's page.",
  );

  const closed = start();
  await closed.show('/accounts/login/');
  closed.window.close();
  expect(await closed.result).toBe('login window closed before login completed');
});

test('asks Instagram with the cookies of the sign-in, and nobody who only claims to be it', async () => {
  const jar = new CookieJar();
  jar.setCookieSync('sessionid=secret; Path=/', 'http://127.0.0.1/');
  const session = {
    sessionid: 'secret',
    dsUserId: '7',
    csrfToken: '',
    cookieJarJson: jar.serializeSync(),
    obtainedAt: 1,
  };
  const site = await startInstagram();
  const client = await buildClientFromSession(session, { address: site.address, realtime: false });
  expect(await client.story('7')).toMatchObject({ broadcast: null });
  expect(site.requests[0]?.headers.cookie).toContain('sessionid=secret');
  site.trouble('/api/v1/feed/user/7/story/', { status: 403 });
  await expect(client.story('7')).rejects.toMatchObject({ statusCode: 403 });
  await site.stop();
  const offline = await client.story('7').catch(error => error);
  expect(inspect(offline, { depth: 9 })).toMatch(/ECONNREFUSED/);
  expect(inspect(offline, { depth: 9 })).not.toContain('secret');

  const damaged = { ...session, cookieJarJson: 'secret' };
  await expect(buildClientFromSession(damaged, { address: site.address, realtime: false })).rejects.toThrow(
    /^the saved sign-in can't be read/,
  );

  let asked = 0;
  const impostor = createServer({ key: KEY, cert: CERTIFICATE }, (_, response) => {
    asked++;
    response.end('{"status":"ok"}');
  });
  await new Promise<void>(resolve => impostor.listen(0, 'localhost', resolve));
  const address = `https://localhost:${(impostor.address() as AddressInfo).port}`;
  const deceived = await buildClientFromSession(session, { address, realtime: false });
  await expect(deceived.story('7')).rejects.toThrow();
  expect(asked).toBe(0);
  impostor.close();
});

/** Signed by nobody but itself. */
const KEY = `-----BEGIN EC PRIVATE KEY-----
MHcCAQEEII3zHQeT0/v+pOqW9xkctUgs64PuZRhQNQQcIsYKmgILoAoGCCqGSM49
AwEHoUQDQgAEViiy1u2xX5k89ESu6VikzbHWsqgrXIJAdCzhO+g1x/LwoJ6N5i4I
ugYU/r7SkbYf5Cg9qFCMMBMs8K1E3pulEg==
-----END EC PRIVATE KEY-----`;
const CERTIFICATE = `-----BEGIN CERTIFICATE-----
MIIBfzCCASWgAwIBAgIURdSC2cO6Q/bhXEw9OId88/LcbIgwCgYIKoZIzj0EAwIw
FDESMBAGA1UEAwwJbG9jYWxob3N0MCAXDTI2MTIzMTEyMjQwM1oYDzIxMjYxMjA3
MTIyNDAzWjAUMRIwEAYDVQQDDAlsb2NhbGhvc3QwWTATBgcqhkjOPQIBBggqhkjO
PQMBBwNCAARWKLLW7bFfmTz0RK7pWKTNsdayqCtcgkB0LOE76DXH8vCgno3mLgi6
BhT+vtKRth/kKD2oUIwwEyzwrUTem6USo1MwUTAdBgNVHQ4EFgQUWu5BFnukp7HH
chnseTJxNI4WvHgwHwYDVR0jBBgwFoAUWu5BFnukp7HHchnseTJxNI4WvHgwDwYD
VR0TAQH/BAUwAwEB/zAKBggqhkjOPQQDAgNIADBFAiAklzQN3smutalt/yXXB4D+
YTg4Yx9R1EJF0SVuVbOKKAIhAKuJBA7e/tOsMHXMoXvVKWOUDezg+/lJCAIaf1GQ
Bi0v
-----END CERTIFICATE-----`;
