import type { Translate } from '#shared/platforms/capabilities.ts';
import { guard } from '../../lib/guard.ts';
import { buildLocalWsUrl } from './address.ts';
import { addressFailure, createProgramBackoff, describeFailure, shouldLogFailure } from './failures.ts';

export interface LinkStatus {
  /** "disconnected" tries again by itself; "error" waits for other settings. */
  state: 'idle' | 'connecting' | 'connected' | 'disconnected' | 'error';
  /** What the streamer can do about it. */
  error: string | null;
  /** The program wants a password, or another one; or what was typed is no address. */
  kind: 'password' | 'address' | null;
}
type LinkFailure = Omit<LinkStatus, 'state'>;

export interface LinkOptions {
  /** As typed by the streamer. */
  host: string;
  port: number | string;
  onStatus(status: LinkStatus): void;
}

/** What one visit tells of itself, until it is left. */
interface VisitEvents {
  /** The program is there, and takes what is sent. */
  onOpen(): void;
  /** All is said that comes before the first question. */
  onReady(): void;
  /** It waits for something that only the streamer can give. */
  onMissing(why: LinkFailure): void;
  onError(error: Error): void;
  /** `why`: where the program told it. */
  onClose(code: number, why?: LinkFailure): void;
}

interface Deps<Visit, Options> {
  /** The program, as the streamer knows it. */
  name: string;
  /** Where log lines come from. */
  area: string;
  defaultPort: number;
  t: Translate;
  /** Both to be translated: how its connection is switched on, and what to do once it was lost. */
  words: { howToSwitchOn: string; lost: string };
  retries?: ReturnType<typeof createProgramBackoff>;
  open(address: string, options: Options, events: VisitEvents): Visit;
  /** Whatever was asked gets no answer any more. */
  onLeft(): void;
}

const FINE: LinkFailure = { error: null, kind: null };

/** The app's one link to a program on the streamer's network. It comes back by itself until it is told to stop. */
export function createProgramLink<Visit extends { leave(): void }, Options extends LinkOptions>(
  deps: Deps<Visit, Options>,
) {
  const { name, area, defaultPort, t, words, retries = createProgramBackoff(), open, onLeft } = deps;
  /** Null while the link is off. */
  let wanted: { address: URL; options: Options } | null = null;
  let visit: Visit | null = null;
  let isOpen = false;
  let retry: NodeJS.Timeout | undefined;
  let failure = FINE;
  let onStatus: LinkOptions['onStatus'] = () => {};

  const report = (state: LinkStatus['state'], why = failure) =>
    void guard(area, 'status handler', () => onStatus({ state, ...why }));

  function hangUp() {
    clearTimeout(retry);
    retry = undefined;
    visit?.leave();
    visit = null;
    isOpen = false;
    onLeft();
  }

  function attempt() {
    if (!wanted) return;
    const { address, options } = wanted;
    hangUp();
    report('connecting', FINE);
    visit = open(address.href, options, {
      onOpen() {
        isOpen = true;
        retries.reset();
        failure = FINE;
      },
      onReady: () => report('connected'),
      onMissing(why) {
        failure = why;
        report('error');
      },
      onError(error) {
        const port = address.port || (address.protocol === 'wss:' ? 443 : 80);
        const where = { host: address.hostname, port, how: t(words.howToSwitchOn) };
        failure = { error: describeFailure(t, name, error, where), kind: null };
        const before = retries.attempt();
        if (shouldLogFailure(before))
          console.warn(`[${area}] ws error (attempt ${before + 1}):`, error.message);
      },
      onClose(code, why) {
        if (why || isOpen) {
          failure = why ?? { error: t(words.lost), kind: null };
          console.warn(`[${area}] connection closed (code ${code}):`, failure.error);
        }
        hangUp();
        retry = setTimeout(attempt, retries.next());
        report('disconnected');
      },
    });
  }

  function disconnect() {
    wanted = null;
    hangUp();
    failure = FINE;
    report('idle');
  }

  return {
    connect(options: Options) {
      disconnect();
      retries.reset();
      onStatus = options.onStatus;
      try {
        const address = new URL(buildLocalWsUrl(options.host, options.port, defaultPort));
        wanted = { address, options };
        attempt();
      } catch {
        // Only other settings help.
        wanted = null;
        failure = { error: addressFailure(t, name, defaultPort), kind: 'address' };
        report('error');
      }
    },
    disconnect,
    /** The program has just been seen opening: the wait that grew meanwhile is dropped. False where that changes nothing. */
    retryNow() {
      if (!wanted || isOpen) return false;
      retries.reset();
      if (retry) attempt();
      return visit !== null;
    },
    isOpen: () => isOpen,
    /** Null while it is off. */
    address: () => wanted?.address ?? null,
    /** Null while there is none. */
    visit: () => visit,
    failure: () => failure,
  };
}
