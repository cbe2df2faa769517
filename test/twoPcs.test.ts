/*
 * Runs two app servers signed in to one account of a local sendaro service and checks that
 * settings, bot data, quotes and points made on either side end up on both. A test changes one
 * PC's store, sends it a request or edits the account's copy directly, then polls until the other
 * side shows the result. Outages are played by `trouble`, which makes a path fail until it is set
 * back to null, and by `link.drop`. The service and both PCs live through the whole run, so the
 * tests depend on their order: each finds the settings, commands and balances that the ones before
 * it left behind.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { Action } from '#shared/settings/actions.ts';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Sendaro, startSendaro } from './services/sendaro.ts';
import { until } from './until.ts';

let sendaro: Sendaro;
/** Two PCs of one streamer. */
let desk: RunningServer;
let laptop: RunningServer;

/**
 * The default sign-in is worked out at each call, so `sendaro` must be running first. Each PC thus
 * gets a sign-in of its own, which is how `haveAskedForBot` tells them apart; the last test passes
 * one for another account instead.
 */
const startPc = (settings: SettingsPatch, signIn = sendaro.signIns.newSignIn()) =>
  startServer({
    services: { sendaro: sendaro.address },
    prepare(store) {
      store.setRelayCloud(signIn);
      store.updateSettings(settings);
    },
  });
/**
 * Looked up anew at each call, since the account's copy changes between calls. Some tests also
 * write into the object it returns, to alter the account without announcing it to a PC.
 */
const copy = () => sendaro.copies.of().overlays;
/**
 * Four signature bytes and 6000 filler bytes make 6004, the length expected on the laptop later.
 * `latin1` matters: in UTF-8 the first character would take two bytes.
 */
const PNG = `data:image/png;base64,${Buffer.concat([Buffer.from('\x89PNG', 'latin1'), Buffer.alloc(6000, 7)]).toString('base64')}`;

const trigger = { id: 't', type: 'chat_command', params: { command: 'lamp', platform: 'any' } };
/**
 * The secrets in these fixtures contain HUSH, so one search through the account's copy shows
 * whether any of them left the PC.
 */
const link = { id: 'w', type: 'webhook_in', params: { slug: 'lamp', secret: 'HUSH-link' } };
const http = { id: 'h', type: 'http', url: 'https://lamp.test/?key=HUSH', headers: '{}' };
const say = { id: 's', type: 'send_chat', text: 'Light!' };
/**
 * Mixes parts that may be shared, the chat command and the message, with parts that carry a
 * secret, the webhook and the HTTP step. The first test relies on that to see an action go over in
 * part.
 */
const lamp: Action = { id: 'lamp', name: 'Lamp', triggers: [trigger, link], events: [http, say] };
const mine: Action = { id: 'mine', name: 'Of the laptop', triggers: [], events: [] };
const command = (name: string) => ({ id: name, name: `!${name}`, response: `It is ${name}.` });
/**
 * `current` is a count that each PC keeps for itself, while the title is shared, so tests look at
 * the two separately.
 */
const goal = (id: string, current: number) => ({ id, title: id, type: 'follows', target: 10, current });

beforeAll(async () => {
  sendaro = await startSendaro();
  desk = await startPc({
    fontSize: 30,
    logos: { twitch: PNG },
    nativeTts: { engines: { azure: { apiKey: 'HUSH-azure', region: 'eu' } } },
    music: { lastFmApiKey: 'HUSH-lastfm' },
    actions: { items: [lamp] },
    goals: { items: [goal('follows', 4)] },
    sendaroBot: { customCommands: [command('cat')], autoMod: { ai: { apiKey: 'HUSH-model' } } },
  } as unknown as SettingsPatch);
  // The laptop has to meet an account that the desk has already filled. Without this wait, either
  // PC could be first, and it would be open whether font size 30 or 12 wins.
  await until(() => copy().fromApp && copy().values.goals);
  laptop = await startPc({
    fontSize: 12,
    actions: { items: [mine] },
    goals: { items: [goal('of the laptop', 2)] },
    sendaroBot: { customCommands: [command('dog')] },
  } as unknown as SettingsPatch);
});
// The PCs end before the service does, so that neither is left running against an address that no
// longer answers.
afterAll(async () => {
  await Promise.all([desk.end(), laptop.end()]);
  await sendaro.stop();
});

const actionsOf = (pc: RunningServer) => pc.store.settings.actions.items;

test('a new PC takes over the account’s looks, and keeps what only it has', async () => {
  // Waits for both directions: the laptop's 12 has become the desk's 30, and the desk has the
  // laptop's action next to its own.
  await until(() => laptop.store.settings.fontSize === 30 && desk.store.settings.actions.items.length === 2);
  const { logos, goals } = laptop.store.settings;
  expect(logos.twitch).toMatch(/^\/api\/overlay-images\//);
  // The last part of the logo's path is the picture's name in the laptop's own store. Its 6004
  // bytes show that the picture itself came over, not just a reference to it.
  expect(laptop.store.pictures!.read(logos.twitch.split('/').at(-1)!)).toHaveLength(6004);
  // The desk's goal arrives with a count of 0 rather than the desk's 4, as counts aren't shared.
  // The laptop's own goal isn't replaced and keeps its 2.
  expect(goals.items.map(({ id, current }) => [id, current])).toEqual([
    ['follows', 0],
    ['of the laptop', 2],
  ]);
  // The step with the key stays where it is, and shows here as a placeholder.
  const placeholder = { id: 'h', type: 'http', pcOnly: true };
  expect(actionsOf(laptop)).toMatchObject([{ id: 'lamp', events: [placeholder, say] }, mine]);
  expect(actionsOf(laptop)[0]!.triggers[0]).toEqual(trigger);
  // Matching and expecting null, rather than testing for true or false, makes a failure print the
  // secret's name that was found.
  expect(JSON.stringify(copy()).match(/HUSH[\w-]*/)).toBeNull();
  // Joining an account replaces settings, here the font size, so the laptop must have put a backup
  // aside.
  expect(readdirSync(join(laptop.userData, 'backups')).join()).toMatch(/before-account-/);
});

test('a change shows on the other PC, and costs neither what is its own', async () => {
  // Opened before the change, so that it can be seen that a page already connected to the desk is
  // told of what comes from the laptop.
  const page = await desk.openPage();
  const renamed = { ...actionsOf(laptop)[0]!, name: 'Big lamp' };
  // Edits name their target by path, with the action's id in place of an index, so only the name
  // is touched and not the placeholder beside it.
  await laptop.request('PATCH /api/settings', {
    edits: [
      { at: ['actions', 'items', 'lamp', 'name'], to: renamed.name },
      { at: ['fontSize'], to: 41 },
    ],
  });
  await until(() => desk.store.settings.fontSize === 41 && actionsOf(desk)[0]!.name === 'Big lamp');
  // The laptop knew the HTTP step only as a placeholder. The desk must take over the new name and
  // still have its own address with the key, as well as the webhook trigger.
  expect(actionsOf(desk)[0]).toEqual({ ...lamp, name: 'Big lamp' });
  await until(() => page.of('settings').at(-1)?.settings.fontSize === 41);

  await desk.request('PATCH /api/goals/:id', { title: 'Followers' }, '/api/goals/follows');
  await until(() => laptop.store.settings.goals.items[0]!.title === 'Followers');
  // Only the title travelled. The desk's count of 4 must survive, although the laptop holds the
  // same goal with 0.
  expect(desk.store.settings.goals.items[0]).toMatchObject({ current: 4 });
  expect(desk.store.settings).toMatchObject({
    music: { lastFmApiKey: 'HUSH-lastfm' },
    nativeTts: { engines: { azure: { apiKey: 'HUSH-azure' } } },
  });
  page.socket.close();
});

test('actions that both sides got at once stay on both, whoever was later', async () => {
  const action = (id: string): Action => ({ id, name: id, triggers: [], events: [] });
  // Two rounds with opposite stamps: in the first the account's list counts as a minute newer than
  // the laptop's, in the second as far older. Both additions must survive either way, so the later
  // side can't simply win whole.
  for (const [mine, theirs, at] of [
    ['a', 'b', Date.now() + 60_000],
    ['c', 'd', 1],
  ] as const) {
    const items = [...actionsOf(laptop), action(mine)];
    laptop.store.updateSettings({ actions: { items } } as SettingsPatch);
    // Nothing is awaited between the laptop's update and this read, so the account's list is taken
    // and changed while the laptop's addition is still fresh.
    const there = copy().values.actions as { items: Action[] };
    sendaro.copies.change({ actions: { ...there, items: [...there.items, action(theirs)] } });
    // Set after `change`, so that this stamp is the one the PCs compare.
    copy().at.actions = at;
    const haveBoth = (pc: RunningServer) =>
      [mine, theirs].every(id => actionsOf(pc).some(one => one.id === id));
    await until(() => haveBoth(laptop) && haveBoth(desk));
  }
});

/** Until it has seen that the account kept them, a PC takes their loss for an accident. */
const isSureOf = (pc: RunningServer, ...names: string[]) =>
  until(() => {
    const file = readFileSync(join(pc.userData, 'overlay-share.json'), 'utf8');
    return !file.includes('"past"') && names.every(name => file.includes(`["${name}",`));
  });

test('an action that one of them lost stays lost, though the other side changed another one later', async () => {
  // All three must be settled on the laptop first, or it would take the missing `mine` for an
  // accident and put it back.
  await isSureOf(laptop, 'mine', 'a', 'c');
  const there = copy().values.actions as { items: Action[] };
  // Otherwise an action that is still on its way to the laptop would look like one that the laptop
  // deleted.
  await until(() => actionsOf(laptop).length === there.items.length);
  const without = (items: Action[], id: string) => items.filter(one => one.id !== id);
  // One deletion on each side: the laptop drops `a`, while the account drops `mine` and renames
  // `b`. The account's stamp lies in the future, so its list, which still has `a`, looks newer and
  // yet mustn't bring `a` back.
  laptop.store.updateSettings({ actions: { items: without(actionsOf(laptop), 'a') } } as SettingsPatch);
  const renamed = there.items.map(one => (one.id === 'b' ? { ...one, name: 'B' } : one));
  sendaro.copies.change({ actions: { ...there, items: without(renamed, 'mine') } });
  copy().at.actions = Date.now() + 60_000;
  const names = (pc: RunningServer) =>
    actionsOf(pc)
      .map(({ name }) => name)
      .sort()
      .join();
  // Of lamp, mine, a, b, c and d, the two deleted ones are gone and `b` bears its new name. Plain
  // sorting puts capitals first.
  const left = 'B,Big lamp,c,d';
  await until(() => names(laptop) === left && names(desk) === left);
});

test('a change takes nothing away that was added elsewhere a moment before', async () => {
  const there = copy().values.actions as { items: Action[] };
  // No PC has heard of it.
  copy().values.actions = { ...there, items: [...there.items, { ...mine, id: 'unheard' }] };
  // The laptop builds its list from what it knows, so `unheard` is missing from it. That must not
  // be read as a deletion, as the laptop never had it.
  const items = actionsOf(laptop).map(one => (one.id === 'd' ? { ...one, name: 'D' } : one));
  laptop.store.updateSettings({ actions: { items } } as SettingsPatch);
  const names = (pc: RunningServer) => actionsOf(pc).map(({ id, name }) => `${id} ${name}`);
  // Needs both the rename and the unheard action, on both PCs. Either one alone would mean that
  // one list had replaced the other.
  await until(() =>
    [desk, laptop].every(pc => ['d D', `unheard ${mine.name}`].every(name => names(pc).includes(name))),
  );
});

test('a keyword and an alert of its own that each side adds at once stay on both', async () => {
  const variants = (id: string) => [{ id, label: id, platforms: ['*'], eventType: 'follow', enabled: true }];
  const there = copy().values as { keywords: string[]; alertBoxOverlay: object };
  // No PC has heard of it.
  Object.assign(copy().values, {
    keywords: [...there.keywords.filter(word => word !== 'rip'), 'there'],
    alertBoxOverlay: { ...there.alertBoxOverlay, variants: variants('there') },
  });
  // The laptop adds to lists that lack `there` and still hold whatever the account has just
  // removed, so both lists must be merged entry by entry.
  laptop.store.updateSettings({
    keywords: [...laptop.store.settings.keywords, 'here'],
    alertBoxOverlay: { variants: variants('here') },
  } as SettingsPatch);
  // Keywords and alert ids go into one sorted line. Each word was added once as a keyword and once
  // as an alert, so "here here" and "there there" prove that all four additions survived.
  const listed = ({ store: { settings } }: RunningServer) =>
    [...settings.keywords, ...settings.alertBoxOverlay.variants.map(({ id }) => id)].sort().join(' ');
  await until(() => [desk, laptop].every(pc => /epic.* here here .*there there/.test(listed(pc))));
  // The account's removal counts too: merging mustn't bring the word back from the desk's older
  // list.
  expect(desk.store.settings.keywords).not.toContain('rip');
});

test('what somebody sends at the same moment, unaware of a change here, doesn’t take it away', async () => {
  // However long that moment is on this machine.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  // Taken before the laptop's change on purpose. It is sent back below as the list of somebody who
  // hasn't heard of `crossed`.
  const there = copy().values.actions as { items: Action[] };
  const action = (id: string): Action => ({ ...mine, id });
  const ids = (items: Action[]) =>
    items
      .map(({ id }) => id)
      .sort()
      .join();
  const items = [...actionsOf(laptop), action('crossed')];
  laptop.store.updateSettings({ actions: { items } } as SettingsPatch);
  // The laptop's change must have reached the account first. Only then does the older list sent
  // next really lack something that the account has.
  await until(() => /crossed/.test(ids((copy().values.actions as typeof there).items)));
  sendaro.copies.change({ actions: { ...there, items: [...there.items, action('other')] } });
  // `crossed` and `other` are both there, though the list that came last held only one of them.
  // The rest is what the tests above left.
  await until(() => [desk, laptop].every(pc => ids(actionsOf(pc)) === 'b,c,crossed,d,lamp,other,unheard'));
  clock.mockRestore();
});

test('what both add, change and delete while they are apart comes together', async () => {
  const rule = (from: string, to = '****') => ({ from, to });
  const preset = (...words: string[]) => ({
    presets: [{ id: 'mine', name: 'Mine', builtin: false, rules: words.map(word => rule(word)) }],
  });
  const poll = (question: string, ...more: string[]) => ({ question, options: ['Yes', 'No', ...more] });
  const slice = (label: string, weight = 1) => ({ label, weight, color: '' });
  // Brings a PC's lists into a form that can be compared whatever their order. Each tip is joined
  // with the image at the same index, so a merge that moved tips without their images would show.
  const shared = (pc: RunningServer) => {
    const { wheel, polls, music, censor, carrouselOverlay, tts } = pc.store.settings;
    return {
      wheel: wheel.items.map(({ label, weight }) => `${label} ${weight}`).sort(),
      size: [wheel.overlay.fontSize, wheel.overlay.size],
      polls: polls.saved.map(({ question, options }) => `${question} ${options.length}`).sort(),
      artists: music.blockedArtists.toSorted(),
      words: censor.presets
        .find(({ id }) => id === 'mine')
        ?.rules.map(({ from }) => from)
        .sort(),
      tips: carrouselOverlay.tips.map((tip, index) => `${tip} ${carrouselOverlay.tipImages[index]}`).sort(),
      blocked: tts.twitch!.blockedWords.split(', ').sort(),
    };
  };
  const save = (pc: RunningServer, patch: object) => pc.store.updateSettings(patch as SettingsPatch);
  // The state that both start from. What is missing later can only count as deleted if it was
  // shared here first.
  save(desk, {
    wheel: { items: [slice('kept'), slice('changed'), slice('lost')] },
    polls: { saved: [poll('Kept?'), poll('Lost?')] },
    music: { blockedArtists: ['Kept', 'Lost'] },
    censor: preset('kept', 'lost'),
    carrouselOverlay: { tips: ['Kept', 'Lost'], tipImages: ['/k.png', '/l.png'] },
    tts: { twitch: { blockedWords: 'kept, lost' } },
  });
  await until(() => laptop.store.settings.wheel.items.length === 3);
  // The desk must know that the account had kept these, or it would restore what the laptop
  // deletes. The record holds the poll's question in lower case, hence `lost?`.
  await isSureOf(desk, 'lost', 'lost?');

  // From here neither PC can reach the other through the account, so the two saves below are made
  // unaware of each other.
  sendaro.trouble('/api/overlay-settings', { status: 503 });
  // The desk only adds: an entry to each list, a third option to a poll and a wheel size. It still
  // holds `lost`, but unchanged.
  save(desk, {
    wheel: { items: [slice('desk'), slice('kept'), slice('changed'), slice('lost')], overlay: { size: 500 } },
    polls: { saved: [poll('Kept?', 'Maybe'), poll('Lost?'), poll('Desk?')] },
    music: { blockedArtists: ['Kept', 'Lost', 'Desk'] },
    censor: preset('kept', 'lost', 'desk'),
    carrouselOverlay: { tips: ['Desk', 'Kept', 'Lost'], tipImages: ['/d.png', '/k.png', '/l.png'] },
    tts: { twitch: { blockedWords: 'kept, lost, desk' } },
  });
  // The laptop deletes `lost` everywhere, raises one weight from 1 to 5, adds its own entries and
  // sets the font size, which lies beside the desk's size in the same object.
  save(laptop, {
    wheel: { items: [slice('kept'), slice('changed', 5), slice('laptop')], overlay: { fontSize: 33 } },
    polls: { saved: [poll('Laptop?'), poll('Kept?')] },
    music: { blockedArtists: ['Laptop', 'Kept'] },
    censor: preset('kept', 'laptop'),
    carrouselOverlay: { tips: ['Kept', 'Laptop'], tipImages: ['/k.png', '/p.png'] },
    tts: { twitch: { blockedWords: 'kept, laptop' } },
  });
  sendaro.trouble('/api/overlay-settings', null);
  sendaro.link.drop();
  // Each part comes from the side that changed it: weight 5 and font size 33 from the laptop, size
  // 500 and the poll's third option from the desk. `lost` is gone, since one side deleted it and
  // the other left it as it was.
  const together = {
    wheel: ['changed 5', 'desk 1', 'kept 1', 'laptop 1'],
    size: [33, 500],
    polls: ['Desk? 2', 'Kept? 3', 'Laptop? 2'],
    artists: ['Desk', 'Kept', 'Laptop'],
    words: ['desk', 'kept', 'laptop'],
    tips: ['Desk /d.png', 'Kept /k.png', 'Laptop /p.png'],
    blocked: ['desk', 'kept', 'laptop'],
  };
  await expect.poll(() => [shared(desk), shared(laptop)]).toEqual([together, together]);
  // The comparison above sorts, so the order is checked separately: both PCs must show the wheel's
  // slices in the same one.
  expect(laptop.store.settings.wheel.items).toEqual(desk.store.settings.wheel.items);
});

test('with changes from elsewhere switched off, what is here stays', async () => {
  desk.store.updateSettings({ cloudRemote: { allowEdits: false } });
  sendaro.copies.change({ fontSize: 44 });
  // The laptop having 44 is the sign that the change has gone out. The desk is looked at only
  // after that and must still have the 41 of an earlier test.
  await until(() => laptop.store.settings.fontSize === 44);
  expect(desk.store.settings.fontSize).toBe(41);
  desk.store.updateSettings({ cloudRemote: { allowEdits: true } });
  // The change isn't announced a second time. Once allowed again, the desk has to catch up with
  // what it left out.
  await until(() => desk.store.settings.fontSize === 44);
});

test('what is too big for the account is told, until it is as the account has it', async () => {
  const notices = async () =>
    (await desk.request('GET /api/notifications')).notifications.filter(
      ({ kind }) => kind === 'overlayTooBig',
    );
  const { limits } = sendaro.copies;
  // The polls are cloned so that they can be put back exactly. The limit is remembered because the
  // service is shared with the tests below.
  const [before, { saved }] = [limits.valueChars, structuredClone(desk.store.settings.polls)];
  // Leaves room for 500 more characters. Nine polls with two options of 90 characters each need at
  // least 1620, so they surely go beyond it.
  limits.valueChars = JSON.stringify(copy().values.polls).length + 500;
  const save = (polls: typeof saved) => desk.store.updateSettings({ polls: { saved: polls } });
  const long = { question: 'Long?', options: ['Yes', 'No'].map(word => word.padEnd(90, '.')) };
  save([...saved, ...Array.from({ length: 9 }, (_, n) => ({ ...long, question: `Long ${n}?` }))]);
  await expect.poll(notices).toHaveLength(1);
  // Back to what the account already holds, there is nothing left that is too big, and the notice
  // must go away by itself.
  save(saved);
  await expect.poll(notices).toEqual([]);
  limits.valueChars = before;
});

/** Whether both PCs have asked for the bot since then: one of them may ask twice meanwhile. */
const haveAskedForBot = (since: number) =>
  new Set(
    sendaro.requests
      .slice(since)
      .flatMap(({ path, headers }) => (path === '/api/bot/shared' ? headers.authorization : [])),
  ).size === 2;
const commandsOf = (pc: RunningServer) =>
  pc.store.settings.sendaroBot.customCommands.map(({ name }) => name).join(' ');

test('the bot answers alike on both, and no command or quote is lost', async () => {
  // The laptop joined with `dog` alone and the desk with `cat` alone. Unlike the looks, where the
  // account's font size won, commands of both sides are joined.
  await until(() => commandsOf(desk) === '!cat !dog' && commandsOf(laptop) === '!cat !dog');
  desk.store.updateSettings({ sendaroBot: { timerSpacingSec: 77 } } as SettingsPatch);
  await until(() => laptop.store.settings.sendaroBot.timerSpacingSec === 77);
  expect(
    JSON.stringify(sendaro.bot.of().shared).match(/HUSH|"account"|"enabled":false,"aliases"/),
  ).toBeNull();

  await desk.request('POST /api/bot/quotes', { text: 'Moo' });
  const quotesOf = async (pc: RunningServer) =>
    (await pc.request('GET /api/bot/quotes')).quotes.map(({ text }) => text).join();
  await expect.poll(() => quotesOf(laptop)).toBe('Moo');
  // The account is out of reach. Both get a command, and one loses another.
  sendaro.trouble('/api/bot/shared', { status: 503 });
  const keep = (pc: RunningServer, ...names: string[]) =>
    pc.store.updateSettings({ sendaroBot: { customCommands: names.map(command) } } as SettingsPatch);
  const tries = sendaro.requests.length;
  // The desk adds `owl` and swaps the other two, while the laptop drops `cat` and adds `fox`. A
  // mere change of order on the desk must not save `cat`.
  keep(desk, 'dog', 'cat', 'owl');
  keep(laptop, 'dog', 'fox');
  // Both have now tried in vain, so each has a change waiting when the service comes back.
  await until(() => haveAskedForBot(tries));
  sendaro.trouble('/api/bot/shared', null);
  sendaro.trouble('/api/bot/quotes/1', { status: 503 });
  // The account refuses the deletion. The quote must vanish on the laptop at once, while the desk
  // still has it until the laptop gets through.
  await laptop.request('DELETE /api/bot/quotes/:id', {}, '/api/bot/quotes/1');
  sendaro.trouble('/api/bot/quotes/1', null);
  expect([await quotesOf(laptop), await quotesOf(desk)]).toEqual(['', 'Moo']);
  sendaro.link.drop();
  await expect.poll(() => quotesOf(desk)).toBe('');
  await until(() => /owl/.test(commandsOf(laptop)) && commandsOf(desk) === commandsOf(laptop));
  expect(commandsOf(desk).split(' ').toSorted()).toEqual(['!dog', '!fox', '!owl']);
  // Both links must be up again before the next test, which drops them itself.
  await until(() => sendaro.link.links.size === 2);
});

test('rewards, timers, ranks and banned words that both changed while they were apart come together', async () => {
  const reward = (id: string) => ({ id, name: id, cost: 5, message: '', enabled: true });
  const timer = (id: string) => ({ id, name: id, messages: [id] });
  const step = (action: string, message: string) => ({ action, timeoutSec: 60, message });
  // The same names go into five places of the bot's settings, so one call tests lists with ids,
  // ranks known by name and words in a comma-separated text alike.
  const save = (pc: RunningServer, names: string[], steps: string[]) =>
    pc.store.updateSettings({
      sendaroBot: {
        loyaltyStore: { redemptions: names.map(reward) },
        timers: names.map(timer),
        points: {
          ...pc.store.settings.sendaroBot.points,
          ranks: { enabled: true, tiers: names.map(name => ({ name, threshold: name.length })) },
        },
        autoMod: {
          blockWords: { words: names.join(', ') },
          escalation: { steps: steps.map(message => step('timeout', message)) },
        },
      },
    } as unknown as SettingsPatch);
  // Four lists are sorted, as their order is of no interest here. The escalation steps stay as
  // they are, because their order is their meaning.
  const shared = ({ store: { settings } }: RunningServer) => {
    const { loyaltyStore, timers, points, autoMod } = settings.sendaroBot;
    return [
      loyaltyStore.redemptions.map(({ id }) => id).sort(),
      timers.map(({ id }) => id).sort(),
      points.ranks.tiers.map(({ name }) => name).sort(),
      autoMod.blockWords.words.split(', ').sort(),
      autoMod.escalation.steps.map(({ message }) => message),
    ];
  };
  save(desk, ['kept', 'lost'], ['first', 'last']);
  await until(() => shared(laptop)[0]!.length === 2);
  const tries = sendaro.requests.length;
  sendaro.trouble('/api/bot/shared', { status: 503 });
  save(desk, ['desk', 'kept', 'lost'], ['First!', 'last']);
  save(laptop, ['kept', 'laptop'], ['first', 'Last!']);
  await until(() => haveAskedForBot(tries));
  sendaro.trouble('/api/bot/shared', null);
  sendaro.link.drop();
  // Each step of the ladder builds on the last one: of two, that of the PC which is back first counts whole.
  const both = [
    ['first', 'Last!'],
    ['First!', 'last'],
  ].map(ladder => Array(2).fill([...Array(4).fill(['desk', 'kept', 'laptop']), ladder]));
  await expect.poll(() => [shared(desk), shared(laptop)]).toBeOneOf(both);
});

test('a fresh PC takes over the bot, and takes nothing from it', async () => {
  const bot = {
    autoMod: { enabled: true, blockWords: { enabled: true, words: 'rude' } },
    points: { enabled: true, name: 'owls' },
    loyaltyStore: { redemptions: [{ id: 'hug', name: 'Hug', cost: 5, message: 'Aww', enabled: true }] },
    ads: { startTemplate: 'Back in a minute!' },
  };
  desk.store.updateSettings({ sendaroBot: bot } as SettingsPatch);
  await until(() => laptop.store.settings.sendaroBot.points.name === 'owls');
  // Starts with no settings of its own, so whatever differs from the defaults must have come from
  // the account.
  const fresh = await startPc({});
  try {
    await until(
      () => fresh.store.settings.sendaroBot.points.name === 'owls' && fresh.store.settings.fontSize === 44,
    );
    // Checked on the older PCs and in the account as well: the newcomer's defaults mustn't have
    // overwritten anything.
    for (const pc of [desk, laptop, fresh]) expect(pc.store.settings.sendaroBot).toMatchObject(bot);
    expect(sendaro.bot.of().shared).toMatchObject(bot);
    expect(commandsOf(fresh)).toBe(commandsOf(desk));
    // What nobody has set there takes the place of nothing.
    const { tips } = desk.store.settings.carrouselOverlay;
    expect([laptop, fresh].map(pc => pc.store.settings.carrouselOverlay.tips)).toEqual([tips, tips]);
  } finally {
    // `afterAll` knows only the desk and the laptop, so this PC has to be ended here, even when a
    // check fails.
    await fresh.end();
  }
});

test('a quote that has yet to go up stays, and isn’t taken for another one of its number', async () => {
  const quotesOf = async (pc: RunningServer) => (await pc.request('GET /api/bot/quotes')).quotes;
  const texts = async (pc: RunningServer) => (await quotesOf(pc)).map(({ text }) => text).join();
  const add = (pc: RunningServer, text: string) => pc.request('POST /api/bot/quotes', { text });
  // Adds a quote while merging is refused, so that it stays on the laptop alone, under a number
  // that the account hasn't confirmed.
  const addLate = async (text: string) => {
    sendaro.trouble('/api/bot/quotes/merge', { status: 503 });
    await add(laptop, text);
    sendaro.trouble('/api/bot/quotes/merge', null);
  };
  await addLate('late');
  // Put straight into the account under the number that the laptop has given to `late`. Two
  // different quotes are now number 2.
  sendaro.bot.of().quotes.push({ num: 2, text: 'other', addedBy: '', game: '', at: 1 });
  const [late] = await quotesOf(laptop);
  expect(late).toMatchObject({ id: 2, text: 'late' });
  // On the laptop, 2 still means `late`. The deletion must remove that one and leave the account's
  // `other` alone.
  await laptop.request('DELETE /api/bot/quotes/:id', {}, '/api/bot/quotes/2');
  await addLate('again');
  await add(desk, 'last');
  // `again` comes last although it was written before `last`, because it went up later and got its
  // place then.
  await expect
    .poll(() => Promise.all([texts(laptop), texts(desk)]))
    .toEqual(Array(2).fill('other,last,again'));
});

test('viewers’ points come together, and none counts twice', async () => {
  const give = (pc: RunningServer, login: string, delta: number) =>
    pc.request('POST /api/bot/points/adjust', { login, delta });
  const balances = () => [desk, laptop].map(pc => pc.request('GET /api/bot/points/top'));
  await Promise.all([give(desk, 'ann', 10), give(laptop, 'ann', 5), give(laptop, 'bob', 1)]);
  // The account took it, but the answer never came.
  sendaro.bot.loseAnswers = 1;
  sendaro.bot.addPoints('ann', 100);
  // For ann, 10 from the desk, 5 from the laptop and 100 from the account make 115. Points counted
  // twice would show up as more.
  const all = {
    top: [
      { login: 'ann', amount: 115 },
      { login: 'bob', amount: 1 },
    ],
  };
  await expect.poll(() => Promise.all(balances())).toEqual([all, all]);
  expect(sendaro.bot.balance('ann')).toBe(115);
});

test('the commands page follows the bot, and closes once it is switched off', async () => {
  const status = () => desk.request('GET /api/commands-page/status');
  const set = (page: object) =>
    desk.request('POST /api/settings', { sendaroBot: { commandsPage: page } } as SettingsPatch);
  // However long the next question takes on this machine.
  const answers = Promise.withResolvers<void>();
  // The service holds back its answer until the promise resolves, so `pending` can be seen without
  // racing against it.
  sendaro.trouble('/api/commands-page', { until: answers.promise });
  await set({ enabled: true, name: 'streamer' });
  expect((await status()).pending).toBe(true);
  answers.resolve();
  await expect.poll(async () => (await status()).url).toMatch(/\/u\/streamer\/commands$/);
  const page = () => sendaro.copies.of().commandsPage as { commands: { name: string }[] } & object;
  expect(page().commands.map(({ name }) => name)).toEqual(expect.arrayContaining(['!so', '!dog', '!owl']));
  const sends = () =>
    sendaro.requests.filter(({ method, path }) => `${method} ${path}` === 'POST /api/commands-page');
  expect(await desk.request('POST /api/commands-page/send')).toMatchObject({ pending: false, error: '' });
  // Asking to send when the account already has the page must not cause a second request.
  expect(sends()).toHaveLength(1);

  // While the service is away: the app remembers that the page is still public.
  sendaro.trouble('/api/commands-page', { status: 503 });
  await set({ enabled: false });
  // The second request is the one that failed, so the page is still public when the service
  // returns. The next send has to close it.
  await until(() => sends().length === 2);
  sendaro.trouble('/api/commands-page', null);
  await desk.request('POST /api/commands-page/send');
  // Nothing else may be left, above all no list of commands.
  expect(page()).toEqual({ enabled: false, source: 'app' });
});

test('back from another account, no point counts a second time', async () => {
  const other = sendaro.signIns.newAccount('other@example.com');
  const signIn = ({ email, password }: typeof other) =>
    laptop.inWindow('POST /api/relay/cloud/signin', { url: sendaro.address, email, password });
  await signIn(other);
  // The laptop brings its balance to an account that has none for ann, so that one starts at 115.
  await until(() => sendaro.bot.balance('ann', other) === 115);
  await laptop.request('POST /api/bot/points/adjust', { login: 'ann', delta: 2 });
  await signIn(sendaro.signIns.accounts[0]!);
  // Only the 2 points earned meanwhile are new here. Adding the whole balance again would give 115
  // + 117 = 232.
  await until(() => sendaro.bot.balance('ann') === 117);
  expect((await laptop.request('GET /api/bot/points/top')).top[0]).toEqual({ login: 'ann', amount: 117 });
});

test('an account that has begun anew is sent the bot again, and one that always refuses is left in peace', async () => {
  const puts = () =>
    sendaro.requests.filter(({ method, path }) => `${method} ${path}` === 'PUT /api/bot/shared');
  const space = (timerSpacingSec: number) =>
    desk.store.updateSettings({ sendaroBot: { timerSpacingSec } } as SettingsPatch);
  const copyOf = () => sendaro.bot.of();
  // Emptied in place and set back to revision 0, while both PCs remember a later one. They must
  // notice that and not believe themselves up to date.
  Object.assign(copyOf(), { rev: 0, shared: {} });
  space(81);
  await until(() => copyOf().shared.timerSpacingSec === 81);
  await until(() => laptop.store.settings.sendaroBot.timerSpacingSec === 81);

  const before = puts().length;
  sendaro.bot.refusesAll = true;
  space(82);
  // Some retries are wanted, so the test waits for at least five before the service accepts again.
  await until(() => puts().length >= before + 5);
  sendaro.bot.refusesAll = false;
  space(83);
  await until(() => copyOf().shared.timerSpacingSec === 83);
  // Counts the refused tries and the final accepted one together. Without a bound on retries,
  // their number would grow with the time the account keeps refusing.
  expect(puts().length).toBeLessThan(before + 10);
});

test('an account that has begun anew is sent the looks again', async () => {
  Object.assign(copy(), { values: {}, at: {}, fromApp: false });
  sendaro.link.drop();
  const { fontSize } = desk.store.settings;
  await until(() => copy().fromApp && copy().values.fontSize === fontSize && copy().values.actions);
  // The empty account mustn't count as a wish to clear the looks on the PCs.
  expect(laptop.store.settings.fontSize).toBe(fontSize);
});

test('quotes that a new account couldn’t be told of at once outlive the next one', async () => {
  const texts = async () =>
    (await laptop.request('GET /api/bot/quotes')).quotes.map(({ text }) => text).join();
  const signIn = ({ email, password }: { email: string; password: string }) =>
    laptop.inWindow('POST /api/relay/cloud/signin', { url: sendaro.address, email, password });
  const merge = '/api/bot/quotes/merge';
  sendaro.trouble(merge, { status: 503 });
  const before = sendaro.requests.length;
  const fresh = sendaro.signIns.newAccount('fresh@example.com');
  await signIn(fresh);
  // The new account has now been asked and has refused, so it doesn't know the laptop's three
  // quotes when the fourth is added.
  await until(() => sendaro.requests.slice(before).some(({ path }) => path === merge));
  await laptop.request('POST /api/bot/quotes', { text: 'new' });
  expect(await texts()).toBe('other,last,again,new');
  sendaro.trouble(merge, null);
  sendaro.link.drop();
  await until(() => sendaro.bot.of(fresh).quotes.length === 4);
  await signIn(sendaro.signIns.accounts[0]!);
  // Three were there before and only `new` is added. Taking the laptop's four for new ones would
  // make seven.
  await until(() => sendaro.bot.of().quotes.length === 4);
});

test('with both open, viewers are paid once and a quote is there once, also after one is closed', async () => {
  // Fires when the test says so: seven minutes are nobody else's.
  const intervalMin = 7;
  const payouts: (() => void)[] = [];
  // Kept before the spy takes its place, as the mock would otherwise end up calling itself.
  const { setInterval: real } = globalThis;
  const clock = vi.spyOn(globalThis, 'setInterval').mockImplementation(((run: () => void, ms: number) => {
    // Only timers of exactly 420,000 ms are collected. They are still really set below, so whoever
    // sets one gets a genuine handle back.
    if (ms === intervalMin * 60_000) payouts.push(run);
    return real(run, ms);
  }) as typeof setInterval);
  const account = sendaro.signIns.newAccount('evening@example.com');
  const points = { enabled: true, amountPerInterval: 10, intervalMin };
  const settings = { sendaroBot: { points } } as unknown as SettingsPatch;
  const start = () => startPc(settings, sendaro.signIns.newSignIn(account));
  // The two start one after the other, so `payouts[0]` belongs to the first PC and `payouts[1]` to
  // the second.
  const [first, second] = [await start(), await start()];
  clock.mockRestore();
  const pcs = [first, second];
  const line = { platform: 'twitch', user: 'Ann', isModerator: true };
  // Both PCs get the same chat line, as two apps that read one chat would.
  const write = (text: string) =>
    Promise.all(pcs.map(pc => pc.request('POST /api/chat/inject', { message: { ...line, text } })));
  const all = <T>(ask: (pc: RunningServer) => Promise<T>) => Promise.all(pcs.map(ask));
  const balances = () =>
    all(async pc => (await pc.request('GET /api/bot/points/top')).top.find(({ login }) => login === 'ann'));
  /** Both have told the account what they have, and heard what it has. */
  async function haveExchanged(amount: number) {
    // A point for somebody else changes the account without touching ann's balance, which gives
    // the PCs a reason to exchange.
    sendaro.bot.addPoints('somebody', 1, account);
    await expect.poll(() => sendaro.bot.balance('ann', account)).toBe(amount);
    await expect.poll(balances).toEqual(pcs.map(() => ({ login: 'ann', amount })));
  }
  try {
    const { bot } = sendaro;
    await until(() => bot.of(account).rev > 0 && sendaro.copies.of(account).overlays.fromApp);
    // The desk and the laptop are still linked through their own account, so two more make four.
    await until(() => sendaro.link.links.size >= 4);
    await write('!quote add Moo');
    const quotes = () => all(async pc => (await pc.request('GET /api/bot/quotes')).quotes);
    const moo = [expect.objectContaining({ id: 1, text: 'Moo' })];
    await expect.poll(quotes).toEqual([moo, moo]);
    // Both PCs handled the command, yet the account must hold one quote and not two.
    expect(bot.of(account).quotes).toHaveLength(1);

    expect(payouts).toHaveLength(2);
    payouts[0]!();
    await haveExchanged(10);
    // The second PC's payout is for the same interval, so ann stays at 10.
    payouts[1]!();
    await haveExchanged(10);

    // Out of reach, neither can know of the other. Both make up for it.
    const path = '/api/bot/points/sync';
    sendaro.trouble(path, { status: 503 });
    for (const payout of payouts) payout();
    sendaro.trouble(path, null);
    // Each PC paid 10 without knowing of the other, and both payments count: 10 + 10 + 10 = 30.
    await haveExchanged(30);
    for (const payout of payouts) payout();
    // One payout too many was made, so this round adds nothing on either PC and the sum is right
    // again.
    await haveExchanged(30);

    await second.end();
    // Taken off the list so that it is neither asked for balances nor ended a second time below.
    pcs.pop();
    payouts[0]!();
    // The PC that is left must go on paying by itself: 30 + 10 = 40.
    await haveExchanged(40);
  } finally {
    await Promise.all(pcs.map(pc => pc.end()));
  }
});
