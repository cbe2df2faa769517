import type { CrashLogger } from '../logs/crashLogger.ts';
import type { Shell, ShellWindow } from '../shell/index.ts';
import type { Links } from './links.ts';

interface Deps {
  shell: Pick<Shell, 'on' | 'partition'>;
  links: Links;
  crashLogger: Pick<CrashLogger, 'attachWebContentsConsole'>;
}

/** The audio check, the choice of a sound output, copied texts and full screen. */
const GRANTED = new Set(['media', 'speaker-selection', 'clipboard-sanitized-write', 'fullscreen']);

/** Another load took this one's place: no failure. */
const REPLACED = -3;

function nameOf(window: ShellWindow) {
  const address = window.address();
  if (!URL.canParse(address)) return 'window';
  return new URL(address).searchParams.get('view') || window.title() || 'window';
}

const placeOf = (address: string) => {
  if (!URL.canParse(address)) return '';
  const { host, pathname } = new URL(address);
  return host + pathname;
};

/** Which log lines a window's page gets: those of other sites stay out of the log. */
export function consoleLabel(address: string): string | false {
  if (!address) return 'main';
  if (!URL.canParse(address)) return 'unknown';
  const { hostname, searchParams } = new URL(address);
  if (hostname !== '127.0.0.1') return false;
  return (searchParams.get('view') || searchParams.get('obs') || 'main').toLowerCase();
}

/** What every window of the app gets, whoever makes it. Installed before the first one. */
export function installGuards({ shell, links, crashLogger }: Deps) {
  shell.on('windowCreated', window => {
    window.on('unresponsive', () => console.warn(`[window] ${nameOf(window)} stopped responding`));
    window.on('responsive', () => console.log(`[window] ${nameOf(window)} is responding again`));
    window.on('loadFailed', ({ code, description, address, mainFrame }) => {
      if (!mainFrame || code === REPLACED) return;
      console.warn(`[window] ${nameOf(window)} couldn't load ${placeOf(address)} (${code} ${description})`);
    });

    // What a page opens that nobody looks at would jump into the streamer's view.
    if (!window.inBackground) window.setPopUpRule(links.openExternalSafe);
    // An own page never makes room for another site; a sign-in page goes where it must.
    window.on('navigate', event => {
      if (!links.isOwnPage(window.address()) || links.isOwnPage(event.address)) return;
      event.refuse();
      links.openExternalSafe(event.address);
    });
    crashLogger.attachWebContentsConsole(window, () => consoleLabel(window.address()));
  });

  try {
    shell
      .partition()
      .setPermissionRule((permission, address) => GRANTED.has(permission) && links.isOwnPage(address));
  } catch (error) {
    console.warn('[windows] permission handler:', (error as Error).message);
  }
}
