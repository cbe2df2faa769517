import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { PlatformEvent } from '#shared/records.ts';
import type { TestPage } from '../../../test/livePage.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { type Sendaro, startSendaro } from '../../../test/services/sendaro.ts';
import {
  STREAMLABS_TOKEN,
  type StreamlabsStandIn,
  startStreamlabs,
} from '../../../test/services/streamlabs.ts';
import { startTipeee, TIPEEE_KEY, type TipeeeStandIn } from '../../../test/services/tipeee.ts';
import { until } from '../../../test/until.ts';

let streamlabs: StreamlabsStandIn;
let tipeee: TipeeeStandIn;
let sendaro: Sendaro;
let app: RunningServer;
let page: TestPage;

beforeAll(async () => {
  [streamlabs, tipeee, sendaro] = await Promise.all([startStreamlabs(), startTipeee(), startSendaro()]);
  app = await startServer({ services: { ...streamlabs.services, ...tipeee.services } });
  // Test tips are refused in production mode, as the end of the Live mode test shows, so it is off
  // from the start.
  await app.request('POST /api/settings', { productionMode: false });
});
afterAll(async () => {
  await app.end();
  await Promise.all([streamlabs.stop(), tipeee.stop(), sendaro.stop()]);
});
beforeEach(async () => {
  // A page of its own lets each test count from zero: got('chat', 2) waits for two events of this
  // test.
  page = await app.openPage('view=alerts');
});
afterEach(() => page.socket.terminate());

const shown = () => page.of('chat').map(({ message }) => message as PlatformEvent);

/** As an outside service posts it, through a tunnel with a name of its own. */
async function post(path: string, body: string | object, headers: Record<string, string> = {}) {
  // A string goes out as a form with the single field data, which is how the Ko-fi test sends its
  // JSON; an object becomes a JSON body.
  const isForm = typeof body === 'string';
  const type = isForm ? 'application/x-www-form-urlencoded' : 'application/json';
  const answer = await fetch(`${app.address}/api/webhooks/${path}`, {
    method: 'POST',
    headers: { 'content-type': type, ...headers },
    body: isForm ? String(new URLSearchParams({ data: body })) : JSON.stringify(body),
  });
  // Status and body are merged, so that one matcher can check both.
  return { status: answer.status, ...((await answer.json()) as object) };
}

test('Ko-fi: a tip needs the streamer’s token and its switch, and plays once', async () => {
  const tip = { type: 'Donation', from_name: ' Ann\n', amount: '12.50', currency: 'eur', message: 'hi' };
  const send = (more: object = {}) =>
    post('kofi', JSON.stringify({ verification_token: 'SECRET-kofi', ...tip, ...more }));

  // With no token saved yet, even a complete tip is turned away.
  expect(await send()).toMatchObject({
    status: 401,
    error: 'verification_token not configured on this server',
  });
  // The token is saved with spaces around it, yet the posts below match without them, so it has to
  // be trimmed.
  await app.request('POST /api/kofi/config', { verificationToken: ' SECRET-kofi ' });
  // The refused post left reached at false; it is true at the end, after posts with the right
  // token.
  expect(await app.request('GET /api/kofi/config')).toEqual({
    enabled: true,
    reached: false,
    tokenConfigured: true,
    acceptDonation: true,
    acceptSubscription: true,
    acceptShopOrder: false,
    acceptCommission: false,
  });

  // An object is sent as JSON, so the form field is missing; the next post has the field, but its
  // content can't be parsed.
  expect(await post('kofi', {})).toMatchObject({ status: 400, error: 'missing data field' });
  expect(await post('kofi', 'no json')).toMatchObject({ status: 400 });
  // JSON.stringify leaves out undefined, so this post has no verification_token at all.
  expect(await send({ verification_token: undefined })).toMatchObject({
    status: 401,
    error: 'bad verification_token',
  });
  // Shop orders are off in the config above. A filtered type still gets a 200, along with the
  // reason it was skipped.
  expect(await send({ type: 'Shop Order' })).toEqual({
    status: 200,
    ok: true,
    skipped: 'type Shop Order filtered',
  });
  // The same message_id twice gets the same answer both times, but only one event may reach the
  // page.
  for (const _ of ['first', 'again']) {
    expect(await send({ message_id: 'one' })).toEqual({ status: 200, ok: true });
  }
  // An unknown type still plays, with a fallback for each bad field: no name becomes Anonymous,
  // the amount "much" becomes 0.00 and a missing currency USD. As is_public is false, the text
  // "hi" comes out empty.
  const odd = { type: 'Surprise', from_name: '', amount: 'much', currency: undefined, tier_name: 'Gold' };
  await send({ ...odd, is_public: false });
  await page.got('chat', 2);
  expect(shown()).toMatchObject([
    {
      platform: 'kofi',
      type: 'kofi_tip',
      user: 'Ann',
      value: '12.50 EUR',
      text: 'hi',
      isSubscription: false,
      tier: null,
      kofiType: 'Donation',
      money: { value: 12.5, currency: 'EUR' },
    },
    { user: 'Anonymous', value: '0.00 USD', tier: 'Gold', text: '' },
  ]);
  // Unlike the events of the donation services in the next tests, a Ko-fi event has no provider.
  expect(shown()[0]).not.toHaveProperty('provider');

  await app.request('POST /api/kofi/config', { enabled: false });
  // Saving the token again must not switch Ko-fi back on: the next tip is still skipped.
  await app.request('POST /api/kofi/config', { verificationToken: 'SECRET-kofi' });
  expect(await send()).toEqual({ status: 200, ok: true, skipped: 'kofi disabled' });
  expect((await app.openPage('view=alerts')).config.kofi).toMatchObject({
    enabled: false,
    reached: true,
    tokenConfigured: true,
  });
});

test('TipeeeStream and Fourthwall: a tip needs the shared secret, wherever it stands', async () => {
  const tipeee = {
    event: { id: 7, parameters: { username: 'Ann', amount: 3, currency: 'EUR', message: 'yo' } },
  };
  // Switched off gives 403; switched on without a saved token gives 401, whatever token the post
  // brings.
  expect(await post('tipeee?token=shared', tipeee)).toMatchObject({ status: 403 });
  await app.request('POST /api/donations/config', { tipeee: { enabled: true } });
  expect(await post('tipeee?token=shared', tipeee)).toMatchObject({ status: 401 });
  // Fourthwall isn't switched on anywhere in this test; with its token saved, its posts below are
  // accepted.
  await app.request('POST /api/donations/config', {
    tipeee: { token: ' shared ' },
    fourthwall: { token: 'other' },
  });
  // A missing token is refused, and so is one that merely begins with the secret.
  for (const path of ['tipeee', 'tipeee?token=shared1']) {
    expect(await post(path, tipeee)).toMatchObject({ status: 401, error: 'bad token' });
  }

  const header = { 'x-webhook-token': 'shared' };
  for (const _ of ['first', 'again']) {
    // The empty token in the address must not hide the one in the header. Both posts carry event
    // id 7, so Ann stands only once in the list at the end.
    expect(await post('tipeee?token=', tipeee, header)).toEqual({ status: 200, ok: true });
  }
  // The amount can stand in four places: as an object, as two flat fields, under total or under
  // amounts.total. Lower-case currencies come out in capitals, so gbp turns into GBP.
  const amounts = [
    { amount: { value: 12.5, currency: 'gbp' } },
    { amount: 4, currency: 'cad' },
    { total: { value: 6, currency: 'AUD' } },
    { amounts: { total: { value: 7, currency: 'CHF' } } },
  ];
  const notify = (type: string, data: object) => post('fourthwall', { token: 'other', type, data });
  for (const data of amounts) await post('fourthwall', { token: 'other', data });
  const order = { username: 'Bo', amounts: { total: { value: 25, currency: 'USD' } } };
  // All three notices carry the same order and get a 200, yet Bo may appear only once.
  for (const type of ['ORDER_PLACED', 'ORDER_UPDATED', 'NEWSLETTER_SUBSCRIBED']) {
    expect(await notify(type, order)).toEqual({ status: 200, ok: true });
  }
  // A subscription holds its price one level deeper, under variant, and this one names the buyer
  // by nickname.
  const subscription = { variant: { amount: { value: 8, currency: 'USD' } } };
  await notify('SUBSCRIPTION_PURCHASED', { nickname: 'Cy', subscription });
  await post('fourthwall', { token: 'other', testMode: true, data: { amount: 1 } });
  // One tip from TipeeeStream, four amounts, one order, one subscription and one test make eight.
  await page.got('chat', 8);
  // What the streamer tries out there counts nowhere.
  expect(shown().map(({ simulated }) => simulated)).toEqual([...Array(7).fill(undefined), true]);
  expect(shown().map(({ provider, user, value, amount }) => [provider, user, value, amount])).toEqual([
    ['tipeee', 'Ann', '3.00 EUR', 3],
    ['fourthwall', 'Anonymous', '12.50 GBP', 12.5],
    ['fourthwall', 'Anonymous', '4.00 CAD', 4],
    ['fourthwall', 'Anonymous', '6.00 AUD', 6],
    ['fourthwall', 'Anonymous', '7.00 CHF', 7],
    ['fourthwall', 'Bo', '25.00 USD', 25],
    ['fourthwall', 'Cy', '8.00 USD', 8],
    ['fourthwall', 'Anonymous', '1.00 USD', 1],
  ]);
});

test('TipeeeStream: a tip that comes live and by a webhook counts once, whichever is faster', async () => {
  await app.request('POST /api/donations/config', { tipeee: { token: TIPEEE_KEY } });
  // The live connection must stand before the first tip, or nobody would be listening for it.
  await until(tipeee.isHeard);
  const parameters = { username: 'Ann', amount: 5, currency: 'EUR', formattedMessage: 'hi' };
  const notify = (id: number) =>
    post(`tipeee?token=${TIPEEE_KEY}`, { event: { id, type: 'donation', parameters } });
  const id = tipeee.tip('Ann', 5);
  await page.got('chat', 1);
  // Live came first here, so the webhook with the same id must add nothing.
  await notify(id);
  // Now the other way round: the webhook brings a new id, and the live tip with that id follows.
  await notify(id + 1000);
  tipeee.tip('Ann', 5, id + 1000);
  // Bo closes the series: had either tip counted twice, a third Ann would stand in his place.
  tipeee.tip('Bo', 5);
  await page.got('chat', 3);
  expect(shown().map(({ user }) => user)).toEqual(['Ann', 'Ann', 'Bo']);
  // The server is shared, so TipeeeStream is switched off again before the next test.
  await app.request('POST /api/donations/config', { tipeee: { enabled: false } });
});

test('a saved token connects its service, and tests play only outside Live mode', async () => {
  await app.request('POST /api/donations/config', { streamlabs: { token: STREAMLABS_TOKEN } });
  const live = async () => (await app.request('GET /api/donations/config')).streamlabs.live.state;
  // Connecting takes a moment, and a tip sent before that could get lost.
  await expect.poll(live).toBe('connected');
  streamlabs.tip('Ann', '5', { currency: 'usd' });
  streamlabs.tip('Ann', 1, { isTest: true });
  await page.got('chat', 2);
  // An unknown provider falls back to Streamlabs, as the third event below shows.
  await app.request('POST /api/donations/test', { provider: 'nobody' });
  await app.request('POST /api/kofi/test');
  await page.got('chat', 4);
  expect(shown()).toMatchObject([
    { provider: 'streamlabs', user: 'Ann', value: '5.00 USD', amount: 5, currency: 'USD' },
    { provider: 'streamlabs', user: 'Ann', value: '1.00 USD', simulated: true },
    { provider: 'streamlabs', user: 'TestDonor', value: '5.00 USD', simulated: true },
    { user: 'TestSupporter', value: '5.00 USD', simulated: true },
  ]);
  // The configs may tell that a token is set but must not contain it. Ko-fi's token from the first
  // test is still saved, so there is something to find.
  const views = [await app.request('GET /api/donations/config'), await app.request('GET /api/kofi/config')];
  expect(JSON.stringify(views)).not.toMatch(/SECRET|shared/);

  // The switch wins over the token sent along with it: the service goes off although its token is
  // valid.
  await app.request('POST /api/donations/config', {
    streamlabs: { token: STREAMLABS_TOKEN, enabled: false },
  });
  expect(await live()).toBe('off');
  await app.request('POST /api/settings', { productionMode: true });
  for (const path of ['POST /api/donations/test', 'POST /api/kofi/test'] as const) {
    expect(await app.request(path)).toMatchObject({ error: 'production mode enabled' });
  }
});

test('Ko-fi’s address comes from the streamer’s account', async () => {
  const address = () => app.request('GET /api/kofi/address');
  const { state } = sendaro.account;
  const signIn = sendaro.signIns.newSignIn();
  expect(await address()).toEqual({ url: '', signedIn: false });
  app.store.setRelayCloud(signIn);
  expect(await address()).toEqual({ url: state.kofiAddress, signedIn: true });
  // An account that gives no address still counts as signed in, but the answer carries an error.
  state.kofiAddress = '';
  expect(await address()).toEqual({ url: '', signedIn: true, error: 'old cloud' });
  // The sign-in ends on the account's side only. The app still holds its copy and learns of it by
  // asking, so signedIn turns false.
  sendaro.signIns.signOut(signIn.token);
  expect(await address()).toMatchObject({ url: '', signedIn: false });
});
