/*
 * Follows a long sound from the settings to a page and back. The page sees a short address, while
 * the store and the disk keep the full text, also after a restart or an undo. Each test begins
 * with sound A stored as the gift chime.
 */
import { mkdirSync, readFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { STORED_FILES } from '#shared/storedFiles.ts';
import { newUserData, storeIn } from '../../test/store.ts';
import type { Store } from './types.ts';

/**
 * 8000 characters are well above the 4096 from which a text counts as a file. 'A' is 0 in base64,
 * so sound A decodes to 6000 zero bytes.
 */
const sound = (letter: string) => `data:audio/mpeg;base64,${letter.repeat(8000)}`;

let home: ReturnType<typeof newUserData>;
let store: Store;
function start() {
  // There is no store before the first test; in later ones `afterEach` has closed it already.
  store?.close();
  store = storeIn(home.userData);
  store.init();
}
beforeEach(() => {
  home = newUserData();
  mkdirSync(home.userData);
  start();
  store.updateSettings({ chatSounds: { chimes: { gift: { custom: sound('A') } } } });
});
afterEach(() => {
  store.close();
  home.remove();
});

/** What a page gets, and may change and save back. */
const page = () => structuredClone(store.safeSettings().chatSounds);
const gift = () => store.settings.chatSounds.chimes.gift;

test('pages get a short address for a sound, and leave it as it is when they save it back', () => {
  const shown = page();
  const address = shown.chimes.gift.custom;
  expect(address).toMatch(new RegExp(`^${STORED_FILES}\\w{32}$`));
  expect(Buffer.concat(store.settingsJson()).toString()).toContain(`"custom":"${address}"`);
  const name = address.slice(STORED_FILES.length);
  expect(store.storedFile(name)).toEqual({ type: 'audio/mpeg', bytes: Buffer.alloc(6000) });
  expect(store.storedFile('0'.repeat(32))).toBe(null);

  store.updateSettings({ chatSounds: { ...shown, viewersHear: true } });
  store.flushNow();
  expect(gift().custom).toBe(sound('A'));
  expect(readFileSync(store.filePath()!, 'utf8')).toContain(sound('A'));
  expect(store.settingsWithPictures().chatSounds.chimes.gift.custom).toBe(sound('A'));
  // The page stayed open while the app started anew.
  start();
  store.updateSettings({ chatSounds: shown });
  expect(gift().custom).toBe(sound('A'));
});

test('an undo brings back a sound that was replaced, also in a list', () => {
  const before = page();
  store.updateSettings({ chatSounds: { chimes: { gift: { custom: sound('B') } } } });
  expect(page()).not.toEqual(before);
  // The settings hold only B by now. The address still leads to A because its text is remembered
  // from when the page was shown.
  store.updateSettings({ chatSounds: before, customSwatches: [before.chimes.gift.custom] });
  expect(gift().custom).toBe(sound('A'));
  expect(store.settings.customSwatches).toEqual([sound('A')]);
  expect(store.safeSettings().customSwatches).toEqual([before.chimes.gift.custom]);
});

test('other frames name a stored sound too, and carry what is not stored', () => {
  // `inFrame` looks addresses up but makes none, so the page has to be shown first. C was never
  // stored and goes out in full.
  const { custom } = page().chimes.gift;
  expect(store.inFrame({ clips: [sound('A'), sound('C')] })).toEqual({ clips: [custom, sound('C')] });
});

test('a long text that only begins like a picture holds no frame up', () => {
  const start = process.threadCpuUsage();
  // Has neither a semicolon nor a comma. The pattern's parts are bounded, so it gives up within
  // the first few hundred characters.
  const text = `data:${'a'.repeat(1_900_000)}`;
  for (let frame = 0; frame < 10; frame++) expect(store.inFrame({ text })).toEqual({ text });
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(2000);
});
