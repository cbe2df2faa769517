import type { UpdateState } from '#shared/contract/updates.ts';
import { isNewerVersion } from '#shared/isNewerVersion.ts';
import { whyUpdateFailed } from './whyUpdateFailed.ts';

const RETRY_AFTER_MS = 600_000;
/** Quiet failures in a row before the card tells of them. */
const QUIET_TRIES = 3;

/** A version that isn't on this computer yet. */
interface Found {
  version: string;
  /** Downloads in a row that failed quietly, and when the next one may begin. */
  failures: number;
  retryAt: number;
}

/** The streamer pressed Update: install as soon as the download is done. It counts for one download. */
interface Press {
  liveOk: boolean;
}

export type UpdatePhase =
  | { status: 'off' | 'store' | 'current' }
  /** `lost` is a download whose file a newer release tidied away: whatever is found now takes its place. */
  | { status: 'checking'; found?: Found; lost?: { press?: Press } }
  | { status: 'available'; found: Found }
  | { status: 'downloading'; found: Found; percent: number; press?: Press; isSecondTry: boolean }
  | { status: 'ready'; version: string; installing: boolean; installError: string }
  | { status: 'error'; found?: Found; error: string };

export type UpdateEvent =
  | { type: 'checking' | 'none' }
  | { type: 'found' | 'downloaded'; version: string }
  | { type: 'progress'; percent: number }
  | { type: 'checkFailed' | 'downloadFailed'; error: Error }
  | { type: 'installFailed'; why: string }
  | { type: 'download' | 'install' }
  | { type: 'press'; liveOk: boolean };

interface Around {
  now: number;
  live: boolean;
  /** A copy that can't install itself. */
  manual: boolean;
}

const foundIn = (phase: UpdatePhase) => ('found' in phase ? phase.found : undefined);

const pressIn = (phase: UpdatePhase) =>
  phase.status === 'checking' ? phase.lost?.press : 'press' in phase ? phase.press : undefined;

export const versionOf = (phase: UpdatePhase) =>
  phase.status === 'ready' ? phase.version : (foundIn(phase)?.version ?? '');

const isGone = (error: Error) => error.message.includes('404');

const start = (found: Found, press?: Press, isSecondTry = false): UpdatePhase => {
  return { status: 'downloading', found, percent: 0, press, isSecondTry };
};

/** Without a press the card stays as it was, and the download is tried again later and later. */
function downloadFailed(found: Found, press: Press | undefined, error: Error, now: number): UpdatePhase {
  const failures = found.failures + 1;
  const later = press ? found : { ...found, failures, retryAt: now + RETRY_AFTER_MS * failures };
  return press || failures >= QUIET_TRIES
    ? { status: 'error', found: later, error: whyUpdateFailed(error, 'download') }
    : { status: 'available', found: later };
}

function versionFound(phase: UpdatePhase, version: string, { now, live, manual }: Around): UpdatePhase {
  if (phase.status === 'downloading') return phase;
  if (phase.status === 'ready' && (phase.installing || !isNewerVersion(version, phase.version))) return phase;
  const known = foundIn(phase);
  if (phase.status === 'error' && known && now < known.retryAt) return phase;
  const found = known?.version === version ? known : { version, failures: 0, retryAt: 0 };
  const lost = phase.status === 'checking' ? phase.lost : undefined;
  if (lost?.press || (lost && !live)) return start(found, lost.press, true);
  const mayStart = !manual && !live && now >= found.retryAt;
  return mayStart ? start(found) : { status: 'available', found };
}

/** Where the update stands after what happened. The same object means that nothing changed. */
export function nextUpdatePhase(phase: UpdatePhase, event: UpdateEvent, around: Around): UpdatePhase {
  const found = foundIn(phase);
  switch (event.type) {
    case 'checking':
      if (['checking', 'available', 'downloading', 'ready'].includes(phase.status)) return phase;
      return phase.status === 'error' && found && around.now < found.retryAt
        ? phase
        : { status: 'checking', found };

    case 'none':
      return phase.status === 'ready' && phase.installing ? phase : { status: 'current' };

    case 'found':
      return versionFound(phase, event.version, around);

    case 'checkFailed':
      // A later check neither undoes a download nor hides what waits.
      if (['available', 'downloading', 'ready'].includes(phase.status)) return phase;
      if (phase.status === 'checking' && phase.lost && found) {
        return downloadFailed(found, phase.lost.press, event.error, around.now);
      }
      return { status: 'error', found, error: whyUpdateFailed(event.error, 'check') };

    case 'progress':
      if (phase.status !== 'downloading') return phase;
      if (!phase.press && around.live) return { status: 'available', found: phase.found };
      return event.percent === phase.percent ? phase : { ...phase, percent: event.percent };

    case 'downloadFailed':
      if (phase.status !== 'downloading') return phase;
      return isGone(event.error) && !phase.isSecondTry
        ? { status: 'checking', found, lost: { press: phase.press } }
        : downloadFailed(phase.found, phase.press, event.error, around.now);

    case 'downloaded': {
      const press = pressIn(phase);
      const installing = press !== undefined && (press.liveOk || !around.live);
      return { status: 'ready', version: event.version || versionOf(phase), installing, installError: '' };
    }

    case 'press': {
      const press = { liveOk: event.liveOk };
      if (phase.status === 'downloading') return { ...phase, press };
      if (phase.status === 'ready') return nextUpdatePhase(phase, { type: 'install' }, around);
      return found ? start(found, press) : phase;
    }

    case 'download':
      return found && phase.status !== 'downloading' ? start(found) : phase;

    case 'install':
      return phase.status === 'ready' && !phase.installing
        ? { ...phase, installing: true, installError: '' }
        : phase;

    case 'installFailed':
      return phase.status === 'ready' ? { ...phase, installing: false, installError: event.why } : phase;
  }
}

type Shown = Pick<UpdateState, 'status' | 'version' | 'percent' | 'error' | 'installing' | 'installError'>;

/** The phase as pages know it. */
export function shownPhase(phase: UpdatePhase): Shown & { updateAsked: boolean; liveOk: boolean } {
  const press = pressIn(phase);
  return {
    status: phase.status,
    version: versionOf(phase),
    percent: phase.status === 'downloading' ? phase.percent : phase.status === 'ready' ? 100 : 0,
    error: phase.status === 'error' ? phase.error : '',
    installing: phase.status === 'ready' && phase.installing,
    installError: phase.status === 'ready' ? phase.installError : '',
    updateAsked: press !== undefined,
    liveOk: press?.liveOk ?? false,
  };
}
