import type { CDPSession } from 'playwright-core';
import { createListeners } from '#shared/listeners.ts';

type Params = Record<string, unknown>;
interface Message {
  id?: number;
  method?: string;
  params?: Params;
  result?: unknown;
  error?: { message: string };
}

interface Call {
  target: string;
  resolve: (result: unknown) => void;
  reject: (error: Error) => void;
}

/**
 * Speaks with targets that playwright doesn't know (workers, unseen pages) through a session that it does know:
 * messages travel packed as texts.
 */
export function createTargets(carrier: CDPSession) {
  let lastId = 0;
  const waiting = new Map<number, Call>();
  const listeners = createListeners<[method: string, params: Params, target: string]>();

  function receive({ sessionId, message }: { sessionId: string; message: string }) {
    const { id, method, params, result, error }: Message = JSON.parse(message);
    if (method) listeners.tell(method, params ?? {}, sessionId);
    const call = id === undefined ? undefined : waiting.get(id);
    // Others who speak through the same carrier count from 1 too, and their answers are heard here as well.
    if (id === undefined || call?.target !== sessionId) return;
    waiting.delete(id);
    if (error) call.reject(new Error(error.message));
    else call.resolve(result);
  }
  carrier.on('Target.receivedMessageFromTarget', receive);

  return {
    send(target: string, method: string, params: Params = {}) {
      const id = ++lastId;
      return new Promise<unknown>((resolve, reject) => {
        waiting.set(id, { target, resolve, reject });
        carrier
          .send('Target.sendMessageToTarget', {
            sessionId: target,
            message: JSON.stringify({ id, method, params }),
          })
          .catch(error => {
            waiting.delete(id);
            reject(error);
          });
      });
    },
    onMessage: listeners.subscribe,
    /** Calls that wait for an answer fail. */
    stop() {
      carrier.off('Target.receivedMessageFromTarget', receive);
      for (const { reject } of waiting.values()) reject(new Error('The page is closed.'));
      waiting.clear();
    },
  };
}
