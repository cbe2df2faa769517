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

const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms));

interface Opened {
  window: ShellWindow;
  /** Fails when the window closes, so that nobody waits for its answer. */
  gone: Promise<never>;
}

/** One page of the site that nobody sees or hears. */
export function createHiddenPage({ shell, look, isWorking, onOpened, onCrash }: Deps) {
  let opened: Opened | null = null;
  let lastAddress = '';

  function open(): Opened {
    const window = shell.createWindow({
      ...look(),
      hidden: true,
      inBackground: true,
      muted: true,
      keepRunningInBackground: true,
    });
    let leave = (_why: string) => {};
    const gone = new Promise<never>((_, reject) => {
      leave = why => {
        if (opened?.window === window) opened = null;
        reject(new Error(why));
      };
    });
    gone.catch(() => {});
    window.on('closed', () => leave('reader window closed'));
    window.on('close', event => {
      if (!isWorking()) return;
      event.refuse();
      window.hide();
    });
    window.on('pageGone', ({ reason }) => {
      leave(`page crashed: ${reason || 'unknown'}`);
      // Not inside the event: the shell still works on the page that it tells of.
      setImmediate(() => window.destroy());
      onCrash(reason || 'unknown');
    });
    return { window, gone };
  }

  return {
    window: () => opened?.window ?? null,
    address: () => opened?.window.address() ?? '',
    lastAddress: () => lastAddress,

    /**
     * A page that redirects or takes too long is no failure: it is there as far as it got. `settleMs` leaves its
     * scripts time to draw.
     */
    async load(address: string, { settleMs = 0 } = {}) {
      lastAddress = address;
      const isNew = !opened;
      opened ??= open();
      const { window, gone } = opened;
      if (isNew) await onOpened?.(window);
      try {
        await inTime(LOAD_MS, Promise.race([window.load(address), gone]), TOO_SLOW);
      } catch (error) {
        const { message } = error as Error;
        if (message !== TOO_SLOW && !message.includes('ERR_ABORTED')) throw error;
      }
      if (settleMs) await Promise.race([wait(settleMs), gone]);
    },

    /** In a world that shares the page's document and none of its variables. */
    async run(script: string): Promise<unknown> {
      if (!opened) throw new Error('there is no page');
      const { window, gone } = opened;
      const answer = Promise.race([window.run(script, 'isolated'), gone]);
      // A page that leaves for another one may never answer.
      return inTime(SCRIPT_MS, answer, "the page didn't answer in time");
    },

    /** False when there is none. */
    show() {
      opened?.window.show();
      opened?.window.focus();
      return opened !== null;
    },

    close() {
      opened?.window.destroy();
      opened = null;
    },
  };
}
export type HiddenPage = ReturnType<typeof createHiddenPage>;
