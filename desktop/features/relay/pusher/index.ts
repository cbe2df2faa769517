import type { PusherError, PusherStatus } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { RelayDestination } from '#shared/relay/destinations.ts';
import { serverFor } from '#shared/relay/presets.ts';
import type { Programs, RunningProgram } from '../../../lib/programs.ts';
import { ffmpegArgs } from './args.ts';
import { classify, displayName, LOST, SILENT } from './classify.ts';
import type { Hidden, HideOptions } from './hiddenOptions.ts';
import { createMask, maskedUrl } from './mask.ts';
import { createSent } from './sent.ts';
import { createTries } from './tries.ts';

const HEALTHY_MS = 60_000;
const LOOK_EVERY_MS = 5000;
/** Some platforms take the first seconds of every stream, and then refuse it. */
const STEADY_MS = 3000;
/** After these words it would wait for a dead line again and again before it ends. */
const WRITE_FAILED = /av_interleaved_write_frame\(\)|Error submitting a packet to the muxer/;
const LINES_KEPT = 30;

export type PusherEvent = 'live' | 'dropped' | 'refused' | 'reconnected' | 'failed';

interface Deps {
  destination: RelayDestination;
  /** The address of the relay's own copy, or a video file, which is played over and over. */
  inputUrl: string;
  /** The codec of the feed's picture. */
  video: () => string;
  ffmpeg: string;
  programs: Pick<Programs, 'run'>;
  /** Keeps the stream key out of FFmpeg's arguments. */
  hide: HideOptions;
  /** How long the way to a server takes. */
  probe(server: string): Promise<number | null>;
  /** What feeds the relay, as sentences name it. */
  sourceName: () => string;
  t: Translate;
  onChange(): void;
  onEvent(event: PusherEvent, error: PusherError | null): void;
}

/** Sends one feed to one platform, and tries again by itself wherever that can help. */
export function createPusher(deps: Deps) {
  const { destination, video, ffmpeg, programs, hide, probe, sourceName, t, onChange, onEvent } = deps;
  const { id, platform } = destination;
  const mask = createMask(destination);
  const tries = createTries(platform);
  const sent = createSent();
  const log = (text: string) => console.log(`[relay] ${text}`);
  const who = `${platform}/${id}`;

  let { inputUrl } = deps;
  /** Forgotten before it is ended: what an old one still says must change nothing. */
  let program: RunningProgram | null = null;
  /** What it has yet to read. */
  let hidden: Hidden | null = null;
  let retry: NodeJS.Timeout | undefined;
  let watchdog: NodeJS.Timeout | undefined;
  let state: PusherStatus['state'] = 'idle';
  let error: PusherError | null = null;
  let [liveSince, downSince, nextRetryAt, routeMs] = [0, 0, 0, 0];
  let wasLive = false;
  /** A new program takes over from one that was live. */
  let switching = false;
  let said: string[] = [];
  /** The streamer was told that the platform has trouble. */
  let isTold = false;

  function setState(next: typeof state) {
    if (state === next) return;
    state = next;
    onChange();
  }

  function removeHidden() {
    void hidden?.remove();
    hidden = null;
  }
  function endProgram() {
    clearInterval(watchdog);
    removeHidden();
    const old = program;
    program = null;
    void old?.end();
  }

  function tellTrouble(event: 'dropped' | 'refused') {
    isTold = true;
    onEvent(event, error);
  }

  const rawOf = (extra: string) => [extra, ...said.slice(-3)].join(' | ').slice(0, 300);

  function fail(failure: PusherError) {
    const now = Date.now();
    const live = state === 'live';
    switching = false;
    error = failure;
    sent.restart();
    liveSince = 0;
    if (live) downSince = now;
    if (live && failure.kind !== 'input_ended') tellTrouble('dropped');

    const verdict = tries.failed(failure, { live, wasLive, downMs: now - downSince });
    if (verdict.refused) tellTrouble('refused');
    if (verdict.givesUp) {
      if (verdict.videoEnded) {
        const sentence = t(
          'Facebook ended this live video, so its stream key stopped working. In Facebook\'s Live Producer, under Streaming software, turn on "Use a persistent stream key", paste that key here and start Facebook again.',
        );
        error = { kind: 'fb_ended', message: sentence, detail: failure.detail ?? failure.message };
      }
      log(`${who} gave up: ${error.kind}: ${failure.message.slice(0, 200)}`);
      setState('failed');
      return onEvent('failed', error);
    }

    const { waitMs } = verdict;
    const detail = failure.detail ? ` (${failure.detail.slice(0, 200)})` : '';
    log(
      `${who} ${live ? 'dropped' : "didn't start"}: ${failure.kind}: ${failure.message.slice(0, 200)}${detail}; ` +
        `try ${tries.attempt()}, next in ${waitMs / 1000} s`,
    );
    nextRetryAt = now + waitMs;
    retry = setTimeout(launch, waitMs);
    setState('reconnecting');
  }

  function onEnd({ code, failure }: { code: number | null; failure?: string }) {
    clearInterval(watchdog);
    removeHidden();
    program = null;
    if (failure !== undefined) {
      const message = t(
        "Sendaro's streaming tool wouldn't start. An antivirus may have blocked it; reinstalling Sendaro puts it back.",
      );
      return fail({ kind: 'error', message, detail: failure });
    }
    if (said.length > 0) log(`${who} exited (${code}): ${said.slice(-3).join(' | ')}`);
    // Whatever it says of that: it complains at each end.
    if (code === 0) {
      return fail({ kind: 'input_ended', message: t(LOST, { value: sourceName() }) });
    }
    failAsSaid(`exit ${code}`);
  }

  function failAsSaid(end: string) {
    const everLive = state === 'live' || wasLive;
    const reason = classify(said.join('\n'), { destination, inputUrl, everLive, source: sourceName() }, t);
    fail({ ...reason, raw: rawOf(end) });
  }

  function stalled() {
    if (!sent.isStalled()) return;
    endProgram();
    log(`${who}: no data sent for 30 s; restarting`);
    const message = t(SILENT, { name: displayName(destination, t) });
    fail({ kind: 'timeout', message, raw: rawOf('no data taken for 30 s') });
  }

  function noteLive() {
    const again = wasLive;
    liveSince = Date.now();
    downSince = 0;
    error = null;
    wasLive = true;
    tries.tookStream();
    setState('live');
    if (!again) onEvent('live', null);
    else if (isTold) onEvent('reconnected', null);
    isTold = false;
  }

  function onProgress(line: string) {
    removeHidden();
    const isFirst = sent.ms() === 0;
    if (!sent.note(line)) return;
    switching = false;
    // Whoever joins a running stream complains of pictures that began before. That says nothing of its end.
    if (isFirst) said = [];
    if (state !== 'live' && sent.ms() >= STEADY_MS) noteLive();
    if (state === 'live' && Date.now() - liveSince > HEALTHY_MS) tries.recovered();
  }

  function launch() {
    nextRetryAt = 0;
    said = [];
    routeMs = 0;
    sent.restart();
    if (!switching) setState(wasLive ? 'reconnecting' : 'connecting');
    log(`start ${who}: ${maskedUrl(destination)}`);
    hidden = hide(destination);
    const started = programs.run(ffmpeg, ffmpegArgs({ url: inputUrl, video: video() }, destination, hidden), {
      name: 'relay',
      cwd: hidden?.folder,
      // The platform is told that the stream ends, or it waits for the rest of it.
      farewell: 'q',
      onLine: onProgress,
      onErrorLine(line) {
        if (!line.trim()) return;
        said = [...said, mask(line)].slice(-LINES_KEPT);
        if (!WRITE_FAILED.test(line)) return;
        log(`${who}: ${said.slice(-3).join(' | ')}`);
        endProgram();
        failAsSaid('a write failed');
      },
      onEnd,
    });
    program = started;
    watchdog = setInterval(stalled, LOOK_EVERY_MS);
    void probe(serverFor(destination)).then(ms => {
      if (program === started) routeMs = ms ?? 0;
    });
  }

  return {
    start: launch,
    stop() {
      clearTimeout(retry);
      endProgram();
      sent.restart();
      [nextRetryAt, liveSince, downSince] = [0, 0, 0];
      setState('stopped');
    },
    /** Sends this from now on. The platform sees a quick reconnect. */
    setInput(url: string) {
      if (!url || url === inputUrl) return;
      inputUrl = url;
      // A try that waits will use it.
      if (!program) return;
      endProgram();
      switching = state === 'live';
      launch();
    },
    status: (): PusherStatus => ({
      id,
      state,
      kbps: sent.kbps(),
      bytes: sent.bytes(),
      liveSince,
      attempt: tries.attempt(),
      error,
      nextRetryAt,
      wasLive,
      downSince,
      routeMs,
    }),
  };
}
export type Pusher = ReturnType<typeof createPusher>;
