import type { LoadPage } from '../services/onDemand.ts';
import { type PageAddress, readAddress } from '../services/pageAddress.ts';

interface Row {
  /** Each is a value of `view`, and of `obs` where an OBS source may ask for the page. */
  names: readonly string[];
  /** Its names mean nothing in `obs`. */
  viewOnly?: true;
  load: LoadPage;
}

/** Every window and overlay that has a name, each in a chunk of its own. The first row that matches wins. */
const ROWS: readonly Row[] = [
  { names: ['alertbox'], load: () => import('../features/alerts/AlertBoxOverlay.tsx') },
  { names: ['alerts'], load: () => import('../features/alerts/AllAlertsOverlay.tsx') },
  { names: ['customscenes'], load: () => import('../features/alerts/CustomScenesOverlay.tsx') },
  { names: ['giftalert'], load: () => import('../features/alerts/GiftAlertOverlay.tsx') },
  { names: ['goals'], load: () => import('../features/widgets/goals/GoalsOverlay.tsx') },
  { names: ['timer', 'timers'], load: () => import('../features/widgets/timer/TimerOverlay.tsx') },
  { names: ['poll', 'polls'], load: () => import('../features/widgets/polls/PollOverlay.tsx') },
  { names: ['wheel'], load: () => import('../features/widgets/wheel/WheelOverlay.tsx') },
  { names: ['labels', 'label'], load: () => import('../features/widgets/labels/LabelsOverlay.tsx') },
  {
    names: ['eventlist', 'events'],
    load: () => import('../features/widgets/eventList/EventListOverlay.tsx'),
  },
  {
    names: ['carrousel', 'carousel'],
    load: () => import('../features/widgets/carrousel/CarrouselOverlay.tsx'),
  },
  { names: ['emotewall'], load: () => import('../features/widgets/emoteWall/EmoteWallOverlay.tsx') },
  { names: ['tiktoklikes'], load: () => import('../features/widgets/tiktokLikes/TiktokLikesOverlay.tsx') },
  { names: ['tiktokjoins'], load: () => import('../features/widgets/tiktokJoins/TiktokJoinsOverlay.tsx') },
  { names: ['nowplaying'], load: () => import('../features/music/NowPlaying.tsx') },
  { names: ['ttsaudio'], load: () => import('../features/speech/sink/index.tsx') },
  { names: ['tts'], load: () => import('../features/chat/pages/SpeechPill.tsx') },
];

/** What an address without a name draws: for the streamer, and for OBS. */
export type Nameless = Record<'window' | 'overlay', LoadPage>;

const loadUnknown: LoadPage = () => import('./UnknownOverlayPage.tsx');

const asksFor =
  ({ view, obs }: PageAddress) =>
  ({ names, viewOnly }: Row) =>
    names.includes(view) || (!viewOnly && obs !== null && names.includes(obs));

export function pickApp(address: PageAddress, nameless: Nameless, rows = ROWS): LoadPage {
  const named = rows.find(asksFor(address))?.load;
  return named ?? (address.view === '' ? nameless[address.isSource ? 'overlay' : 'window'] : loadUnknown);
}

/** One address for each page that has a name, and the chat overlay. */
export const NAMED_PAGES = ['/?obs=1', ...ROWS.map(({ names }) => `/?view=${names[0]}`)];

/** Whether this build has the page of a source's address: in place of a missing one, OBS would show the chat. */
export function hasOverlay(search: string) {
  const address = readAddress(search);
  return address.obs === '1' || ROWS.some(asksFor(address));
}
