/*
 * Shows the docks in a browser against a page server whose API answers and socket messages are
 * made up by the tests. On connecting, a page gets a `hello` with the current `settings` and
 * `recentChat`; later messages are pushed with `server.send`, and results are read from the page
 * or from the requests the server was asked. Server, settings and chat are new for each test,
 * while the browser is shared. Changes to `settings` therefore belong before the page is opened.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Edit } from '#shared/settings/edits.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { START } from '../../src/live/values.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type ServedPages, servePages } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;
let settings: Settings;
let recentChat: ShownMessage[];

/**
 * The last test's event refers to this `id`, so the two must stay the same.
 */
const triggerTypes = [
  {
    id: 'tiktok_gift_min',
    label: 'TikTok: Gift ≥ N coins',
    platform: 'tiktok',
    params: [{ key: 'minCoins', label: 'Min coins', type: 'number', default: 50 }],
  },
];

beforeAll(async () => {
  browser = await startBrowser();
});
afterAll(() => browser.stop());
beforeEach(async () => {
  server = await servePages();
  // A deep copy, since tests write into nested settings and would otherwise change `DEFAULTS` for
  // the tests after them.
  settings = structuredClone(DEFAULTS.settings);
  recentChat = [];
  server.answer('PATCH /api/settings', () => ({ body: { ok: true } }));
  // The variables are read when a page connects, not here, so a test may still replace
  // `recentChat` or edit `settings` before it opens one.
  server.onSocket(socket =>
    socket.send(
      JSON.stringify({
        type: 'hello',
        buildId: 'one',
        config: { settings, triggerTypes, recentChat, recentChatAfter: 0 },
      }),
    ),
  );
});
afterEach(() => server.stop());

/**
 * Runs on across tests without a reset, so no two messages made here share a number.
 */
let lastNumber = 0;
/**
 * The text doubles as `messageId`, which lets a test remove a message by what it says. `fields` is
 * spread last and can override any default.
 */
const said = (text: string, fields: object = {}) =>
  ({
    platform: 'twitch',
    user: 'Ann',
    messageId: text,
    _serverMsgId: ++lastNumber,
    text,
    ...fields,
  }) as ShownMessage;
const event = (type: string, user: string, platform = 'tiktok') =>
  said('', { kind: 'event', type, user, platform });
/**
 * Sends one socket message per chat line, in the order given, as the docks' order is what the
 * tests compare.
 */
const say = (...messages: ShownMessage[]) => {
  for (const message of messages) server.send({ type: 'chat', message });
};

test('a dock inside OBS shows the newest chat, whole and on a ground of its own, and leads back to it', async () => {
  recentChat = [said('before')];
  const page = await browser.open('about:blank');
  // An init script applies to the next navigation, hence the blank page first: the global exists
  // before the dock's own scripts run.
  await page.addInitScript('globalThis.obsstudio = {}');
  await page.goto(`${server.address}/?view=docks&only=CHAT`);
  const texts = () => page.locator('.dock-line p').allInnerTexts();
  await expect.poll(texts).toEqual(['before']);
  say(said('one'), event('like', 'Liz'), said('two'));
  await expect.poll(texts).toEqual(['before', 'one', 'two']);
  // 'one' is the `messageId` that `said` gave that line. Its neighbours have to stay.
  server.send({ type: 'chatRemove', platform: 'twitch', msgId: 'one', userId: null, all: false });
  await expect.poll(texts).toEqual(['before', 'two']);
  // Forty lines are meant to overflow the dock, so that scrolling up leaves the newest line and
  // brings up the button.
  say(...Array.from({ length: 40 }, (_, index) => said(`line ${index}`)));
  const last = page.getByText('line 39', { exact: true });
  // The wheel acts where the mouse is, so the pointer must be over the chat. Hovering also waits
  // until the last line is there.
  await last.hover();
  await page.mouse.wheel(0, -600);
  await page.getByRole('button', { name: 'Jump to current' }).click();
  await page.getByRole('button', { name: 'Jump to current' }).waitFor({ state: 'detached' });
  const ground = await page.evaluate(() => getComputedStyle(document.body).backgroundColor);
  // This is how a browser reports a fully transparent background.
  expect(ground).not.toBe('rgba(0, 0, 0, 0)');
});

test('likes and joins leave the events alone, and a widget that is off is saved as off', async () => {
  // With room for two, follow, raid and sub leave Sue and Rob, newest first. If the 40 likes and
  // joins sent next took up room, both names would be pushed out.
  settings.docks.alertsMaxHistory = 2;
  const page = await browser.open(`${server.address}/?view=docks`);
  await page.getByText('No events yet.').waitFor();
  say(event('follow', 'Fay'), event('raid', 'Rob', 'twitch'), event('sub', 'Sue', 'twitch'));
  for (let index = 0; index < 20; index++) say(event('like', 'Liz'), event('join', `Joe ${index}`));
  const card = (title: string) => page.locator('.dock-card', { hasText: title });
  await expect.poll(() => card('Alerts').locator('bdi').allInnerTexts()).toEqual(['Sue', 'Rob']);
  // `joinedAt` becomes 0 and -1, so Joe 19 is the later of the two.
  const joins = ['Joe 19', 'Joe 18'].map((user, at) => ({
    user,
    avatarUrl: null,
    joinedAt: -at,
    badges: [],
  }));
  // The total of 57 is far above the two names listed, so the card must show `totalJoins` and not
  // count the list.
  server.send({
    type: 'tiktokStats',
    stats: { ...START.tiktokStats, totalJoins: 57, recentJoins: joins, serverNow: 1 },
  });
  await card('TikTok joins').getByText('57').waitFor();
  await expect.poll(() => card('TikTok joins').locator('bdi').allInnerTexts()).toEqual(['Joe 19', 'Joe 18']);

  await page.getByRole('button', { name: 'Joins' }).click();
  await card('TikTok joins').waitFor({ state: 'detached' });
  // Expects one request holding one edit: just the path that changed is sent, not the whole
  // settings.
  await expect
    .poll(() => server.asked('/api/settings').map(({ body }) => (body as { edits: Edit[] }).edits))
    .toEqual([[{ at: ['docks', 'widgets', 'joins'], to: false }]]);
});

test('the state of a connection hides no name, however long its word is', async () => {
  server.answer('GET /api/language', () => ({ body: { app: 'ru', overlay: 'ru' } }));
  settings.language = 'ru';
  const page = await browser.open(`${server.address}/?view=docks`, { viewport: { width: 900, height: 800 } });
  await page.getByText('Instagram').waitFor();
  server.send({ type: 'status', status: { platform: 'instagram', state: 'needs_auth' } });
  await page.getByText('Вход не выполнен').waitFor();
  const row = page.locator('.dock-connection', { hasText: 'Instagram' });
  // The first child is skipped. The range measures the name's text itself, since its element's box
  // may be larger or smaller than the words. `toJSON` turns the rectangles into plain objects that
  // can leave the page.
  const [name, state] = await row.evaluate(({ children: [, name, state] }) => {
    const typed = document.createRange();
    typed.selectNodeContents(name!);
    return [typed, state!].map(part => part.getBoundingClientRect().toJSON() as DOMRect);
  });
  // Both layouts pass: the state to the right of the name, or on a line below it.
  expect(name!.right <= state!.left || name!.bottom <= state!.top).toBe(true);
});

test('a webhook that fails says so, and a deleted one is linked nowhere', async () => {
  settings.triggers.actions = [
    { id: 'a', name: 'Wheel', enabled: true, method: 'GET', url: 'http://localhost/', body: '' },
  ];
  // `trigger` points at the entry in `triggerTypes` and `actionIds` at the webhook above. Deleting
  // that webhook must leave this event in place without its link.
  settings.triggers.events = [
    { id: 'e', active: true, user: 'any', trigger: 'tiktok_gift_min', params: {}, actionIds: ['a'] },
  ];
  // The page is expected to add this `error` text to its own message, so both parts are checked
  // together.
  server.answer('POST /api/triggers/test', () => ({
    status: 502,
    body: { error: "The website can't be reached." },
  }));
  const page = await browser.open(`${server.address}/?view=docks&only=triggers`);
  await page.getByText('any → Wheel').waitFor();
  await page.getByRole('button', { name: 'Fire now with fake data' }).click();
  await page.getByText("Could not run the test: The website can't be reached.").waitFor();

  await page.getByRole('button', { name: 'Delete', exact: true }).first().click();
  // The first click only arms the button and changes its name; this second one deletes.
  await page.getByRole('button', { name: 'Click again to delete this webhook' }).click();
  await page.getByText('no webhook linked: click to pick one').waitFor();
  await page.getByText('No webhooks yet.').waitFor();
});
