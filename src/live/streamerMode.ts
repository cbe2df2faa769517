import { isSent } from '#shared/live.ts';
import type { Live } from './index.tsx';
import { createSlices, derive, type Slices } from './slice.ts';

/** When private details are hidden in the windows of the app, in case one of them is on stream. */
const STREAMER_MODES = ['live', 'always', 'off'] as const;
export type StreamerMode = (typeof STREAMER_MODES)[number];

const modeOf = (saved: string) => STREAMER_MODES.find(mode => mode === saved) ?? 'live';

/** One for each page: everything that masks a detail follows it. */
export function createStreamerMode({ settings, liveState }: Pick<Slices<Live>, 'settings' | 'liveState'>) {
  const { chosenToShow } = createSlices({ chosenToShow: false });
  /** As soon as anything is sent, whoever gets it. Undefined until the server has told. */
  const live = derive([liveState], state => state && isSent(state.stream.phase));

  let before = live.shown();
  live.subscribe(() => {
    if (live.shown() === before) return;
    before = live.shown();
    // The choice was made for that stream, or for the time until one.
    chosenToShow.set(false);
  });

  const state = derive([settings, live, chosenToShow], ({ streamerMode }, isLive, shownThisStream) => {
    const mode = modeOf(streamerMode);
    // Whoever may be live is treated as live.
    const applies = mode === 'always' || (mode === 'live' && isLive !== false);
    return { mode, live: isLive === true, hidden: applies && !shownThisStream, shownThisStream };
  });

  return {
    ...state,
    showForNow: () => chosenToShow.set(true),
    hideAgain: () => chosenToShow.set(false),
  };
}
