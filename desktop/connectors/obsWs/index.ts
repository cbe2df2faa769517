import type { ObsLinkStatus } from '#shared/contract/obs.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import { newId } from '../../lib/newId.ts';
import { pause } from '../../lib/pause.ts';
import { isThisPc } from '../../lib/thisPc.ts';
import {
  type createProgramBackoff,
  createProgramLink,
  createRequests,
  type LinkOptions,
  type Silence,
} from '../localProgram/index.ts';
import { FAILURES } from './failures.ts';
import { type AskObs, obsOperations } from './operations.ts';
import { type ObsSocket, openObsSocket } from './socket.ts';
import { createStreamWord } from './streamWord.ts';
import { createStudioMode } from './studioMode.ts';
import { verticalCanvas } from './vertical.ts';

export type { SceneItem } from './sceneItems.ts';

const PASSWORD_WRONG = 4009;
/** While it loads scenes, at its start or later, OBS answers nothing else. */
const NOT_READY = 207;
const READY_AGAIN_MS = 1000;
const TIMEOUT_MS = 5000;

export interface ObsLinkOptions extends LinkOptions {
  password: string;
  onStatus(status: ObsLinkStatus): void;
  onEvent(type: string, data: Members): void;
}

interface Deps {
  t: Translate;
  retries?: ReturnType<typeof createProgramBackoff>;
  silence?: Silence;
  /** Whether a host is this PC. */
  isHere?: typeof isThisPc;
}

class ObsRefusal extends Error {
  readonly code: unknown;
  constructor(status: unknown) {
    super(toText(own(status, 'comment')) || `OBS error code ${own(status, 'code')}`);
    this.code = own(status, 'code');
  }
}
const answerOf = ({ requestStatus, responseData }: Members) =>
  own(requestStatus, 'result') === true ? membersOf(responseData) : new ObsRefusal(requestStatus);

/** The app's link to OBS, over obs-websocket 5. */
export function createObsWs({ t, retries, silence, isHere = isThisPc }: Deps) {
  /** Ends what still waits for an OBS that was left. */
  let visit = new AbortController();
  /** An address of this PC is gone while its cable is out. */
  let wasHere = false;
  const requests = createRequests<{ type: string; data: object }, Members>({
    name: 'OBS',
    late: 'OBS request timeout',
    newId: () => newId('obs'),
    send: (id, { type, data }): boolean => link.visit()?.request(type, id, data) ?? false,
  });
  const link = createProgramLink<ObsSocket, ObsLinkOptions>({
    name: 'OBS',
    area: 'obs',
    defaultPort: 4455,
    words: FAILURES,
    t,
    retries,
    onLeft() {
      visit.abort();
      requests.dropAll();
      studioMode.onLeft();
      streamWord.onLeft();
    },
    open: (address, { password, onEvent }, { onOpen, onReady, onMissing, onError, onClose }) =>
      openObsSocket({
        address,
        password,
        silence,
        onPasswordMissing: () => onMissing({ error: t(FAILURES.passwordMissing), kind: 'password' }),
        async onIdentified() {
          visit = new AbortController();
          if (!(await isLoaded(visit))) return;
          onOpen();
          onReady();
        },
        onResponse: response => requests.answered(toText(response.requestId), answerOf(response)),
        // Of what it tells while it loads, nothing can be asked yet.
        onEvent(type, data) {
          if (!link.isOpen()) return;
          guard('obs', 'event handler', () => {
            studioMode.onEvent(type, data);
            streamWord.onEvent(type, data);
            onEvent(type, data);
          });
        },
        onError,
        onClose: code =>
          code === PASSWORD_WRONG
            ? onClose(code, { error: t(FAILURES.passwordWrong), kind: 'password' })
            : onClose(code),
      }),
  });

  /** Asks again while OBS isn't ready, for as long as the caller waits. */
  async function ask(type: string, data: object, timeoutMs: number): Promise<Members> {
    const { signal } = visit;
    const askedAt = performance.now();
    try {
      return await requests.ask({ type, data }, timeoutMs);
    } catch (error) {
      const left = timeoutMs - (performance.now() - askedAt) - READY_AGAIN_MS;
      if (!(error instanceof ObsRefusal && error.code === NOT_READY) || left <= 0) throw error;
      await pause(READY_AGAIN_MS, signal);
      if (signal.aborted) throw new Error('OBS disconnected');
      return ask(type, data, left);
    }
  }
  /** Answers once OBS does, or false where it is gone before. */
  async function isLoaded({ signal }: AbortController) {
    while (!signal.aborted) {
      const version = await ask('GetVersion', {}, TIMEOUT_MS).catch(() => null);
      if (version) return true;
      await pause(READY_AGAIN_MS, signal);
    }
    return false;
  }

  const request: AskObs = async (type, data = {}, timeoutMs = TIMEOUT_MS) => {
    if (!link.isOpen()) throw new Error('OBS not connected');
    return ask(type, data, timeoutMs);
  };
  /** Where it is reached on another PC, as "192.168.1.20:4455". Empty for one on this PC, and while the link is off. */
  function elsewhere() {
    const address = link.address();
    wasHere ||= address !== null && isHere(address.hostname);
    return wasHere || !address ? '' : address.host;
  }
  const studioMode = createStudioMode(request);
  const streamWord = createStreamWord(request);
  const operations = obsOperations(request, studioMode);

  return {
    connect(options: ObsLinkOptions) {
      wasHere = false;
      const onStatus = (status: ObsLinkStatus) => options.onStatus({ ...status, elsewhere: elsewhere() });
      link.connect({ ...options, onStatus });
    },
    disconnect: link.disconnect,
    retryNow: link.retryNow,
    isConnected: link.isOpen,
    elsewhere,
    /** A sentence for the streamer; null while connected or off. */
    failureReason: () => link.failure().error,
    failureKind: () => link.failure().kind,
    request,
    getStreamStatus: streamWord.status,
    isStreaming: streamWord.isStreaming,
    ...operations,
    ...verticalCanvas(operations.vendorRequest, t),
  };
}
export type ObsWs = ReturnType<typeof createObsWs>;
