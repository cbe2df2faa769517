/*
 * Plays an update from start to end on timers, so the card can be seen without a release. Finding,
 * progress and the end are all told as events, and both the download and the install share one
 * timer.
 */
import { verbatim } from '#shared/msg.ts';
import { createEvents } from '../../lib/events.ts';
import type { Updater, UpdaterEvents } from '../../shell/index.ts';

const STEP_MS = 700;
const STEP_PERCENT = 20;
const INSTALL_MS = 6000;

/** "1.2.3" or "1.2.3:live": shows the Update card in all its states without a new version. */
export function readPretended(wanted: string) {
  const [version = '', mode] = wanted.split(':');
  return version ? { version, live: mode === 'live' } : null;
}

/** An updater that always finds this version, and installs nothing. */
export function createPretendUpdate(version: string): Updater {
  const { on, emit } = createEvents<UpdaterEvents>('updater');
  let timer: NodeJS.Timeout | undefined;

  return {
    on,
    setLog() {},
    setInstallOnQuit() {},
    async check() {
      emit('available', { version });
    },
    async download() {
      let percent = 0;
      timer = setInterval(() => {
        percent += STEP_PERCENT;
        // Four steps tell 20, 40, 60 and 80 percent; the fifth reaches 100 after 3.5 seconds and
        // tells of the finished download instead. The timers are unref'd, so they don't hold the
        // process open.
        if (percent < 100) return emit('progress', { percent });
        clearInterval(timer);
        emit('downloaded', { version });
      }, STEP_MS).unref();
    },
    cancelDownload: () => clearInterval(timer),
    quitAndInstall() {
      timer = setTimeout(() => {
        const why = verbatim(
          `This update is pretend (SENDARO_FAKE_UPDATE=${version}): nothing was installed.`,
        );
        emit('error', new Error(why));
      }, INSTALL_MS).unref();
    },
  };
}
