import type { PusherError, PusherStatus } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { RelayDestination } from '#shared/relay/destinations.ts';
import { serverFor } from '#shared/relay/presets.ts';
import type { Programs } from '../../../lib/programs.ts';
import { type Attempt, type Outcome, startAttempt } from './attempt.ts';
import type { HideOptions } from './hiddenOptions.ts';
import { maskedUrl } from './mask.ts';
import { createSent } from './sent.ts';
import { createTries } from './whenToRetry.ts';
import { classify, displayName, LOST, SILENT } from './whyItFailed.ts';

const HEALTHY_MS = 60_000;
/** Some platforms take the first seconds of every stream, and then refuse it. */
const STEADY_MS = 3000;
/** The media server hangs up on whoever is further behind. */
const CUT_OFF_MS = 5000;

export type PusherEvent = 'live' | 'dropped' | 'refused' | 'reconnected' | 'failed';

interface Deps {
  destination: RelayDestination;
  /** The address of the relay's own copy, or a video file, which is played over and over. */
  inputUrl: string;
  /** Whether the relay still has that stream. */
  hasInput(): Promise<boolean>;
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

/** "cut off": its input ended for this platform alone. */
type How = Outcome['how'] | 'cut off';
/** What it does, since when it is live, and when it tries again. */
type Phase = Pick<PusherStatus, 'state' | 'liveSince' | 'nextRetryAt'>;

/** Sends one feed to one platform, and tries again by itself wherever that can help. */
export function createPusher(deps: Deps) {
  const { destination, hasInput, video, ffmpeg, programs, hide, probe, sourceName, t, onChange, onEvent } =
    deps;
  const { id, platform } = destination;
  const tries = createTries(platform);
  const sent = createSent();
  const log = (text: string) => console.log(`[relay] ${text}`);
  const who = `${platform}/${id}`;

  let { inputUrl } = deps;
  let phase: Phase = { state: 'idle', liveSince: 0, nextRetryAt: 0 };
  /** Null while a retry waits, and at the end. */
  let attempt: Attempt | null = null;
  let retry: NodeJS.Timeout | undefined;
  let error: PusherError | null = null;
  let [wasLive, downSince, routeMs] = [false, 0, 0];
  /** The streamer was told that the platform has trouble. */
  let isTold = false;

  function enter(state: Phase['state'], { liveSince = 0, nextRetryAt = 0 }: Partial<Phase> = {}) {
    const isNews = state !== phase.state;
    phase = { state, liveSince, nextRetryAt };
    if (isNews) onChange();
  }
  function endAttempt() {
    attempt?.end();
    attempt = null;
  }

  function tellTrouble(event: 'dropped' | 'refused') {
    isTold = true;
    onEvent(event, error);
  }

  function fail(failure: PusherError) {
    const now = Date.now();
    const live = phase.state === 'live';
    error = failure;
    sent.restart();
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
      enter('failed');
      return onEvent('failed', error);
    }

    const { waitMs } = verdict;
    const detail = failure.detail ? ` (${failure.detail.slice(0, 200)})` : '';
    log(
      `${who} ${live ? 'dropped' : "didn't start"}: ${failure.kind}: ${failure.message.slice(0, 200)}${detail}; ` +
        `try ${tries.attempt()}, next in ${waitMs / 1000} s`,
    );
    retry = setTimeout(() => launch(), waitMs);
    enter('reconnecting', { nextRetryAt: now + waitMs });
  }

  /** What went wrong, in words for the streamer. */
  function errorOf({ how, detail, said }: Omit<Outcome, 'how'> & { how: How }): PusherError {
    const raw = [detail, ...said.slice(-3)].join(' | ').slice(0, 300);
    switch (how) {
      case 'not started': {
        const message = t(
          "Sendaro's streaming tool wouldn't start. An antivirus may have blocked it; reinstalling Sendaro puts it back.",
        );
        return { kind: 'error', message, detail };
      }
      case 'input ended':
        return { kind: 'input_ended', message: t(LOST, { value: sourceName() }) };
      case 'cut off': {
        const message = t('Your stream reached {name} too slowly, so it broke off there.', {
          name: displayName(destination, t),
        });
        return { kind: 'cut_off', message, raw };
      }
      case 'killed': {
        const message = t(
          "Something on this PC closed Sendaro's streaming tool. An antivirus may have done it, or the memory was full.",
        );
        return { kind: 'killed', message, raw };
      }
      case 'silent':
        return { kind: 'timeout', message: t(SILENT, { name: displayName(destination, t) }), raw };
      case 'failed': {
        const everLive = phase.state === 'live' || wasLive;
        const downMs = downSince && Date.now() - downSince;
        const circumstances = { destination, inputUrl, everLive, downMs, source: sourceName() };
        return { ...classify(said.join('\n'), circumstances, t), raw };
      }
    }
  }

  function noteLive() {
    const again = wasLive;
    downSince = 0;
    error = null;
    wasLive = true;
    tries.tookStream();
    enter('live', { liveSince: Date.now() });
    if (!again) onEvent('live', null);
    else if (isTold) onEvent('reconnected', null);
    isTold = false;
  }

  function note(outcome: Outcome, how: How) {
    attempt = null;
    const { detail, said } = outcome;
    if (said.length > 0 || how !== 'input ended')
      log(`${who}: ${how}, ${[detail, ...said.slice(-3)].join(' | ')}`);
    fail(errorOf({ ...outcome, how }));
  }

  /** `takesOver`: from one that the platform had until now, and still has as far as anybody sees. */
  function launch({ takesOver = false } = {}) {
    if (!takesOver) enter(wasLive ? 'reconnecting' : 'connecting');
    routeMs = 0;
    log(`start ${who}: ${maskedUrl(destination)}`);
    const own = startAttempt({
      destination,
      ffmpeg,
      programs,
      hide,
      sent,
      input: { url: inputUrl, video: video() },
      onSent() {
        if (phase.state !== 'live' && sent.ms() >= STEADY_MS) noteLive();
        if (phase.state === 'live' && Date.now() - phase.liveSince > HEALTHY_MS) tries.recovered();
      },
      onOutcome(outcome) {
        if (outcome.how !== 'input ended' || sent.delay.ms() < CUT_OFF_MS) return note(outcome, outcome.how);
        void hasInput().then(isThere => {
          if (attempt === own) note(outcome, isThere ? 'cut off' : outcome.how);
        });
      },
    });
    attempt = own;
    void probe(serverFor(destination)).then(ms => {
      if (attempt === own) routeMs = ms ?? 0;
    });
  }

  return {
    start: () => launch(),
    stop() {
      clearTimeout(retry);
      endAttempt();
      sent.restart();
      downSince = 0;
      enter('stopped');
    },
    /** Its stream is over, and nothing more is heard of it. Answers whether it still sends the last words. */
    finish() {
      clearTimeout(retry);
      return attempt?.finish() ?? false;
    },
    isSending: () => attempt !== null && !attempt.isOver(),
    /** Leaves out what viewers have yet to see, where that is much. The platform sees a quick reconnect. */
    catchUp() {
      if (phase.state !== 'live' || !sent.delay.worthTelling()) return;
      endAttempt();
      launch({ takesOver: true });
    },
    /** Sends this from now on. The platform sees a quick reconnect. */
    setInput(url: string) {
      if (!url || url === inputUrl) return;
      inputUrl = url;
      // A try that waits will use it.
      if (!attempt) return;
      endAttempt();
      launch({ takesOver: phase.state === 'live' });
    },
    status: (): PusherStatus => ({
      id,
      ...phase,
      kbps: sent.kbps(),
      bytes: sent.bytes(),
      attempt: tries.attempt(),
      error,
      wasLive,
      downSince,
      routeMs,
      behindMs: phase.state === 'live' ? sent.delay.worthTelling() : 0,
    }),
  };
}
export type Pusher = ReturnType<typeof createPusher>;
