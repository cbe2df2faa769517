/*
 * Drives the overlay pages in a real browser and checks what a viewer would see: rows, alerts, the
 * speech pill and the music list. A test opens an address with `open`, sends settings with `save`
 * and lines with `say`, then polls the page until it has caught up, because everything reaches it
 * over a socket. One browser lasts for the whole run, while each test gets a server of its own.
 * `open` returns only after the page's socket is there, so it comes before anything is sent.
 */
import type { Locator } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { CHAT_STYLE_IDS } from '#shared/chatStyleIds.ts';
import type { ChatLine } from '#shared/records.ts';
import { DEFAULTS, type Settings, type SettingsPatch } from '#shared/settings/index.ts';
import { isObject, type Members } from '#shared/settings/rules.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { cutTexts, NARROW } from './narrow.ts';
import { type ServedPages, servePages } from './serve.ts';

let browser: TestBrowser;
/**
 * Replaced before each test. The helpers below read it when they are called, so they reach the
 * server of the running test.
 */
let server: ServedPages;

beforeAll(async () => {
  browser = await startBrowser();
});
afterAll(() => browser.stop());
beforeEach(async () => {
  server = await servePages();
});
afterEach(() => server.stop());

/** The server always sends its sections whole. */
const save = (patch: SettingsPatch) => {
  // A copy, so that the assignments below leave the shared defaults alone. Each call starts from
  // the defaults again: what an earlier `save` changed is undone unless the new patch repeats it.
  const settings: Members = { ...DEFAULTS.settings };
  // An object is laid over its default section one level deep. `{ tts: { tiktok } }` keeps the
  // other fields of `tts` but replaces `tiktok` whole, so a caller has to spread the default
  // `tiktok` itself.
  for (const [name, value] of Object.entries(patch))
    settings[name] = isObject(value) ? { ...(settings[name] as object), ...value } : value;
  server.send({ type: 'settings', settings });
};
/**
 * `more` is spread last, so it can add fields or replace any of those given here, the time
 * included.
 */
const say = (user: string, text: string, more: Partial<ChatLine> = {}) =>
  server.send({
    type: 'chat',
    message: { user, platform: 'twitch', text, timestamp: Date.now(), ...more },
  });

/**
 * The next socket is asked for before the page opens, because the page may connect while it still
 * loads. Asked for afterwards, that connection could be missed and the wait would not end.
 */
async function open(address: string) {
  const connected = server.nextSocket();
  const page = await browser.open(server.address + address);
  await connected;
  return page;
}

/**
 * Whether a row has been drawn again since the last call. React keeps at each element the properties that it was drawn
 * with, and they are another object each time, even when nothing in them differs.
 */
const wasRedrawn = (row: Locator) =>
  row.evaluate(element => {
    // The mark is kept on the element, so it lasts as long as React keeps that element. Before the
    // first call `before` is the DOM's own method, which differs from any props, so that call
    // returns true and only sets the mark.
    const drawn = element as unknown as Record<string, unknown>;
    // React ends this property's name with a random suffix, so it is looked up by its beginning.
    const source = drawn[Object.keys(drawn).find(name => name.startsWith('__reactProps'))!];
    const isNew = drawn.before !== source;
    drawn.before = source;
    return isNew;
  });

test('a row keeps its entrance when the next one comes, and notices only what changes its look', async () => {
  const page = await open('/?obs=1');
  save({ chatStyle: 'aurora' });
  say('ada', 'first');
  const first = page.locator('.chat-row', { hasText: 'first' });
  await first.waitFor();
  say('bob', 'second');
  await page.locator('.chat-row', { hasText: 'second' }).waitFor();
  expect(await first.getAttribute('class')).toContain('cs-fresh');

  // Sets the mark; the answer is of no interest. The settings sent next arrive as new objects with
  // one more muted name, but nothing in them changes how the first row looks.
  await wasRedrawn(first);
  save({ chatStyle: 'aurora', mutedUsers: ['nobody'], keywords: [...DEFAULTS.settings.keywords] });
  // Sent before `third`, so once `third` is on the page this line has had its turn too. The 3 rows
  // counted are those of ada, bob and cat.
  say('nobody', 'hidden');
  say('cat', 'third');
  await page.locator('.chat-row', { hasText: 'third' }).waitFor();
  expect(await page.locator('.chat-row').count()).toBe(3);
  expect(await wasRedrawn(first)).toBe(false);
  save({ chatStyle: 'neon' });
  await expect.poll(() => page.locator('.cs-neon').count()).toBe(3);
});

test('no letter of a text that appears one by one gets lost in its neighbour', async () => {
  const page = await open('/?obs=1');
  save({ chatStyle: 'quest' });
  // Fonts may join `fl`, `ff`, `fi` and `ffi` into a single glyph. If that happened across the
  // elements, one letter would be drawn by its neighbour and have next to no width of its own,
  // which the minimum below would show.
  say('ada', 'fly off, final affiliate');
  const letters = page.locator('.chat-unit');
  await letters.first().waitFor();
  const widths = await letters.evaluateAll(all => all.map(letter => letter.getBoundingClientRect().width));
  // Spaces are in no `.chat-unit`, so the letters join up without them.
  expect((await letters.allTextContents()).join('')).toBe('flyoff,finalaffiliate');
  expect(Math.min(...widths)).toBeGreaterThan(1);
});

test('nobody covers the game with a line of emoji', async () => {
  const page = await open('/?obs=1');
  save({ chatStyle: 'petal' });
  say('ada', '🔥'.repeat(3));
  say('bob', '🔥'.repeat(250));
  const heights = () =>
    page.locator('.chat-row').evaluateAll(rows => rows.map(row => row.getBoundingClientRect().height));
  await expect.poll(async () => (await heights()).length).toBe(2);
  // Both lines are nothing but emoji, yet a single row may have this look, so the length of a line
  // counts too.
  expect(await page.locator('.cs-emotes').count()).toBe(1);
  // Rows stand in order of arrival, so index 1 is the line of 250 emoji.
  expect((await heights())[1]).toBeLessThan(300);
});

test('an emote whose picture is lost is named inside its circle', async () => {
  const page = await open('/?obs=1');
  save({ animateMessages: false });
  say('ada', 'catJAMMING', { fragments: [{ type: 'emote', text: 'catJAMMING', url: '/gone.png' }] });
  // `offsetWidth` is the width in the layout, which transforms don't change. The elements come in
  // document order, so the circle is before the name that lies inside it.
  const widths = () =>
    page
      .locator('.emote-circle, .lost-emote')
      .evaluateAll(parts => parts.map(part => (part as HTMLElement).offsetWidth));
  // The name takes the picture's place only after loading has failed, so there is just one element
  // at first.
  await expect.poll(widths).toHaveLength(2);
  const [circle, name] = await widths();
  expect(name).toBeLessThan(circle!);
});

test('a source as small as OBS makes it shows the newest line, and the game behind it', async () => {
  const page = await open('/?show=1');
  await page.setViewportSize({ width: 800, height: 600 });
  // Even an empty patch sends the defaults in full.
  save({});
  for (let line = 1; line <= 8; line++) say(`viewer${line}`, `line ${line}`);
  const newest = page.getByText('line 8');
  await newest.waitFor();
  // It may still move in.
  await expect.poll(() => newest.evaluate(line => line.getBoundingClientRect().bottom)).toBeLessThan(600);
  // Fully transparent. OBS lays the page over the game, and any colour on the body would cover it.
  expect(await page.evaluate(() => getComputedStyle(document.body).backgroundColor)).toBe('rgba(0, 0, 0, 0)');
});

test('in a chat box the newest alerts and the newest lines stand apart', async () => {
  const page = await open('/?obs=1');
  await page.setViewportSize({ width: 400, height: 700 });
  // Alerts last a minute, so that none of the eight runs out while the places are measured.
  save({ eventDisplayMode: 'overlay', alertDuration: 60_000 });
  for (let count = 1; count <= 8; count++) {
    const follow = { kind: 'event', type: 'follow', platform: 'twitch', user: `fan${count}` } as const;
    server.send({ type: 'chat', message: follow });
    say(`viewer${count}`, `line ${count}`);
  }
  await page.getByText('line 8').waitFor();
  // `getByText` ignores case for a plain string, so `FAN8` finds `fan8` in whatever case the alert
  // writes it.
  const rows = [page.getByText('FAN8'), page.locator('.overlay-chat'), page.getByText('line 8')];
  // The alert has to end above the top of the chat without being pushed out of the window, and the
  // last line has to lie wholly between that top and the window's lower edge at 700.
  const areApart = async () => {
    const [alert, chat, line] = await Promise.all(rows.map(async row => (await row.boundingBox())!));
    const isAbove = alert!.y > 0 && alert!.y + alert!.height < chat!.y;
    return isAbove && line!.y > chat!.y && line!.y + line!.height < 700;
  };
  await expect.poll(areApart).toBe(true);
});

test('a row that left while chat rushed by does not come back to leave again', async () => {
  const page = await open('/?obs=1');
  const now = Date.now();
  // From here on the page's `Date.now()` stands still, while its timers go on running.
  await page.clock.setFixedTime(now);
  save({ chatStyle: 'retro', maxMessages: 6, exitAnimateDuration: 40_000 });
  for (let line = 1; line <= 7; line++) say(`viewer${line}`, `line ${line}`);
  const rows = () => page.locator('.chat-row .cs-text').allTextContents();
  await expect.poll(async () => (await rows()).at(-1)).toBe('line 7');
  await page.clock.setFixedTime(now + 5100);
  say('late', 'calm again');
  await expect.poll(async () => (await rows()).at(-1)).toBe('calm again');
  expect(await rows()).not.toContain('line 1');
});

test('a name may be missing, and in a chat box supporters and what they gave can be read in every style', async () => {
  const page = await open('/?obs=1');
  await page.setViewportSize(NARROW);
  // Ninety letters without a place to break, the worst case for a narrow box.
  const user = 'a'.repeat(90);
  save({});
  server.send({ type: 'chat', message: { platform: 'twitch', text: 'nameless' } as ChatLine });
  await page.getByText('nameless').waitFor();
  say(user, 'hello');
  const happen = (type: string, name: string, value: string) =>
    server.send({ type: 'chat', message: { kind: 'event', type, platform: 'twitch', user: name, value } });
  happen('superchat', 'maplemod', '$100.00');
  happen('superchat', user, '¥1,000,000');
  happen('reward', user, 'Choose what I play next, for as long as you like, and with whom');
  // Both events have to be drawn before the loop measures anything. A plain string matches part of
  // a text, so the beginning of the long one is enough.
  await page.getByText('_ ¥1,000,000').waitFor();
  await page.getByText('_ Choose what').waitFor();
  const tooWide: string[] = [];
  const cut: string[] = [];
  // The same rows are shown in one style after the other. Failures are collected instead of ending
  // the test, so one run names every style that is too wide or cuts a text.
  for (const chatStyle of CHAT_STYLE_IDS) {
    save({ chatStyle, events: { superchat: true, reward: true } });
    // Without this wait the style before could be measured under the new name.
    await page.locator(`.cs-leave-${chatStyle}`).waitFor();
    const extra = await page.locator('.chat-rows').evaluate(rows => rows.scrollWidth - rows.clientWidth);
    // Decorations and moving rows may reach into the margin.
    if (extra > 24) tooWide.push(`${chatStyle} ${extra}`);
    cut.push(...(await cutTexts(page)).map(text => `${chatStyle} ${text}`));
  }
  expect(tooWide).toEqual([]);
  expect(cut).toEqual([]);
});

test('what happened stays on its plate in the narrowest source', async () => {
  const page = await open('/?obs=1');
  await page.setViewportSize({ width: 320, height: 700 });
  save({});
  const gift = { type: 'gift', platform: 'youtube', giftName: 'Membership', repeatCount: 5 } as const;
  server.send({ type: 'chat', message: { kind: 'event', user: 'Ann', ...gift } });
  const words = page.getByText('GIFT MEMBERSHIPS');
  // A range measures the words themselves, where the element's box could be wider than they are.
  // The result is the distance from their right edge to that of the parent, and it is negative if
  // they stick out.
  const room = () =>
    words.evaluate(one => {
      const range = document.createRange();
      range.selectNodeContents(one);
      return one.parentElement!.getBoundingClientRect().right - range.getBoundingClientRect().right;
    });
  await expect.poll(room).toBeGreaterThan(10);
});

test('a translation stands in the place of its line, and is censored like it and its sender', async () => {
  const page = await open('/?obs=1');
  const rules = [{ from: 'darn', to: 'oh' }];
  save({
    translation: { enabled: true, target: 'en' },
    censor: {
      enabled: true,
      mode: 'replace',
      activePresetId: 'own',
      presets: [{ id: 'own', name: '', builtin: false, rules }],
    },
  });
  say('Darn_ada', 'maldita sea', { translation: { translated: 'Darn it', sourceLang: 'es' } });
  // `textContent` takes in the whole body, so the exact match also shows that `maldita sea` is
  // gone. The rule is in lower case, and its replacement takes over the capital of `Darn`.
  await expect.poll(() => page.locator('.chat-body').textContent()).toBe('AOh it');
  expect(await page.locator('.name-pill').textContent()).toBe('Oh_ada');
});

test('the speech pill says "OFF" for a moment, then leaves until speech is on', async () => {
  const page = await open('/?obs=tts');
  const { tiktok } = DEFAULTS.settings.tts;
  const speech = (enabled: boolean, offDelayMs = 300) =>
    save({ ttsPill: { offDelayMs, showWhenOff: true }, tts: { tiktok: { ...tiktok!, enabled } } });
  const pill = page.locator('.tts-pill');
  // With a delay of a minute the word can't be missed. The call after it cuts the delay to 300 ms,
  // and the pill has to leave.
  speech(false, 60_000);
  await pill.getByText('OFF').waitFor();
  speech(false);
  await pill.waitFor({ state: 'detached' });
  speech(true);
  await expect.poll(() => pill.textContent()).toBe('TTSFOLLOWERS');
  speech(false);
  await pill.waitFor({ state: 'detached' });
});

test('the next track moves up without a second entrance, and a long pause hides the music', async () => {
  const page = await open('/?obs=nowplaying&musicProfile=old');
  // As an earlier version stored it, which knew fewer settings.
  const nowPlaying = { hideWhenPausedDelayMs: 300 } as Settings['nowPlaying'];
  // The address picks this profile by its id.
  save({ musicProfiles: [{ id: 'old', label: '', nowPlaying }] });
  const track = (id: string) => ({
    id,
    name: `Song ${id}`,
    artist: 'Band',
    albumArt: null,
    durationMs: 60_000,
  });
  const play = (current: string, queue: string[], isPlaying = true) =>
    server.send({
      type: 'nowplaying',
      nowplaying: { current: { ...track(current), isPlaying, progressMs: 0 }, queue: queue.map(track) },
    });
  const shown = () => page.locator('.music-title').allTextContents();

  play('a', ['b', 'c', 'd']);
  // The current song and the first two of the queue. There is room for three, so `d` waits.
  await expect.poll(shown).toEqual(['Song a', 'Song b', 'Song c']);
  // Marks the rows there are now. An element that React keeps still has the mark afterwards, and a
  // new one lacks it.
  await page.evaluate(() => {
    for (const row of document.querySelectorAll('.row-motion')) row.setAttribute('data-seen', '');
  });
  play('b', ['c', 'd']);
  await expect.poll(shown).toEqual(['Song b', 'Song c', 'Song d']);
  // `b` and `c` moved up in their old elements. Only `d` is new, so only `d` may make an entrance.
  expect(await page.locator('[data-seen] .music-title').allTextContents()).toEqual(['Song b', 'Song c']);
  play('b', ['c', 'd'], false);
  await expect.poll(shown).toEqual([]);
  play('b', ['c', 'd']);
  await expect.poll(shown).toHaveLength(3);
});

test('a long title is read from its beginning, on whichever side that is', async () => {
  const page = await open('/?obs=nowplaying');
  save({});
  const startOf = async (name: string) => {
    const track = { id: name, name, artist: '', albumArt: null, durationMs: 60_000 };
    const current = { ...track, isPlaying: true, progressMs: 0 };
    server.send({ type: 'nowplaying', nowplaying: { current, queue: [] } });
    // Empty until the title has an animation, which the poll waits for.
    const frames = () =>
      page
        .locator('.marquee > span', { hasText: name })
        .evaluate(title => (title.getAnimations()[0]?.effect as KeyframeEffect)?.getKeyframes() ?? []);
    await expect.poll(frames).not.toEqual([]);
    return (await frames())[0]!.transform;
  };
  // A text from left to right starts unshifted. Hebrew begins at its right end, so there the first
  // keyframe has to be shifted to the left to bring that end into view.
  expect(await startOf('A song whose title is long '.repeat(2))).toBe('none');
  expect(await startOf('שיר ששמו ארוך מאוד '.repeat(3))).toMatch(/^translateX\(-/);
});
