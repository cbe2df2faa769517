/*
 * Checks the stream overlays in a browser against a server whose answers and frames each test
 * writes itself, and the pages that edit them. Server and settings are made anew for each test,
 * while the browser is shared. A test first puts its settings and answers in place, then opens a
 * page, whose socket is greeted with those settings; later changes go out through `server.send`.
 * In overlays from `openOverlay` the timers move by `pass`, while CSS animations keep the
 * browser's own time. The last tests start the app itself instead and compare the page with what
 * the app has saved.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { StreamTimerView } from '#shared/contract/timers.ts';
import { type Goal, goal } from '#shared/settings/goals.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { timer } from '#shared/settings/timers.ts';
import { startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { pass, stopClock } from '../clock.ts';
import { heard } from '../heard.ts';
import { cutTexts, NARROW } from './narrow.ts';
import { openTab } from './openTab.ts';
import { type ServedPages, servePages } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;
let settings: Settings;

beforeAll(async () => {
  browser = await startBrowser();
});
afterAll(() => browser.stop());
beforeEach(async () => {
  server = await servePages();
  // Tests write into nested groups such as `goals.items`. A shallow copy would carry that into
  // `DEFAULTS`, and so into the tests that follow.
  settings = structuredClone(DEFAULTS.settings);
  // The greeting is put together when a socket opens, so it holds whatever `settings` is by then,
  // also after a reconnect.
  server.onSocket(socket =>
    socket.send(JSON.stringify({ type: 'hello', buildId: 'one', config: { settings } })),
  );
});
afterEach(() => server.stop());

/** An overlay as OBS has it, with a clock that stands still. */
async function openOverlay(view: string) {
  // The clock has to stand still before the overlay's own scripts run, so a blank page comes
  // first.
  const page = await browser.open('about:blank');
  await stopClock(page);
  await page.goto(`${server.address}/?view=${view}`);
  return page;
}
/**
 * This doesn't wait: with no match it gives an empty list, which tests use to see that something
 * is gone. Poll it where the page may still be drawing.
 */
const text = (page: Page, selector: string) => page.locator(selector).allInnerTexts();

/**
 * One short of its target, so a single step reaches it.
 */
const followers: Goal = { ...goal.defaults, id: 'g1', title: 'Followers', target: 10, current: 9 };

test('a goal that starts over as it is reached is seen full first', async () => {
  settings.goals.items = [followers];
  const page = await openOverlay('goals');
  const counts = () => text(page, '.goal-counts');
  await expect.poll(counts).toEqual(['9 / 10']);
  // Both frames leave back to back: 10 fills the goal and 0 starts it over. An overlay that simply
  // drew the newest would never show 10.
  for (const current of [10, 0]) server.send({ type: 'goalUpdate', goal: { ...followers, current } });
  await page.locator('[data-celebrates]').waitFor();
  await pass(page, 1000);
  // One second in, the full count still stands although 0 has long arrived. After three more it
  // has given way, so the hold ends between 1 and 4 seconds.
  expect(await counts()).toEqual(['10 / 10']);
  await pass(page, 3000);
  expect(await counts()).toEqual(['0 / 10']);
});

test('what changed while a connection was lost is on stream as soon as it is back', async () => {
  const now = Date.now();
  const soon: StreamTimerView = {
    ...timer.defaults,
    id: 't1',
    serverNow: now,
    state: 'running',
    endsAt: now + 60_000,
  };
  const vote = { id: 'p', status: 'active', question: 'Next?', endsAt: null, options: [], totalVotes: 0 };
  // The answers below read `timers` and `chatPoll` at each request, so assigning them anew changes
  // what the next request gets.
  let timers = [soon];
  let chatPoll: object | null = vote;
  const { enabled, overlay } = settings.timers;
  server.answer('GET /api/timers', () => ({
    body: { ok: true, enabled, overlay, items: timers, serverNow: Date.now() },
  }));
  server.answer('GET /api/polls', () => ({
    body: { ok: true, chatPoll, twitchPoll: null, twitchPrediction: null },
  }));
  const [clock, polls] = await Promise.all([openOverlay('timer'), openOverlay('poll')]);
  await clock.locator('.timer-clock').waitFor();
  await polls.getByText('Next?').waitFor();

  // No frame tells of these changes. The overlays can learn of them just by asking again once they
  // are connected.
  timers = [{ ...soon, state: 'paused', remainingMs: 30_000 }];
  chatPoll = null;
  for (const socket of server.sockets) socket.terminate();
  // Each try moves the stopped clock by half a second, or a wait for reconnecting that is timed by
  // the page would never end. The 30,000 ms that remain are drawn as 00:30.
  await expect.poll(() => pass(clock, 500).then(() => text(clock, '.timer-clock'))).toEqual(['00:30']);
  await expect.poll(() => pass(polls, 500).then(() => text(polls, '.poll'))).toEqual([]);
});

test('an overlay whose first question failed starts with the next change', async () => {
  const [clock, list] = await Promise.all([openOverlay('timer'), openOverlay('eventlist')]);
  // Both first questions must have been asked before any answer is set. Otherwise the answers
  // below could still serve them, and nothing would have failed.
  await expect.poll(() => server.asked('/api/timers').length).toBe(1);
  await expect.poll(() => server.asked('/api/events/recent').length).toBe(1);
  const { enabled, overlay } = settings.timers;
  const paused: StreamTimerView = { ...timer.defaults, id: 't1', serverNow: 1, state: 'paused' };
  server.answer('GET /api/timers', () => ({
    body: { ok: true, enabled, overlay, items: [{ ...paused, remainingMs: 30_000 }], serverNow: 1 },
  }));
  const follow = { eventClass: 'follow', platform: 'twitch', user: 'Ann' };
  const kept = { ...follow, id: 'a', at: 0, quantity: 1, money: null, detail: '' };
  server.answer('GET /api/events/recent', () => ({ body: { ok: true, events: [kept] } }));
  // The frames go out again with each try, as one sent before a socket is open is lost. Repeated
  // follows may add rows, so the list is checked with `arrayContaining`, while the timer has to
  // stay a single one.
  const shown = () => {
    server.send({ type: 'timerUpdate', timer: { ...paused, remainingMs: 30_000 } });
    server.send({ type: 'chat', message: { ...follow, kind: 'event', type: 'follow' } });
    return Promise.all([text(clock, '.timer-clock'), text(list, '.event-row .viewer-name')]);
  };
  await expect.poll(shown).toEqual([['00:30'], expect.arrayContaining(['Ann'])]);
});

test('a source that OBS hides measures nothing, and fits its words once it is seen', async () => {
  server.answer('GET /api/labels', () => ({ body: { ok: true, labels: { latestFollow: 'Ann' } } }));
  const page = await browser.open('about:blank');
  // An init script runs before the page's own scripts, but just from the next navigation on.
  // `writable` is needed because a property defined this way is read-only by default, and the
  // assignment further down would throw.
  await page.addInitScript(() => Object.defineProperty(document, 'hidden', { value: true, writable: true }));
  await page.goto(`${server.address}/?view=labels`);
  const label = page.locator('.label').first();
  // The default is to wait until it is visible, which a hidden source need not be.
  await label.waitFor({ state: 'attached' });
  const longest = () => label.evaluate((one: HTMLElement) => one.style.getPropertyValue('--longest'));
  // A custom property that isn't set reads as an empty string, so nothing has been measured yet.
  expect(await longest()).toBe('');
  // Changing the property tells nobody. A browser would fire the event along with it, so it is
  // sent by hand.
  await page.evaluate(() => {
    Object.assign(document, { hidden: false });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  // `Number('')` is 0, so a property that is still unset keeps this polling.
  await expect.poll(async () => Number(await longest())).toBeGreaterThan(0);
});

test('the wheel shows who has won, spins again from there, and leaves', async () => {
  const page = await openOverlay('wheel');
  // It turns by the browser's own clock, and would come to rest while a busy PC looks.
  await page.addStyleTag({ content: '.wheel-turn { animation-play-state: paused !important }' });
  // A spin that is sent before the overlay is connected would reach nobody.
  await expect.poll(() => server.sockets.size).toBe(1);
  const spin = (spinId: string, winnerIndex: number) =>
    server.send({
      type: 'wheelSpin',
      spinId,
      winnerIndex,
      durationMs: 6000,
      items: ['Sing', 'Dance'].map(label => ({ label, weight: 1, color: '' })),
    });
  const winner = () => text(page, '.wheel-winner');
  /** Who has won once the wheel has been brought to rest. */
  async function rested() {
    // `finish` takes a paused animation to its end too, so it works in spite of the added style.
    // It throws on one that repeats for ever.
    await page.evaluate(() => {
      for (const movement of document.getAnimations()) movement.finish();
    });
    return winner();
  }
  spin('one', 1);
  await page.locator('.wheel').waitFor();
  // However late a busy PC draws it: nobody hears who has won while it turns.
  await pass(page, 6500);
  // 6500 ms is more than the 6000 ms that the spin lasts. An overlay that went by the duration
  // instead of the wheel's rest would name the winner here.
  expect(await winner()).toEqual([]);
  await expect.poll(rested).toEqual(['🎉 Dance']);
  expect(await text(page, '.wheel-name')).toEqual(['Dance']);
  spin('two', 0);
  // A new spin has to take the last winner away before it has one of its own.
  await expect.poll(winner).toEqual([]);
  const from = () => page.locator('.wheel-turn').evaluate(turn => turn.style.getPropertyValue('--from'));
  // 1890 is 5 × 360 + 90: the second spin starts from the angle at which the first came to rest,
  // and not from 0, which would make the wheel jump.
  await expect.poll(from).toBe('1890deg');
  await expect.poll(rested).toEqual(['🎉 Sing']);
  // A long name stays inside a small source.
  await page.setViewportSize({ width: 300, height: 300 });
  // The words are added to the drawn pill directly, so no further spin is needed to get a long
  // name.
  await page.locator('.wheel-winner').evaluate(pill => pill.append(' a song that all of us know by heart'));
  const pillEnd = () =>
    page.locator('.wheel-winner').evaluate(pill => Math.round(pill.getBoundingClientRect().bottom));
  // In a source 300 high this leaves 8 pixels below the pill, however many lines the words take.
  await expect.poll(pillEnd).toBe(292);
  await pass(page, 6500);
  // Counted in the document, so a wheel that is merely invisible would not pass.
  await expect.poll(() => page.locator('.wheel').count()).toBe(0);
});

test('the pill of the tips is as wide as each of them', async () => {
  // Two tips of very different length: a width kept from the first would cut the second.
  settings.carrouselOverlay.tips = ['Hi', 'Follow, so you never miss a stream'];
  settings.carrouselOverlay.fontSize = 20;
  const page = await openOverlay('carrousel');
  const tip = page.locator('.tip-box');
  // Compares the width that was set on the box with what its words take up. `parseFloat` drops the
  // unit, and an unset width becomes NaN, for which the comparison is false.
  const isWhole = () =>
    tip.evaluate(box => parseFloat(box.style.width) >= box.querySelector('span')!.offsetWidth);
  await tip.filter({ hasText: 'Hi' }).waitFor();
  // Seven seconds on the stopped clock bring the next tip.
  await pass(page, 7000);
  await tip.filter({ hasText: 'Follow' }).waitFor();
  await expect.poll(isWhole).toBe(true);
  settings.carrouselOverlay.fontSize = 40;
  server.send({ type: 'settings', settings });
  // Waits for the new size to be drawn. Before that, the old width around the old words would pass
  // the next check at once.
  await page.locator('.tip-box .tip-pill[style*="font-size: 40px"]').waitFor();
  await expect.poll(isWhole).toBe(true);
});

test('a link in a tip stays whole, also once it is measured anew in its own font', async () => {
  Object.assign(settings.carrouselOverlay, {
    tips: ['Join our Discord: discord.gg/pixelpenny'],
    fontSize: 40,
  });
  const page = await openOverlay('carrousel');
  await page.setViewportSize({ width: 400, height: 300 });
  // Counts the lines that the link runs over: a range has a rectangle for each line it touches,
  // and those on one line share their top. Tops of 40 and 88 would give 2, a link that is whole
  // gives 1.
  const linesOfLink = () =>
    page.locator('.tip-box .fitted:not(.measured)').evaluate(box => {
      // The offsets of a range count characters only inside a text node, so the tip's words have
      // to be the first child.
      const words = box.firstChild!;
      const link = document.createRange();
      link.setStart(words, words.textContent!.indexOf('discord.gg'));
      link.setEnd(words, words.textContent!.length);
      return new Set([...link.getClientRects()].map(({ top }) => Math.round(top))).size;
    });
  await expect.poll(linesOfLink).toBe(1);
  // The browser fires this event when fonts have finished loading. Sent by hand, it causes the new
  // measuring without a font to wait for.
  await page.evaluate(() => document.fonts.dispatchEvent(new Event('loadingdone')));
  expect(await linesOfLink()).toBe(1);
});

test('the time in a tip changes with the minute, and an odd name takes no overlay off the stream', async () => {
  settings.carrouselOverlay.tips = ['It is {time}'];
  const page = await browser.open('about:blank');
  // Months count from 0, so this is January, at 20:14:50. The ten seconds passed below end exactly
  // on the next minute.
  await stopClock(page, new Date(2026, 0, 5, 20, 14, 50).getTime());
  await page.goto(`${server.address}/?view=carrousel`);
  const tip = () => page.locator('.tip-box').innerText();
  await expect.poll(tip).toBe('It is 20:14');
  await pass(page, 10_000);
  expect(await tip()).toBe('It is 20:15');

  const joins = await openOverlay('tiktokjoins');
  const join = { kind: 'event', type: 'join', platform: 'tiktok' };
  await expect
    .poll(() => {
      // One name is an object and one a number. The number is sent last, so it is drawn only if
      // the object before it did not bring the overlay down.
      for (const user of [{ nickname: 'Ann' }, 42]) server.send({ type: 'chat', message: { ...join, user } });
      return text(joins, '.join .viewer-name');
    })
    .toEqual(expect.arrayContaining(['42']));
});

test('an event that had no room in the list comes up as soon as there is some', async () => {
  const events = ['follow', 'cheer', 'raid'].map(eventClass => ({
    id: eventClass,
    at: 0,
    platform: 'twitch',
    quantity: 1,
    money: null,
    detail: '',
    eventClass,
    user: eventClass,
  }));
  server.answer('GET /api/events/recent', () => ({ body: { ok: true, events } }));
  // Three events for two rows: the raid is known to the overlay but has no place yet.
  settings.eventList.max = 2;
  const page = await openOverlay('eventlist');
  const users = () => text(page, '.event-row .viewer-name');
  await expect.poll(users).toEqual(['follow', 'cheer']);
  // Hiding follows frees a row. No event is sent again, so the raid must come from what the
  // overlay kept beyond its rows.
  settings.eventList.types.follow = false;
  server.send({ type: 'settings', settings });
  await expect.poll(users).toEqual(['cheer', 'raid']);
  // Bad words come as the names of followers and raiders too.
  const rules = [{ from: 'raid', to: '' }];
  // `activePresetId` picks the preset by this id, so both are set together. The censored name
  // changes to stars, while its row stays in place.
  const presets = [{ id: 'own', name: '', builtin: false, rules }];
  Object.assign(settings.censor, { enabled: true, activePresetId: 'own', presets });
  server.send({ type: 'settings', settings });
  await expect.poll(users).toEqual(['cheer', '****']);
});

test('a label makes its entrance for news, but a counter that never rests can be read', async () => {
  // The same shape serves as the body of the answer and as part of the frame.
  const label = (latestFollow: string) => ({ labels: { latestFollow } });
  server.answer('GET /api/labels', () => ({ body: label('to A') }));
  const page = await openOverlay('labels');
  await page.getByText('to A').waitFor();
  // The entrance of the first text has to be over, or the listener added next could count it as
  // news.
  await expect.poll(() => page.evaluate(() => document.getAnimations().length)).toBe(0);
  // The title serves as a log that can be read from outside: each animation that starts adds the
  // last letter of its element's text, so 'to B' adds 'B'. The event bubbles, so listening on the
  // body is enough.
  await page.evaluate(() => {
    document.title = '';
    document.body.addEventListener('animationstart', ({ target }) => {
      document.title += (target as HTMLElement).textContent!.at(-1);
    });
  });
  const change = async (value: string) => {
    server.send({ type: 'labelsUpdate', ...label(value) });
    // Waiting for the text makes sure that each change was drawn before the next one is sent.
    await page.getByText(value).waitFor();
  };
  await pass(page, 3000);
  await change('to B');
  await expect.poll(() => page.title()).toBe('B');
  // C follows B with no time passed on the page's clock, so its text changes without an entrance.
  // D comes after three quiet seconds and gets one again, which makes the log 'BD'.
  await change('to C');
  await pass(page, 3000);
  await change('to D');
  await expect.poll(() => page.title()).toBe('BD');
});

test('in a narrow source every amount and every short name can be read', async () => {
  settings.goals.items = [
    { ...followers, title: 'New camera', type: 'donations', target: 1_000_000, current: 123_456.78 },
  ];
  // Sixty letters without a space give a line no place to break. This name stands next to a short
  // one, which has to stay readable.
  const long = 'a'.repeat(60);
  const events = ['Maple', long].map((user, id) => ({
    id: String(id),
    at: 0,
    platform: 'youtube',
    eventClass: 'superchat',
    quantity: 1,
    detail: '',
    user,
    money: { value: 1_000_000, unit: 'currency', currency: 'JPY' },
  }));
  server.answer('GET /api/events/recent', () => ({ body: { ok: true, events } }));
  const labels = { latestDonation: 'MapleModerator ($1,000,000.00)' };
  server.answer('GET /api/labels', () => ({ body: { labels } }));
  // Each view comes with the selector that shows it has something drawn. Cut texts are looked for
  // only after that, as an empty overlay has none.
  for (const [view, selector] of [
    ['goals', '.goal'],
    ['labels', '.label'],
    ['eventlist', '.event-row'],
    ['tiktokjoins', '.join'],
  ] as const) {
    const page = await openOverlay(view);
    await page.setViewportSize(NARROW);
    await expect.poll(() => server.sockets.size).toBeGreaterThan(0);
    const join = { kind: 'event', type: 'join', platform: 'tiktok' };
    await expect
      .poll(async () => {
        // Joins come by frame alone, so they are sent with each try until a row is there. Goals
        // come from the settings, labels and the event list from the answers above.
        for (const user of ['Maple', long]) server.send({ type: 'chat', message: { ...join, user } });
        return page.locator(selector).count();
      })
      .toBeGreaterThan(0);
    // A row that still slides in is cut at the edge.
    await expect.poll(() => cutTexts(page), { message: view }).toEqual([]);
    // Left open, its socket would satisfy the wait for a connection in the next round.
    await page.close();
  }
});

test('on the website a goal says where it stood when the app was last open, and offers no count to change', async () => {
  // Two hours in milliseconds, which the page shows as '2h ago'.
  const appClosed = { at: Date.now() - 2 * 3_600_000 };
  server.answer('GET /api/goals', () => ({
    body: { ...settings.goals, items: [followers], appClosed },
  }));
  const page = await browser.open(server.address);
  await openTab(page, 'goals');
  await page.getByText('9 so far when the app was last open, 2h ago').waitFor();
  await page.getByText('Waiting for app').waitFor();
  await page.getByRole('button', { name: 'Edit' }).click();
  await page.getByText('Target', { exact: true }).waitFor();
  // Both counts are read once, without polling. That works because the wait for 'Target' has shown
  // that the form is drawn.
  expect(await page.getByText('So far', { exact: true }).count()).toBe(0);
  expect(await page.getByRole('button', { name: 'Increase progress by 1' }).count()).toBe(0);
});

test('a goal shows what the app holds, and not what a late answer says', async () => {
  let items = [followers];
  const counted = (current: number): Goal => ({ ...followers, current });
  server.answer('GET /api/goals', () => ({ body: { ...settings.goals, items } }));
  // Three numbers tell the sources apart: 9 is the start, 30 is what the app holds and sends by
  // frame, and 10 is what the answer to the press says. The frame leaves before the answer, so a
  // page that believed whatever came last would show 10.
  server.answer('POST /api/goals/g1/adjust', () => {
    items = [counted(30)];
    server.send({ type: 'goalUpdate', goal: counted(30) });
    return { body: { ok: true, goal: counted(10) } };
  });
  const page = await browser.open(server.address);
  await openTab(page, 'goals');
  await page.getByRole('button', { name: 'Increase progress by 1' }).click();
  // Waits until the list was asked for again after the press, so that 30 is checked after that
  // question too.
  await expect.poll(() => server.asked('/api/goals').length).toBeGreaterThan(1);
  await expect.poll(() => text(page, '.item-value strong')).toEqual(['30']);
  // Whoever pressed it hears where it stands now.
  await expect.poll(() => heard(page)).toContainEqual(expect.stringMatching(/^30 of /));
});

test('a goal keeps what is typed and what viewers bring, whichever comes first', async () => {
  // This is the app with its own address and its own saved goals; `server` plays no part. The
  // `finally` stops it also when a check fails.
  const app = await startApp();
  try {
    const page = await browser.open(app.address);
    await openTab(page, 'goals');
    await page.getByRole('button', { name: 'Add goal' }).click();
    const title = page.getByRole('textbox', { name: 'Goal title' });
    // Typing goes on in the new goal.
    await expect.poll(() => title.evaluate(field => field === document.activeElement)).toBe(true);
    await title.fill('');
    const [made] = (await app.request('GET /api/goals')).items;
    const path = `/api/goals/${made!.id}/adjust`;
    // The title has 11 characters, spaces included, so there are 11 key presses and 11 additions
    // in turn. Either side could overwrite the other: a title saved with an old count, or a new
    // count drawn over the typing. A space has to be pressed by its key's name.
    for (const letter of 'Road to ten') {
      await title.press(letter === ' ' ? 'Space' : letter);
      await app.request('POST /api/goals/:id/adjust', { by: 1 }, path);
    }
    await expect
      .poll(async () =>
        (await app.request('GET /api/goals')).items.map(({ title, current }) => [title, current]),
      )
      .toEqual([['Road to ten', 11]]);
    expect(await title.inputValue()).toBe('Road to ten');
    await expect.poll(() => page.getByText('Reached', { exact: true }).count()).toBe(1);
    // The preview in the frame shows the same count, which may go past the target of 10.
    await expect.poll(() => page.frameLocator('iframe').locator('.goal-counts').innerText()).toBe('11 / 10');
  } finally {
    await app.stop();
  }
});

test('what a sub adds to a timer counts once it is typed whole', async () => {
  const app = await startApp();
  try {
    await app.request('POST /api/timers', {
      name: 'Subathon',
      addTime: { ...timer.defaults.addTime, enabled: true, sub: 300 },
    });
    const page = await browser.open(app.address);
    await openTab(page, 'timer');
    const card = page.getByRole('listitem').filter({ hasText: 'Subathon' });
    await card.getByRole('button', { name: 'Edit' }).click();
    const sub = page.getByRole('spinbutton', { name: 'Sub or resub' });
    await sub.fill('');
    // Asks the app and not the page, so it tells what is saved.
    const added = async () => (await app.request('GET /api/timers')).items[0]!.addTime.sub;
    const seen = [];
    // On the way to 500 the box holds 5 and 50, which are numbers as well. Saved at once, they
    // would count for any sub that came in meanwhile, so the 300 has to stand until Enter.
    for (const digit of '500') {
      await sub.press(digit);
      seen.push(await added());
    }
    expect(seen).toEqual([300, 300, 300]);
    await sub.press('Enter');
    await expect.poll(added).toBe(500);
  } finally {
    await app.stop();
  }
});

test('a label whose text was emptied has its usual words back', async () => {
  const app = await startApp();
  try {
    const page = await browser.open(app.address);
    await openTab(page, 'labels');
    const box = page.getByRole('textbox', { name: 'Latest follow text' });
    const saved = async () => (await app.request('GET /api/config')).settings.labels.templates.latestFollow;
    // A text of its own is saved first, so that the usual words can't simply be the ones that were
    // never changed.
    await box.fill('Hi {value}');
    await expect.poll(saved).toBe('Hi {value}');
    await box.fill('');
    await expect.poll(saved).toBe(DEFAULTS.settings.labels.templates.latestFollow);
  } finally {
    await app.stop();
  }
});
