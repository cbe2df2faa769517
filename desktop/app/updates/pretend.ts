const STEP_MS = 700;
const STEP_PERCENT = 20;
const INSTALL_MS = 6000;

interface Deps {
  onPercent: (percent: number) => void;
  onDownloaded: () => void;
  onInstalled: () => void;
}

/** "1.2.3" or "1.2.3:live": shows the Update card in all its states without a new version. */
export function readPretended(wanted: string) {
  const [version = '', mode] = wanted.split(':');
  return version ? { version, live: mode === 'live' } : null;
}

export function createPretendUpdate({ onPercent, onDownloaded, onInstalled }: Deps) {
  let timer: NodeJS.Timeout | undefined;
  const stop = () => clearInterval(timer);

  return {
    download() {
      let percent = 0;
      stop();
      timer = setInterval(() => {
        percent += STEP_PERCENT;
        if (percent < 100) return onPercent(percent);
        stop();
        onDownloaded();
      }, STEP_MS).unref();
    },
    install() {
      stop();
      timer = setTimeout(onInstalled, INSTALL_MS).unref();
    },
    stop,
  };
}
