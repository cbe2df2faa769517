import { expect, test } from 'vitest';
import { languageKind, readAddress } from './address.ts';
import { type LoadPage, pickApp } from './pages.ts';

const page = (name: string): LoadPage => Object.assign(async () => ({ default: () => null }), { page: name });
const ROWS = [
  { names: ['goals'], load: page('goals') },
  { names: ['timer', 'timers'], load: page('timer') },
  { names: ['docks'], viewOnly: true as const, load: page('docks') },
  { names: ['', 'tts'], viewOnly: true as const, load: page('app') },
];

test.each([
  ['', 'app', 'app'],
  ['?view=Goals', 'goals', 'overlay'],
  ['?view=goals&obs=timer', 'goals', 'overlay'],
  ['?obs=timer', 'timer', 'overlay'],
  ['?view=docks', 'docks', 'app'],
  // "docks" means nothing in `obs`, nor does a name that no row has: the main window's module draws those.
  ['?obs=docks', 'app', 'overlay'],
  ['?obs=1', 'app', 'overlay'],
  ['?obs', 'app', 'overlay'],
  ['?view=tts', 'app', 'overlay'],
  ['?view=nonsense', undefined, 'overlay'],
])('"%s" draws the page "%s" in the language of the %s', (search, name, kind) => {
  const address = readAddress(search);
  expect((pickApp(address, ROWS) as { page?: string }).page).toBe(name);
  expect(languageKind(address)).toBe(kind);
});
