import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type StandIn, startStandIn } from '../../test/services/standIn.ts';

let server: StandIn;
let api: typeof import('./api.ts');
let site: typeof import('./siteApi.ts');
let toasts: string[];

beforeAll(async () => {
  server = await startStandIn();
  // The page's address is read when the modules load.
  vi.stubGlobal('location', { origin: server.address, href: `${server.address}/`, search: '' });
  // A static import would run before the stub above, and the base address would be read without
  // the server's.
  api = await import('./api.ts');
  site = await import('./siteApi.ts');
});
afterAll(async () => {
  vi.unstubAllGlobals();
  await server.stop();
});

beforeEach(() => {
  toasts = [];
  // Toasts are read from console.warn; the prefix is taken off so that tests compare the bare
  // text.
  vi.spyOn(console, 'warn').mockImplementation(text => toasts.push(String(text).replace('[toast] ', '')));
});

const answerWith = (status: number, body: unknown) =>
  server.answer('POST /api/vr/open', () => ({ status, body }));

// The last two columns are the message that apiRequest throws and the one in the toast, where the
// fallback follows a colon and so starts small.
test.each([
  [
    'the server says why',
    409,
    { error: 'That name is taken.' },
    'That name is taken.',
    'That name is taken.',
  ],
  ['an error travels with a 200', 200, { error: 'No camera.' }, 'No camera.', 'No camera.'],
  ['the answer is no JSON', 500, 'oops', 'The app answered 500', 'the app answered 500'],
  ['the error is no sentence', 400, { error: true }, 'The app answered 400', 'the app answered 400'],
])('when %s, the streamer reads it', async (_, status, body, thrown, shown) => {
  answerWith(status, body);
  await expect(api.apiRequest('POST /api/vr/open', { body: {} })).rejects.toMatchObject({
    message: thrown,
    status,
  });
  expect(await api.apiPostWithToast('POST /api/vr/open', { body: {} })).toBeNull();
  expect(toasts).toEqual([`That did not work: ${shown}`]);
});

test('a successful answer without JSON fails only where an answer was asked for', async () => {
  answerWith(200, 'done');
  await expect(api.apiRequest('POST /api/vr/open', { body: {} })).rejects.toThrow('The app answered 200');
  // The same unreadable body becomes an empty object here, since null stands for failure; postJson
  // hands the null on.
  expect(await api.apiPostWithToast('POST /api/vr/open', { body: {} })).toEqual({});
  expect(await api.postJson('POST /api/vr/open', { body: {} })).toBeNull();
});

test('names and questions travel encoded', async () => {
  // The slash and question mark of the id must arrive escaped, or they would split the path:
  // 'a/..?' becomes 'a%2F..%3F'.
  server.answer('POST /api/notifications/a%2F..%3F/read', () => ({ body: { ok: true } }));
  await api.apiRequest('POST /api/notifications/:id/read', { params: { id: 'a/..?' } });
  server.answer('GET /api/events/recent', ({ query }) => ({ body: { limit: query.get('limit') } }));
  expect(await api.apiRequest('GET /api/events/recent', { query: { limit: 5 } })).toEqual({ limit: '5' });
});

test('settings that were not saved are told once, not with every step of a slider', async () => {
  // The clock stands still at 50 000, so the second failed save falls within ten seconds of the
  // first and adds no toast.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(50_000);
  server.answer('POST /api/settings', () => ({ body: { ok: true } }));
  expect(await api.postSettings({})).toEqual({ ok: true, status: 200 });

  server.trouble('/api/settings', { status: 500 });
  expect(await api.postSettings({})).toEqual({ ok: false, status: 500 });
  await api.postSettings({});
  // 10 001 ms after the first warning, just past the 10 000 that keep further ones silent.
  clock.mockReturnValue(60_001);
  server.trouble('/api/settings', null);
  server.answer('POST /api/settings', () => ({ body: { ok: false } }));
  expect(await api.postSettings({})).toEqual({ ok: false, status: 200 });
  expect(toasts).toEqual([
    'That change was not saved: trouble',
    'That change was not saved: the app answered 200',
  ]);
});

test('the website API answers through the base that was set, and its errors read plainly', async () => {
  site.setSiteApiBase(`${server.address}/api/cloud-account`, { site: 'https://example.test' });
  expect([site.isInsideApp(), site.sitePageUrl('/pricing')]).toEqual([true, 'https://example.test/pricing']);

  const path = 'POST /api/cloud-account/api/inbox';
  server.answer(path, ({ body }) => ({ body: { got: body } }));
  expect(await site.sitePost('/api/inbox')).toEqual({ got: {} });

  // An error's message isn't enumerable, so the spread leaves it out and it is added by hand.
  const failure = (status: number, body: unknown) => {
    server.answer(path, () => ({ status, body }));
    return site.sitePost('/api/inbox').catch(error => ({ ...error, message: error.message }));
  };
  expect(await failure(409, { error: 'Somebody has that name.', why: 'taken' })).toMatchObject({
    message: 'Somebody has that name.',
    status: 409,
    why: 'taken',
  });
  expect(await failure(429, { error: 'slow_down' })).toMatchObject({
    message: 'Too many tries at once. Wait a minute, then try again.',
  });
  const broken = { message: expect.stringContaining('having problems') };
  expect(await failure(502, 'no JSON')).toMatchObject(broken);

  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const ask = () =>
    site.siteApiRequest('/api/inbox', { shape: { page: { name: '', links: [{ url: '' }] } } });
  // An object where the shape wants a list counts as a broken answer, though the status is fine.
  server.answer(path, () => ({ body: { page: { links: {} } } }));
  await expect(ask()).rejects.toMatchObject(broken);
  // What else is missing says nothing.
  server.answer(path, () => ({ body: { page: { links: [null, { id: 1 }] }, more: 5 } }));
  // The missing name and url are filled in from the shape, the null link is dropped, and fields
  // that the shape doesn't know stay.
  expect(await ask()).toEqual({ page: { name: '', links: [{ id: 1, url: '' }] }, more: 5 });
});

test('an app that is gone is told in every way of asking', async () => {
  // Nearly 30 seconds after the last warning at 60 001; any closer than ten, the settings toast
  // would be held back.
  vi.spyOn(performance, 'now').mockReturnValue(90_000);
  await server.stop();
  const gone = 'Check that Sendaro is still running.';
  await expect(api.apiRequest('GET /api/config')).rejects.toMatchObject({ message: gone, status: 0 });
  expect(
    await api.apiPostWithToast('POST /api/docks/open', { failMessage: 'The docks stay shut' }),
  ).toBeNull();
  expect(await api.postSettings({})).toEqual({ ok: false, status: 0 });
  expect(toasts).toEqual([`The docks stay shut. ${gone}`, `That change was not saved. ${gone}`]);
  await expect(site.sitePost('/api/inbox')).rejects.toMatchObject({
    status: 0,
    message: /Couldn't reach Sendaro/,
  });
});
