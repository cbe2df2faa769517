import type { LoadPage } from '../services/onDemand.ts';
import { type PageAddress, readAddress, type View } from '../services/pageAddress.ts';

/** Every window and overlay that has a name, each in a chunk of its own. */
const VIEWS = Object.values(
  import.meta.glob<View | View[]>('../features/**/view.ts', { eager: true, import: 'default' }),
).flat();

/** What an address without a name draws: for the streamer, and for OBS. */
export type Nameless = Record<'window' | 'overlay', LoadPage>;

const loadUnknown: LoadPage = () => import('./UnknownOverlayPage.tsx');

/** Where `view` and `obs` name two pages, `view` counts. */
const viewOf = ({ view, obs }: PageAddress, views: readonly View[]) =>
  views.find(({ names }) => names.includes(view)) ??
  views.find(({ names, viewOnly }) => !viewOnly && obs !== null && names.includes(obs));

export function pickApp(address: PageAddress, nameless: Nameless, views = VIEWS): LoadPage {
  const named = viewOf(address, views)?.load;
  return named ?? (address.view === '' ? nameless[address.isSource ? 'overlay' : 'window'] : loadUnknown);
}

/** One address for each page that has a name, and the chat overlay. */
export const NAMED_PAGES = ['/?obs=1', ...VIEWS.map(({ names }) => `/?view=${names[0]}`)];

/** Whether this build has the page of a source's address: in place of a missing one, OBS would show the chat. */
export function hasOverlay(search: string) {
  const address = readAddress(search);
  return address.obs === '1' || viewOf(address, VIEWS) !== undefined;
}
