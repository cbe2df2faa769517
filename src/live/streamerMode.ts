import type { HelloConfig } from '#shared/contract/hub.ts';
import type { Frame } from '#shared/contract/index.ts';
import { readOnAir } from '#shared/onAir.ts';
import type { Live } from './index.tsx';
import { createSlices, derive, type Slices } from './slice.ts';

/** When private details are hidden in the windows of the app, in case one of them is on stream. */
const STREAMER_MODES = ['live', 'always', 'off'] as const;
export type StreamerMode = (typeof STREAMER_MODES)[number];

const modeOf = (saved: string) => STREAMER_MODES.find(mode => mode === saved) ?? 'live';

type Told = 'hello' | 'obsStream' | 'relayStatus';

/** One for each page: everything that masks a detail follows it. */
export function createStreamerMode(
  { settings, liveState }: Pick<Slices<Live>, 'settings' | 'liveState'>,
  onFrame: <Type extends Told>(type: Type, listener: (frame: Frame<Type>) => void) => unknown,
) {
  const { chosenToShow, isSending } = createSlices({ chosenToShow: false, isSending: false });

  // Platforms tell of a stream a minute late, and those that aren't connected never do.
  const sent: Pick<HelloConfig, 'obsStream' | 'relayStatus'> = { obsStream: null, relayStatus: null };
  function hear(news: Partial<typeof sent>) {
    const { obsStream: obs, relayStatus: relay } = Object.assign(sent, news);
    isSending.set(readOnAir({ obs, relay, isLiveSomewhere: false }).isOnAir);
  }
  onFrame('hello', ({ config: { obsStream, relayStatus } }) => hear({ obsStream, relayStatus }));
  onFrame('obsStream', ({ status }) => hear({ obsStream: status }));
  onFrame('relayStatus', ({ status }) => hear({ relayStatus: status }));
  /** Undefined until the server has told. */
  const live = derive([liveState, isSending], (state, sends) => sends || state?.session.active);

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
