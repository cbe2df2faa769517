import type { Programs, RunningProgram } from '../lib/programs.ts';

/** Shorter ones happen on every stream. */
const FROZEN_S = 10;
const SILENT_S = 20;
const RESTART_MS = 3000;

/** Keyframes alone are decoded, and made small before they are compared: it costs next to nothing. */
const watchArgs = (address: string) => [
  ...['-hide_banner', '-nostdin', '-nostats', '-loglevel', 'info'],
  ...['-skip_frame', 'nokey', '-i', address, '-map', '0:v:0', '-map', '0:a:0?'],
  // The noise of a webcam that films a still room is more than this.
  ...['-vf', `scale=160:90,freezedetect=n=0.001:d=${FROZEN_S}`],
  ...['-af', `silencedetect=n=-50dB:d=${SILENT_S}`, '-f', 'null', '-'],
];

type What = 'picture' | 'sound';
/** What FFmpeg says when one is lost and when it is back, and how long it waits before it says so. */
const SIGNS: Record<What, { lost: string; back: string; afterMs: number }> = {
  picture: {
    lost: 'freezedetect.freeze_start',
    back: 'freezedetect.freeze_end',
    afterMs: FROZEN_S * 1000,
  },
  sound: { lost: 'silence_start', back: 'silence_end', afterMs: SILENT_S * 1000 },
};
const WHATS = Object.keys(SIGNS) as What[];

interface Deps {
  programs: Pick<Programs, 'run'>;
  ffmpeg: () => string;
  /** The picture stands still, or no sound comes, since then. */
  onLost(what: What, since: number): void;
  onBack(what: What, since: number): void;
}

/** Notices a picture that no longer changes and sound that has gone: OBS may hang and send on. */
export function createFeedWatch({ programs, ffmpeg, onLost, onBack }: Deps) {
  let address = '';
  let program: RunningProgram | null = null;
  let restart: NodeJS.Timeout | undefined;
  const lostSince = new Map<What, number>();

  function back(what: What) {
    const since = lostSince.get(what);
    if (lostSince.delete(what)) onBack(what, since!);
  }
  function hear(line: string) {
    for (const what of WHATS) {
      const { lost, back: found, afterMs } = SIGNS[what];
      if (line.includes(found)) back(what);
      else if (line.includes(lost) && !lostSince.has(what)) {
        const since = Date.now() - afterMs;
        lostSince.set(what, since);
        onLost(what, since);
      }
    }
  }
  function launch() {
    program = programs.run(ffmpeg(), watchArgs(address), {
      name: 'relay',
      onErrorLine: hear,
      onEnd() {
        program = null;
        // Without it nothing can be said. A new one tells again.
        WHATS.forEach(back);
        restart = setTimeout(launch, RESTART_MS);
      },
    });
  }
  function stop() {
    clearTimeout(restart);
    void program?.end();
    program = null;
    address = '';
    lostSince.clear();
  }

  return {
    isOn: () => address !== '',
    start(next: string) {
      if (next === address) return;
      stop();
      address = next;
      launch();
    },
    /** Nothing more is told, not even that something is back. */
    stop,
  };
}
