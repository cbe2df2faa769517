import type { ObsStreamStatus, ObsTarget } from '#shared/contract/obs.ts';
import type { LiveState } from '#shared/live.ts';
import type { Page } from '../../live/index.tsx';
import { createSlices } from '../../live/slice.ts';

const NONE = { at: 0, ms: 0 };
/** Whoever is back within it goes on with the same stream. */
const SHORT_BREAK_MS = 3 * 60_000;

/**
 * How long the stream runs by what is told of it; 0 when nobody says. After a crash OBS counts anew, and the stream on
 * its platforms goes on. Until `testedUntil` a private test ran, of which neither OBS nor who takes the stream in since
 * `fedSince` knows.
 */
export function toldLength(
  obs: ObsStreamStatus | null,
  liveSince: number,
  now: number,
  { testedUntil = 0, fedSince = 0 } = {},
) {
  const obsMs = obs?.active && obs.durationMs ? obs.durationMs + Math.max(0, now - obs.updatedAt) : 0;
  const sentMs = Math.max(obsMs, fedSince ? now - fedSince : 0);
  return Math.max(Math.min(sentMs, now - testedUntil), liveSince ? now - liveSince : 0);
}

/**
 * When the stream began, and when the last one ended. Home comes and goes meanwhile, and the window keeps them.
 * `onBegin`: another stream than the last one.
 */
export function createStreamTimes({ onFrame }: Pick<Page, 'onFrame'>, onBegin: () => void) {
  /** When the last stream ended, and how long it was. */
  const { ended } = createSlices({ ended: NONE });
  const heard = { obs: false, platforms: false };
  /** OBS's last picture, and where it went. `isCut`: the program was gone with it. */
  const sent = { at: 0, to: null as ObsTarget | null, isCut: false };
  let startedAt = 0;
  let testedUntil = 0;
  /** Since when neither OBS nor a platform has told of a stream. */
  let silentSince = 0;

  function hear(told: Partial<typeof heard>) {
    const wasSilent = !heard.obs && !heard.platforms;
    Object.assign(heard, told);
    const isSilent = !heard.obs && !heard.platforms;
    if (isSilent && !wasSilent) silentSince = Date.now();
    if (wasSilent && !isSilent && Date.now() - silentSince > SHORT_BREAK_MS) onBegin();
  }
  function hearObs(status: ObsStreamStatus | null) {
    const isActive = status?.active === true;
    if (isActive || heard.obs) Object.assign(sent, { at: Date.now(), isCut: !status?.connected });
    sent.to = status?.sendsTo ?? sent.to;
    hear({ obs: isActive });
  }
  const hearPlatforms = (state: LiveState | null) =>
    hear({ platforms: Object.values(state?.platforms ?? {}).some(({ live }) => live) });

  onFrame('hello', ({ config }) => {
    hearObs(config.obsStream);
    hearPlatforms(config.liveState);
  });
  onFrame('obsStream', ({ status }) => hearObs(status));
  onFrame('liveState', ({ liveState }) => hearPlatforms(liveState));

  return {
    ended,
    sent: sent as Readonly<typeof sent>,
    /** The streamer has ended what a lost OBS had left behind: nothing is cut any more. */
    endCut() {
      sent.isCut = false;
    },
    testedUntil: () => testedUntil,
    /** From now on viewers see what was a private test. */
    endTest() {
      testedUntil = Date.now();
    },
    /** How long the stream runs, as far as anybody here saw it. */
    lengthNow: () => (startedAt ? Date.now() - startedAt : 0),

    /** What whoever looks at the stream has found. `liveMs`: how long it runs; 0 when nobody says. */
    note(isOnAir: boolean, liveMs: number) {
      const now = Date.now();
      if (isOnAir) {
        if (liveMs > 0 || !startedAt) startedAt = now - liveMs;
        return;
      }
      if (!startedAt) return;
      const at = silentSince > startedAt ? silentSince : now;
      ended.set({ at, ms: at - startedAt });
      startedAt = 0;
    },
    /** The next one begins. */
    forgetEnd: () => ended.set(NONE),
  };
}
