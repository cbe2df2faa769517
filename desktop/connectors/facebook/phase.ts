const LIVE_LOOK_MS = 30_000;
const IDLE_LOOK_MS = 5 * 60_000;

export type FacebookPhase =
  /** Nothing of Facebook is open. Without a stream it is looked at now and then. */
  | { name: 'idle'; nextLookMs?: number }
  /** Facebook wants a new sign-in, and nothing is opened before the streamer has seen to it. */
  | { name: 'loginWall' }
  | { name: 'stopped' }
  /** A look at the streamer's pages. `misses` of them found no live in a row. */
  | { name: 'searching'; misses: number }
  /** The window stays open until the next look. */
  | { name: 'waiting'; misses: number; nextLookMs: number }
  | { name: 'reading'; liveUrl: string };

export type FacebookEvent =
  /** The switch, the sign-in or the stream is another one now. */
  | 'changed'
  | 'look'
  | 'newTarget'
  | 'signOut'
  /** A look that found no live, or failed. */
  | 'missed'
  | 'failed'
  | { found: string }
  | 'liveOver'
  | 'loginWall'
  /** Whatever may have ended a login wall: the sign-in window opened or closed, or nobody is signed in now. */
  | 'signIn'
  | 'stop';

interface Around {
  /** Switched on, signed in, and pointed at something that can be read. */
  mayLook: boolean;
  streaming: boolean;
  /** The streamer pasted the link of one live: there is nothing else to look at. */
  isOneVideo: boolean;
}

export const isAtRest = ({ name }: FacebookPhase) =>
  name === 'idle' || name === 'loginWall' || name === 'stopped';

/** What the reader does after this. The same object means that it goes on with what it does. */
export function nextFacebookPhase(phase: FacebookPhase, event: FacebookEvent, around: Around): FacebookPhase {
  const { mayLook, streaming, isOneVideo } = around;
  const idle: FacebookPhase = {
    name: 'idle',
    nextLookMs: mayLook && !streaming ? IDLE_LOOK_MS : undefined,
  };
  const misses = 'misses' in phase ? phase.misses : 0;
  const lookAgain = (missed: number, nextLookMs = LIVE_LOOK_MS): FacebookPhase =>
    streaming ? { name: 'waiting', misses: missed, nextLookMs } : idle;

  if (phase.name === 'stopped' || event === 'stop') return { name: 'stopped' };
  if (event === 'loginWall') return { name: 'loginWall' };
  if (phase.name === 'loginWall') return event === 'signIn' ? idle : phase;
  if (typeof event === 'object') return { name: 'reading', liveUrl: event.found };
  switch (event) {
    case 'changed':
      if (!mayLook) return idle;
      if (phase.name === 'idle') return streaming ? { name: 'searching', misses: 0 } : idle;
      return phase.name === 'waiting' && !streaming ? idle : phase;
    case 'look':
      return mayLook && (phase.name === 'idle' || phase.name === 'waiting')
        ? { name: 'searching', misses }
        : phase;
    case 'newTarget':
    case 'signOut':
      return idle;
    case 'missed':
      return lookAgain(misses + 1);
    case 'failed':
      return lookAgain(misses);
    case 'liveOver':
      // A pasted link may have been early.
      return lookAgain(0, isOneVideo ? IDLE_LOOK_MS : LIVE_LOOK_MS);
    case 'signIn':
      return phase;
  }
}
