/*
 * Checks how the app's windows are opened, sized, moved, reloaded and spoken to, using a fake
 * shell that opens nothing. Each fake window writes what it is told into `told`, in order, and
 * lets a test set its state in `now` or send its events. Tests often empty `told` first, so that
 * they compare only what the next step causes.
 */
import { join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, it, vi } from 'vitest';
import { keeperIn, saveAll } from '../../test/keeper.ts';
import { type FakeWindow, fakeShell } from '../../test/shell.ts';
import { newUserData } from '../../test/store.ts';
import { createLinks } from './links.ts';
import { createWindowPlaces } from './windowPlaces.ts';
import { createWindows } from './windows.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const { userData, remove } = newUserData();
afterAll(remove);

/**
 * Each call has its own shell and windows. Only the folder links two calls: with the same name,
 * the second finds the places that the first one saved.
 */
function open(folder = 'windows') {
  const { shell, made } = fakeShell();
  const windows = createWindows({
    shell,
    port: 14563,
    links: createLinks({ shell, port: 14563 }),
    windowKey: 'a key',
    places: createWindowPlaces(keeperIn(join(userData, folder))),
  });
  return { ...windows, made, last: () => made.at(-1) as FakeWindow };
}

it('reads whole pixels out of whatever was asked for', () => {
  const { controls, last } = open();
  // Width 100 is raised to the smallest, 200. '850.6' becomes 851, while null, 0, words and
  // infinity give the window's own 760 or 900. -5 is a number, so it counts as asked for and is
  // raised to 200.
  const sizes: [asked: object, width: number, height: number][] = [
    [{ width: 100 }, 200, 900],
    [{ width: '850.6', height: null }, 851, 900],
    [{ width: 0, height: 'tall' }, 760, 900],
    [{ width: Number.POSITIVE_INFINITY, height: -5 }, 760, 200],
  ];
  for (const [asked, width, height] of sizes) {
    controls.openVrWindow(asked);
    expect(last().options).toMatchObject({ width, height });
    controls.closeVrWindow();
  }
  // Without a window there is nothing to size, so the answer is false. Once it is open, the height
  // of 50 is raised to 120.
  expect(controls.setGiftAlertSize(300, 50)).toBe(false);
  controls.openGiftAlertWindow({});
  expect(controls.setGiftAlertSize(300, 50)).toBe(true);
  expect(last().told).toContain('resize 300 120');
});

it('keeps one window of each kind and brings it up again', () => {
  const { controls, made, last } = open();
  controls.openDocksWindow();
  controls.openDocksWindow();
  expect(made).toHaveLength(1);
  last().close();
  controls.openDocksWindow();
  expect(made).toHaveLength(2);

  controls.openVrWindow({ clickThrough: true });
  expect(last().told).toEqual([
    'clickThrough true true',
    'load http://127.0.0.1:14563/?view=vrchat&desktop=1&ct=1',
  ]);
  last().told.length = 0;
  // Opening again reuses the window but takes its options afresh: clickThrough was left out this
  // time, so the window takes clicks again.
  controls.openVrWindow({ debug: true });
  expect(last().told).toEqual([
    'load http://127.0.0.1:14563/?view=vrchat&desktop=1&debug=1',
    'clickThrough false true',
    'focus',
  ]);
  controls.setVrWindowInteractive(false);
  expect(last().told.at(-1)).toBe('clickThrough true true');
});

it('lets a window that takes no clicks be dragged, and then be looked through again', () => {
  const { controls, last } = open();
  controls.openGiftAlertWindow({});
  last().told.length = 0;
  // Clicks must reach the window before it can be dragged, and its own page comes back only when
  // the move is over.
  controls.moveWindow('giftAlert', true);
  controls.moveWindow('giftAlert', false);
  expect(last().told).toEqual([
    'clickThrough false',
    'load http://127.0.0.1:14563/?view=movewindow&window=giftAlert',
    'focus',
    'clickThrough true',
    'load http://127.0.0.1:14563/?view=giftalert&desktop=1',
  ]);
});

it('opens a window over the game where the streamer had put it, also after a restart', async () => {
  const { controls, last } = open('own');
  controls.openGiftAlertWindow({});
  // The window is moved without any call to the controls, so its place has to be picked up at the
  // close. A negative x is valid, as on a screen to the left of the main one.
  last().now.place = { x: -1800, y: 40 };
  controls.closeGiftAlertWindow();
  controls.openGiftAlertWindow({});
  expect(last().options.place).toEqual({ x: -1800, y: 40 });

  // Writes the places to disk; the second open() has a keeper of its own and can know them only
  // from there.
  await saveAll();
  const later = open('own');
  later.controls.openGiftAlertWindow({});
  expect(later.last().options.place).toEqual({ x: -1800, y: 40 });
});

it('tells a page that is still loading only once it listens', async () => {
  const { controls, made, last } = open();
  // Names reach a script: nothing in them may end it.
  controls.openAppPage("about'}); evil(", 'more()');
  last().told.length = 0;
  last().now.loading = false;
  last().emit('loaded');
  // A page can load twice before it is spoken to. The waiting script must still run just once,
  // 1500 ms later.
  last().emit('loaded');
  last().told.length = 0;
  await vi.advanceTimersByTimeAsync(1499);
  expect(last().told).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  // The name is written as a JSON string, so its quote and brackets stay inside it, and the `then`
  // script follows after the event.
  expect(last().told).toEqual([
    `dispatchEvent(new CustomEvent('sendaro:open-tab', { detail: {"tab":"about'}); evil("} }));more()`,
  ]);

  // A minimized and hidden window has to be restored and shown before focus can have an effect.
  Object.assign(last().now, { minimized: true, visible: false });
  controls.openAppPage('home');
  expect(last().told.slice(1, 4)).toEqual(['restore', 'show', 'focus']);
  expect(last().told).toHaveLength(5);
  last().close();
  controls.openAppPage('home');
  expect(made).toHaveLength(2);
});

it('loads a page again whose process died, but not one that dies at every start', async () => {
  const { controls, last } = open();
  controls.openVrWindow({ clickThrough: true });
  // The window now takes clicks, but the address still says ct=1. After a crash the page starts
  // from that address, so the window must go back to letting clicks through.
  controls.setVrWindowInteractive(true);
  const address = 'load http://127.0.0.1:14563/?view=vrchat&desktop=1&ct=1';
  const crash = async () => {
    last().told.length = 0;
    last().emit('pageGone', { reason: 'oom', exitCode: 5 });
    await vi.advanceTimersByTimeAsync(0);
    return last().told;
  };
  // Page and window agree again on whose the clicks are.
  expect(await crash()).toEqual(['clickThrough true true', address]);
  // A second crash right after the first isn't answered, which prevents an endless loop of
  // reloads. After a minute a crash is treated as a new one.
  expect(await crash()).toEqual([]);
  await vi.advanceTimersByTimeAsync(60_001);
  expect(await crash()).toEqual(['clickThrough true true', address]);
});

it('hands its key to the main window alone, with each own page that it has loaded', async () => {
  const { showMain, controls, last } = open();
  showMain();
  const main = last();
  const keys = () => main.told.filter(line => line.includes('a key'));
  main.emit('loaded');
  main.emit('loaded');
  // A reload starts the page from nothing, so the key is handed over at each load.
  expect(keys()).toHaveLength(2);
  // Such as a sign-in, or another program's page.
  main.now.address = 'http://127.0.0.1:14564/';
  main.emit('loaded');
  expect(keys()).toHaveLength(2);
  expect(main.told.find(line => line.startsWith('load'))).not.toContain('a key');

  controls.openDocksWindow();
  last().emit('loaded');
  expect(last().told.join()).not.toContain('a key');
});
