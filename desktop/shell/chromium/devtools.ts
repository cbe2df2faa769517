import type { CDPSession } from 'playwright-core';
import type { DevtoolsSession } from '../types.ts';
import { createTargets } from './targets.ts';

/** Workers and frames of the page answer under their session's name, as in Electron. */
export function createDevtools(page: CDPSession): DevtoolsSession {
  const targets = createTargets(page);

  return {
    send(method, params, target) {
      // Sessions side by side ("flat") would arrive where playwright drops them.
      const own = method === 'Target.setAutoAttach' ? { ...params, flatten: false } : params;
      return target ? targets.send(target, method, own) : page.send(method as never, own as never);
    },
    onMessage(listener) {
      const heard = ({ method, params = {} }: { method: string; params?: object }) => {
        if (method !== 'Target.receivedMessageFromTarget') listener(method, { ...params }, '');
      };
      page.on('event', heard);
      const stop = targets.onMessage(listener);
      return () => {
        page.off('event', heard);
        stop();
      };
    },
    onDetached(listener) {
      const heard = () => listener('target closed');
      page.on('close', heard);
      return () => void page.off('close', heard);
    },
    close: () => void page.detach().catch(() => {}),
  };
}
