/*
 * Feeds saved trees, as older or newer versions would have left them, through loadTree and
 * compares what comes out. Where the tests are only about settings they go through load, which
 * wraps them in a file of schema version 6 and hands back the settings alone; those about other
 * slices or another version call loadTree themselves. Expected values are often read from
 * DEFAULTS, so a reworded default doesn't break them. DEFAULTS is also the one object that all
 * tests share, so loading must never hand out parts of it.
 */
import { expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { isObject } from '#shared/settings/rules.ts';
import { loadTree } from './index.ts';

/** The settings that a file with these ones gives. */
const load = (settings: object) => loadTree({ meta: { schemaVersion: 6 }, settings }).tree.settings;

test('saved values win, gaps are filled, and what a newer version wrote survives', () => {
  const settings = load({
    platforms: { twitch: false },
    tts: { twitch: { enabled: true }, gone: { enabled: true } },
    fromTomorrow: { kept: true },
    keywords: [],
    eventList: null,
    mutedUsers: 'all',
    shieldMode: {},
    emoteWall: { driftPx: 20 },
  });
  expect(settings.platforms).toEqual({ ...DEFAULTS.settings.platforms, twitch: false });
  expect(settings.tts.twitch).toEqual({ ...DEFAULTS.settings.tts.twitch, enabled: true });
  // The tts section is built from the names in the defaults, so an unknown one is dropped. An
  // unknown section, such as fromTomorrow, survives because loadSettings spreads the saved members
  // first.
  expect(settings.tts).not.toHaveProperty('gone');
  // An empty list is still a list, so a streamer who deleted every keyword doesn't get the default
  // ones back.
  expect(settings).toMatchObject({ fromTomorrow: { kept: true }, keywords: [] });
  for (const name of ['eventList', 'mutedUsers', 'shieldMode'] as const)
    expect(settings[name]).toEqual(DEFAULTS.settings[name]);
  // The modes come from the saved wall alone and are empty here. Default modes would otherwise
  // override the one motion, driftPx 20, that was saved for all of them.
  expect(settings.emoteWall).toEqual({ ...DEFAULTS.settings.emoteWall, driftPx: 20, modes: {} });
});

/** As an older version wrote it: of each record, the last member wasn't there yet. */
const older = (node: object): object =>
  Object.fromEntries(
    Object.entries(node)
      .slice(0, -1)
      .map(([name, value]) => [name, isObject(value) ? older(value) : value]),
  );

test('whatever an older file lacks, however deep, comes from the defaults', () => {
  // Calls loadTree itself, since connections lies outside the settings that load returns.
  const { connections, settings } = loadTree({
    meta: { schemaVersion: 6 },
    connections: { tiktok: { enabled: true, username: 'luma' } },
    settings: older(DEFAULTS.settings),
  }).tree;
  // Only signApiKey was missing, so a gap is filled inside a nested record too, not just where a
  // whole record is absent.
  expect(connections.tiktok).toEqual({ enabled: true, username: 'luma', signApiKey: '' });
  // In these, what is missing has a meaning of its own.
  const { emoteWall, sendaroBot, chatEvents, ...rest } = load(DEFAULTS.settings);
  // The yardstick is the loaded defaults, not DEFAULTS as they stand, because loading derives some
  // values, such as playEnabled from requestSource.
  expect(settings).toMatchObject(rest);
});

test('loading never touches the defaults, and loading its own result changes nothing', () => {
  // Has to be a copy: a mere reference would change along with DEFAULTS and the comparison below
  // could never fail.
  const before = structuredClone(DEFAULTS);
  const settings = load({ sendaroBot: { enabled: true }, goals: { enabled: true } });
  // Changes a nested value and a list in the result. If either were still the default's own
  // object, DEFAULTS would now differ from the copy.
  settings.sendaroBot.commands.clip.enabled = !settings.sendaroBot.commands.clip.enabled;
  settings.keywords.push('new');
  expect(DEFAULTS).toEqual(before);
  // The tree is saved and loaded again at each start, so a second pass must not convert, seed or
  // add anything twice.
  expect(load(settings)).toEqual(settings);
});

test('a viewer called __proto__ is a viewer like any other', () => {
  // Parsed from text because JSON.parse makes __proto__ an ordinary member, while an object
  // literal would set the prototype instead.
  const saved = JSON.parse(
    '{"nativeTts":{"userVoices":{"__proto__":"deep"}},"platforms":{"__proto__":{"x":1}}}',
  );
  const settings = load(saved);
  expect(Object.entries(settings.nativeTts.userVoices)).toEqual([['__proto__', 'deep']]);
  // A fresh object would show x if the saved record had been merged into the prototype that all
  // objects share.
  expect(({} as { x?: number }).x).toBeUndefined();
});

test('the channel that was once everybody’s default is kept by the streamer whose own it is', () => {
  // Without a version the file has no settings, so the answer is what the defaults give. With one,
  // the old channel was saved.
  const channel = (twitchAuth: object, schemaVersion?: number) =>
    loadTree({
      meta: { schemaVersion },
      twitchAuth,
      settings: schemaVersion ? { analytics: { defaultChannel: 'sendaro' } } : {},
    }).tree.settings.analytics.defaultChannel;
  // The second is cleared because neither the Twitch login nor the TikTok name is that channel; in
  // the third the login matches, so it stays.
  expect([channel({}), channel({}, 6), channel({ user: { login: 'sendaro' } }, 6)]).toEqual([
    '',
    '',
    'sendaro',
  ]);
});

const chime = (preset: string, volume: number) => ({ enabled: true, preset, volume });
// In the first case gift with coin at 0.35 is just what was on by default, so it shows no choice
// and the desktop window's bell is taken. Message has its original sound too, but was off by
// default, so being on is a choice. In the second case the saved section is used at once, and coin
// fills its gap.
test.each([
  [
    'the first window whose sound was chosen gives it',
    {
      vrChatOverlay: { chimes: { gift: chime('coin', 0.35), message: chime('tick', 0.18) } },
      desktopChatOverlay: { chimes: { gift: chime('bell', 0.35) } },
    },
    { gift: chime('bell', 0.35), message: { enabled: true } },
  ],
  [
    'once chat sounds have a section, the windows no longer count',
    {
      chatSounds: { chimes: { gift: { enabled: false } } },
      vrChatOverlay: { chimes: { gift: chime('bell', 1) } },
    },
    { gift: { enabled: false, preset: 'coin' } },
  ],
])('chat sounds: %s', (_, saved, chimes) => {
  expect(load(saved).chatSounds.chimes).toMatchObject(chimes);
});

// A source that is saved and isn't "both" wins over the old switch, as in the third row. Otherwise
// "both" or the switch means redeem, and nothing at all means chat.
test.each([
  [{ redeemPlayEnabled: true }, 'redeem'],
  [{ requestSource: 'both' }, 'redeem'],
  [{ requestSource: 'chat', redeemPlayEnabled: true }, 'chat'],
  [{}, 'chat'],
])('song requests %o come by %s', (music, requestSource) => {
  const byReward = requestSource === 'redeem';
  // Both switches follow from the source, so exactly one of them is on, whatever the file said.
  expect(load({ music }).music).toMatchObject({
    requestSource,
    playEnabled: !byReward,
    redeemPlayEnabled: byReward,
  });
});

test('old template tokens become brace tokens, and what only looks like one stays', () => {
  const { music, sendaroBot } = load({
    music: { chatEvents: { types: { queued: { template: '%track% by %ARTIST% for %who%, 100%' } } } },
    sendaroBot: {
      ads: { startTemplate: 'Ad break starting (%arg%s) — back shortly!' },
      customCommands: [{ name: '!hug', response: '%user% hugs %arg%' }],
      timers: [{ id: 't', messages: ['Hi %user%'] }, 'odd'],
      autoMod: { escalation: { steps: [{ action: 'delete', message: '%reason%' }] } },
    },
  });
  // The word is compared in lower case, so %ARTIST% counts. %who% is no known token, and the last
  // percent sign has no partner.
  expect(music.chatEvents.types.queued?.template).toBe('{track} by {artist} for %who%, 100%');
  expect(sendaroBot.ads.startTemplate).toBe(DEFAULTS.settings.sendaroBot.ads.startTemplate);
  expect(sendaroBot.customCommands).toMatchObject([{ response: '{user} hugs {args}' }]);
  // An entry that is no record keeps its place in the list.
  expect(sendaroBot.timers).toMatchObject([{ id: 't', messages: ['Hi {user}'] }, 'odd']);
  expect(sendaroBot.autoMod.escalation.steps).toEqual([{ action: 'delete', message: '{reason}' }]);
});

test("a step of the ladder that nobody reworded says today's words", () => {
  const { message } = DEFAULTS.settings.sendaroBot.autoMod.escalation.steps[0]!;
  const steps = ["@{user} warning ({offense}): {rule} isn't allowed here.", 'My own'].map(text => ({
    message: text,
  }));
  const { sendaroBot } = load({ sendaroBot: { autoMod: { escalation: { steps } } } });
  expect(sendaroBot.autoMod.escalation.steps).toEqual([{ message }, { message: 'My own' }]);
});

test('a song reply that nobody reworded names the command as the streamer calls it', () => {
  // The %user% and %reward% tokens become brace tokens first. Then {command} in today's wording is
  // read as "!play", and if the two texts are equal, today's is used, with {command} still in it.
  // The last one already has braces, so both spellings must be recognised.
  const before = {
    usage: '@%user% Usage: !play <song> - <artist>',
    useRedeem:
      '@%user% song requests are via the "%reward%" channel point redeem: spend points there instead of typing !play',
    audienceSubs: '@{user} !play is for subscribers only',
  };
  const withWords = (words: object) =>
    Object.fromEntries(Object.entries(words).map(([type, template]) => [type, { enabled: true, template }]));
  const { types } = load({
    music: { chatEvents: { types: withWords({ ...before, audienceMods: '!play is for my mods' }) } },
  }).music.chatEvents;
  const usual = DEFAULTS.settings.music.chatEvents.types;
  for (const type of Object.keys(before)) expect(types[type]).toEqual(usual[type]);
  // A reworded reply keeps its literal "!play"; it isn't turned into {command}.
  expect(types.audienceMods?.template).toBe('!play is for my mods');
});

test('the bot starts from its older switches until it has a section of its own', () => {
  const chatEvents = { enabled: true, logMax: 50, platforms: { kick: false } };
  const seeded = load({ chatEvents }).sendaroBot;
  expect(seeded).toMatchObject({ enabled: true, logMax: 50, platforms: { kick: false, twitch: true } });
  const own = load({
    chatEvents,
    sendaroBot: { enabled: false, commands: { gone: {}, clip: { cooldown: 9 } } },
  });
  // What the bot's own section says wins, as with enabled. It has no logMax, and there 50, as in
  // the older switches, still holds.
  expect(own.sendaroBot).toMatchObject({ enabled: false, logMax: 50, commands: { clip: { cooldown: 9 } } });
  expect(own.sendaroBot.commands).not.toHaveProperty('gone');
});

test('tips with one condition each become rules, unless rules were saved', () => {
  // The three lists belong together by index: the third tip has platform-connected with twitch,
  // and the empty type of the second becomes always.
  const carrouselOverlay = {
    tips: ['a', 'b', 'c'],
    tipConditions: ['always', '', 'platform-connected'],
    tipConditionArgs: ['', '', 'twitch'],
  };
  const terms = (settings: ReturnType<typeof load>) =>
    settings.carrouselOverlay.tipRules.map(rule => rule?.terms.map(({ type, arg }) => `${type}:${arg}`));
  expect(terms(load({ carrouselOverlay }))).toEqual([
    ['always:'],
    ['always:'],
    ['platform-connected:twitch'],
  ]);
  const tipRules = [{ op: 'or', terms: [{ type: 'tts-on', arg: '' }] }];
  // One saved rule with a term is enough to leave the old lists unread, even though there are
  // three tips.
  expect(terms(load({ carrouselOverlay: { ...carrouselOverlay, tipRules } }))).toEqual([['tts-on:']]);
  // No terms, but switched off, which counts as saved. Otherwise the rules would be rebuilt from
  // the lists with enabled true, and the hidden tip would show again.
  const hidden = [{ op: 'and', terms: [], enabled: false }];
  const kept = load({ carrouselOverlay: { ...carrouselOverlay, tipRules: hidden } });
  expect(kept.carrouselOverlay.tipRules).toEqual(hidden);
});

test('the old joke list becomes the plain one; reworded words and own presets stay', () => {
  // Words are trimmed and put in lower case before they are looked up, so "Dammit " with its old
  // joke word is dropped. The second has another replacement than the old list, so it is the
  // streamer's own.
  const rules = [
    { from: 'Dammit ', to: 'darnit' },
    { from: 'hellhole', to: 'my own word' },
  ];
  // Marked as built in, yet no default has its id, so no shipped words are added to it.
  const mine = { id: 'mine', name: 'Mine', builtin: true, rules: [] };
  const { censor } = load({
    censor: {
      activePresetId: 'furry',
      presets: [{ id: 'furry', name: 'Furry', builtin: false, rules }, mine],
    },
  });
  const [shipped] = DEFAULTS.settings.censor.presets;
  expect(censor.activePresetId).toBe('clean');
  expect(censor.presets.map(({ id, name }) => [id, name])).toEqual([
    ['clean', shipped!.name],
    ['mine', 'Mine'],
  ]);
  const words = censor.presets[0]!.rules;
  // Rules that were kept stand before the shipped ones that join them.
  expect(words[0]).toEqual(rules[1]);
  expect(words.filter(({ from }) => from === 'dammit')).toEqual([{ from: 'dammit', to: 'dang it' }]);
  expect(words.filter(({ from }) => from === 'hellhole')).toHaveLength(1);
});

test('new words join the built-in list also when it was changed, and none that was taken out comes back', () => {
  // The built-in list is recognised by its id, not by the builtin flag or the name.
  const preset = { id: 'clean', name: 'Bad words', builtin: false, rules: [{ from: 'mine', to: '' }] };
  const words = (removed: string[]) =>
    load({ censor: { presets: [{ ...preset, removed }] } }).censor.presets[0]!.rules.map(({ from }) => from);
  const shipped = DEFAULTS.settings.censor.presets[0]!.rules.map(({ from }) => from);
  expect(words([])).toEqual(['mine', ...shipped]);
  // All shipped words but the first two were taken out, so only those two join.
  expect(words(shipped.slice(2))).toEqual(['mine', ...shipped.slice(0, 2)]);
});

test('the greeting that never ended greets once; other conditions stay as they are', () => {
  const step = { type: 'if', left: '{user.var.greeted}', op: 'eq', right: 'yes' };
  const events = [step, { ...step, thenJumpToId: 'x' }];
  const [action] = load({ actions: { items: [{ id: 'a', events }] } }).actions.items;
  // The condition is turned round: a viewer not yet greeted goes on, and one who was jumps to the
  // end. The second step has a jump of its own, so it isn't the broken one.
  expect(action?.events).toEqual([{ ...step, op: 'neq', elseJumpToId: '__end__' }, events[1]]);
});

test('old webhook triggers become actions once, and what was off stays off', () => {
  const webhook = { id: 'w', name: 'Lights', url: 'http://10.0.0.5/on?by={nickname}', body: '' };
  const rule = { trigger: 'tiktok_chat', params: { contains: 'hi' }, user: '', actionIds: ['w', 'gone'] };
  const triggers = {
    enabled: true,
    actions: [webhook, { ...webhook, id: 'off', enabled: false }],
    events: [rule, { ...rule, active: false }, { trigger: 'follow', actionIds: ['off'] }],
  };
  const settings = load({ triggers, actions: { items: [{ id: 'mine' }] } });
  const [first] = settings.actions.items;
  // One action for each pair of a rule and a webhook that exists; "gone" gives none. The second is
  // off because of its rule, the third because of its webhook, and the streamer's own action comes
  // last.
  expect(settings.actions.items.map(({ name, enabled }) => [name, enabled])).toEqual([
    ['Lights', true],
    ['Lights', false],
    ['Lights', false],
    [undefined, undefined],
  ]);
  expect(first).toMatchObject({
    triggers: [{ type: 'chat_contains', params: { contains: 'hi', platform: 'tiktok' } }],
    events: [{ type: 'http', method: 'GET', url: 'http://10.0.0.5/on?by={user}', headers: '{}' }],
  });
  // The old lists must be emptied, or the next load would make the same actions again.
  expect(settings.triggers).toMatchObject({ actions: [], events: [] });
  expect(load(settings).actions.items).toEqual(settings.actions.items);
});

test('repairs a name that nobody could read, and locks a test that was left open', () => {
  // The pill's colour is matched in lower case, and the name turns white only if pill and name are
  // both among the known dark colours.
  const settings = load({
    usernamePillColor: '#1A0933',
    usernameColor: '#141417',
    setupTestUnlock: true,
    productionMode: false,
  });
  expect(settings).toMatchObject({ usernameColor: '#ffffff', setupTestUnlock: false, productionMode: true });
});
