/*
 * Checks the guards that each new window gets, together with the real links they rely on. The
 * helper guarded installs them on a fake shell, then announces a fake window through the event
 * they listen to. Tests move that window by setting its current address, send it events, and look
 * at what was refused, opened in the browser, granted or logged.
 */
import { expect, it, vi } from 'vitest';
import { fakeWindow } from '../../test/shell.ts';
import { createEvents } from '../lib/events.ts';
import type { ShellEvents } from '../shell/index.ts';
import { consoleLabel, installGuards } from './guards.ts';
import { createLinks } from './links.ts';

const PORT = 14563;
const own = `http://127.0.0.1:${PORT}`;

function guarded(inBackground = false) {
  const events = createEvents<ShellEvents>('app');
  const opened: string[] = [];
  // Grants everything until installGuards puts its own rule here, so the refusals below prove that
  // the rule was set.
  let mayUse = (_permission: string, _address: string) => true;
  const shell = {
    on: events.on,
    openExternal: async (address: string) => void opened.push(address),
    partition: () => ({
      setPermissionRule: (rule: typeof mayUse) => {
        mayUse = rule;
      },
    }),
  };
  const links = createLinks({ shell, port: PORT });
  installGuards({ shell: shell as never, links, crashLogger: { attachWebContentsConsole() {} } });
  const window = fakeWindow({ title: 'Reader', inBackground });
  // Has to come after installGuards, which only reaches windows announced from then on.
  events.emit('windowCreated', window);
  // Wrapped, so that the call uses the rule held at that moment.
  return { window, opened, links, mayUse: (name: string, address: string) => mayUse(name, address) };
}

/**
 * Tells whether the window may go there: true when no guard refused the navigation.
 */
function leads(window: ReturnType<typeof fakeWindow>, address: string) {
  const refuse = vi.fn();
  window.emit('navigate', { address, refuse });
  return refuse.mock.calls.length === 0;
}

it('keeps own pages in their window and other sites out of it', () => {
  const { window, opened } = guarded();
  window.now.address = `${own}/?view=docks`;
  expect(leads(window, `${own}/?view=vrchat`)).toBe(true);
  expect(leads(window, 'https://example.test/a')).toBe(false);
  expect(leads(window, 'steam://run/1')).toBe(false);
  window.asks.popUp('https://example.test/b');
  window.asks.popUp('file:///etc/passwd');
  // The steam link was refused as a navigation and the file link as a pop-up, and neither reaches
  // the browser: only http and https may leave the app.
  expect(opened).toEqual(['https://example.test/a', 'https://example.test/b']);

  // A sign-in page goes where it must.
  window.now.address = 'https://example.test/sign-in';
  // The rule looks at the page the window is on. That one is foreign now, so the guard steps
  // aside.
  expect(leads(window, 'https://other.test/next')).toBe(true);

  // A window in the background gets no pop-up rule, so its advert never comes to the streamer's
  // screen.
  const unseen = guarded(true);
  unseen.window.asks.popUp('https://example.test/advert');
  expect(unseen.opened).toEqual([]);
});

it('grants own pages four permissions and nobody else any', () => {
  const { mayUse, links } = guarded();
  // An own page needs plain http, one of the two local host names in full and the exact port. The
  // refused media rows break one of these each, or have no address at all.
  const asked: [permission: string, address: string, granted: boolean][] = [
    ['media', `${own}/`, true],
    ['fullscreen', `http://localhost:${PORT}/?obs=1`, true],
    ['notifications', `${own}/`, false],
    ['media', 'https://example.test/', false],
    ['media', `http://127.0.0.1:${PORT + 1}/`, false],
    ['media', `https://127.0.0.1:${PORT}/`, false],
    ['media', `http://127.0.0.1.example.test:${PORT}/`, false],
    ['media', '', false],
  ];
  for (const [permission, address, granted] of asked) expect(mayUse(permission, address)).toBe(granted);
  expect(links.isOwnPage('nonsense')).toBe(false);
});

it('names a window in the log by its page, and leaves other sites out', () => {
  const { window } = guarded();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const fail = (code: number, mainFrame = true) =>
    window.emit('loadFailed', {
      code,
      description: 'ERR_TIMED_OUT',
      address: `${own}/late?key=1`,
      mainFrame,
    });
  // Code -3 means that another load took over, and a failure outside the main frame is left out
  // too, so only the last of the three calls is logged.
  window.now.address = `${own}/?view=docks`;
  fail(-3);
  fail(-7, false);
  fail(-7);
  window.now.address = 'https://example.test/';
  window.emit('unresponsive');
  // The logged address has lost its ?key=1, since only host and path are written. The second line
  // uses the window's title because the page has no view parameter.
  expect(warn.mock.calls.map(([line]) => line)).toEqual([
    `[window] docks couldn't load 127.0.0.1:${PORT}/late (-7 ERR_TIMED_OUT)`,
    '[window] Reader stopped responding',
  ]);

  const labels = [
    '',
    `${own}/`,
    `${own}/?obs=Alerts`,
    `${own}/?view=VRChat&obs=x`,
    'https://example.test/',
    ':',
  ];
  // View wins over obs, names are put in lower case, and false keeps a foreign page's lines out of
  // the log.
  expect(labels.map(consoleLabel)).toEqual(['main', 'main', 'alerts', 'vrchat', false, 'unknown']);
});
