import type { RelayDestination } from '#shared/relay/destinations.ts';
import type { Programs } from '../../../lib/programs.ts';
import { ffmpegArgs } from './args.ts';
import type { HideOptions } from './hiddenOptions.ts';
import { createMask } from './mask.ts';
import type { Sent } from './sent.ts';

const LOOK_EVERY_MS = 5000;
/** After these words it would wait for a dead line again and again before it ends. */
const WRITE_FAILED = /av_interleaved_write_frame\(\)|Error submitting a packet to the muxer/;
const LINES_KEPT = 30;
/** What was sent by then is the whole stream, for all that viewers notice. */
const IN_TIME_MS = 1000;
/** The rest of a stream is sent for no longer. */
const LAST_WORDS_MS = 60_000;

export interface Outcome {
  /** "silent": the platform took nothing for too long. "killed": by something on this PC. */
  how: 'not started' | 'input ended' | 'silent' | 'failed' | 'killed';
  /** For the log and support. */
  detail: string;
  /** Its last words. */
  said: readonly string[];
}

interface Deps {
  destination: RelayDestination;
  input: { url: string; video: string };
  ffmpeg: string;
  programs: Pick<Programs, 'run'>;
  /** Keeps the stream key out of FFmpeg's arguments. */
  hide: HideOptions;
  sent: Sent;
  /** The platform took more. */
  onSent(): void;
  /** Once, when it ended by itself or had to be ended. */
  onOutcome(outcome: Outcome): void;
}

/** One FFmpeg that sends to a platform. */
export function startAttempt(deps: Deps) {
  const { destination, input, ffmpeg, programs, hide, sent, onSent, onOutcome } = deps;
  const mask = createMask(destination);
  let said: string[] = [];
  /** What it has yet to read. */
  let hidden = hide(destination);
  /** When the stream ended whose rest it still sends; else 0. */
  let endedAt = 0;
  let isOver = false;

  function removeHidden() {
    void hidden?.remove();
    hidden = null;
  }
  function close() {
    isOver = true;
    clearInterval(watchdog);
    removeHidden();
  }
  function end() {
    close();
    void program.end();
  }
  function tell(how: Outcome['how'], detail: string) {
    if (!endedAt) onOutcome({ how, detail, said });
  }
  function giveUp(how: Outcome['how'], detail: string) {
    end();
    tell(how, detail);
  }

  sent.restart();
  const program = programs.run(ffmpeg, ffmpegArgs(input, destination, hidden), {
    name: 'relay',
    cwd: hidden?.folder,
    // The platform is told that the stream ends, or it waits for the rest of it.
    farewell: 'q',
    onLine(line) {
      removeHidden();
      const isFirst = sent.ms() === 0;
      if (!sent.note(line) || endedAt) return;
      // Whoever joins a running stream complains of pictures that began before. That says nothing of its end.
      if (isFirst) said = [];
      onSent();
    },
    onErrorLine(line) {
      if (!line.trim()) return;
      said = [...said, mask(line)].slice(-LINES_KEPT);
      if (WRITE_FAILED.test(line)) giveUp('failed', 'a write failed');
    },
    onEnd({ code, failure }) {
      close();
      if (failure !== undefined) return tell('not started', failure);
      // Whatever it says of that: it complains at each end.
      if (code === 0) return tell('input ended', 'exit 0');
      // It never gives up without a word. Windows alone has a code for one that was ended.
      tell(code === null || said.length === 0 ? 'killed' : 'failed', `exit ${code}`);
    },
  });
  const watchdog = setInterval(() => {
    const isTooLate = endedAt > 0 && performance.now() - endedAt >= LAST_WORDS_MS;
    if (isTooLate || sent.isStalled()) giveUp('silent', 'no data taken for 30 s');
  }, LOOK_EVERY_MS);
  /** Nothing more is heard of it. */
  return {
    end,
    isOver: () => isOver,
    /** Its input ends. Answers whether it still sends the last words, to viewers who have them late. */
    finish() {
      const isLate = sent.delay.ms() >= IN_TIME_MS;
      if (isLate) endedAt = performance.now();
      else end();
      return isLate;
    },
  };
}
export type Attempt = ReturnType<typeof startAttempt>;
