/*
 * Sends requests straight to the judge as method, path and body, with no server between, and
 * checks what the website may ask, what it gets to see and what its saves become. The judge, its
 * settings and the switch for changes are shared by the tests. Both are read through functions, so
 * a test can alter them after the judge was made. The order counts: the test of alerts switches
 * changes off and leaves them off, so tests that save with this judge stand before it. The test of
 * edits builds a judge over its own clone.
 */
import { expect, test } from 'vitest';
import { type Edit, withEdits } from '#shared/settings/edits.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { Members } from '#shared/settings/rules.ts';
import { t } from '../../../../src/i18n/node.ts';
import { shownFrame } from './frames.ts';
import { createWebsiteRules } from './rules.ts';
import { shownConfig } from './settings.ts';

/**
 * A clone, since the lines below write into it and the defaults are shared with other importers.
 */
const settings = structuredClone(DEFAULTS.settings);
/**
 * The address and the headers both hold something private. The id is what finds this step again
 * when the website sends back its reduced form.
 */
const http = { id: 's1', type: 'http', url: 'https://lamp.test/?key=abc', headers: '{"x":"y"}' };
/**
 * The secret lies among params that the website may see, so it has to be cut out alone: slug,
 * command and the cooldown stay visible.
 */
const trigger = {
  id: 't1',
  type: 'webhook_in',
  params: { slug: 'lamp', secret: 'HUSH', command: 'lamp' },
  cooldownMs: 5,
};
settings.actions.items = [{ id: 'a1', name: 'Lamp', triggers: [trigger], events: [http] }];
settings.actions.obs.password = 'obs-password';
settings.nativeTts.engines.azure!.apiKey = 'azure-key';
/**
 * The copy of relay within the overrides tests that a hidden section stays hidden one level deeper
 * too, and survives a save of the profile.
 */
const look = { id: 'custom1', name: 'Small', overrides: { fontSize: 9, relay: { where: 'pc' } } };
settings.chatProfiles = [look];

let allowEdits = true;
const judge = createWebsiteRules({ allowEdits: () => allowEdits, settings: () => settings, t });
const ask = (method: string, path: string, body?: unknown) => judge({ method, path, body });
const statusOf = (method: string, path: string) => {
  const judged = ask(method, path);
  return judged.ok ? 200 : judged.status;
};
/**
 * A refusal becomes null, so a test that looks into the result fails there instead of comparing
 * with an empty object.
 */
const save = (body: object) => {
  const judged = ask('POST', '/api/settings', body);
  return (judged.ok ? judged.body : null) as Record<string, Members>;
};

test('no path reaches more than it says', () => {
  // A path that is not in plain form gets 400, and a plain one that is on no list gets 403. The
  // viewer's name may be almost anything, so the first three refused paths would fit its pattern
  // or come close. A URL parser reads a backslash as a slash: the first then has an empty part and
  // three steps up, which take away that part, twitch and viewer-notes and leave /api/settings. It
  // also drops tabs, which turns dot, tab, dot into a step up.
  const cases: [status: number, method: string, path: string][] = [
    [200, 'get', '/api/config?fresh=1'],
    [200, 'HEAD', '/api/viewer-notes/twitch/J%C3%B6rg'],
    [200, 'POST', '/api/viewer-notes/twitch/ann'],
    [200, 'GET', '/api/stored-files/ab12.png'],
    [200, 'GET', '/api/commands-page/status?ask=1'],
    [200, 'POST', '/api/notifications/n-1/dismiss'],
    // Each would end at the settings, or at a backup with passwords.
    [400, 'POST', '/api/viewer-notes/twitch/\\..\\..\\..\\settings'],
    [400, 'POST', '/api/viewer-notes/twitch/.\t./.\t./settings'],
    [400, 'POST', '/api/viewer-notes/twitch/%2E%2e/../settings'],
    [400, 'GET', '/api/metrics/%2e%2e/backup/export?secrets=1'],
    [400, 'GET', '/api/metrics/../backup/export?secrets=1'],
    [400, 'GET', '//evil.test/api/config'],
    [400, 'GET', 'http://evil.test/api/config'],
    [400, 'GET', '/api/config#?secrets=1'],
    [400, 'GET', ''],
    [403, 'GET', '/api/config/'],
    [403, 'GET', '/api/backup/export?secrets=1'],
    [403, 'GET', '/api/debug/state'],
    [403, 'POST', '/api/backup/restore'],
    [403, 'POST', '/api/notifications/open-os-settings'],
    [403, 'DELETE', '/api/wheel/spin'],
    [403, 'CONSTRUCTOR', '/api/settings'],
  ];
  for (const [status, method, path] of cases)
    expect(statusOf(method, path), `${method} ${path}`).toBe(status);
});

test('the stream that the cloud sends ends from there, and the one of this PC doesn’t', () => {
  const ends = ['/api/relay/end', '/api/relay/end/undo'];
  // Kept and put back at the end, because later tests use the same settings.
  const { where } = settings.relay;
  settings.relay.where = 'cloud';
  expect(ends.map(path => statusOf('POST', path))).toEqual([200, 200]);
  settings.relay.where = 'pc';
  expect(ends.map(path => statusOf('POST', path))).toEqual([403, 403]);
  settings.relay.where = where;
});

test('a save changes what the website may change, and loses nothing that it never saw', () => {
  const seen = shownConfig({
    settings,
    kickAuth: { connected: true, login: 'ann', tokens: 'HUSH' },
  }) as Members;
  const shown = seen.settings as typeof settings;
  expect(seen.kickAuth).toEqual({ connected: true, login: 'ann' });
  // The search runs over the whole text, so it also finds a value that slipped into another place,
  // such as the relay copy in the chat profile.
  expect(
    JSON.stringify(seen).match(/HUSH|azure-key|obs-password|lamp\.test|"relay"|"cloudRemote"/),
  ).toBeNull();
  expect(shown.actions.items[0]!.triggers[0]!.params).toEqual({ slug: 'lamp', command: 'lamp' });
  expect(shown.actions.items[0]!.events).toEqual([{ id: 's1', type: 'http', pcOnly: true }]);
  expect(shown.chatProfiles[0]!.overrides).toEqual({ fontSize: 9 });
  // The website sends the profile without relay, which it never saw, and with actions, which no
  // profile may bring from there. The first is put back and the second dropped, while the new font
  // size counts.
  const withAction = { ...look, overrides: { fontSize: 8, actions: { items: [http] } } };
  expect(save({ chatProfiles: [withAction] }).chatProfiles).toEqual([
    { ...look, overrides: { fontSize: 8, relay: { where: 'pc' } } },
  ]);

  const renamed = { ...shown.actions.items[0]!, name: 'Light' };
  const evil = { id: 's2', type: 'http', url: 'https://evil.test' };
  // A copy under a new id still carries the reduced step s1. As a1 keeps that step, the copy gets
  // none: the address and headers are not doubled. The step s2 is unknown here and is dropped from
  // it.
  const copied = { ...renamed, id: 'a2', events: [{ id: 's1', type: 'http', pcOnly: true }, evil] };
  const patch = save({
    _ownedEdits: ['actions.variables'],
    cloudRemote: { allowEdits: false },
    relay: { where: 'pc' },
    vrChatOverlay: {},
    fontSize: 30,
    nativeTts: { engines: { azure: { APIKey: 'x', region: 'eu' } }, saveToFile: { folder: '/etc' } },
    actions: { items: [renamed, copied], obs: { host: 'evil.test' }, variables: {} },
  });
  // Sections keep the order in which they were sent. The first four members are gone: one is what
  // the engines write, the others are hidden.
  expect(Object.keys(patch)).toEqual(['fontSize', 'nativeTts', 'actions']);
  // The region comes from the website and the key from this PC. A key spelled with other capitals
  // is no way to replace it.
  expect(patch.nativeTts!.engines).toMatchObject({ azure: { region: 'eu', apiKey: 'azure-key' } });
  expect(JSON.stringify(patch).match(/evil|etc|APIKey/)).toBeNull();
  // The list is replaced whole, yet the trigger in a1 gets its secret back by its place and id,
  // and the one in the copy does not. Neither obs nor variables is part of the patch.
  expect(patch.actions).toEqual({
    items: [
      { ...renamed, triggers: [trigger], events: [http] },
      { ...copied, triggers: [{ ...trigger, params: { slug: 'lamp', command: 'lamp' } }], events: [] },
    ],
  });
});

test('each edit of the website arrives, or is named as refused', () => {
  const local = { id: 's2', type: 'speak', text: 'Hello' };
  const here = structuredClone(settings);
  here.actions.items = [
    { id: 'a1', name: 'Lamp', triggers: [trigger], events: [http, local] },
    { id: 'a2', name: 'Two', triggers: [], events: [] },
  ];
  here.sendaroBot.customCommands = ['a', 'b'].map(id => ({ id, name: `!${id}`, response: 'Hi' })) as never;
  const rules = createWebsiteRules({ allowEdits: () => true, settings: () => here, t });
  // Applies the edits that were let through to the settings and returns the result beside the
  // refused numbers. The settings themselves must stay as they are between calls: the move further
  // down still needs s1 in a1.
  const patch = (edits: Edit[]) => {
    // The body takes a turn through JSON, as that of a real request does, so members that are
    // undefined disappear.
    const judged = rules({
      method: 'PATCH',
      path: '/api/settings?save=1',
      body: JSON.parse(JSON.stringify({ edits })),
    });
    if (!judged.ok) return { status: judged.status };
    return {
      after: withEdits(here, (judged.body as { edits: Edit[] }).edits),
      refused: judged.refused?.refused ?? [],
    };
  };
  const items = ['actions', 'items'];
  // Items of a list are addressed by id and not by position, so a path still fits after others
  // were moved or deleted.
  const steps = [...items, 'a1', 'events'];
  const commands = ['sendaroBot', 'customCommands'];

  // The first three edits build on each other: with new added and a deleted, b and new remain, and
  // the order then puts new first.
  const { after, refused } = patch([
    { at: [...commands, 'new'], to: { id: 'new', name: '!discord', response: 'Join' } },
    { at: [...commands, 'a'] },
    { at: [...commands], order: ['new', 'b'] },
    { at: ['nativeTts', 'userVoices', 'ann'], to: 'Zira' },
    { at: [...items, 'a1', 'name'], to: 'Light' },
    { at: steps, order: ['s2', 's1'] },
    // From here on, nothing may come of them.
    { at: [...steps, 'new'], to: { id: 'new', type: 'play_sound', src: 'https://x.test/a.mp3' } },
    { at: [...steps, 's2', 'type'], to: 'play_sound' },
    { at: [...steps, 's2', 'text'] },
    { at: [...steps, 's1', 'url'], to: 'https://evil.test' },
    { at: ['actions', 'variables', 'wins'], to: 5 },
    { at: ['actions', 'obs', 'host'], to: 'evil.test' },
    { at: ['nativeTts', 'saveToFile', 'folder'], to: '/etc' },
    { at: ['relay', 'where'], to: 'pc' },
    { at: [...items, 'a1', 'triggers', 't1', 'params', 'secret'], to: 'mine' },
  ]);
  // These are positions in the list that was sent: 0 to 5 arrive, the other nine don't. For number
  // 9, the website looks for the url in what it would be shown after the save, finds none, and so
  // the edit counts as refused.
  expect(refused).toEqual([6, 7, 8, 9, 10, 11, 12, 13, 14]);
  // Compared as a whole, so that a trace of a refused edit anywhere in the settings would show.
  const expected = structuredClone(here);
  expected.sendaroBot.customCommands = [
    { id: 'new', name: '!discord', response: 'Join' },
    here.sendaroBot.customCommands[1],
  ] as never;
  expected.nativeTts.userVoices.ann = 'Zira';
  Object.assign(expected.actions.items[0]!, { name: 'Light', events: [local, http] });
  expect(after).toEqual(expected);

  // A step that only the PC holds may be moved and deleted.
  expect(patch([{ at: [...steps, 's1'] }])).toMatchObject({
    refused: [],
    after: { actions: { items: [{ events: [local] }, {}] } },
  });
  // A move is a deletion and an insertion in one request. Though only the reduced step is sent, a2
  // ends up with the full one, address and headers included.
  const moved = patch([
    { at: [...steps, 's1'] },
    { at: [...items, 'a2', 'events', 's1'], to: { id: 's1', type: 'http', pcOnly: true } },
  ]);
  expect(moved).toMatchObject({
    refused: [],
    after: { actions: { items: [{ events: [local] }, { events: [http] }] } },
  });
  // Where no edit is left, the request itself is refused, without a list of numbers.
  expect(patch([{ at: ['relay', 'where'], to: 'pc' }])).toEqual({ status: 403 });
});

test('a save that changes nothing is no success', () => {
  expect(ask('POST', '/api/settings', { relay: { where: 'pc' } })).toMatchObject({ status: 403 });
});

test('a test alert is made anew, and with changes switched off nothing is written', () => {
  const alert = { type: 'follow', platform: 'twitch', text: 'x'.repeat(300), html: '<b>', value: 5 };
  const judged = ask('POST', '/api/chat/inject', { message: alert, to: 'all' });
  expect(judged).toMatchObject({
    path: '/api/chat/inject?asTest=1',
    body: { message: { kind: 'event', type: 'follow' } },
  });
  // The text of 300 letters may come out with 100 at most, and members that an alert doesn't need
  // are not carried over.
  expect(JSON.stringify(judged).match(/x{101}|<b>|"to"|"value"/)).toBeNull();
  expect(ask('POST', '/api/chat/inject', { message: { ...alert, platform: 'Twitch' } })).toMatchObject({
    status: 400,
  });
  // From here on the shared judge refuses changes, while reading still works.
  allowEdits = false;
  expect([statusOf('POST', '/api/settings'), statusOf('POST', '/api/chat/inject')]).toEqual([403, 403]);
  expect(statusOf('GET', '/api/config')).toBe(200);
});

test('live messages show what the pages show, but no hidden section and no sound', () => {
  // The space after the comma is on purpose: parsing and writing the frame anew would lose it, so
  // this shows that the text is passed on untouched.
  const chat = '{"type":"chat", "message":{"text":"hi"}}';
  expect(shownFrame(chat)).toBe(chat);
  expect(shownFrame('{"type":"nativeTtsAudio","clip":1}')).toBeNull();
  // The names are dotted paths, and the section is their first part. Of actions, the values of
  // variables are held back too, though the section is not hidden.
  const values = {
    'chatShare.room': 'a-room',
    'actions.variables': { deaths: 3 },
    'integrations.hue.username': 'HUSH',
    'nativeTts.userVoices': { ann: 'Zira' },
  };
  expect(JSON.parse(shownFrame(JSON.stringify({ type: 'settingsOwned', values }))!).values).toEqual({
    'nativeTts.userVoices': { ann: 'Zira' },
  });
  // Settings travel in two places: directly in one frame, and inside the config of the one that
  // opens a connection.
  for (const frame of [
    { type: 'settings', settings, save: 'x' },
    { type: 'hello', buildId: 'b', config: { settings } },
  ]) {
    const text = shownFrame(JSON.stringify(frame))!;
    // Makes sure that settings did arrive, as the next check would also pass on an empty frame.
    expect(text.match(/"fontSize"/)).not.toBeNull();
    expect(text.match(/"dataLog"|lamp\.test|azure-key/)).toBeNull();
  }
});
