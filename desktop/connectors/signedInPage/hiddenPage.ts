import { setTimeout as wait } from 'node:timers/promises';
import { inTime } from '../../lib/inTime.ts';
import type { Shell, ShellWindow, WindowOptions } from '../../shell/index.ts';

interface Deps {
  shell: Pick<Shell, 'createWindow'>;
  look: () => WindowOptions;
  /** While it is, a close by the streamer only hides the window again. */
  isWorking: () => boolean;
  /** A new window, before its first page: in time to listen to all that the page does. */
  onOpened?: (window: ShellWindow) => unknown;
  /** The page's process ended. Its window is gone with it: the next load makes a new one. */
  onCrash: (reason: string) => void;
}

const LOAD_MS = 45_000;
const SCRIPT_MS = 15_000;
const TOO_SLOW = 'page took too long to load';
const GONE = 'reader window closed';

/** One page of the site that nobody sees or hears. */
export function createHiddenPage({ shell, look, isWorking, onOpened, onCrash }: Deps) {
  let window: ShellWindow | null = null;

  function open() {
    const one = shell.createWindow({
      ...look(),
      hidden: true,
      inBackground: true,
      muted: true,
      keepRunningInBackground: true,
    });
    one.on('close', event => {
      if (!isWorking()) return;
      event.refuse();
      one.hide();
    });
    one.on('closed', () => {
      if (window === one) window = null;
    });
    one.on('pageGone', ({ reason }) => {
      if (window !== one) return;
      window = null;
      // Not inside the event: the shell still works on the page that it tells of.
      setImmediate(() => one.destroy());
      onCrash(reason || 'unknown');
    });
    return one;
  }

  return {
    window: () => window,
    address: () => window?.address() ?? '',

    /**
     * A page that redirects or takes too long is no failure: it is there as far as it got. `settleMs` leaves its
     * scripts time to draw.
     */
    async load(address: string, { settleMs = 0 } = {}) {
      const one = window ?? open();
      if (one !== window) {
        window = one;
        await onOpened?.(one);
      }
      try {
        await inTime(LOAD_MS, one.load(address), TOO_SLOW);
      } catch (error) {
        const { message } = error as Error;
        if (message !== TOO_SLOW && !message.includes('ERR_ABORTED')) throw error;
      }
      if (settleMs) await wait(settleMs);
      if (window !== one) throw new Error(GONE);
    },

    /** In a world that shares the page's document and none of its variables. */
    async run(script: string): Promise<unknown> {
      if (!window) throw new Error(GONE);
      // A page that leaves for another one may never answer.
      return inTime(SCRIPT_MS, window.run(script, 'isolated'), "the page didn't answer in time");
    },

    /** False when there is none. */
    show() {
      window?.show();
      window?.focus();
      return window !== null;
    },

    close() {
      const one = window;
      window = null;
      one?.destroy();
    },
  };
}
export type HiddenPage = ReturnType<typeof createHiddenPage>;
