/*
 * Pairs requests to OBS with the answers that come back later under the same id. `ask` parks a
 * promise in `waiting`, and an answer, a timeout, a failed send or a disconnect settles it. All
 * four go through `take`, which removes the entry, so none is settled twice.
 */
import { type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { newId } from '../../lib/newId.ts';

const TIMEOUT_MS = 5000;

interface Waiting {
  resolve(data: Members): void;
  reject(error: Error): void;
  timer: NodeJS.Timeout;
}

/** Brings OBS's answers back to whoever asked. */
export function createRequests(send: (type: string, id: string, data: object) => void) {
  const waiting = new Map<string, Waiting>();

  // Whoever comes first gets the entry and stops its timer. Later callers get undefined, so an
  // answer after the timeout does nothing.
  function take(id: string) {
    const one = waiting.get(id);
    clearTimeout(one?.timer);
    waiting.delete(id);
    return one;
  }

  return {
    ask: (type: string, data: object, timeoutMs = TIMEOUT_MS) =>
      new Promise<Members>((resolve, reject) => {
        let id = newId('obs');
        while (waiting.has(id)) id = newId('obs');
        const fail = (why: string) => take(id)?.reject(new Error(why));
        // Registered before sending, so that a send that throws finds its entry and rejects at
        // once.
        waiting.set(id, { resolve, reject, timer: setTimeout(fail, timeoutMs, 'OBS request timeout') });
        try {
          send(type, id, data);
        } catch {
          fail('OBS send failed');
        }
      }),

    answered({ requestId, requestStatus, responseData }: Members) {
      const one = take(toText(requestId));
      if (own(requestStatus, 'result') === true) return one?.resolve(membersOf(responseData));
      const comment = toText(own(requestStatus, 'comment'));
      one?.reject(new Error(comment || `OBS error code ${own(requestStatus, 'code')}`));
    },

    dropAll() {
      for (const id of [...waiting.keys()]) take(id)?.reject(new Error('OBS disconnected'));
    },
  };
}
