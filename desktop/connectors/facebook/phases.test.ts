/*
 * Drives the whole Facebook reader against a simulated shell and clock, from the search through
 * the reading of comments to the sign-out. `start` builds the reader around one mutable `now`,
 * which the fake windows consult at each load and script, so a test changes the site by writing to
 * `now` and then moves the clock. Timed work goes on only while `pass` advances the timers. What
 * came of it shows in `state`, `heard` and `loads`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ChatMessage } from '#shared/records.ts';
import { fakePartition, fakeShell, fakeWindow } from '../../../test/shell.ts';
import { createFacebook } from './index.ts';
import {
  ASKS_FOR_PASSWORD,
  type FacebookPageRead,
  type FacebookRow,
  type PageScan,
  SCAN_SCRIPT,
} from './pageScripts.ts';

const SITE = 'https://www.facebook.com';
const LIVE = `${SITE}/LumaStreams/videos/42/`;
const SECOND = 1000;
const MINUTE = 60 * SECOND;

beforeEach(() => {
  vi.useFakeTimers();
});

/** A reader that is signed in, and the site as it stands. With a target it was switched on before the start. */
async function start(target?: string) {
  const web = fakePartition();
  const now = {
    linked: false,
    live: true,
    ended: false,
    offline: false,
    redirect: '',
    rows: [] as FacebookRow[],
  };
  const made: ReturnType<typeof fakeWindow>[] = [];
  const { shell } = fakeShell({
    partition: () => web.partition,
    app: { versions: () => ({ engine: '' }) },
    createWindow(options: object) {
      const window = fakeWindow(options);
      // Scripts are told apart by their exact text; whatever is neither the password question nor
      // the scan gets the answer of a comment read.
      window.asks.answer = script => {
        if (script === ASKS_FOR_PASSWORD) return false;
        if (script === SCAN_SCRIPT) {
          const candidates = now.linked ? [{ address: LIVE, score: 140 }] : [];
          return { candidates, isForeign: false, loginWall: false } satisfies PageScan;
        }
        const { live, ended } = window.now.address ? now : { live: false, ended: false };
        // `splice` empties the list, so a row is handed over once, as the marks in the real page
        // see to.
        return {
          rows: now.rows.splice(0),
          articles: 1,
          live,
          ended,
          loginWall: false,
        } satisfies FacebookPageRead;
      };
      const { load } = window;
      made.push(window);
      // Changes the window in place, so the one already in `made` gets the wrapped `load` too. An
      // offline load throws before the inner one is reached.
      return Object.assign(window, {
        async load(address: string) {
          if (now.offline) throw new Error('net::ERR_INTERNET_DISCONNECTED');
          await load(now.redirect || address);
        },
      });
    },
  });
  const heard: ChatMessage[] = [];
  const facebook = createFacebook({
    shell,
    t: (text, values) => text.replace('{example}', String(values?.example)),
    address: SITE,
    breadcrumb() {},
    onMessage: message => heard.push(message),
    onStateChange() {},
  });
  web.set('c_user', '7', '.facebook.com');
  // An empty target still configures the reader; only a missing one leaves that to the test, after
  // `init`.
  if (target !== undefined) facebook.configure({ enabled: true, target });
  await facebook.init();
  const loads = () =>
    made.flatMap(({ told }) => told.filter(line => line.startsWith('load ')).map(line => line.slice(5)));
  return { facebook, web, now, made, heard, loads, state: () => facebook.getStatus().state };
}
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const row = (name: string, text: string): FacebookRow => ({
  name,
  label: '',
  texts: [name, text],
  own: '',
  avatar: '',
});

test('looks for the live while a stream runs, reads it to its end, and looks again', async () => {
  const { facebook, now, made, heard, loads, state } = await start();
  facebook.configure({ enabled: true, target: '' });
  facebook.noteStreaming(true);
  await pass(10 * SECOND);
  expect(loads()).toEqual([`${SITE}/profile.php?id=7&sk=videos`, `${SITE}/profile.php?id=7`]);
  expect(state()).toBe('looking');
  await pass(2 * MINUTE);
  // Two pages of 2.5 s each and a wait of 30 s make about 35 s a look. Looks start near 0, 35, 70
  // and 105 s, and a fifth would come after the 130 s that have passed.
  expect([state(), facebook.getStatus().looks]).toEqual(['not_found', 4]);

  now.linked = true;
  await pass(MINUTE);
  expect([state(), loads().at(-1)]).toEqual(['reading', LIVE]);
  now.rows.push(row('Ann', 'hi'), row('Ann', 'hi'));
  await pass(SECOND);
  // The second row has the same name and words within a minute, so it is dropped as a repeat.
  expect(heard.map(({ text }) => text)).toEqual(['hi']);

  // A page that dies is loaded anew, as soon as the network lets it.
  now.offline = true;
  made.at(-1)?.emit('pageGone', { reason: 'oom', exitCode: 5 });
  expect(facebook.getStatus().lastError).toBe('page crashed: oom');
  await pass(5 * MINUTE);
  expect(state()).toBe('reading');
  now.offline = false;
  await pass(10 * SECOND);
  // A failed load closes its window and may be tried again after 5 s, so the retries leave no
  // windows behind, and 10 s are enough for one more load to settle.
  expect([made.filter(window => !window.isDestroyed()).length, loads().at(-1)]).toEqual([1, LIVE]);
  // It may draw what came before only after a while.
  now.rows.push(row('Ann', 'hi'), row('Bo', 'still here'));
  await pass(SECOND);
  // The first "hi" is over five minutes old, but the page was loaded seconds ago. Repeats are
  // measured from the later of the two times, so it stays unheard.
  expect(heard.map(({ text }) => text)).toEqual(['hi', 'still here']);

  // Nor does a clock that is put back cost a line.
  vi.setSystemTime(Date.now() - 120 * MINUTE);
  await pass(2 * MINUTE);
  now.rows.push(row('Ann', 'hi'));
  await pass(SECOND);
  // Repeats are timed by `performance.now()`, not by the date: two minutes of silence have passed,
  // whatever the clock says.
  expect(heard.map(({ text }) => text)).toEqual(['hi', 'still here', 'hi']);

  // A live in which nobody writes is loaded once in ten minutes.
  await pass(21 * MINUTE);
  // Silence must exceed 10 minutes, is checked every 20 s, and starts anew with a reload. Two
  // reloads fit into 21 minutes, a third doesn't.
  expect([state(), facebook.getStatus().reloads]).toEqual(['reading', 2]);

  now.live = now.linked = false;
  now.ended = true;
  // Three checks in a row must find the end. The first comes within 20 s, so the third falls
  // between 40 and 60 s: not yet at 39 s, but surely by 61 s.
  await pass(39 * SECOND);
  expect(state()).toBe('reading');
  await pass(22 * SECOND);
  expect(state()).toBe('looking');
  facebook.noteStreaming(false);
  // The state "waiting" is the idle phase here. The phase named `waiting`, which keeps its window
  // open between looks, shows as "looking".
  expect([state(), made.every(window => window.isDestroyed())]).toEqual(['waiting', true]);
  facebook.stop();
});

test('opens Facebook only now and then while no stream runs', async () => {
  const { facebook, loads, state } = await start('LumaStreams');
  await pass(20 * SECOND);
  expect([loads().length, state()]).toEqual([3, 'waiting']);
  await pass(4 * MINUTE);
  expect(loads().length).toBe(3);
  await pass(MINUTE);
  // The first look ends after about 7.5 s and the next is due five minutes later, so it falls into
  // this last minute.
  expect(loads().length).toBe(6);

  facebook.configure({ enabled: true, target: `${SITE}/groups/luma` });
  expect(facebook.getStatus()).toMatchObject({
    state: 'bad_target',
    targetError: 'Paste your own Page or profile link, like facebook.com/YourPage.',
  });
  facebook.configure({ enabled: false, target: '' });
  await pass(10 * MINUTE);
  expect([loads().length, state()]).toEqual([6, 'off']);
  facebook.stop();
});

test('a link that was pasted early is tried again, and counts as live once the page says so', async () => {
  const { facebook, now, loads, state } = await start();
  now.live = false;
  facebook.noteStreaming(true);
  facebook.configure({ enabled: true, target: 'https://m.facebook.com/LumaStreams/videos/42/?ref=share' });
  await pass(3 * MINUTE);
  // The link is being read without counting as live. After a minute of silence three checks end
  // it, and a pasted link then rests five minutes instead of 30 s.
  expect([state(), loads()]).toEqual(['looking', [LIVE]]);
  now.live = true;
  await pass(5 * MINUTE);
  expect([state(), loads()]).toEqual(['reading', [LIVE, LIVE]]);
  facebook.stop();
});

test('a login wall holds until the sign-in window has closed, and a failed sign-out is no sign-out', async () => {
  const { facebook, web, now, made, state } = await start();
  now.redirect = `${SITE}/checkpoint/1`;
  facebook.configure({ enabled: true, target: '' });
  await pass(5 * SECOND);
  expect(state()).toBe('login_wall');
  facebook.openSignIn();
  expect(facebook.getStatus().signingIn).toBe(true);
  made.at(-1)?.close();
  await pass(5 * SECOND);
  expect(facebook.getStatus().signingIn).toBe(false);
  expect(state()).toBe('login_wall');
  facebook.noteStreaming(true);
  facebook.openSignIn();
  now.redirect = '';
  now.linked = true;
  const signIn = made.at(-1)!;
  signIn.emit('loaded');
  await pass(5 * SECOND);
  // The cookie has been there since `start`, so it can't be what ends the sign-in; the window
  // closes only once it shows the site's front page.
  expect(signIn.isDestroyed()).toBe(false);
  signIn.now.address = `${SITE}/`;
  signIn.emit('loaded');
  await pass(6 * SECOND);
  expect(state()).toBe('looking');
  await pass(5 * SECOND);
  expect(state()).toBe('reading');

  // `signOut` doesn't reject when clearing fails; the status must go on saying that somebody is
  // signed in.
  web.now.failsToClear = true;
  await facebook.signOut();
  expect(facebook.getStatus().signedIn).toBe(true);
  web.now.failsToClear = false;
  await facebook.signOut();
  expect(state()).toBe('signed_out');
  facebook.stop();
});
