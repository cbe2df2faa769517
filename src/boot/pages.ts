import type { ComponentType } from 'react';
import type { PageAddress } from './address.ts';

export type LoadPage = () => Promise<{ default: ComponentType }>;

interface Row {
  /** Each is a value of `view`, and of `obs` where an OBS source may ask for the page. */
  names: readonly string[];
  /** Its names mean nothing in `obs`. */
  viewOnly?: true;
  load: LoadPage;
}

/** Every window and overlay, each in a chunk of its own. The first row that matches wins. */
const ROWS: readonly Row[] = [
  // An empty `view` is the main window, which also draws what only `obs` asks for and no row above names.
  { names: ['', 'tts', 'nowplaying', 'ttsaudio'], viewOnly: true, load: () => import('../app/index.tsx') },
];

const loadUnknown: LoadPage = () => import('./UnknownOverlayPage.tsx');

export function pickApp({ view, obs }: PageAddress, rows = ROWS): LoadPage {
  const asks = ({ names, viewOnly }: Row) =>
    names.includes(view) || (!viewOnly && obs !== null && names.includes(obs));
  return rows.find(asks)?.load ?? loadUnknown;
}
