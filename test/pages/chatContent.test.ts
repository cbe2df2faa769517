/*
 * Sets options on the settings pages in a browser and checks what the chat overlay's page then
 * shows. One studio is opened for the whole run and reset before each test; it gives the tests the
 * settings page, the overlay page and the requests to the app. Many cases are rows of a table,
 * each a change, a place to look and the string expected there, which go to `tryOut` one tab at a
 * time. Rows build on those above them, so moving one can alter what a later row should see. The
 * tests below the table cover what a row can't express, such as deleted profiles, refused words,
 * sounds and share codes.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import { silence } from '../silence.ts';
import { add, type Change, choose, flip, number, onNewLines, pick, press, type, uncheck } from './changes.ts';
import { unfold } from './openTab.ts';
import { CHAT, event, line, type Message, openStudio, type Studio, type Tour } from './studio.ts';

// Every option of what the chat overlay shows, set where the streamer sets it, and seen where OBS shows it.

let studio: Studio;

beforeAll(async () => {
  studio = await openStudio();
});
// `studio` is still undefined when `openStudio` fails, and the `?.` keeps this teardown from
// adding an error of its own.
afterAll(() => studio?.stop());
beforeEach(() => studio.reset());

/**
 * The title ' hydrate ' and the name Bob differ in case or spaces from the 'Hydrate' and 'bob'
 * that the settings are given, so the rows also depend on loose matching.
 */
const HIDDEN_CHAT = [
  line('Bob', '🔥🔥'),
  event('reward', { rewardTitle: ' hydrate ' }),
  event('join', { platform: 'tiktok' }),
  event('join', { platform: 'instagram' }),
];
/**
 * "hell" is masked as soon as the censor is on, while "melon" stays readable until it is added as
 * a word, so one line serves both steps.
 */
const RUDE_CHAT = [line('Dan', 'what the hell, melon')];
const DAN = '[dir=auto]';

/**
 * `as const` makes this a fixed pair instead of an array of strings, which a row needs for its
 * place to look.
 */
const IN_CHAT = ['.chat-rows .event-pill', 'count'] as const;
const ABOVE_CHAT = ['.overlay-alerts .event-pill', 'count'] as const;

/**
 * The key is the test's title and `tab` the settings tab to open. Rows share state: under Censor,
 * the mask grows from 'what the ****, melon' to 'what the ****, *****', then the new character
 * turns it into 'what the ####, #####'. Replace mode puts "heck" for "hell" and nothing for
 * "melon", so the text ends in a space. Under 'Events, where they stand', 15 seconds keep the
 * alert up long enough to be counted, 2 seconds let it go, and the last row has to raise the
 * duration again.
 */
const PAGES: Record<string, Tour & { tab: string }> = {
  'Events, where they stand': {
    tab: 'events',
    options: [
      [choose('Display mode', 'Both'), IN_CHAT, '1'],
      [onNewLines(number('Overlay duration', 15_000)), ABOVE_CHAT, '1'],
      [number('Overlay duration', 2000), ABOVE_CHAT, '0'],
      [choose('Display mode', 'Overlay'), IN_CHAT, '0'],
      [onNewLines(number('Overlay duration', 15_000)), ABOVE_CHAT, '1'],
    ],
  },
  'Events, what is left out': {
    tab: 'events',
    chat: HIDDEN_CHAT,
    options: [
      [onNewLines(flip('Show TikTok LIVE joins')), ['.event-pill [aria-label=TikTok]', 'count'], '1'],
      [onNewLines(flip('Show Instagram joins')), ['.event-pill [aria-label=Instagram]', 'count'], '1'],
      [add('Hide redeems: Chat overlay', 'Hydrate'), ['.event-pill [aria-label=Twitch]', 'count'], '1'],
      [add('Mute users: Chat overlay', 'bob'), ['.emote-combo', 'count'], '0'],
      [flip('Show alerts'), ['.event-pill [aria-label=Twitch]', 'count'], '0'],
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
      // English lines, and with them the keywords, can be read again.
      [pick('Target language', 'English (en)'), ['.row-motion:last-child [dir=auto]', 'text'], 'Ain en'],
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

test.each(Object.entries(PAGES))('%s', async (_, { tab, ...tour }) => {
  await studio.openTab(tab);
  // The switches of the events tab are used after `unfold`; the other tabs in this table are used
  // just as they open.
  if (tab === 'events') await unfold(studio.settings);
  await studio.source.tryOut(tour);
});

test('A profile of the chat overlay', async () => {
  // Wraps a change so that the profile stops following the main overlay first. For 'Font size' it
  // presses the button "Font size: Main" and then sets the number; the spread keeps the change's
  // other fields.
  const own = (change: Change): Change => ({
    ...change,
    async act(page) {
      await press(`${change.option}: Main`).act(page);
      await change.act(page);
    },
  });
  // Does nothing by itself, but its `option` gives `own` the name of the button to press. The row
  // then shows that taking an option over leaves the count as it was until a real change, such as
  // 'YouTube', follows.
  const untouched = (option: string): Change => ({ option, act: async () => {} });

  await studio.openTab('obsSources');
  await press('Profile').act(studio.settings);
  const profile = await studio.openSource('Profile name');
  await profile.tryOut({
    chat: [...CHAT, line('Gus', 'hi', { platform: 'youtube' })],
    options: [
      [own(number('Font size', 33)), ['.bubble', 'font-size'], '33px'],
      [own(number('Icon size', 60)), ['.chat-avatar', 'width'], '60px'],
      [own(number('Overlay scale', 2.5)), ['.overlay-page', 'zoom'], '2.5'],
      [own(untouched('Platforms shown')), ['.chat-row', 'count'], '5'],
      [press('YouTube'), ['.chat-row', 'count'], '4'],
      [own(untouched('Events shown')), ['.event-pill', 'count'], '1'],
      [uncheck('Follow'), ['.event-pill', 'count'], '0'],
      [own(flip('Show avatar or role badge')), ['.chat-avatar', 'width'], 'nothing there'],
      [own(number('Most messages shown', 2)), ['.chat-row', 'count'], '2'],
    ],
  });
  await profile.page.close();
  // The main chat overlay looks as before.
  await studio.source.fill(CHAT);
  // The profile was set to 33px, so 14px here shows that its font size did not reach the main
  // overlay.
  await expect.poll(() => studio.source.look(['.bubble', 'font-size'])).toBe('14px');
});

test('A profile that is deleted while it is edited', async () => {
  const { settings, openTab } = studio;
  // `exact` makes the whole name count; without it Playwright also accepts a button that merely
  // contains this text.
  const editing = (name: string) => settings.getByRole('button', { name: `Editing: ${name}`, exact: true });
  await openTab('obsSources');
  await press('Profile').act(settings);
  await openTab('layout');
  await editing('Global').click();
  await settings.getByRole('button', { name: /^Chat overlay custom 1/ }).click();
  await openTab('obsSources');
  await press('Delete profile').act(settings);
  // Deleting takes two clicks, and the button is found under its new name for the second.
  await settings.getByRole('button', { name: /^Click again to delete/ }).click();
  // The next one gets the same id.
  await press('Profile').act(settings);
  await openTab('layout');
  // This button is found only if the layout tab has let go of the deleted profile and did not pick
  // up the new one through the shared id.
  await editing('Global').waitFor();
});

test('A list of keywords that is full', async () => {
  const { app, settings, openTab } = studio;
  const keywords = Array.from({ length: 200 }, (_, index) => `word${index}`);
  await app.request('POST /api/settings', { keywords });
  await openTab('keywords');
  // The words run from word0 to word199, so seeing the last one means that the page has the full
  // list before another is tried.
  await settings.getByText('word199').waitFor();
  await add('Keyword to add', 'melon').act(settings);
  // Waiting for the message first gives the count below its meaning: the attempt has been answered
  // by then, and zero is not just an early look.
  await settings.getByText("That's the most you can add (200). Remove one first.").waitFor();
  expect(await settings.getByText('melon').count()).toBe(0);
});

test('A censored word that is refused, and another list', async () => {
  const { settings, openTab } = studio;
  // A locator is looked up anew at each use, so it can be made before the message exists and still
  // serve for its removal.
  const refusal = settings.getByText('Already covered by "melon"');
  await openTab('censor');
  await add('Word to censor', 'melon').act(settings);
  await add('Word to censor', 'melon').act(settings);
  await refusal.waitFor();
  await press('+ New preset').act(settings);
  await refusal.waitFor({ state: 'detached' });
});

/** Each switch of the event types, whether it starts on, and an event that stands under it. */
const EVENT_TYPES: readonly [name: string, isOn: boolean, message: PlatformEvent][] = [
  ['Follow', true, event('follow')],
  ['Sub', true, event('sub')],
  ['Gift subs', true, event('gift', { quantity: 5 })],
  ['Gift bomb recipients', false, event('sub', { isGift: true })],
  ['Gifts', true, event('gift', { platform: 'tiktok', giftName: 'Rose' })],
  ['Tip', true, event('kofi_tip', { platform: 'kofi', value: '$5' })],
  ['Cheer', true, event('cheer', { value: 100 })],
  ['Raid', true, event('raid', { value: 7 })],
  ['Points redeem', true, event('reward', { rewardTitle: 'Hydrate' })],
  ['Superchat', true, event('superchat', { platform: 'youtube', value: '$5' })],
  ['Member', true, event('member', { platform: 'youtube' })],
  ['Share', true, event('share', { platform: 'tiktok' })],
  ['Like', false, event('like', { platform: 'tiktok' })],
];

test('Events, each kind', async () => {
  const { settings, openTab, say, source } = studio;
  let count = 0;
  async function shows(message: PlatformEvent) {
    const number = ++count;
    // The number makes each viewer unique, and the full stop keeps "viewer 1." from matching
    // inside "viewer 12.".
    await say({ ...message, user: `viewer ${number}.` });
    // This line follows the event as a marker. Once it is on the page the event has had its turn,
    // so a missing viewer means left out, not late.
    await say(line('Eve', `line ${number}.`));
    await source.page.getByText(`line ${number}.`).waitFor();
    return (await source.page.getByText(`viewer ${number}.`).count()) === 1;
  }

  await openTab('events');
  await unfold(settings);
  for (const [name, isOn, message] of EVENT_TYPES) {
    expect(await shows(message), name).toBe(isOn);
    await flip(name).act(settings);
    // A flipped switch takes a moment to reach the overlay, so each try sends a fresh event under
    // a new number.
    await expect.poll(() => shows(message), { message: name }).toBe(!isOn);
  }
  await source.reload();
  for (const [name, isOn, message] of EVENT_TYPES)
    expect(await shows(message), `${name}, after a reload`).toBe(!isOn);
});

test('Events, an empty chat', async () => {
  const { settings, openTab, source } = studio;
  const rows = source.page.locator('.row-motion');
  await openTab('events');
  await unfold(settings);
  await source.fill(CHAT);
  // Rows must be there before the button is pressed, or the zero below would prove nothing.
  await expect.poll(() => rows.count()).toBe(CHAT.length);
  await press('Clear now').act(settings);
  await expect.poll(() => rows.count()).toBe(0);
});

/** What each sound is for, with a line or an event that makes it. */
const SOUNDS: readonly [name: string, message: Message][] = [
  ['Chat messages', line('Ann', 'hi')],
  ['First-time chatter', line('Ann', 'hi')],
  ['Events', event('follow')],
  ['Gifts', event('gift', { platform: 'tiktok', giftName: 'Rose' })],
  ['TikTok joins and likes', event('join', { platform: 'tiktok' })],
];

test('Sounds that viewers hear', async () => {
  const { app, settings, openTab, say, source } = studio;
  await app.request('POST /api/settings', { tiktokShowJoins: true });
  /** Counts the tones and files that start. */
  const listen = () =>
    source.page.evaluate(() => {
      // Oscillators make the tones and buffer sources play decoded files, so both are patched to
      // count either kind of sound.
      for (const { prototype } of [OscillatorNode, AudioBufferSourceNode]) {
        const { start } = prototype;
        // A plain function is needed here: `this` has to be the node being started, which is
        // passed on to the real `start`.
        prototype.start = function (...when: []) {
          document.body.dataset.heard = String(Number(document.body.dataset.heard ?? 0) + 1);
          start.apply(this, when);
        };
      }
    });
  let count = 0;
  /** Each time from somebody new: a gift that repeats stays silent. */
  async function hears(name: string, message: Message) {
    await source.page.evaluate(() => delete document.body.dataset.heard);
    const heard = async () => {
      // `count` lives outside `hears`, so names are not reused from one sound to the next or after
      // the reload.
      await say({ ...message, user: `viewer ${++count}` } as ChatLine);
      return source.page.evaluate(() => Number(document.body.dataset.heard ?? 0));
    };
    await expect.poll(heard, { message: name }).toBeGreaterThan(0);
  }

  await openTab('sounds');
  await choose('Who hears them', 'On stream').act(settings);
  await listen();
  for (const [name, message] of SOUNDS) {
    await flip(name).act(settings);
    await hears(name, message);
  }
  await source.reload();
  // A reload throws away the patched prototypes along with the page, so the counting has to be set
  // up again.
  await listen();
  for (const [name, message] of SOUNDS) await hears(`${name}, after a reload`, message);

  const custom = `data:audio/wav;base64,${silence(1).toString('base64')}`;
  // The first-time chime is turned off because the line comes from a new viewer, and its tone
  // would be counted as well.
  await app.request('POST /api/settings', {
    chatSounds: { chimes: { message: { preset: 'custom', custom }, firstTime: { enabled: false } } },
  });
  await hears('an own file', line('Ann', 'hi'));
});

test('the look that was copied can be brought back', async () => {
  const { app, settings, openTab } = studio;
  await app.request('POST /api/settings', { fontSize: 31 });
  await openTab('keywords');
  await press('Copy share code').act(settings);
  const copied = () => settings.evaluate(() => navigator.clipboard.readText());
  await expect.poll(copied).toMatch(/^SND1:/);
  // The size moves to 40 in between, so finding 31 at the end can only come from the import.
  await app.request('POST /api/settings', { fontSize: 40 });
  await app.request('POST /api/share/import', { code: await copied() });
  expect(await app.request('GET /api/config')).toMatchObject({ settings: { fontSize: 31 } });
});
