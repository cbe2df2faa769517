import type { ObsLinkStatus } from '#shared/contract/obs.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import { newId } from '../../lib/newId.ts';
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
import { verticalCanvas } from './vertical.ts';

const PASSWORD_WRONG = 4009;

export interface ObsLinkOptions extends LinkOptions {
  password: string;
  onStatus(status: ObsLinkStatus): void;
  onEvent(type: string, data: Members): void;
}

interface Deps {
  t: Translate;
  retries?: ReturnType<typeof createProgramBackoff>;
  silence?: Silence;
}

function answerOf({ requestStatus, responseData }: Members) {
  if (own(requestStatus, 'result') === true) return membersOf(responseData);
  const comment = toText(own(requestStatus, 'comment'));
  return new Error(comment || `OBS error code ${own(requestStatus, 'code')}`);
}

/** The app's link to OBS, over obs-websocket 5. */
export function createObsWs({ t, retries, silence }: Deps) {
  const requests = createRequests<{ type: string; data: object }, Members>({
    name: 'OBS',
    late: 'OBS request timeout',
    newId: () => newId('obs'),
    send: (id, { type, data }): boolean => link.visit()?.request(type, id, data) ?? false,
  });
  const link = createProgramLink<ObsSocket, ObsLinkOptions>({
    ...{ name: 'OBS', area: 'obs', defaultPort: 4455, words: FAILURES, t, retries },
    onLeft: requests.dropAll,
    open: (address, { password, onEvent }, { onOpen, onReady, onMissing, onError, onClose }) =>
      openObsSocket({
        address,
        password,
        silence,
        onPasswordMissing: () => onMissing({ error: t(FAILURES.passwordMissing), kind: 'password' }),
        onIdentified() {
          onOpen();
          onReady();
        },
        onResponse: response => requests.answered(toText(response.requestId), answerOf(response)),
        onEvent: (type, data) => void guard('obs', 'event handler', () => onEvent(type, data)),
        onError,
        onClose: code =>
          code === PASSWORD_WRONG
            ? onClose(code, { error: t(FAILURES.passwordWrong), kind: 'password' })
            : onClose(code),
      }),
  });

  const request: AskObs = async (type, data = {}, timeoutMs) => {
    if (!link.isOpen()) throw new Error('OBS not connected');
    return requests.ask({ type, data }, timeoutMs);
  };
  const operations = obsOperations(request);

  return {
    connect: link.connect,
    disconnect: link.disconnect,
    retryNow: link.retryNow,
    isConnected: link.isOpen,
    /** A sentence for the streamer; null while connected or off. */
    failureReason: () => link.failure().error,
    failureKind: () => link.failure().kind,
    request,
    ...operations,
    ...verticalCanvas(operations.vendorRequest),
  };
}
export type ObsWs = ReturnType<typeof createObsWs>;
