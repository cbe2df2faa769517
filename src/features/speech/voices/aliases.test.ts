/*
 * Checks the functions that add, remove and lock voices. They return new values and the tests look
 * only at those, so no page or storage is needed.
 */
import { expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { MOST_VIEWERS } from '#shared/settings/nativeTts.ts';
import { newAlias, withLock, withoutAlias, withoutLock } from './aliases.ts';

const { nativeTts } = DEFAULTS.settings;
const voice = (id: string, name: string) => ({ id, name, engine: 'sapi' });

test('a new voice has a name of its own, and nothing points at one that is gone', () => {
  // Two voices make the search start at 3, which is taken here, so the new one becomes "Voice 4".
  const aliases = [voice('a', 'Ann'), voice('b', 'Voice 3')];
  expect(newAlias(aliases, [])).toMatchObject({ name: 'Voice 4', engine: 'edge' });
  const system = { id: 'sapi', name: '', hint: '' };
  expect(newAlias([], [system])).toMatchObject({ name: 'Voice 1', engine: 'sapi', voice: '' });

  const cfg = { ...nativeTts, aliases, defaultAliasId: 'a', highlightAliasId: 'b', ignoredAliasIds: ['a'] };
  expect(withoutAlias(cfg, 'a')).toEqual({
    aliases: [aliases[1]],
    defaultAliasId: '',
    highlightAliasId: 'b',
    ignoredAliasIds: [],
  });
});

test("the streamer's choice for a viewer finds room among thousands of viewers' own", () => {
  const viewers = Array.from({ length: MOST_VIEWERS }, (_, index) => [`viewer${index}`, 'a']);
  const full = { userVoices: Object.fromEntries(viewers), lockedVoices: ['viewer0'] };
  // Plain assignment to this name would set a prototype; it has to end up as an own key like any
  // viewer's name.
  const locked = withLock(full, '__proto__', 'b');
  expect(Object.keys(locked.userVoices)).toHaveLength(MOST_VIEWERS);
  expect(Object.hasOwn(locked.userVoices, '__proto__')).toBe(true);
  // viewer0 is locked, so the first one without a lock, viewer1, gives up the place.
  expect(['viewer0', 'viewer1'].map(name => Object.hasOwn(locked.userVoices, name))).toEqual([true, false]);
  // Locking again neither repeats the name nor moves it.
  expect(withLock(locked, 'viewer0', 'b').lockedVoices).toEqual(['viewer0', '__proto__']);
  expect(withoutLock(locked, '__proto__').lockedVoices).toEqual(['viewer0']);
});
