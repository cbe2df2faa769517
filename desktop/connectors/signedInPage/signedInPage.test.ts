/*
 * Runs the signed-in page against a fake shell and a fake partition, so that cookies, windows and
 * crashes can be set off by hand. What the page reports lands in one list in the order of the
 * callbacks, and what a window was told is read from the fake. The first test follows a sign-in
 * from window to sign-out, the second the hidden window's life, the third the matching of hosts.
 */
import { expect, test, vi } from 'vitest';
import { fakePartition, fakeShell } from '../../../test/shell.ts';
import { createSignedInPage, siteAt } from './index.ts';

function start() {
  const web = fakePartition();
  const { shell, made } = fakeShell({
    partition: () => web.partition,
  });
  const heard: string[] = [];
  let working = true;
  const square = createSignedInPage({
    shell,
    t: text => text,
    area: 'square',
    name: 'Square',
    address: 'https://www.square.test',
    partition: 'persist:square',
    cookie: 'who',
    signInWindow: { path: '/login/', title: 'Sign in to Square', width: 520, height: 760 },
    hiddenWindow: { title: 'Reader', width: 1280, height: 900 },
    blocks: ({ type }, fromHiddenWindow) => fromHiddenWindow && type === 'media',
    isWorking: () => working,
    onCrash: reason => heard.push(`crashed: ${reason}`),
    onSignIn: signedIn => heard.push(signedIn ? 'in' : 'out'),
    onSignInClosed: () => heard.push('closed'),
  });
  // Once `rest` is called, closing the hidden window is no longer refused.
  return { square, web, made, heard, rest: () => (working = false) };
}

test('a sign-in is heard of whoever makes or ends it, and its window leaves by itself', async () => {
  vi.useFakeTimers();
  const { square, web, made, heard } = start();
  expect(square.isKnown()).toBe(false);
  await square.open();
  expect([square.isKnown(), square.user()]).toEqual([true, '']);

  square.openSignIn();
  // The second call finds the window still open, so it shows and focuses that one and makes no
  // other.
  square.openSignIn();
  expect(made.map(({ options }) => options.title)).toEqual(['Sign in to Square']);
  expect(made[0]!.told).toEqual(['load https://www.square.test/login/', 'show', 'focus']);
  // The leading dot is dropped, and "unsquare.test" merely ends in the same letters as
  // "square.test". It must not count as a sign-in.
  web.set('who', '42', '.unsquare.test');
  web.set('who', '42', '.square.test');
  // The cookie starts a wait of 1500 ms, so one millisecond before its end the window still
  // stands.
  await vi.advanceTimersByTimeAsync(1499);
  expect([heard, square.user(), made[0]!.now.destroyed]).toEqual([['in'], '42', false]);
  await vi.advanceTimersByTimeAsync(1);
  expect([heard, made[0]!.now.destroyed]).toEqual([['in', 'closed'], true]);

  // The sign-in is read again even when clearing fails. The cookie is still there, so the user
  // stays and no "out" is heard.
  web.now.failsToClear = true;
  await expect(square.signOut()).rejects.toThrow('the disk is full');
  expect(square.user()).toBe('42');
  web.now.failsToClear = false;
  await square.signOut();
  expect([square.user(), heard.at(-1)]).toEqual(['', 'out']);
  square.stop();
});

test('the hidden page stays while it is needed, and a dead one makes room for the next', async () => {
  const { square, web, made, heard, rest } = start();
  await square.open();
  // No window exists before the first load.
  expect(square.page.show()).toBe(false);
  await square.page.load('https://www.square.test/a');
  const [first] = made;
  expect(first?.options).toMatchObject({ hidden: true, inBackground: true, muted: true });
  // The same request passes when it comes from no hidden window, so the filter has to compare
  // windows as well as types.
  expect(web.lets({ type: 'media', window: square.page.window() })).toBe(false);
  expect(web.lets({ type: 'media' })).toBe(true);
  first?.close();
  expect([first?.now.destroyed, first?.told.at(-1)]).toEqual([false, 'hide']);

  first?.emit('pageGone', { reason: 'oom', exitCode: 5 });
  // The crash lets go of the window at once, but destroys it only after the event. That is why
  // `run` fails right away while the destruction is polled for.
  expect(heard).toEqual(['crashed: oom']);
  await expect(square.page.run('1')).rejects.toThrow('there is no page');
  await square.page.load('https://www.square.test/b');
  expect(made.length).toBe(2);
  await expect.poll(() => first?.now.destroyed).toBe(true);
  rest();
  made[1]?.close();
  expect(square.page.show()).toBe(false);
  square.stop();
});

test('a site knows its own addresses, a stand-in included', () => {
  const site = siteAt('https://www.square.test');
  const pages = ['https://m.square.test/x', 'https://SQUARE.test', 'https://unsquare.test/', 'nonsense'];
  expect(pages.map(site.owns)).toEqual([true, true, false, false]);
  // Only host names are compared, so the port plays no part.
  expect(siteAt('http://127.0.0.1:81').owns('http://127.0.0.1:81/live')).toBe(true);
});
