import { expect, test } from 'vitest';
import { MOVING_PAGE, WINDOWS } from '../../desktop/app/windowTable.ts';
import { SOURCE_CARDS } from '../features/chat/sources/links.ts';
import type { LoadPage } from '../services/onDemand.ts';
import { languageKind, readAddress, type View } from '../services/pageAddress.ts';
import { NAMED_PAGES, pickApp } from './views.ts';

const page = (name: string): LoadPage => Object.assign(async () => ({ default: () => null }), { page: name });
const VIEWS: View[] = [
  { names: ['goals'], load: page('goals') },
  { names: ['timer', 'timers'], load: page('timer') },
  { names: ['docks'], viewOnly: true, load: page('docks') },
  { names: ['tts'], load: page('tts') },
];
const NAMELESS = { window: page('window'), overlay: page('chat') };

test.each([
  ['', 'window', 'app'],
  ['?view=Goals', 'goals', 'overlay'],
  ['?view=timer&obs=goals', 'timer', 'overlay'],
  ['?obs=timer', 'timer', 'overlay'],
  ['?view=docks', 'docks', 'app'],
  // "docks" means nothing in `obs`, nor does a name that no view has: OBS gets the chat overlay then.
  ['?obs=docks', 'chat', 'overlay'],
  ['?obs=1', 'chat', 'overlay'],
  ['?obs', 'chat', 'overlay'],
  ['?show=1', 'chat', 'app'],
  ['?obs=TTS', 'tts', 'overlay'],
  ['?view=nonsense', undefined, 'overlay'],
])('"%s" draws the page "%s" in the language of the %s', (search, name, kind) => {
  const address = readAddress(search);
  expect((pickApp(address, NAMELESS, VIEWS) as { page?: string }).page).toBe(name);
  expect(languageKind(address)).toBe(kind);
});

test('a streamer finds every overlay among the OBS sources, but for what the app opens by itself', () => {
  const pageOf = (address: string) => pickApp(readAddress(address.slice(1)), NAMELESS);
  const offered = SOURCE_CARDS.flatMap(({ links }) => links.map(({ address }) => address));
  const known = new Set(
    [...offered, MOVING_PAGE, ...Object.values(WINDOWS).map(({ path }) => path)].map(pageOf),
  );
  expect(NAMED_PAGES.filter(address => !known.has(pageOf(address)))).toEqual([]);
});
