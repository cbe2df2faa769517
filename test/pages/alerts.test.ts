/*
 * Drives the overlay pages in a real browser and checks which alerts, scenes and gift cards are on
 * screen, in what order they come and when they go. The browser is shared, while the server is new
 * for each test. A test first opens its page with openOverlay, which returns once the page's
 * sockets are connected, and then sends messages through say or server.send. Two kinds of time are
 * at work: pass moves the clock of the page, which otherwise stands still, while expect.poll waits
 * in real time until the page has drawn what is expected.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { sanitizeScenes } from '#shared/settings/customScenes.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { pass, stopClock } from '../clock.ts';
import { cutTexts, NARROW } from './narrow.ts';
import { type ServedPages, servePages } from './serve.ts';
import { event, type Message } from './studio.ts';

let browser: TestBrowser;
/**
 * Replaced before each test, so the helpers below read this variable when they are called and must
 * not keep a copy.
 */
let server: ServedPages;

beforeAll(async () => {
  browser = await startBrowser();
});
afterAll(() => browser.stop());
beforeEach(async () => {
  server = await servePages();
  // Answered for the whole file, because tests that turn ttsEnabled on make the page post here.
  // What was posted is read back with server.asked.
  server.answer('POST /api/alertbox/speak', () => ({ body: { ok: true } }));
});
afterEach(() => server.stop());

/**
 * Spread into each changed alertBoxOverlay, since openOverlay swaps whole sections of the settings
 * and does not merge inside them.
 */
const { alertBoxOverlay: BOX } = DEFAULTS.settings;

declare global {
  interface Window {
    /** How fast each sound was. */
    heard: number[];
    /** How many were ended before their time. */
    ended: number;
    /** Sound devices that the page has opened. */
    devices: AudioContext[];
  }
}

/** An overlay as OBS has it, with settings of its own and a clock that stands still. */
async function openOverlay(view: string, changes: Partial<Settings> = {}) {
  // A shallow merge: a section in changes replaces the default one entirely, so callers have to
  // bring the fields they want to keep.
  const settings = { ...DEFAULTS.settings, ...changes };
  // Each player of the page with all alerts has its own.
  let missing = view === 'alerts' ? 2 : 1;
  // The handler is in place before the page opens, so no connection is missed. It counts down as
  // sockets are greeted: "alerts" resolves at the second one, other views at the first. After a
  // reload the count drops below zero and resolves nothing more, but the new socket still gets its
  // hello and settings.
  const connected = new Promise<void>(resolve =>
    server.onSocket(socket => {
      socket.send(JSON.stringify({ type: 'hello', buildId: 'one', config: { settings } }));
      missing -= 1;
      if (missing === 0) resolve();
    }),
  );
  // The page starts out blank so that the script and the clock below are set before any code of
  // the overlay runs.
  const page = await browser.open('about:blank');
  // An init script runs again in every new document, so a reload sets the three records back to
  // empty.
  await page.addInitScript(() => {
    window.heard = [];
    window.ended = 0;
    window.devices = [];
    // The name after extends is evaluated before the assignment, so this still builds on the
    // browser's own AudioContext. The devices are real and their state can be read later.
    window.AudioContext = class extends AudioContext {
      constructor() {
        super();
        window.devices.push(this);
      }
    };
    // Notes the rate at the moment of starting and does not call the real method, so nothing
    // plays. No source reaches its end by itself either: window.ended counts calls to stop and
    // nothing else.
    AudioBufferSourceNode.prototype.start = function start() {
      window.heard.push(this.playbackRate.value);
    };
    AudioBufferSourceNode.prototype.stop = () => {
      window.ended += 1;
    };
  });
  // Has to come before goto, or timers that the page sets while loading would run on real time and
  // the milliseconds counted in the tests would be off.
  await stopClock(page);
  await page.goto(`${server.address}/?view=${view}`);
  await connected;
  return page;
}

/**
 * Sends one chat message per event, in the order given. Tests of the queue rely on that order.
 */
const say = (...messages: Message[]) => {
  for (const message of messages) server.send({ type: 'chat', message });
};
/**
 * Gives the titles of all cards on screen, so an empty list means no alert, and two alerts at once
 * would fail a comparison with one name.
 */
const title = (page: Page) => page.locator('.alert-title').allTextContents();

test('an alert sounds, speaks once and goes, and a cleared chat takes it away at once', async () => {
  const page = await openOverlay('alertbox', {
    alertBoxOverlay: { ...BOX, ttsEnabled: true, soundRate: 9 },
  });
  // A device that is held takes time from the game, also while nothing happens.
  const devices = () => page.evaluate(() => window.devices.map(({ state }) => state));
  // A second without alerts, to show that merely opening the page opens no sound device.
  await pass(page, 1000);
  expect(await devices()).toEqual([]);
  // The like comes first and yet shows no title and is not spoken, so with these settings it takes
  // no turn. The soundRate of 9 set above is heard as 2.
  say(event('like', { user: 'Liker' }), event('follow', { user: 'Ann', id: 7 }));
  await expect.poll(() => title(page)).toEqual(['Ann']);
  await expect.poll(() => page.evaluate(() => window.heard)).toEqual([2]);
  // Compares the whole list, so a second request for the same alert would fail. The key joins
  // platform, type and id of the event: twitch, follow and 7.
  await expect
    .poll(() => server.asked('/api/alertbox/speak').map(({ body }) => body))
    .toEqual([
      { text: 'Ann followed.', key: 'twitch|follow|7', platform: 'twitch', user: 'Ann', delayMs: 1200 },
    ]);

  say(event('follow', { user: 'Bob' }), event('follow', { user: 'Cyd' }));
  // Long enough for Ann's turn to end and Bob's to begin. Cyd is then still waiting, so the clear
  // has one alert to take off the screen and one to take out of the queue. The ten seconds after
  // it would have brought Cyd on.
  await pass(page, 7000);
  await expect.poll(() => title(page)).toEqual(['Bob']);
  server.send({ type: 'clear' });
  await expect.poll(() => title(page)).toEqual([]);
  await pass(page, 10_000);
  expect(await title(page)).toEqual([]);
  // The length is checked as well because every() is true for an empty list, which would pass even
  // if no device had been opened.
  await expect
    .poll(devices)
    .toSatisfy((all: string[]) => all.length > 0 && all.every(one => one === 'closed'));
});

test('the preview leaves real events to the source that sounds for them, and not its own tests', async () => {
  // The answer below reads this array at each request. Taking the last entry out later is
  // therefore enough to make the other source disappear for the page.
  const clients = [{ kind: 'alertbox', isPreview: true }, { kind: 'alerts' }];
  server.answer('GET /api/preflight/overlays', () => ({ body: { ok: true, clients } }));
  // With "replace" a new alert comes on at once, so the test need not wait for turns. The view
  // carries a second query parameter into the address and still counts as a page with one socket.
  const page = await openOverlay('alertbox&preview=1', { alertBoxOverlay: { ...BOX, whenBusy: 'replace' } });
  const sounds = () => page.evaluate(() => window.heard.length);
  const appears = (user: string) => expect.poll(() => title(page)).toEqual([user]);
  say(event('follow', { user: 'Ann' }));
  await appears('Ann');
  server.send({ type: 'previewChat', message: event('follow', { user: 'Test', previewOnly: true }) });
  await appears('Test');
  // Two alerts have appeared but one sound was started: Ann's stayed silent because the "alerts"
  // source is listed, while the test sent as previewChat sounded.
  await expect.poll(sounds).toBe(1);
  clients.pop();
  // Gives the page time to ask for the list again, in which it now finds just itself. Bob's alert
  // then sounds, which brings the count to 2.
  await pass(page, 3000);
  say(event('follow', { user: 'Bob' }));
  await appears('Bob');
  await expect.poll(sounds).toBe(2);
});

// The second column is how many sounds were stopped by the time the second alert has sounded: one
// when alerts queue, none when they replace each other.
test.each([
  ['queue', 1],
  ['replace', 0],
])('with "%s", the sound of the next alert ends that of %i', async (whenBusy, ended) => {
  const page = await openOverlay('alertbox', { alertBoxOverlay: { ...BOX, whenBusy } });
  const sounds = () => page.evaluate(() => [window.heard.length, window.ended]);
  say(event('follow', { user: 'Ann' }));
  await expect.poll(sounds).toEqual([1, 0]);
  say(event('follow', { user: 'Bob' }));
  // In the queue Bob has to wait for Ann's turn to end, and seven seconds cover that. With
  // "replace" he is on already and the wait changes nothing.
  await pass(page, 7000);
  await expect.poll(sounds).toEqual([2, ended]);
});

test('a GIF plays from its start in each alert', async () => {
  const look = { illustrationMode: 'custom', illustrationUrl: '/logos/kick.png' };
  const page = await openOverlay('alertbox', { alertBoxOverlay: { ...BOX, ...look } });
  // Reads the address while the card is up, then lets the turn run out, so that the next call
  // finds the picture of a new card. Both alerts use the same illustration, and still the two
  // addresses have to differ.
  const addressFor = async (user: string) => {
    say(event('follow', { user }));
    await expect.poll(() => title(page)).toEqual([user]);
    const address = await page.locator('img.alert-picture').getAttribute('src');
    await pass(page, 7000);
    return address;
  };
  // Browsers go on with a picture where the last one of its address stopped.
  expect(new Set([await addressFor('Ann'), await addressFor('Bob')]).size).toBe(2);
});

test('the picture of somebody else’s theme is asked for as one: control links answer no picture', async () => {
  const look = { illustrationMode: 'custom', illustrationUrl: '/api/actions/run/end' };
  const page = await openOverlay('alertbox', { alertBoxOverlay: { ...BOX, ...look } });
  // Starts listening before the alert is sent, since the request could otherwise be over before
  // anyone waits for it.
  const asked = page.waitForRequest(`**${look.illustrationUrl}`);
  say(event('follow', { user: 'Ann' }));
  expect((await (await asked).allHeaders()).accept).toMatch(/^image\//);
});

test('a scene grows with its source, text and all, and shows a letter for a picture that is gone', async () => {
  const elements = [
    { id: 'text', text: 'Hi {user}', fontSize: 48 },
    { id: 'face', type: 'avatar' },
  ];
  // Goes through sanitizeScenes because the sketch above has few of a scene's fields. The tests
  // use it wherever they need one.
  const scenes = sanitizeScenes([{ id: 'hi', elements }])!;
  const page = await openOverlay('customscenes', {
    customScenes: { ...DEFAULTS.settings.customScenes, scenes },
  });
  const eventContext = { user: 'Ann', platform: 'twitch', avatarUrl: '/gone.png' };
  server.send({ type: 'customScenePlay', sceneId: 'hi', playId: 'one', eventContext });
  // The avatar's address leads to no picture, so the first letter of the user's name takes its
  // place.
  await expect.poll(() => page.locator('.scene-avatar').textContent()).toBe('A');
  const letters = () => page.locator('.scene-text').evaluate(text => getComputedStyle(text).fontSize);
  // The font size follows the width: 48px at 1920, and 48 × 2560 / 1920 = 64px at 2560. The height
  // is kept at 16:9, so both sides grow alike.
  for (const [width, size] of [
    [1920, '48px'],
    [2560, '64px'],
  ] as const) {
    await page.setViewportSize({ width, height: (width * 9) / 16 });
    expect(await letters()).toBe(size);
  }
});

test('a picture that can no longer be loaded leaves no hole', async () => {
  const page = await openOverlay('alertbox', {
    alertBoxOverlay: { ...BOX, illustrationMode: 'custom', illustrationUrl: '/gone.png' },
  });
  say(event('follow', { user: 'Ann' }));
  // The title is awaited first, because "hidden" is also true of an element that does not exist
  // yet.
  await expect.poll(() => title(page)).toEqual(['Ann']);
  await page.locator('.alert-picture').waitFor({ state: 'hidden' });
});

test('on the page with all alerts each one keeps to its turn, however many there are', async () => {
  const page = await openOverlay('alerts', { alertBoxOverlay: { ...BOX, durationMs: 1000 } });
  // Alerts and scenes have a connection each.
  await expect.poll(() => server.sockets.size).toBe(2);
  say(...['Ann', 'Bob', 'Cyd', 'Dot', 'Eve'].map(user => event('follow', { user })));
  await expect.poll(() => title(page)).toEqual(['Ann']);
  // Turns begin every 1250 ms.
  await pass(page, 5100);
  // Eve is the fifth, so her turn runs from 4 × 1250 = 5000 ms to 6250 ms, and 5100 ms falls just
  // inside it. If the four changes before her lost a little more than 100 ms together, Dot would
  // still be up or the screen empty.
  expect(await title(page)).toEqual(['Eve']);
});

test.each(['alertbox', 'alerts'])(
  'what a moderator removes leaves "%s", on screen or waiting',
  async view => {
    const page = await openOverlay(view, { alertBoxOverlay: { ...BOX, durationMs: 3000 } });
    // Sets both a messageId and a userId, so that an alert can be removed by either.
    const resub = (user: string, messageId: string) =>
      say(event('resub', { user, userId: user, messageId, text: `by ${user}` }));
    for (const user of ['Ann', 'Bob', 'Cyd', 'Dot']) resub(user, `of ${user}`);
    await expect.poll(() => title(page)).toEqual(['Ann']);
    // Both ids are null here and each message below fills in one. Ann goes by her message while
    // she is on screen, Bob by his user id while he waits.
    const gone = { type: 'chatRemove', platform: 'twitch', msgId: null, userId: null, all: false };
    server.send({ ...gone, msgId: 'of Ann' });
    server.send({ ...gone, userId: 'Bob' });
    // A cleared chat takes no alerts along.
    server.send({ ...gone, all: true });
    await page.locator('.alert-card[data-exiting]').waitFor();
    // Longer than the 3000 ms of one alert and too short for two. Had Bob stayed in the queue, his
    // name would be found here and not Cyd's.
    await pass(page, 3300);
    await expect.poll(() => title(page)).toEqual(['Cyd']);
  },
);

test.each(['alertbox', 'alerts'])(
  'alerts that are switched off leave "%s", on screen or waiting, and the others stay',
  async view => {
    const page = await openOverlay(view, { alertBoxOverlay: { ...BOX, durationMs: 3000 } });
    const cheer = event('cheer', { user: 'Dot', money: { value: 5, unit: 'bits', currency: '', usd: 0.05 } });
    say(...['Ann', 'Bob', 'Cyd'].map(user => event('follow', { user })), cheer);
    await expect.poll(() => title(page)).toEqual(['Ann']);
    // Copies the default types and turns one off, so the cheer stays allowed. The page gets this
    // as a change of settings while it runs, without a reload.
    const eventTypes = { ...BOX.eventTypes, follow: false };
    server.send({ type: 'settings', settings: { alertBoxOverlay: { ...BOX, eventTypes } } });
    await page.locator('.alert-card[data-exiting]').waitFor();
    await pass(page, 3300);
    // Dot was sent last. Seeing her right after Ann shows that Bob and Cyd have left the queue.
    await expect.poll(() => title(page)).toEqual(['Dot']);
    await pass(page, 12_000);
    expect(await title(page)).toEqual([]);
  },
);

/**
 * A single scene called "hi" that writes the user's name, so a play for Ann reads "Hi Ann". Tests
 * start it by that id.
 */
const GREETING: Partial<Settings> = {
  customScenes: {
    ...DEFAULTS.settings.customScenes,
    scenes: sanitizeScenes([{ id: 'hi', elements: [{ id: 'text', text: 'Hi {user}' }] }])!,
  },
};

/** Ends when the alert on screen does, and the page with it. */
async function startAnew(page: Page) {
  // The page was greeted with build "one". Another buildId tells it that the app was started anew,
  // and it loads itself again once its alert is over. Call this while Ann is on screen.
  server.send({ type: 'hello', buildId: 'two', config: {} });
  // After 6400 ms Ann must still be there, and the 500 ms that follow take her past her end.
  // Changing how long an alert lasts by default means changing these numbers too.
  await pass(page, 6400);
  expect(await title(page)).toEqual(['Ann']);
  // It may be gone before it answers.
  await page.clock.runFor(500).catch(() => {});
}

test.each(['alertbox', 'alerts'])(
  'when the app is started anew, "%s" shows its alert to the end, and then what waits',
  async view => {
    const page = await openOverlay(view);
    say(...['Ann', 'Bob', 'Cyd'].map(user => event('follow', { user })));
    await expect.poll(() => title(page)).toEqual(['Ann']);
    // Nothing is sent again after this, so Bob and Cyd can come only from what was carried over
    // the reload.
    await startAnew(page);
    await expect.poll(() => title(page)).toEqual(['Bob']);
    await pass(page, 7500);
    expect(await title(page)).toEqual(['Cyd']);
  },
);

test.each(['alertbox', 'alerts'])(
  '"%s" stays while an app that was started anew has closed again, and loses nobody who comes then',
  async view => {
    const page = await openOverlay(view, { alertBoxOverlay: { ...BOX, whenBusy: 'replace' } });
    say(event('follow', { user: 'Ann' }));
    await expect.poll(() => title(page)).toEqual(['Ann']);
    // The page's own address now answers 503, as if the app had gone away again after its hello.
    server.trouble('/', { status: 503 });
    const asked = () => server.asked('/').length;
    // Counted before the new start, so that a higher number later proves that the page did ask for
    // itself while the app was down.
    const before = asked();
    await startAnew(page);
    await expect.poll(asked).toBeGreaterThan(before);
    // It has come back, and says hello before the page has asked for itself again.
    server.send({ type: 'hello', buildId: 'three', config: {} });
    // Bob comes in between: the old page knows that it has to reload and does not show him, yet he
    // must not be lost.
    say(event('follow', { user: 'Bob' }));
    await pass(page, 500);
    expect(await title(page)).toEqual([]);
    server.trouble('/', null);
    // Each round moves the page's clock by half a second until it has loaded the third build. The
    // call can fail while the page is being replaced, so its error is dropped and the next round
    // goes on.
    await expect
      .poll(async () => {
        await page.clock.runFor(500).catch(() => {});
        return page.url();
      })
      .toMatch(/_v=three/);
    await expect.poll(() => title(page)).toEqual(['Bob']);
  },
);

test('a scene that waits behind an alert is shown after a new start of the app, too', async () => {
  const page = await openOverlay('alerts', GREETING);
  say(event('follow', { user: 'Ann' }));
  await expect.poll(() => title(page)).toEqual(['Ann']);
  // Comes while Ann is on screen and so has to wait. It is sent once, which means that the
  // reloaded page must have kept it.
  server.send({ type: 'customScenePlay', sceneId: 'hi', playId: 'one', eventContext: { user: 'Bob' } });
  await startAnew(page);
  await expect.poll(() => page.locator('.scene').allTextContents()).toEqual(['Hi Bob']);
});

test('a scene and an alert that come together play one after the other', async () => {
  const page = await openOverlay('alerts', GREETING);
  const scene = () => page.locator('.scene').allTextContents();
  server.send({ type: 'customScenePlay', sceneId: 'hi', playId: 'one', eventContext: { user: 'Ann' } });
  await expect.poll(scene).toEqual(['Hi Ann']);
  say(event('follow', { user: 'Ann' }));
  // The change lies between 4900 and 5300 ms: at the first check the scene is alone on screen, at
  // the second the alert is. Both lists are compared each time, so an overlap or a gap at either
  // moment fails.
  await pass(page, 4900);
  expect([await scene(), await title(page)]).toEqual([['Hi Ann'], []]);
  await pass(page, 400);
  expect([await scene(), await title(page)]).toEqual([[], ['Ann']]);
});

test('scenes that are switched off hold up no alert, and none comes late once they are on again', async () => {
  const page = await openOverlay('alerts', GREETING);
  const scene = () => page.locator('.scene').allTextContents();
  function turn(enabled: boolean) {
    // Keeps the scenes and changes just the switch, so what disappears does so because of enabled
    // and not because the scene is unknown.
    const customScenes = { ...GREETING.customScenes, enabled };
    server.send({ type: 'settings', settings: { ...DEFAULTS.settings, customScenes } });
  }
  // Uses the name as playId, which makes each call a play of its own.
  const play = (user: string) =>
    server.send({ type: 'customScenePlay', sceneId: 'hi', playId: user, eventContext: { user } });
  ['Ann', 'Bob', 'Cyd'].forEach(play);
  await expect.poll(scene).toEqual(['Hi Ann']);
  turn(false);
  await expect.poll(scene).toEqual([]);
  play('Dot');
  say(event('follow', { user: 'Eve' }));
  // About as long as one scene lasts. If Bob and Cyd still held their turns, Eve would have to
  // wait far longer.
  await pass(page, 5300);
  await expect.poll(() => title(page)).toEqual(['Eve']);
  turn(true);
  await pass(page, 7500);
  expect([await scene(), await title(page)]).toEqual([[], []]);
  // Shows that scenes do run again. Without this, the empty screen before it could also mean that
  // they had stayed off.
  play('Fay');
  await expect.poll(scene).toEqual(['Hi Fay']);
});

test('once tests are locked, nothing made up is shown any more, and what viewers did is', async () => {
  const page = await openOverlay('alerts', GREETING);
  const scene = () => page.locator('.scene').allTextContents();
  // Alerts and scenes each have their own connection: whichever is faster would begin.
  say(event('follow', { user: 'One', simulated: true }));
  await expect.poll(() => title(page)).toEqual(['One']);
  say(event('follow', { user: 'Two', simulated: true }));
  const context = { user: 'Three', simulated: true };
  server.send({ type: 'customScenePlay', sceneId: 'hi', playId: 'three', eventContext: context });
  say(event('follow', { user: 'Ann' }));
  // Has to take One off the screen and Two and Three out of the queue, and leave Ann, whose event
  // is not marked as simulated.
  server.send({ type: 'clearTests' });
  await page.locator('.alert-card[data-exiting]').waitFor();
  // The turn of the first one.
  await pass(page, 6800);
  await expect.poll(() => title(page)).toEqual(['Ann']);
  // Ends Ann's turn. A scene for Three that had been queued behind her would show up now.
  await pass(page, 7000);
  expect([await scene(), await title(page)]).toEqual([[], []]);

  const gifts = await openOverlay('giftalert');
  const users = () => gifts.locator('.gift-user').allTextContents();
  const gift = (user: string, fields = {}) =>
    say(event('gift', { platform: 'tiktok', user, giftName: 'Rose', ...fields }));
  gift('Made up', { simulated: true });
  gift('Bea');
  await expect.poll(users).toEqual(['Made up', 'Bea']);
  server.send({ type: 'clearTests' });
  await expect.poll(users).toEqual(['Bea']);
});

test('the same gift again counts its card up and lets it stay', async () => {
  const page = await openOverlay('giftalert');
  // Gives one list of lines per card, so a whole card can be compared at once: letter, name, text,
  // amount, icon and count.
  const cards = () =>
    page
      .locator('.gift-card')
      .allInnerTexts()
      .then(texts => texts.map(text => text.split(/\n+/)));
  const rose = event('gift', {
    platform: 'tiktok',
    user: 'Ann',
    giftName: 'Rose',
    diamondCount: 1,
    repeatCount: 5,
  });
  // Three events but two cards: the follow gets none on this page.
  say(rose, event('follow', { user: 'Liz' }), event('sub', { user: 'Bob', value: 'T1', tier: '1000' }));
  await expect.poll(async () => (await cards()).length).toBe(2);
  await pass(page, 4000);
  // The same gift four seconds later joins the card that is there: 5 + 5 = 10 roses at one coin
  // each. Ann keeps her place above Bob.
  say(rose);
  await expect.poll(cards).toEqual([
    ['A', 'Ann', 'sent Rose', '10 coins · ~$0.14', '🎁', 'x10'],
    ['B', 'Bob', 'subscribed · Tier 1', 'Tier 1 · ~$4.99', '⭐', 'x1'],
  ]);
  // Seven seconds after the start Bob's card is gone, while Ann's was renewed at four seconds and
  // is three seconds old. Four more take hers away too.
  await pass(page, 3000);
  expect((await cards()).map(([, name]) => name)).toEqual(['Ann']);
  await pass(page, 4000);
  expect(await cards()).toEqual([]);
});

test('a name in capitals keeps to its line, however wide it is', async () => {
  const user = 'MMWWMMMMWWWWMMMMWWWW';
  const greeting = { id: 'hi', elements: [{ id: 'text', text: '{user}!', width: 300 }] };
  const alerts = await openOverlay('alertbox');
  const scenes = await openOverlay('customscenes', {
    customScenes: { ...DEFAULTS.settings.customScenes, scenes: sanitizeScenes([greeting])! },
  });
  say(event('follow', { user }));
  server.send({ type: 'customScenePlay', sceneId: 'hi', playId: 'one', eventContext: { user } });
  for (const words of [alerts.locator('.alert-title'), scenes.locator('.scene-text')]) {
    // A range over the contents gives one rectangle per line of text, so a name that wrapped would
    // give more than one.
    const lines = () =>
      words.evaluate(box => {
        const range = document.createRange();
        range.selectNodeContents(box);
        return range.getClientRects().length;
      });
    await expect.poll(lines).toBe(1);
  }
});

test('an Arabic message ends on the left, whatever stands above it', async () => {
  const page = await openOverlay('alertbox');
  say(event('resub', { user: 'Ann', text: 'شكرا لك!' }));
  // Takes the parts of the alert that set a direction of their own. The two above the message stay
  // left to right, and the message alone turns.
  const ways = page.locator('.alert-words [dir]');
  await expect
    .poll(() => ways.evaluateAll(all => all.map(one => getComputedStyle(one).direction)))
    .toEqual(['ltr', 'ltr', 'rtl']);
});

test('a platform keeps its letters on a Turkish page', async () => {
  const page = await openOverlay('alertbox');
  // In Turkish, CSS writes a small i in capitals as İ, which would make the platform read TWİTCH.
  await page.evaluate(() => document.documentElement.setAttribute('lang', 'tr'));
  say(event('follow'));
  // innerText gives the letters as CSS has transformed them, where textContent would give them as
  // they were written.
  expect(await page.locator('.alert-platform').innerText()).toBe('TWITCH');
});

test('a bad word is censored in a name too, which stays its own', async () => {
  const rules = ['darn', 'heck'].map(from => ({ from, to: '' }));
  const presets = [{ id: 'own', name: '', builtin: false, rules }];
  const face = { id: 'face', type: 'avatar', avatarPlatform: 'twitch' };
  const greeting = { id: 'hi', elements: [{ id: 'text', text: 'Hi {user}' }, face] };
  server.answer('GET /api/customscenes/avatar', () => ({ body: { url: null } }));
  const changed = {
    censor: { ...DEFAULTS.settings.censor, enabled: true, activePresetId: 'own', presets },
    customScenes: { ...DEFAULTS.settings.customScenes, scenes: sanitizeScenes([greeting])! },
    alertBoxOverlay: { ...BOX, ttsEnabled: true },
  };
  const alerts = await openOverlay('alertbox', changed);
  const gifts = await openOverlay('giftalert', changed);
  const scenes = await openOverlay('customscenes', changed);
  // Both names look the same once they are censored. The gift page must still show two cards, so
  // it has to tell people apart by the real name.
  say(event('sub', { user: 'Darn Ann' }), event('sub', { user: 'Heck Ann' }));
  server.send({ type: 'customScenePlay', sceneId: 'hi', playId: 'one', eventContext: { user: 'Darn Ann' } });
  await expect.poll(() => title(alerts)).toEqual(['**** Ann']);
  // A voice would spell the stars: the app censors what is said by itself.
  await expect
    .poll(() => server.asked('/api/alertbox/speak').map(({ body }) => (body as { text: string }).text))
    .toEqual(['Darn Ann subscribed.']);
  await expect.poll(() => gifts.locator('.gift-user').allTextContents()).toEqual(['**** Ann', '**** Ann']);
  await scenes.getByText('Hi **** Ann').waitFor();
  // The picture is looked up under the real name, because nobody is called by the stars.
  const asked = () => server.asked('/api/customscenes/avatar').map(({ query }) => query.get('username'));
  await expect.poll(asked).toEqual(['Darn Ann']);
});

test('a narrow source shows every name and amount', async () => {
  const amount = { value: '$1,250,000.00', platform: 'kofi', text: 'Love\n\n\nit' } as const;
  const long = { user: 'TheVeryLongStreamerName99', ...amount };
  const [alerts, gifts] = [await openOverlay('alertbox'), await openOverlay('giftalert')];
  for (const page of [alerts, gifts]) await page.setViewportSize(NARROW);
  // Both pages get the same two tips. The alert page shows the long name first, the gift page has
  // a card for each.
  say(event('kofi_tip', long), event('kofi_tip', { ...long, user: 'Ann' }));
  await expect.poll(() => title(alerts)).toEqual([long.user]);
  await expect.poll(() => gifts.locator('.gift-card').count()).toBe(2);
  for (const page of [alerts, gifts]) expect(await cutTexts(page)).toEqual([]);
  // Nobody covers the game with the line breaks of a tip.
  expect(await alerts.locator('.alert-message').innerText()).toMatch(/\n+Love it$/);

  // In a low one the picture gives way.
  await alerts.setViewportSize({ ...NARROW, height: 220 });
  // True when the card lies completely inside a window 220 pixels high. It is polled because the
  // layout settles some time after the change of size.
  const isWhole = async () => {
    const { y, height } = (await alerts.locator('.alert-card').boundingBox())!;
    return y >= 0 && y + height <= 220;
  };
  await expect.poll(isWhole).toBe(true);
});
