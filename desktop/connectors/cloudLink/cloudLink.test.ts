import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CloudSignIn } from '#shared/settings/signIns.ts';
import { t } from '../../../src/i18n/node.ts';
import { type Sendaro, startSendaro } from '../../../test/services/sendaro.ts';
import { until } from '../../../test/until.ts';
import { createEventReader } from './events.ts';
import { type CloudLink, createCloudLink, type LinkHandlers } from './index.ts';

let sendaro: Sendaro;
let cloud: CloudLink;
let saved: CloudSignIn | null;
/**
 * Nothing is expected to answer at this port, so requests to the default address fail as they
 * would offline.
 */
const USUAL = 'http://127.0.0.1:9';

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  sendaro = await startSendaro();
  saved = null;
  cloud = createCloudLink({
    saved: () => saved,
    save(signIn) {
      saved = signIn;
    },
    address: USUAL,
    version: '1.2.3',
    t,
  });
});
afterEach(async () => {
  cloud.pcLink.stop();
  await sendaro.stop();
});

const signIn = (more = {}) =>
  cloud.signIn({ url: sendaro.address, email: 'streamer@example.com', password: 'pass word', ...more });

test('signs in with a password, and out again whether the service hears of it or not', async () => {
  // The first two can't be read as addresses, and the third has a path. The last two are well
  // formed but unreachable: closing slashes are cut, and only the default address gets the advice
  // to check the PC's connection.
  for (const [url, why] of [
    ['', "That isn't a web address."],
    ['http://a b', "That isn't a web address."],
    ['sendaro.test/login', `Use just the site's address, like ${USUAL}.`],
    ['http://127.0.0.1:10//', "Couldn't reach http://127.0.0.1:10. Check the cloud address"],
    [`${USUAL}/`, "Couldn't reach Sendaro Cloud. Check that this PC is online"],
  ]) {
    await expect(signIn({ url })).rejects.toThrow(why);
  }
  await expect(signIn({ password: 'wrong' })).rejects.toThrow('don’t match');

  const status = { url: sendaro.address, email: 'streamer@example.com', defaultUrl: USUAL };
  expect(await signIn({ url: `${sendaro.address}/` })).toEqual({ ...status, signedIn: true });
  expect(saved?.account).toBe('acc-1');
  sendaro.trouble('/api/auth/logout', { status: 500 });
  expect(await cloud.signOut()).toEqual({ ...status, signedIn: false });
  // Signed out, `forward` answers 401 by itself, so the service's count of requests must stay the
  // same.
  const asked = sendaro.requests.length;
  expect((await cloud.forward({ method: 'GET', path: '/api/bot/coverage' })).status).toBe(401);
  expect(sendaro.requests).toHaveLength(asked);
});

test('a refused token ends its own sign-in only, and travels to no other part of the service', async () => {
  await signIn();
  const older = saved!;
  sendaro.signIns.signOut(older.token);
  // Not awaited yet: the request leaves with the older token, and a new sign-in is saved before
  // the refusal arrives. The 401 must not clear the newer token.
  const answer = cloud.forward({ method: 'GET', path: '/api/connections/app' });
  saved = sendaro.signIns.newSignIn();
  expect([(await answer).status, cloud.status().signedIn]).toEqual([401, true]);
  // Once resolved, each of these leaves its prefix: `..` climbs out, tabs are dropped, backslashes
  // count as slashes, and `//` begins another host.
  for (const path of ['/api/relay/../admin', '/api/relay/\t../admin', '/api/x\\..\\admin', '//evil.test/a']) {
    expect((await cloud.forward({ method: 'GET', path })).status).toBe(400);
  }
  saved = { ...saved, url: USUAL };
  expect(await cloud.forward({ method: 'GET', path: '/api/connections/app' })).toEqual({
    status: 502,
    body: { error: "Couldn't reach Sendaro Cloud. Check that this PC is online, then try again." },
  });
  saved = { ...older };
  await cloud.forward({ method: 'GET', path: '/api/connections/app' });
  expect(saved).toMatchObject({ email: older.email, token: '' });
});

test('signs in by the browser, which comes back to this PC or not', async () => {
  await expect(cloud.browser.poll()).rejects.toThrow('Start again');
  const { code, url, oneClick } = await cloud.browser.start(sendaro.address, 14563);
  expect([url, oneClick]).toEqual([`${sendaro.address}/link-app?code=${code}`, true]);
  expect(await cloud.browser.poll()).toEqual({ pending: true, code });
  const grant = new URL(sendaro.signIns.allow(code)).searchParams.get('grant');
  // Of some other sign-in: this one goes on.
  await expect(cloud.browser.done('a'.repeat(32))).rejects.toThrow("isn't for this app");
  // The second call joins the first one's `finishing` promise, so the grant is sent once and both
  // calls succeed.
  await Promise.all([cloud.browser.done(grant), cloud.browser.done(grant)]);
  const { token } = saved!;
  // A repeat after success changes nothing. The next poll reports the end and drops the pending
  // sign-in, which is why the same grant is refused afterwards.
  await cloud.browser.done(grant);
  expect([await cloud.browser.poll(), saved!.token]).toEqual([{ done: true }, token]);
  await expect(cloud.browser.done(grant)).rejects.toThrow("isn't for this app");

  // Without a port there is no verifier, so the browser can't come back and only polling can
  // finish.
  const second = await cloud.browser.start(sendaro.address, undefined);
  expect(second.oneClick).toBe(false);
  await expect(cloud.browser.done(grant)).rejects.toThrow("isn't for this app");
  sendaro.trouble('/api/auth/app-link/poll', { status: 503 });
  expect(await cloud.browser.poll()).toEqual({ pending: true, code: second.code, retrying: true });
  sendaro.trouble('/api/auth/app-link/poll', null);
  sendaro.signIns.allow(second.code);
  expect(await cloud.browser.poll()).toEqual({ done: true });
  expect(saved!.token).not.toBe(token);
});

test('the page that was given the token signs in, though the browser is refused before', async () => {
  const { code } = await cloud.browser.start(sendaro.address, 14563);
  const grant = new URL(sendaro.signIns.allow(code)).searchParams.get('grant');
  const polls = () => sendaro.requests.filter(({ path }) => path === '/api/auth/app-link/poll').length;
  // Holds back the service's token until `arrive` is called, so that both questions are under way
  // together.
  let arrive = () => {};
  sendaro.signIns.state.beforeToken = new Promise(resolve => {
    arrive = resolve;
  });
  const page = cloud.browser.poll();
  // Waiting for each count fixes the order: the page asks first and gets the token, the browser
  // asks second and is refused. `done` then takes over the page's answer instead of failing.
  await until(() => polls() === 1);
  const browser = cloud.browser.done(grant);
  await until(() => polls() === 2);
  arrive();
  expect(await Promise.all([page, browser])).toEqual([{ done: true }, undefined]);
  expect(saved?.token).toBeTruthy();
});

test('holds one link to the service, and ends it once this PC is signed out on the website', async () => {
  const told: unknown[] = [];
  const note = (name: string) => (data: unknown) => void told.push([name, data]);
  const handlers: LinkHandlers = { sync: note('sync'), kofi: note('kofi'), open: () => told.push('open') };
  let version = '1';
  await signIn();
  cloud.pcLink.start({ name: 'x'.repeat(80), statusOf: () => ({ version }), handlers, statusEveryMs: 5 });
  await until(() => sendaro.link.statuses.length === 1);
  expect([...sendaro.link.links][0]!.name).toBe('x'.repeat(60));
  expect(cloud.pcLink.pushesNotices()).toBe(true);
  version = '2';
  // Many 5 ms rounds may pass, yet each version is expected once: an unchanged status isn't sent
  // again.
  await until(() => sendaro.link.statuses.length === 2);
  expect(sendaro.link.statuses).toEqual([{ version: '1' }, { version: '2' }]);

  sendaro.link.tell('sync', { what: 'overlay' });
  // Without data it reaches no handler. The `kofi` sent after it shows that it was passed over and
  // isn't merely late.
  sendaro.link.tell('sync');
  sendaro.link.tell('kofi', { data: '{}' });
  await until(() => told.length === 3);
  expect(told).toEqual(['open', ['sync', { what: 'overlay' }], ['kofi', { data: '{}' }]]);

  // The fourth entry is a second `open`, and the count of one shows that the earlier link is gone.
  cloud.pcLink.restart();
  await until(() => told.length === 4 && sendaro.link.links.size === 1);
  sendaro.link.tell('signed-out');
  await until(() => sendaro.link.links.size === 0);
  expect(cloud.status().signedIn).toBe(false);
});

test('reads events as they come in pieces, however long, and passes over one without an end', () => {
  const read = createEventReader();
  const picture = 'p'.repeat(2_000_000);
  const text = `event: hello\n\n: keep-alive\n\nevent: ask\ndata: {"body":"${picture}"}\n\nevent: sync\ndata: {no\n\n`;
  // About two million characters make 31 pieces, so the long event has to be joined from many
  // calls.
  const events = text.match(/[\s\S]{1,65536}/g)!.flatMap(read);
  expect(events).toEqual([
    { name: 'hello', data: undefined },
    { name: 'ask', data: { body: picture } },
    { name: 'sync', data: undefined },
  ]);
  // The eleventh piece exceeds the limit of 10 MiB: the reader keeps one character and skips until
  // the next blank line. That blank line comes split over the two calls below, and the event after
  // it is read as usual.
  for (let i = 0; i < 12; i++) expect(read('x'.repeat(1024 * 1024))).toEqual([]);
  expect(read('\n')).toEqual([]);
  expect(read('\nevent: sync\ndata: 5\n\n')).toEqual([{ name: 'sync', data: 5 }]);
});
