/*
 * Starts the app and a browser, changes the chat overlay's options on the settings page and reads
 * the results from the overlay page at its copied address. The helpers send chat lines to the app,
 * wait for the overlay to draw them and read one property of an element as a string. `tryOut` ties
 * them together: it applies a table's rows in order, then reloads the overlay and checks that the
 * results have lasted. The tests share one app, one settings page and the variable `source`, which
 * the helpers read at each call. Settings go back to their defaults before each test.
 */
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { type RunningApp, startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import {
  add,
  type Change,
  choose,
  color,
  flip,
  number,
  onNewLines,
  pick,
  press,
  type,
  uncheck,
} from './changes.ts';

// Every option of the chat overlay's pages, set where the streamer sets it, and seen where OBS shows it: at the
// address that the page of sources copies.

let app: RunningApp;
/**
 * Assigned in `beforeAll` and shared by the tests, as is the app; the settings page and the
 * overlay are both opened in this browser.
 */
let browser: TestBrowser;
let settings: Page;
/**
 * The overlay page that the helpers look at. The profile test points it at another page for a
 * while and has to put it back.
 */
let source: Page;

beforeAll(async () => {
  // App and browser don't depend on each other, so they start side by side; what follows needs
  // both.
  [app, browser] = await Promise.all([startApp(), startBrowser()]);
  // `openSource` reads the copied address back from the clipboard, which the browser allows only
  // with these permissions.
  settings = await browser.open(app.address, { permissions: ['clipboard-read', 'clipboard-write'] });
  await openTab('obsSources');
  source = await openSource('Chat overlay');
});
// The browser goes first, so its pages are closed before the app that serves them. With `?.` a
// failed start doesn't cause a second error here.
afterAll(async () => {
  await browser?.stop();
  await app?.stop();
});
// Sends the full set of defaults, since the app keeps running and would otherwise carry one test's
// settings into the next. Room for 20 messages is more than the sample chats need.
beforeEach(async () => {
  await app.request('POST /api/settings', { ...DEFAULTS.settings, maxMessages: 20 });
});

/**
 * Switches tabs with an event on the window instead of a click. The tab goes in as an argument
 * because the function runs inside the page, where variables of this file don't exist.
 */
const openTab = (tab: string) =>
  settings.evaluate(detail => window.dispatchEvent(new CustomEvent('sendaro:open-tab', { detail })), { tab });

/** Adds the source as the streamer does: with the address that the page copies. */
async function openSource(name: string) {
  const row = settings.getByRole('listitem').filter({ hasText: name });
  // `first` is needed because the row may hold several buttons that match 'Copy', and Playwright
  // refuses to click an ambiguous match.
  await row.getByRole('button', { name: 'Copy' }).first().click();
  const page = await browser.open(await settings.evaluate(() => navigator.clipboard.readText()));
  // Stands in for the translation service, which only names the language that it was asked for.
  await page.route('https://translate.googleapis.com/**', route => {
    // The `tl` parameter carries the target language. For French the answer is 'in fr', which is
    // why the translated row is expected to end in those words.
    const target = new URL(route.request().url()).searchParams.get('tl');
    // The overlay calls another origin here, so the reply needs the header that lets the page read
    // it.
    return route.fulfill({
      json: [[[`in ${target}`]], null, 'de'],
      headers: { 'access-control-allow-origin': '*' },
    });
  });
  return page;
}

/**
 * For polls: a change has to travel from the settings page through the app to the overlay, which
 * can take longer than Vitest's default of one second for a poll.
 */
const PATIENT = { timeout: 5000 };
/**
 * For whole tests, which go through many polls one after another.
 */
const SLOW = { timeout: 60_000 };

// What viewers see

const line = (user: string, text: string, fields: Partial<ChatLine> = {}): ChatLine => ({
  platform: 'twitch',
  user,
  text,
  ...fields,
});
/**
 * The given fields come last and win over the defaults, so `event('gift', { platform: 'tiktok' })`
 * is no longer a Twitch event but still comes from Fay.
 */
const event = (type: string, fields: Partial<PlatformEvent> = {}): PlatformEvent => ({
  kind: 'event',
  type,
  platform: 'twitch',
  user: 'Fay',
  ...fields,
});

/**
 * Each entry serves certain options. Ann's first line has keywords, a role, a badge and a channel
 * name; her second follows directly, so the two can be grouped, and its 80 characters exceed the
 * limit of 50. Bob's five emoji leave '+3' when two are allowed. Cyd sends a giant emote, and the
 * follow gives one event pill. The order matters, as `row(1)` and `row(2)` stand for Ann's lines.
 */
const CHAT = [
  line('Ann', 'wow nice 🔥 play', {
    role: 'mod',
    channelName: 'AnnTV',
    avatarUrl: '/logos/kick.png',
    badges: [{ url: '/logos/twitch.png', set_id: 'vip', id: '1' }],
  }),
  line('Ann', 'and again '.repeat(8)),
  line('Bob', '🔥🔥🔥🔥🔥'),
  line('Cyd', 'Kappa', {
    gigantify: true,
    fragments: [{ type: 'emote', text: 'Kappa', url: '/logos/kick.png' }],
  }),
  event('follow'),
];
/**
 * Bob and the redeem are there to be matched by 'bob' and 'Hydrate', which are written
 * differently; the joins belong to the two join switches.
 */
const HIDDEN_CHAT = [
  line('Bob', '🔥🔥'),
  event('reward', { rewardTitle: ' hydrate ' }),
  event('join', { platform: 'tiktok' }),
  event('join', { platform: 'instagram' }),
];
/**
 * Holds one word that the censor masks once enabled and one that has to be added first.
 */
const RUDE_CHAT = [line('Dan', 'what the hell, melon')];

/**
 * Puts a message into the chat through the app, so no streaming platform is involved.
 */
const say = (message: ChatLine | PlatformEvent) => app.request('POST /api/chat/inject', { message });

/** Empties the chat and fills it again, as calmly as lines need to make their entrance. */
async function fillChat(chat: readonly (ChatLine | PlatformEvent)[]) {
  await app.request('POST /api/chat/clear');
  // The old rows must be gone before new ones are sent, or they would be counted along with them.
  await expect.poll(() => source.locator('.row-motion').count(), PATIENT).toBe(0);
  await setTimeout(700);
  // Sending one at a time keeps the rows in the order of the array, on which selectors by row
  // number and `:last-child` rely.
  for (const message of chat) await say(message);
}

/** OBS starts anew. Before the page is drawn it hears no line. */
async function reloadSource() {
  await source.reload();
  // Playwright's reload waits for the page to load, which is not yet the overlay being drawn, so
  // its root element is awaited too.
  await source.locator('.overlay-page').waitFor();
}

/** A property of the first element that the selector finds; or its "class" or "text", or the "count" of all. */
type Look = readonly [selector: string, what: string];

/**
 * Selector and property are passed as arguments because the function runs in the page. The empty
 * defaults only satisfy the types, as a plain array doesn't promise two entries.
 */
const look = ([selector, what]: Look) =>
  source.evaluate(
    ([css = '', name = '']) => {
      const [first, ...others] = document.querySelectorAll<HTMLElement>(css);
      // Comes before the check for a missing element, so that no match counts as '0' and not as
      // 'nothing there'. Three matches give two others plus the first, '3'.
      if (name === 'count') return String(first ? others.length + 1 : 0);
      if (!first) return 'nothing there';
      if (name === 'class') return first.className;
      if (name === 'text') return first.textContent ?? '';
      // `getPropertyValue` also reads custom properties such as '--out', and gives an empty string
      // for a name it doesn't know.
      return getComputedStyle(first).getPropertyValue(name);
    },
    [selector, what],
  );

/**
 * `seen` is compared as an exact string, so even counts are written as '1' or '0'.
 */
type Option = readonly [change: Change, look: Look, seen: string];

/**
 * Counts from 1: `row(1, '.chat-avatar svg')` looks inside the first line of the chat.
 */
const row = (index: number, rest = '') => `.row-motion:nth-child(${index}) ${rest}`;
/**
 * Enough to find the message, since the censor's chat is a single line.
 */
const DAN = '[dir=auto]';
/**
 * Covers the three places a sign can take, so a change of place shows up as a change of class, and
 * no sign as 'nothing there'.
 */
const SIGN = '.bubble :is(.bubble-mark, .bubble-corner, .bubble-bar)';
/**
 * Pairs the label that is chosen with the id in the row's class; a new style needs an entry here
 * to be covered.
 */
const STYLES = {
  Petal: 'petal',
  Broadcast: 'broadcast',
  Clean: 'clean',
  Terminal: 'terminal',
  Neon: 'neon',
  Comic: 'comic',
  Frost: 'frost',
  'Sticky notes': 'sticky',
  Retro: 'retro',
  Aurora: 'aurora',
  Receipt: 'receipt',
  Captions: 'captions',
  Quest: 'quest',
};

/**
 * Compared with the whole computed list, so the fallback fonts and their order are part of what is
 * checked.
 */
const MONO =
  '"Space Mono Variable", "Space Mono", "Nunito Variable", "Noto Sans SC Variable", "Noto Sans JP Variable", "Noto Sans KR Variable", "Apple Color Emoji", "Segoe UI Emoji", "Noto Color Emoji", system-ui, sans-serif';

interface Case {
  tab: string;
  /**
   * When left out, `tryOut` sends `CHAT`.
   */
  chat?: readonly (ChatLine | PlatformEvent)[];
  /**
   * Applied from first to last without a reset in between, so a row may count on those above it.
   */
  options: readonly Option[];
}

/**
 * Each key names a test. Later rows see what earlier ones set: the background turns red with the
 * default opacity, 'color(srgb 1 0 0 / 0.95)', and opacity 40 then gives 0.4 on the same red. In
 * 'Events, where they stand' the mode is already 'Overlay' when the duration drops to 2000
 * milliseconds, so no pill stands in the chat, and the alert can vanish within the 5000 that a
 * poll waits. Adding ' NICE ' makes two keywords in Ann's line, and removing "wow" leaves one.
 */
const PAGES: Record<string, Case> = {
  'Look, every style': {
    tab: 'appearance',
    options: [
      ...Object.entries(STYLES).map(
        ([name, id]): Option => [
          choose('Chat style', name),
          ['.chat-row', 'class'],
          `chat-row cs-look cs-${id} cs-fresh`,
        ],
      ),
    ],
  },
  'Look, own colours': {
    tab: 'appearance',
    options: [
      [color('Bubble background', '#ff0000'), ['.bubble', 'background-color'], 'color(srgb 1 0 0 / 0.95)'],
      [number('Bubble opacity', 40), ['.bubble', 'background-color'], 'color(srgb 1 0 0 / 0.4)'],
      [color('Message text color', '#405060'), ['.bubble', 'color'], 'rgb(64, 80, 96)'],
      [color('Keyword highlight', '#708090'), ['.keyword', 'color'], 'rgb(112, 128, 144)'],
      [color('Pill background', '#112233'), ['.name-pill', 'background-color'], 'rgb(17, 34, 51)'],
      [color('Pill text', '#445566'), ['.name-pill', 'color'], 'rgb(68, 85, 102)'],
      [
        color('Emote bubble background', '#778899'),
        ['.emote-circle', 'background-color'],
        'rgb(119, 136, 153)',
      ],
      [color('+N chip background', '#aabbcc'), ['.emote-more', 'background-color'], 'rgb(170, 187, 204)'],
      [color('+N chip text color', '#123456'), ['.emote-more', 'color'], 'rgb(18, 52, 86)'],
      [
        color('Role / avatar ring background', '#654321'),
        ['.chat-avatar', 'background-color'],
        'rgb(101, 67, 33)',
      ],
    ],
  },
  'Layout, structure': {
    tab: 'layout',
    options: [
      [number('Chat overlay size', 200), ['.overlay-page', 'zoom'], '2'],
      [choose('Username position', 'Overlap'), ['.name-pill', 'margin-bottom'], '-10px'],
      [number('Spacing between messages', 25), [row(2, '.chat-row'), 'margin-bottom'], '25px'],
      [number('Grouped message spacing', 9), [row(1, '.chat-row'), 'margin-bottom'], '9px'],
      [number('Bubble padding', 20), ['.bubble', 'padding-top'], '20px'],
      [number('Bubble corner radius', 33), ['.bubble', 'border-top-left-radius'], '33px'],
      [number('Icon size', 50), ['.chat-avatar', 'width'], '50px'],
      [number('Gap from bubble', 17), ['.bubble-row', 'column-gap'], '17px'],
      [number('Avatar padding', 7), ['.chat-avatar', 'padding-left'], '7px'],
      [flip('Show Twitch badges in username'), ['.name-pill img', 'count'], '0'],
      [flip('Show channel name'), ['.name-pill small', 'text'], '· AnnTV'],
      [number('Logo size', 40), ['.bubble .chat-logo', 'width'], '40px'],
      [
        number('Glow intensity', 20),
        ['.bubble .chat-logo', 'filter'],
        'drop-shadow(rgba(145, 70, 255, 0.7) 0px 0px 10px)',
      ],
      [number('Max emotes before +overflow', 2), ['.emote-more', 'text'], '+3'],
      [number('Emote bubble size', 90), ['.emote-circle', 'width'], '90px'],
      [number('Giant emote size', 20), ['.bubble .chat-emote', 'height'], '42px'],
    ],
  },
  'Layout, other signs': {
    tab: 'layout',
    options: [
      [flip('Prefer role badge over avatar'), [row(1, '.chat-avatar svg'), 'count'], '1'],
      [flip('Use platform logo'), ['.bubble .chat-logo', 'count'], '0'],
      [number('Indicator size', 15), ['.bubble .chat-dot', 'width'], '15px'],
      [
        number('Glow intensity', 30),
        ['.bubble .chat-dot', 'box-shadow'],
        'rgba(169, 112, 255, 0.7) 0px 0px 30px 10px',
      ],
      [flip('Pulse animation'), ['.bubble .chat-dot', 'animation-name'], 'dotPulse'],
      [flip('Emote combo'), ['.emote-pill', 'count'], '1'],
    ],
  },
  'Layout, places of the sign': {
    tab: 'layout',
    options: [
      [number('Max messages visible', 3), ['.row-motion', 'count'], '3'],
      [choose('Indicator style', 'Corner'), [SIGN, 'class'], 'bubble-corner'],
      [choose('Indicator style', 'Bar'), [SIGN, 'class'], 'bubble-bar'],
      [choose('Indicator style', 'Off'), [SIGN, 'class'], 'nothing there'],
      [flip('Show left icon'), ['.chat-avatar', 'count'], '0'],
    ],
  },
  Type: {
    tab: 'type',
    options: [
      [pick('Font', 'Space Mono'), ['.bubble', 'font-family'], MONO],
      [number('Message font size', 22), ['.bubble', 'font-size'], '22px'],
      [number('Username font size', 15), ['.name-pill', 'font-size'], '15px'],
      [number('Emoji size', 40), ['.bubble .emoji', 'font-size'], '40px'],
      [number('Message character limit', 50), [row(2, '.bubble'), 'text'], `${'and again '.repeat(5)}…`],
    ],
  },
  'Animation, how lines come': {
    tab: 'animation',
    options: [
      [pick('Appear easing', 'Linear'), ['.name-pill', 'animation-timing-function'], 'linear'],
      [number('Appear duration', 990), ['.name-pill', 'animation-duration'], '0.99s'],
      [flip('Avatar grows in'), ['.chat-avatar', 'animation-name'], 'none'],
      [flip('Message bubble grows in'), ['.bubble', 'animation-name'], 'none'],
      [
        onNewLines(number('Text reveal duration', 2400)),
        ['.chat-body > .chat-unit:last-child', 'animation-delay'],
        '2.2s',
      ],
      [flip('Group consecutive messages'), ['.name-pill', 'count'], '4'],
      [number('Exit duration', 1500), ['.row-motion', '--out'], '1500ms'],
    ],
  },
  'Animation, without some of it': {
    tab: 'animation',
    options: [
      [flip('Username pill grows in'), ['.name-pill', 'animation-name'], 'none'],
      [onNewLines(flip('Text reveal (character stagger)')), ['.chat-unit', 'count'], '0'],
      [onNewLines(flip('Animate new messages')), ['.enters', 'count'], '0'],
    ],
  },
  'Events, where they stand': {
    tab: 'events',
    options: [
      [onNewLines(choose('Display mode', 'Both')), ['.overlay-alerts .event-pill', 'count'], '1'],
      [onNewLines(choose('Display mode', 'Overlay')), ['.chat-rows .event-pill', 'count'], '0'],
      [onNewLines(number('Overlay duration', 2000)), ['.event-pill', 'count'], '0'],
    ],
  },
  'Events, what is left out': {
    tab: 'events',
    chat: HIDDEN_CHAT,
    options: [
      [onNewLines(flip('Show TikTok LIVE joins')), ['.event-pill [aria-label=tiktok]', 'count'], '1'],
      [onNewLines(flip('Show Instagram joins')), ['.event-pill [aria-label=instagram]', 'count'], '1'],
      [add('Hide redeems: Chat overlay', 'Hydrate'), ['.event-pill [aria-label=twitch]', 'count'], '1'],
      [add('Mute users: Chat overlay', 'bob'), ['.emote-combo', 'count'], '0'],
      [flip('Show alerts'), ['.event-pill [aria-label=twitch]', 'count'], '0'],
    ],
  },
  Words: {
    tab: 'keywords',
    chat: [...CHAT, line('Ida', 'Das ist heute wirklich ein wunderschöner Tag für uns alle')],
    options: [
      [add('Keyword to add', ' NICE '), ['.keyword', 'count'], '2'],
      [press('Remove wow'), ['.keyword', 'count'], '1'],
      [flip('Translate chat in other languages'), ['.row-motion:last-child [dir=auto]', 'text'], 'Ain en'],
      [pick('Target language', 'French (fr)'), ['.row-motion:last-child [dir=auto]', 'text'], 'Ain fr'],
    ],
  },
  Censor: {
    tab: 'censor',
    chat: RUDE_CHAT,
    options: [
      [flip('Enable censor'), [DAN, 'text'], 'what the ****, melon'],
      [add('Word to censor', 'melon'), [DAN, 'text'], 'what the ****, *****'],
      [type('Censor character', '#'), [DAN, 'text'], 'what the ####, #####'],
      [choose('Mode', 'Replace'), [DAN, 'text'], 'what the heck, '],
      [flip('Affect chat overlay'), [DAN, 'text'], 'what the hell, melon'],
    ],
  },
};

/**
 * Works in two rounds: each row is applied and seen at once, then the overlay is reloaded and the
 * final results are looked for again. The settings page must already show the right tab.
 */
async function tryOut({ chat = CHAT, options }: Omit<Case, 'tab'>) {
  await fillChat(chat);
  /** What the last change of it has left. */
  const left = new Map<string, Option>();
  for (const option of options) {
    const [{ act, option: message, isForNewLines }, where, seen] = option;
    // The key joins selector and property, such as '.bubble,background-color', so a later row for
    // the same place replaces the earlier one. For the bubble's background only the 0.4 of the
    // opacity row is checked after the reload.
    left.set(where.join(), option);
    await act(settings);
    // Some options leave the lines already on the page as they are, so their effect needs a new
    // set of lines.
    if (isForNewLines) await fillChat(chat);
    await expect.poll(() => look(where), { ...PATIENT, message }).toBe(seen);
  }
  // A reloaded overlay has nothing left of the live updates, so what it shows now has to come from
  // the saved settings.
  await reloadSource();
  await fillChat(chat);
  // A row is checked again unless a later one looked at the same place, so its result must still
  // hold beside the changes that came after it.
  for (const [{ option }, where, seen] of left.values())
    await expect.poll(() => look(where), { ...PATIENT, message: `${option}, after a reload` }).toBe(seen);
}

// `tab` is split off because `tryOut` doesn't open tabs; what remains is the chat and the options.
test.each(Object.entries(PAGES))('%s', SLOW, async (_, { tab, ...options }) => {
  await openTab(tab);
  await tryOut(options);
});

test('A profile of the chat overlay', SLOW, async () => {
  // A profile's option is first taken off Main and then changed. For 'Icon size' that means
  // pressing "Icon size: Main" and then setting 60.
  const own = (change: Change): Change => ({
    ...change,
    async act(page) {
      await press(`${change.option}: Main`).act(page);
      await change.act(page);
    },
  });
  // An empty change: inside `own` it leaves just the press on the Main button, which is found by
  // this option name.
  const untouched = (option: string): Change => ({ option, act: async () => {} });

  await openTab('obsSources');
  await press('Profile').act(settings);
  // `tryOut`, `fillChat` and `look` work on `source`, so the main overlay is kept aside while the
  // profile's page takes its place.
  const main = source;
  source = await openSource('Profile name');
  await tryOut({
    chat: [...CHAT, line('Gus', 'hi', { platform: 'youtube' })],
    options: [
      [own(number('Font size', 33)), ['.bubble', 'font-size'], '33px'],
      [own(number('Icon size', 60)), ['.chat-avatar', 'width'], '60px'],
      [own(number('Overlay scale', 2.5)), ['.overlay-page', 'zoom'], '2.5'],
      [own(untouched('Platforms shown')), ['.chat-row', 'count'], '4'],
      [own(untouched('Events shown')), ['.event-pill', 'count'], '1'],
      [uncheck('Follow'), ['.event-pill', 'count'], '0'],
      [own(flip('Show avatar or role badge')), ['.chat-avatar', 'width'], 'nothing there'],
      [own(number('Most messages shown', 2)), ['.chat-row', 'count'], '2'],
    ],
  });
  await source.close();
  // Later tests use the same variable and would otherwise talk to a closed page.
  source = main;
  // The main chat overlay looks as before.
  await fillChat(CHAT);
  // 33px was set for the profile alone, so the main overlay still has to show 14px.
  expect(await look(['.bubble', 'font-size'])).toBe('14px');
});

// The layout tab is left with the profile selected, and the profile is then deleted from another
// tab. Coming back, the tab has to show the global look, even though a new profile has taken the
// same id.
test('A profile that is deleted while it is edited', async () => {
  // Matches the whole name, so a button that just contains "Editing: Global" isn't taken for it.
  const editing = (name: string) => settings.getByRole('button', { name: `Editing: ${name}`, exact: true });
  await openTab('obsSources');
  await press('Profile').act(settings);
  await openTab('layout');
  await editing('Global').click();
  await settings.getByRole('button', { name: /^Chat overlay custom 1/ }).click();
  await openTab('obsSources');
  await press('Delete profile').act(settings);
  // The first click only asks for confirmation; the second has to find the button by its changed
  // label.
  await settings.getByRole('button', { name: /^Click again to delete/ }).click();
  // The next one gets the same id.
  await press('Profile').act(settings);
  await openTab('layout');
  await editing('Global').waitFor();
});

test('A list of keywords that is full', async () => {
  // Exactly as many as the list may hold, word0 to word199, so the next word is the first one too
  // many.
  const keywords = Array.from({ length: 200 }, (_, index) => `word${index}`);
  await app.request('POST /api/settings', { keywords });
  await openTab('keywords');
  await settings.getByText('word199').waitFor();
  await add('Keyword to add', 'melon').act(settings);
  await settings.getByText("That's the most you can add (200). Remove one first.").waitFor();
  // Looked at after the refusal has appeared, so the word had its chance to be added.
  expect(await settings.getByText('melon').count()).toBe(0);
});

/** Each switch of the event types, whether it starts on, and an event that stands under it. */
const EVENT_TYPES: readonly [name: string, isOn: boolean, message: PlatformEvent][] = [
  ['Follow', true, event('follow')],
  ['Sub', true, event('sub')],
  ['Gift subs', true, event('gift', { quantity: 5 })],
  ['Gift bomb recipients', false, event('sub', { isGift: true })],
  ['Gifts', true, event('gift', { platform: 'tiktok', giftName: 'Rose' })],
  ['Tip', true, event('tip', { value: '$5' })],
  ['Cheer', true, event('cheer', { value: 100 })],
  ['Raid', true, event('raid', { value: 7 })],
  ['Points redeem', true, event('reward', { rewardTitle: 'Hydrate' })],
  ['Superchat', true, event('superchat', { platform: 'youtube', value: '$5' })],
  ['Member', true, event('member', { platform: 'youtube' })],
  ['Share', true, event('share', { platform: 'tiktok' })],
  ['Like', false, event('like', { platform: 'tiktok' })],
  ['Ko-fi tip', true, event('kofi_tip', { platform: 'kofi', value: '$5' })],
];

test('Events, each kind', SLOW, async () => {
  let count = 0;
  async function shows(message: PlatformEvent) {
    // Fixed at the start of the call, so the event and its marker line carry the same number.
    const number = ++count;
    await say({ ...message, user: `viewer ${number}.` });
    // Sent after the event, so when this line is visible the event has either been drawn or been
    // left out. That lets a hidden event be noticed without waiting for a timeout.
    await say(line('Eve', `line ${number}.`));
    await source.getByText(`line ${number}.`).waitFor();
    // Expects exactly one match; the full stop in the name keeps viewer 1 apart from viewers 10
    // and up.
    return (await source.getByText(`viewer ${number}.`).count()) === 1;
  }

  await openTab('events');
  for (const [name, isOn, message] of EVENT_TYPES) {
    expect(await shows(message), name).toBe(isOn);
    await flip(name).act(settings);
    // Each try sends another event, because one sent before the switch took effect would never
    // change its outcome.
    await expect.poll(() => shows(message), { ...PATIENT, message: name }).toBe(!isOn);
  }
  await reloadSource();
  // Each switch has been flipped once by now, so 'Like', which starts off, has to show, and
  // 'Follow' has to stay away.
  for (const [name, isOn, message] of EVENT_TYPES)
    expect(await shows(message), `${name}, after a reload`).toBe(!isOn);
});

test('Events, an empty chat', async () => {
  await openTab('events');
  await fillChat(CHAT);
  await press('Clear now').act(settings);
  await expect.poll(() => source.locator('.row-motion').count(), PATIENT).toBe(0);
});

/** What each sound is for, with a line or an event that makes it. */
const SOUNDS: readonly [name: string, message: ChatLine | PlatformEvent][] = [
  ['Chat messages', line('Ann', 'hi')],
  ['First-time chatter', line('Ann', 'hi')],
  ['Events', event('follow')],
  ['Gifts', event('gift', { platform: 'tiktok', giftName: 'Rose' })],
  ['TikTok joins and likes', event('join', { platform: 'tiktok' })],
];

test('Sounds that viewers hear', SLOW, async () => {
  // The last entry of `SOUNDS` is a TikTok join, and joins are not shown until this is set.
  await app.request('POST /api/settings', { tiktokShowJoins: true });
  /** Counts the tones that start. */
  const listen = () =>
    source.evaluate(() => {
      const { start } = OscillatorNode.prototype;
      // Replaces `start` with a version that counts and then calls the original, so tones still
      // play. It can't be an arrow function, since `this` has to be the oscillator.
      OscillatorNode.prototype.start = function (...when) {
        // The count is kept on the body, where later calls into the page can read it; data
        // attributes hold strings, hence the conversions.
        document.body.dataset.heard = String(Number(document.body.dataset.heard ?? 0) + 1);
        start.apply(this, when);
      };
    });
  let count = 0;
  /** Each time from somebody new: a gift that repeats stays silent. */
  async function hears(name: string, message: ChatLine | PlatformEvent) {
    // Removes the count of the previous sound, so a tone heard earlier can't pass for this one.
    await source.evaluate(() => delete document.body.dataset.heard);
    const heard = async () => {
      // The counter goes on from sound to sound and past the reload, so no viewer name comes up
      // twice.
      await say({ ...message, user: `viewer ${++count}` } as ChatLine);
      return source.evaluate(() => Number(document.body.dataset.heard ?? 0));
    };
    // One tone is enough. Until it is heard the message is sent again, which covers the time that
    // the switch takes to reach the overlay.
    await expect.poll(heard, { ...PATIENT, message: name }).toBeGreaterThan(0);
  }

  await openTab('sounds');
  await choose('Who hears them', 'On stream').act(settings);
  // Must come before the first message, as tones that started earlier are not counted.
  await listen();
  for (const [name, message] of SOUNDS) {
    await flip(name).act(settings);
    await hears(name, message);
  }
  await reloadSource();
  // The reload brought back the browser's own `start`, so it has to be wrapped again.
  await listen();
  for (const [name, message] of SOUNDS) await hears(`${name}, after a reload`, message);
});
