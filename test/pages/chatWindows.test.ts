/*
 * Drives the chat windows, the dashboard and the settings page in a real browser and checks both
 * what they show and what they ask of the server. Each test gets a fresh server, which greets
 * every socket with the current `settings` and `recentChat`. A test therefore prepares these
 * before it opens a page, then sends lines with `say` and reads back saved changes with `edits`.
 * Where the page's clock or a browser feature has to be replaced, the tab starts blank and goes to
 * its address afterwards.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Edit } from '#shared/settings/edits.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { pass, stopClock } from '../clock.ts';
import { heard } from '../heard.ts';
import { openTab, unfold } from './openTab.ts';
import { type ServedPages, servePages } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;
let settings: Settings;
/**
 * Read anew for each socket, so a new value given during a test is what the page gets when it
 * reconnects.
 */
let recentChat: ShownMessage[];

beforeAll(async () => {
  browser = await startBrowser();
});
afterAll(() => browser.stop());
beforeEach(async () => {
  server = await servePages();
  // A deep copy, because tests change nested fields in place and would otherwise change the
  // defaults for those after them.
  settings = structuredClone(DEFAULTS.settings);
  recentChat = [];
  server.onSocket(socket =>
    socket.send(
      JSON.stringify({ type: 'hello', buildId: 'one', config: { settings, recentChat, recentChatAfter: 0 } }),
    ),
  );
});
afterEach(() => server.stop());

/**
 * Not reset between tests, so each line made by `line` has a higher number than the one before.
 */
let lastNumber = 0;
/**
 * The text serves as the message id too, so a removal can name a line by its words. `fields` comes
 * last and can replace anything.
 */
const line = (text: string, fields: object = {}) =>
  ({
    platform: 'twitch',
    user: 'Ann',
    userId: '7',
    messageId: text,
    _serverMsgId: ++lastNumber,
    text,
    ...fields,
  }) as ShownMessage;
/** What the page has saved so far. */
const edits = () =>
  server.requests
    .filter(({ method }) => method === 'PATCH')
    .flatMap(({ body }) => (body as { edits: Edit[] }).edits);
const say = (...messages: ShownMessage[]) => {
  for (const message of messages) server.send({ type: 'chat', message });
};

test('ten gifted subs are one card beside the chat, which stays whole after a lost connection', async () => {
  recentChat = [line('before')];
  const page = await browser.open(`${server.address}/?view=vrchat`);
  const texts = () => page.locator('.row-words > div:last-child').allInnerTexts();
  await expect.poll(texts).toEqual(['before']);
  // `text: undefined` takes the text out again that `line` puts in.
  const gift = { kind: 'event', text: undefined, quantity: 10, value: '10x', user: 'Gwen' };
  // One gift of ten, followed by notices for two of those who received it. The notices may become
  // neither rows nor cards of their own, so there are three rows and a single card.
  say(
    line('slur'),
    line('', { ...gift, type: 'gift', eventClass: 'gift_sub' }),
    ...['Bob', 'Cid'].map(user =>
      line('', { kind: 'event', type: 'sub', eventClass: 'sub_gift_received', user }),
    ),
    line('now'),
  );
  await expect.poll(texts).toEqual(['before', 'slur', 'now']);
  const [card, ...others] = await page.locator('.gift-card').allInnerTexts();
  // Split at white space, because the line breaks in `innerText` depend on the layout.
  expect(card?.split(/\s+/)).toEqual(expect.arrayContaining(['Gwen', 'x10']));
  expect(others).toEqual([]);

  // `missed` was never sent live, and `slur` and `now` are not in the history. After the reconnect
  // the page has to show just what the server still has, so a line that went meanwhile doesn't
  // stay on screen.
  recentChat = [...recentChat, line('missed')];
  // Cuts the connection without a closing handshake, as a lost network would.
  for (const socket of server.sockets) socket.terminate();
  await expect.poll(texts).toEqual(['before', 'missed']);
  // What somebody paid to say is read, and a removal is told without the words.
  say(line('hi mum', { kind: 'event', type: 'superchat', value: '$5', platform: 'youtube', user: 'Sue' }));
  await expect.poll(texts).toEqual(['before', 'missed', 'hi mum']);
  await page.locator('.gift-card', { hasText: 'Sue' }).waitFor();
  // Whoever can't see the card hears it.
  await expect.poll(() => heard(page)).toContain('Sue sent a Super Chat $5: hi mum');
  // The id is the text of the line. The note about the removal comes last and doesn't repeat the
  // words.
  server.send({ type: 'chatRemove', platform: 'twitch', msgId: 'missed', userId: null, all: false });
  await expect.poll(texts).toEqual(['before', 'hi mum', 'A message was removed']);
});

test('whoever reads further back stays there, and sees how much is new', async () => {
  recentChat = Array.from({ length: 60 }, (_, index) => line(`line ${index}`));
  const page = await browser.open(`${server.address}/?view=desktopchat`);
  const list = page.getByRole('listbox');
  // Counts only if the whole row is inside the window, from top to bottom.
  const isSeen = (text: string) =>
    page.getByText(text, { exact: true }).evaluate(row => {
      const { top, bottom } = row.getBoundingClientRect();
      return top > 0 && bottom < innerHeight;
    });
  await expect.poll(() => isSeen('line 59')).toBe(true);
  say(line('newest'));
  await expect.poll(() => isSeen('newest')).toBe(true);
  // Resting fingers on a touchpad are no reading.
  await list.evaluate(box => box.scrollBy({ top: -8, behavior: 'instant' }));
  // The list is at 0 with the newest line and goes negative further back, so -8 is a nudge away
  // from the end.
  await expect.poll(() => list.evaluate(box => box.scrollTop)).toBe(-8);
  // Scroll events are delivered with a frame. Waiting for one lets the page notice the nudge
  // before the next line comes.
  await page.evaluate(() => new Promise(requestAnimationFrame));
  say(line('after the nudge'));
  await expect.poll(() => isSeen('after the nudge')).toBe(true);

  await list.hover();
  // Kept without `await`, so that the page is already listening when the wheel turns. `scrollend`
  // doesn't bubble up from an element, so the document has to catch it in the capture phase.
  const stillAgain = page.evaluate(
    () =>
      new Promise(resolve => document.addEventListener('scrollend', resolve, { capture: true, once: true })),
  );
  await page.mouse.wheel(0, -1200);
  await stillAgain;
  const jump = page.getByRole('button', { name: 'Jump to current' });
  await jump.waitFor();
  // The text at a fixed point of the window. If it is the same after 300 new lines, nothing has
  // moved under the reader.
  const read = await page.evaluate(() => document.elementFromPoint(80, 400)?.textContent);
  // A raid, more than the window keeps.
  say(...Array.from({ length: 300 }, (_, index) => line(`new ${index}`)));
  await expect.poll(() => jump.innerText()).toContain('99+');
  expect(await page.evaluate(() => document.elementFromPoint(80, 400)?.textContent)).toBe(read);
  await jump.click();
  await expect.poll(() => isSeen('new 299')).toBe(true);
  await jump.waitFor({ state: 'detached' });

  // Nothing moves a text away that somebody marks, until they are done with it.
  await page.getByText('new 299', { exact: true }).evaluate(row => getSelection()!.selectAllChildren(row));
  // Nobody has scrolled here: the selection alone stops the list from following, and the button
  // appears.
  await jump.waitFor();
  say(...Array.from({ length: 30 }, (_, index) => line(`later ${index}`)));
  await expect.poll(() => jump.innerText()).toContain('30');
  expect(await isSeen('new 299')).toBe(true);
  await jump.click();
  await expect.poll(() => isSeen('later 29')).toBe(true);
  await jump.waitFor({ state: 'detached' });
});

test('a line that had no room while its time ran doesn’t come back, and a chosen one stays', async () => {
  const look = { scrollbackEnabled: false, maxVisible: 4, messageDurationMs: 5000 };
  Object.assign(settings.desktopChatOverlay, look);
  const page = await browser.open('about:blank');
  // Has to come before the page loads, so that the page never sees the real clock.
  await stopClock(page);
  await page.goto(`${server.address}/?view=desktopchat`);
  // A page draws with its clock.
  const texts = async () => {
    // Each look moves the page's time on by 20 ms, so polling uses up a little of the 5 seconds
    // that a line lasts.
    await pass(page, 20);
    return page.locator('.row-words > div:last-child').allInnerTexts();
  };
  // Lines sent before the socket is there would not reach the page.
  await expect.poll(() => server.sockets.size).toBe(1);
  say(...Array.from({ length: 12 }, (_, index) => line(`line ${index}`)));
  await expect.poll(texts).toEqual(['line 8', 'line 9', 'line 10', 'line 11']);
  // The streamer is busy with this one.
  await page.getByText('line 9').click();
  say(...Array.from({ length: 4 }, (_, index) => line(`later ${index}`)));
  // The chosen line stays in addition to the four that there is room for.
  await expect.poll(texts).toEqual(['line 9', 'later 0', 'later 1', 'later 2', 'later 3']);
  await pass(page, 5100);
  expect(await texts()).toEqual(['line 9']);
  await page.getByRole('button', { name: 'Close' }).click();
  expect(await texts()).toEqual([]);
});

test('a refused ban is told where it was pressed, and a deleted line goes', async () => {
  recentChat = [line('spoiler'), line('rude')];
  let refuses = true;
  // `refuses` is read at each request, so the test can let the second ban through.
  server.answer('POST /api/mod/ban', () =>
    refuses ? { status: 403, body: { error: 'You are no moderator here.' } } : { body: { ok: true } },
  );
  const page = await browser.open(`${server.address}/?view=vrchat`);
  const bar = page.getByRole('region', { name: 'Moderation' });
  // For the streamer's eyes alone: nobody has removed it.
  await page.getByText('spoiler').click();
  await bar.getByRole('button', { name: 'Hide locally' }).click();
  await bar.waitFor({ state: 'detached' });
  // Only `rude` is left: a line hidden locally leaves no note that it was removed.
  await expect
    .poll(() => page.getByRole('option').allInnerTexts())
    .toEqual([expect.stringContaining('rude')]);

  // By keyboard one goes on in the list, with the next line.
  say(line('noise'));
  const options = page.getByRole('option');
  // The keys count from the newest line, so `noise` has to be there before the first press.
  await options.nth(1).waitFor();
  // The first press chooses `noise`, the second `rude`.
  await page.getByRole('listbox').press('ArrowUp');
  await page.getByRole('listbox').press('ArrowUp');
  await bar.getByText('rude').waitFor();
  await page.keyboard.press('Escape');
  // Escape ended the choice, so a single press starts at the newest line again. `noise` is hidden,
  // and the bar goes on to `rude` by itself.
  await page.getByRole('listbox').press('ArrowUp');
  await bar.getByRole('button', { name: 'Hide locally' }).press('Enter');
  await bar.getByText('rude').waitFor();
  // The button that was pressed belonged to the hidden line. Focus has to be back in the list, or
  // the arrow keys would no longer work there.
  expect(await page.evaluate(() => document.activeElement?.role)).toBe('listbox');
  await bar.getByRole('button', { name: 'Hide locally' }).press('Escape');
  await bar.waitFor({ state: 'detached' });

  await page.getByText('rude').click();
  // A ban takes two presses, the second to confirm.
  const ban = async () => {
    await bar.getByRole('button', { name: 'Ban user' }).click();
    await bar.getByRole('button', { name: 'confirm' }).click();
  };
  await ban();
  // The bar stays open with the answer of the server, so the ban can be tried again from the same
  // place.
  await bar.getByText('You are no moderator here.').waitFor();
  refuses = false;
  await ban();
  await bar.waitFor({ state: 'detached' });
  // Unlike hiding, a ban leaves a note in place of the line.
  await expect
    .poll(() => page.getByRole('option').allInnerTexts())
    .toEqual([expect.stringContaining('removed')]);
  expect(server.asked('/api/mod/ban')[0]?.body).toMatchObject({
    platform: 'twitch',
    userId: '7',
    user: 'Ann',
  });

  // Somebody else may be faster.
  say(line('late'));
  await options.nth(1).waitFor();
  await page.getByRole('listbox').press('ArrowUp');
  // Focus is inside the bar when somebody else's removal takes the bar away. It has to return to
  // the list instead of getting lost with the button.
  await bar.getByRole('button', { name: 'Mute 5m' }).focus();
  server.send({ type: 'chatRemove', platform: 'twitch', msgId: 'late', userId: null, all: false });
  await bar.waitFor({ state: 'detached' });
  await expect.poll(() => page.evaluate(() => document.activeElement?.role)).toBe('listbox');
});

test('a double click on the newest lines, whose place the buttons take, presses none of them', async () => {
  recentChat = Array.from({ length: 40 }, (_, index) => line(`word ${index}`));
  const page = await browser.open(`${server.address}/?view=desktopchat`);
  const bar = page.getByRole('region', { name: 'Moderation' });
  // The first click opens the bar and the second lands at the same point, where a button may be by
  // then. Three lines are tried, since each could lie under another button.
  for (const text of ['word 39', 'word 38', 'word 37']) {
    await page.getByText(text).dblclick();
    await bar.getByText(text).waitFor();
    await page.keyboard.press('Escape');
    await bar.waitFor({ state: 'detached' });
  }
  expect(server.requests.filter(({ path }) => path.startsWith('/api/mod/'))).toEqual([]);
});

test('the window over the game takes clicks for its gear alone, and saves what is changed there', async () => {
  const page = await browser.open(`${server.address}/?view=vrchat&desktop=1&ct=1`);
  // Each state the page has told the server so far, in order. An extra message would show up as an
  // extra entry.
  const told = () =>
    server.asked('/api/vr/interactive').map(({ body }) => (body as { interactive: boolean }).interactive);
  const gear = page.getByRole('button', { name: 'VR overlay controls' });
  await gear.hover();
  await expect.poll(told).toEqual([true]);
  await gear.click();
  await page.getByRole('switch', { name: 'Avatars' }).click();
  // Only the path that was changed is sent, not the whole section.
  await expect.poll(edits).toEqual([{ at: ['vrChatOverlay', 'showAvatar'], to: false }]);
  await page.mouse.move(20, 700);
  await expect.poll(told).toEqual([true, false]);
  // The system has the pointer over the handle, and the page hears only that it left.
  await gear.hover();
  await expect.poll(told).toEqual([true, false, true]);
  const handle = (await page.locator('.drag-handle').boundingBox())!;
  // The point is 9 pixels inside the handle, so although the event says that the pointer left, it
  // is still over the controls. The page may not tell the server `false` for it.
  await page.evaluate(
    ({ x, y }) =>
      document.documentElement.dispatchEvent(
        new PointerEvent('pointerleave', { clientX: x + 9, clientY: y + 9 }),
      ),
    handle,
  );
  await page.getByRole('button', { name: 'Close VR overlay window' }).hover();
  await page.mouse.move(20, 600);
  // The `false` at the end comes from the real move away. Had the event at the handle been taken
  // for one, there would be more entries.
  await expect.poll(told).toEqual([true, false, true, false]);
});

/**
 * Gives each platform the same 12 viewers.
 */
const liveOn = (...platforms: string[]) => ({
  stream: { phase: 'live' },
  platforms: Object.fromEntries(
    platforms.map(platform => [platform, { live: true, viewerCount: 12, startedAt: 1, source: 'connector' }]),
  ),
  session: { active: true, startedAt: 1 },
  viewers: {},
});

test('a panel that is switched on is there at once, though a new window has them folded away', async () => {
  const page = await browser.open(`${server.address}/?view=vrchat&desktop=1`);
  await page.getByRole('button', { name: 'VR overlay controls' }).click();
  await page.getByRole('switch', { name: 'Watchers' }).click();
  await page.getByText('No active streams yet.').waitFor();
  // These never say who is there, and Instagram not even how many.
  const platforms = ['youtube', 'rumble', 'instagram'];
  platforms.forEach((platform, index) => {
    const message = { platform, user: `Zoe on ${platform}`, text: 'hi', _serverMsgId: 900 + index };
    server.send({ type: 'chat', message });
  });
  server.send({ type: 'liveState', liveState: liveOn(...platforms) });
  const panels = page.locator('.side-panels');
  for (const platform of platforms) await panels.getByText(`Zoe on ${platform}`).waitFor();
  // Two counts for three platforms: `liveOn` gives Instagram a number as well, and the panel has
  // to leave it out.
  expect(await panels.locator('.viewer-count').count()).toBe(2);
});

test('a type of event is off for one platform, and a group of quick commands keeps its name until it has another', async () => {
  settings.vrChatOverlay.showQuickCommands = true;
  // An installed copy doesn't offer the chat windows yet.
  const app = { version: '1.0.0', packaged: false, sandbox: false };
  // Answers with the same `settings` object that the greeting sends, so the change above counts in
  // both.
  server.answer('GET /api/config', () => ({ body: { app, settings } }));
  const page = await browser.open(server.address);
  await openTab(page, 'vrFilters');
  await unfold(page);
  await page.getByRole('button', { name: 'Raid', exact: true }).click();
  // The title tells both the state and what a click does, so finding it also proves that Kick was
  // included before.
  await page.getByTitle('Kick: included: click to exclude').click();
  await page.getByText('hidden on Kick').waitFor();

  const name = page.getByRole('textbox', { name: 'Category name' }).first();
  // Empties the field on the way to the new name, as somebody does who retypes it.
  await name.fill('');
  await name.fill('Speech');
  await name.press('Enter');
  // The two edits may come in either order and among others.
  await expect.poll(edits).toEqual(
    expect.arrayContaining([
      { at: ['vrChatOverlay', 'eventTypesByPlatform'], to: { kick: { raid: false } } },
      { at: ['vrChatOverlay', 'quickCommands', 'categories', 'tts', 'name'], to: 'Speech' },
    ]),
  );

  // Written out as text it is larger than what the settings keep.
  await page.getByRole('button', { name: 'SKIP', exact: true }).click();
  // The 204,800 spaces alone are more than the limit of 192 KB, which is 196,608 bytes.
  const buffer = Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg">${' '.repeat(200 * 1024)}</svg>`);
  const image = { name: 'big.svg', mimeType: 'image/svg+xml', buffer };
  await page.locator('.quick-inspector input[type=file]').setInputFiles(image);
  await page.getByText('That picture is too large. The limit is 192 KB.').waitFor();
});

test('the dashboard connects with the name that was just typed, and says what went wrong', async () => {
  // Keeps what the server did in the order it happened.
  const order: string[] = [];
  server.answer('POST /api/connections', async ({ body }) => {
    order.push(JSON.stringify(body));
    // A press on "Go" comes while the name is still on its way.
    await new Promise(setImmediate);
    // Noted one turn of the event loop after the request came. A page that connected without
    // waiting for the answer could get its `connect` in before this.
    order.push('saved');
    const { kick } = body as Pick<typeof DEFAULTS.connections, 'kick'>;
    return { body: { ok: true, connections: { ...DEFAULTS.connections, kick } } };
  });
  server.answer('POST /api/connect/kick', ({ body }) => {
    order.push((body as { action: string }).action);
    return { status: 502, body: { error: 'Kick has no such channel.' } };
  });
  const page = await browser.open(`${server.address}/?view=dashboard`);
  const kick = page.getByRole('listitem').filter({ hasText: 'Kick' });
  const go = kick.getByRole('button', { name: 'Go' });
  await go.waitFor();
  expect(await go.isDisabled()).toBe(true);
  // A whole address with a space at its end. Both what is saved and what the field shows
  // afterwards have to be the bare `maple`.
  await kick.getByRole('textbox').fill('https://kick.com/maple ');
  await go.click();
  await page.getByText('Kick has no such channel.').waitFor();
  expect(order).toEqual(['{"kick":{"channel":"maple"}}', 'saved', 'connect']);
  expect(await kick.getByRole('textbox').inputValue()).toBe('maple');

  await page.getByText('No live streams yet.').waitFor();
  server.send({ type: 'liveState', liveState: liveOn('rumble') });
  await page.getByText('12 viewers').waitFor();
});

test('the dashboard can be read as a dock inside OBS too', async () => {
  const page = await browser.open('about:blank');
  // OBS gives its browser pages this object. An empty one is enough to look like OBS from inside
  // the page.
  await page.addInitScript('globalThis.obsstudio = {}');
  await page.goto(`${server.address}/?view=dashboard`);
  const title = page.getByRole('heading', { name: 'Quick commands' });
  // Black is what a page without the app's looks has.
  expect(await title.evaluate(one => getComputedStyle(one).color)).not.toBe('rgb(0, 0, 0)');
});

test('the chime rings once for each viewer who joins after it was switched on, and for nothing else', async () => {
  Object.assign(settings.vrChatOverlay, { sidePanelsCollapsed: false, showTiktokJoins: true });
  const page = await browser.open('about:blank');
  await page.addInitScript(() => {
    // A real device may take more than a moment to open, and the chime is dropped then.
    const level = { setValueAtTime() {}, exponentialRampToValueAtTime() {} };
    // One object plays both the oscillator and the gain. `connect` returns what it was given, as
    // the real one does, so that calls can be chained.
    const node = { frequency: {}, gain: level, connect: (next: object) => next, start() {}, stop() {} };
    const counted = { rung: 0 };
    class AudioContext {
      state = 'running';
      currentTime = 0;
      destination = {};
      createGain = () => node;
      close = async () => {};
      createOscillator() {
        counted.rung++;
        return node;
      }
    }
    // Put in place before the page's own scripts run, so they find this class instead of the real
    // one. `counted` is shared the same way, for `rung` to read.
    Object.assign(globalThis, { AudioContext, counted });
  });
  await page.goto(`${server.address}/?view=vrchat`);
  const rung = () =>
    page.evaluate(() => (globalThis as unknown as { counted: { rung: number } }).counted.rung);
  // Sends the whole list each time, newest first: the times are 0, -1, -2 and so on. Ann's time
  // therefore moves back as others join, and that may not make her count as new.
  const join = (...users: string[]) =>
    server.send({
      type: 'tiktokStats',
      stats: {
        totalLikes: 0,
        totalJoins: 0,
        top: [],
        topGifts: [],
        viewers: [],
        recentLiker: null,
        serverNow: 1,
        recentJoins: users.map((user, index) => ({ user, avatarUrl: null, joinedAt: -index, badges: [] })),
      },
    });
  await page.getByText('Waiting for joins').waitFor();
  join('Ann');
  await page.getByText('Ann').waitFor();
  // Ann is already on the list when the chime is switched on, so she never rings.
  await page.getByRole('button', { name: 'Enable join chime' }).click();
  await page.getByRole('button', { name: 'Mute join chime' }).waitFor();
  say(line('hi'));
  join('Bob', 'Ann');
  await page.getByText('Bob').waitFor();
  // The same list once more. Bob has rung already, so the count stays at 1.
  join('Bob', 'Ann');
  await expect.poll(rung).toBe(1);
  // Only Cid is new among the three, which makes it 2.
  join('Cid', 'Bob', 'Ann');
  await expect.poll(rung).toBe(2);
});
