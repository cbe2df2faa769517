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

/** Every window and overlay that has a name, each in a chunk of its own. The first row that matches wins. */
const ROWS: readonly Row[] = [
  { names: ['nowplaying'], load: () => import('../overlay/pages/NowPlaying.tsx') },
  { names: ['ttsaudio'], load: () => import('../speechSink/index.tsx') },
  { names: ['tts'], load: () => import('../overlay/pages/SpeechPill.tsx') },
];

/** What an address without a name draws: for the streamer, and for OBS. */
const NAMELESS: Record<'window' | 'overlay', LoadPage> = {
  window: () => import('../app/index.tsx'),
  overlay: () => import('../overlay/pages/ChatOverlay.tsx'),
};

const loadUnknown: LoadPage = () => import('./UnknownOverlayPage.tsx');

export function pickApp({ view, obs, isSource }: PageAddress, rows = ROWS, nameless = NAMELESS): LoadPage {
  const asks = ({ names, viewOnly }: Row) =>
    names.includes(view) || (!viewOnly && obs !== null && names.includes(obs));
  const named = rows.find(asks)?.load;
  return named ?? (view === '' ? nameless[isSource ? 'overlay' : 'window'] : loadUnknown);
}
