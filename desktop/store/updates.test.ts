/*
 * Drives a whole store through its public methods and checks what it holds, writes, logs and tells
 * its listeners. Each test gets a store of its own in a new folder, so nothing carries over
 * between tests. Console output goes into `said` instead of the terminal, where some tests look
 * for exact lines.
 */
import { mkdirSync, readFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { newUserData, storeIn } from '../../test/store.ts';
import type { Store } from './types.ts';

let store: Store;
let remove: () => void;
let said: string[];
beforeEach(() => {
  said = [];
  for (const level of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...words) => void said.push(words.join(' ')));
  }
  const data = newUserData();
  remove = data.remove;
  mkdirSync(data.userData);
  store = storeIn(data.userData);
  store.init();
});
afterEach(() => {
  // Closing writes what is still waiting, so it comes before the folder is removed.
  store.close();
  remove();
});

const action = (id: string, enabled = true) => ({
  id,
  name: `Action ${id}`,
  enabled,
  triggers: [],
  events: [],
});

test('a save of one member leaves its neighbours alone, and a list is replaced whole', () => {
  // The getter answers the live object and a save changes it in place; without a copy, `before`
  // would change along with it.
  const before = structuredClone(store.settings);
  store.updateSettings({ vrChatOverlay: { edgeX: 77 }, keywords: ['one'] });
  store.updateDonations({ streamlabs: { token: 'kept' } });
  // This save leaves out the token, which has to survive it. The text in place of the `tipeee`
  // section must not keep the `streamlabs` change from being stored.
  store.updateDonations({ streamlabs: { enabled: true }, tipeee: 'odd' as never });
  const vrChatOverlay = { ...before.vrChatOverlay, edgeX: 77 };
  expect(store.settings).toEqual({ ...before, vrChatOverlay, keywords: ['one'] });
  expect(store.donations.streamlabs).toMatchObject({ enabled: true, token: 'kept' });
});

test('whatever an item has for its id, the next save is written', () => {
  // Turning the first id into text throws, because its own `toString` is a number and can't be
  // called; the empty list turns into an empty text.
  const odd = JSON.parse('[{"id":{"toString":1}},{"id":null},{"id":[]}]');
  // Large enough to be written item by item.
  store.updateSettings({ actions: { items: [...odd, { id: 'big', name: 'x'.repeat(10_000) }] } });
  expect(store.flushNow()).toBe(true);
  expect(JSON.parse(readFileSync(store.filePath()!, 'utf8')).settings.actions.items).toHaveLength(4);
});

test('the JSON for pages is what encoding the settings anew would give, whatever changed', () => {
  const encoded = () => JSON.stringify(store.safeSettings());
  const items = Array.from({ length: 200 }, (_, number) => action(`${number}`));
  const long = 'x'.repeat(10_000);
  // Each change builds on what the one before left behind, so their order matters. The second, for
  // example, drops items 0 to 2 and puts one in front: item 3 moves from place 3 to place 1, while
  // its content stays the same.
  for (const change of [
    { actions: { items, obs: { password: 'PLAIN' } } },
    { actions: { items: [action('new'), ...items.slice(3)] } },
    { actions: { items: [] }, keywords: ['ünï', '"quoted"\n'] },
    // The same members, once by their place and once by their name.
    { actions: { variables: { odd: [long, 1] } } },
    { actions: { variables: { odd: { 0: long, 1: 1 } } } },
  ]) {
    store.updateSettings(change);
    // Set directly on the live object, without a save, so the JSON has to pick up changes that no
    // call announced.
    store.settings.actions.variables.random = Math.random();
    expect(Buffer.concat(store.settingsJson()).toString()).toBe(encoded());
  }
  store.flushNow();
  const file = readFileSync(store.filePath()!, 'utf8');
  // Compares the file with its own content parsed and encoded again, which proves the layout with
  // two blanks but not the values in it.
  expect(file).toBe(JSON.stringify(JSON.parse(file), null, 2));
});

test('maps whose entries a page deletes by leaving them out really lose them', () => {
  const overrides = (twitch: object, kick: object) =>
    store.updateSettings({ vrChatOverlay: { eventTypesByPlatform: { twitch, kick } as never } });
  overrides({ follow: false }, { raid: false });
  // A platform that is sent has its map replaced whole, so `follow` goes; `kick` isn't sent and
  // keeps its entry.
  store.updateSettings({ vrChatOverlay: { eventTypesByPlatform: { twitch: {} } as never } });
  expect(store.settings.vrChatOverlay.eventTypesByPlatform).toEqual({ twitch: {}, kick: { raid: false } });

  store.updateSettings({ nativeTts: { userVoices: { ann: 'deep', ben: 'high' } } });
  // JSON.parse makes "__proto__" an ordinary own member, whereas an object literal would treat it
  // as the prototype.
  store.updateSettings({ nativeTts: { userVoices: JSON.parse('{"ann":"deep","__proto__":"odd"}') } });
  expect(Object.keys(store.settings.nativeTts.userVoices)).toEqual(['ann', '__proto__']);
  store.updateSettings({ actions: { groupMeta: { Raids: { icon: 'Star' }, Clips: {} } } });
  store.updateSettings({ actions: { groupMeta: { Clips: {} } } });
  expect(store.settings.actions.groupMeta).toEqual({ Clips: {} });
  store.updateConnections(JSON.parse('{"__proto__":{"enabled":"polluted"}}'));
  // Had the merge followed "__proto__" to Object.prototype, even this new object would have an
  // `enabled`.
  expect(({} as { enabled?: string }).enabled).toBeUndefined();
});

test('listeners hear in their order: every change, then its keys, then what was there before', () => {
  const heard: unknown[] = [];
  // Registered first, so that its error comes before the listener that must still be called.
  store.onPersist(() => {
    throw new Error('must not stop the others');
  });
  store.onPersist(() => heard.push('persist'));
  const stop = store.onSettingsChange(keys => heard.push(keys));
  store.onSettingsSaved((before, after) => heard.push([before.get('fontSize'), after.get('fontSize')]));
  const was = store.settings.fontSize;
  store.updateSettings({ fontSize: was + 1 });
  expect(heard).toEqual(['persist', ['fontSize'], [was, was + 1]]);
  expect(said).toContain('[store] persist listener: must not stop the others');

  stop();
  store.onSettingsSaved(() => {
    throw new Error('must not fail the save');
  });
  store.updateSettings({ fontSize: was });
  // `splice` also takes these entries out again, so `heard` is back to its first three for the
  // last check. No keys are among them, since that listener was removed.
  expect(heard.splice(3)).toEqual(['persist']);
  expect(said).toContain('[store] saved listener: must not fail the save');

  store.onSettingsSaved(null);
  store.updateSettings('nothing of use' as never);
  store.updateRumble({ apiUrl: '' });
  expect(heard.slice(3)).toEqual(['persist', 'persist']);
});

test('a save that touches actions names what it switched, added and removed, and where it came from', () => {
  store.updateSettings({ actions: { items: [action('a'), action('b')] } });
  // Drops whatever the first save logged, so that the check below sees only the two saves that
  // follow.
  said = [];
  store.updateSettings({ actions: { items: [action('a', false), action('c')] }, fontSize: 5 });
  store.updateSettings({ fontSize: 6 });
  // The list must hold exactly one line: the save of `fontSize` alone adds none. The caller is the
  // last two steps of this file's path, so renaming or moving the file breaks the pattern.
  expect(said).toEqual([
    expect.stringMatching(
      /^\[actions-state\] toggled="Action a"\(a\):true->false \| added="Action c"\(c\) \| removed="Action b"\(b\) \| patchKeys=\[actions,fontSize\] caller=store\/updates\.test\.ts:\d+$/,
    ),
  ]);
});

test('the relay keeps clean lists, shows no key, and takes only an address as its cloud', () => {
  const twitch = { id: 'one', platform: 'twitch', name: ' Me ', key: ' secret ', title: ' Hello \n there ' };
  // Of five entries two remain: the repeated id counts once, the id with a blank and the null are
  // dropped, and an unknown platform becomes `custom`.
  store.setRelayDestinations([twitch, twitch, { id: 'bad id' }, { id: 'two', platform: 'gone' }, null]);
  expect(store.getRelayDestinationsPublic()).toMatchObject([
    { id: 'one', name: 'Me', title: 'Hello there', feed: 'main', enabled: true, keyConfigured: true },
    { id: 'two', platform: 'custom', keyConfigured: false },
  ]);
  // `toMatchObject` lets extra members pass, so the whole text is searched for the key.
  expect(JSON.stringify(store.getRelayDestinationsPublic())).not.toContain('secret');

  const many = Array.from({ length: 60 }, (_, index) => ({ id: `v${index}`, seconds: '-5' }));
  // The entry without an id is dropped and the other 60 are cut to 50. That `v0` comes first below
  // shows that the cut is made at the end.
  expect(store.setRelayVideos([{ name: 'no id' }, ...many])).toHaveLength(50);
  expect(store.relay.videos[0]).toMatchObject({ id: 'v0', name: 'Video', seconds: 0, made: null });

  const token = 'a'.repeat(20);
  expect(store.setRelayCloud({ url: 'https://cloud.test', token })).toEqual({
    url: 'https://cloud.test',
    email: '',
    token,
    account: '',
  });
  // A port is accepted, and a token that is too short is emptied without costing the address.
  expect(store.setRelayCloud({ url: 'https://cloud.test:8443', token: 'short' })?.token).toBe('');
  // Refused in turn: a path, a user name, another protocol, no protocol, and a value that isn't
  // text. The token is a good one each time, so only the address can be the reason.
  for (const url of [
    'https://cloud.test/path',
    'https://me@cloud.test',
    'ftp://cloud.test',
    'cloud.test',
    5,
  ]) {
    expect(store.setRelayCloud({ url, token })).toBeNull();
  }
});
