/*
 * Works the scene editor with mouse and keyboard in a running app, and checks the result in the
 * config that the app hands out. The tests share one page and build on each other: the first makes
 * a scene with a text and an emoji layer, the next two move and turn the text, and the last plays,
 * copies and deletes the scene. They have to run in this order, and a changed number in one
 * carries over to the next. Changes are polled for, because they reach the app some time after the
 * page.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { openTab } from './openTab.ts';

let browser: TestBrowser;
let app: RunningApp;
let page: Page;

beforeAll(async () => {
  [browser, app] = await Promise.all([startBrowser(), startApp()]);
  page = await browser.open(app.address);
  await openTab(page, 'customScenes');
});
afterAll(async () => {
  await browser.stop();
  await app.stop();
});

/**
 * Exact, because "Add" is also the start of "Add text" and "Add emoji".
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * Asked anew on each call, so it tells what the app has stored and not what the page shows.
 */
const scenes = async () => (await app.request('GET /api/config')).settings.customScenes.scenes;
/** The layers of the first scene as the app has them, each with what is asked for, in whole numbers. */
const stored = async (...names: ('x' | 'y' | 'width' | 'height' | 'zIndex' | 'rotation')[]) =>
  (await scenes())[0]?.elements.map(layer =>
    [layer.type, ...names.map(name => Math.round(layer[name]))].join(' '),
  );

/** Drags by percent of the canvas. */
async function drag(what: string, x: number, y: number) {
  // Measured for each drag, since both the canvas and the layer may have moved or changed size
  // since the last one.
  const canvas = (await page.locator('.canvas').boundingBox())!;
  const box = (await page.locator(what).boundingBox())!;
  const start = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  // Four moves on the way instead of one jump, so the editor sees a drag in progress.
  await page.mouse.move(start.x + (canvas.width * x) / 100, start.y + (canvas.height * y) / 100, {
    steps: 4,
  });
  await page.mouse.up();
}

test('layers are added, placed and sized with the mouse, the keys and numbers', async () => {
  await page.getByText('No scenes yet.').waitFor();
  await press('Add');
  await press('Add text');
  await drag('.canvas-layer', 0, 30.4);
  // The mouse goes 90 percent to the right, but the width stops at the edge of the canvas: 35 + 65
  // = 100.
  await drag('[data-handle=se]', 90, 2);
  await expect.poll(() => stored('x', 'y', 'width', 'height')).toEqual(['text 35 75 65 12']);

  // The key edits the text and leaves the layer.
  await field('Text').press('End');
  await field('Text').press('Backspace');
  await press('{value}');
  expect(await field('Text').inputValue()).toBe('Hello {user}{value}');
  // Typed in pixels and stored in percent: 960 of 1920 is 50.
  await field('W').fill('960');
  await field('W').press('Enter');
  // Not a number, so the height stays at 12. The arrow key after it moves the layer again and not
  // the caret: 35 + 5 = 40.
  await field('H').fill('a lot');
  await field('H').press('Enter');
  await page.keyboard.press('Shift+ArrowRight');
  await expect.poll(() => stored('x', 'width', 'height')).toEqual(['text 40 50 12']);

  // The copy is made and deleted again, which leaves one text layer for the steps below.
  await page.keyboard.press('Control+d');
  await page.keyboard.press('Delete');
  await press('Add emoji');
  // The emoji goes to -1, below the text at 0, and the text keeps its number. Dragged up the list
  // it gets 1. The order in which the layers are stored stays the same throughout.
  await press('Send to back');
  await expect.poll(() => stored('zIndex')).toEqual(['text 0', 'emoji -1']);
  await drag('.scene-layers li:last-child .sd-grip', 0, -40);
  await expect.poll(() => stored('zIndex')).toEqual(['text 0', 'emoji 1']);
  await field('Rotation').fill('15');
  // Rotation was typed without Enter: the click on an empty corner of the canvas is what completes
  // it.
  await page.locator('.canvas').click({ position: { x: 5, y: 5 } });
  await expect.poll(() => stored('rotation')).toEqual(['text 0', 'emoji 15']);
});

test('a place that is typed counts, although the mouse takes the layer on at once', async () => {
  await page.locator('.canvas-layer').first().click();
  await field('X').fill('192');
  // X was 40 and the mouse moves straight up, so 10 can come from the typed 192 alone (192 of
  // 1920). Y goes from 75 to 35.
  await drag('.canvas-layer >> nth=0', 0, -40);
  await expect.poll(() => stored('x', 'y')).toEqual(['text 10 35', expect.any(String)]);
});

test('a layer takes no clicks beside the canvas, wherever it is turned or moved', async () => {
  await page.locator('.canvas-layer').first().click();
  await press('Fit');
  await field('Rotation').fill('30');
  await field('Rotation').press('Enter');
  const canvas = (await page.locator('.canvas').boundingBox())!;
  // Takes fractions of the canvas, so a negative y lies above it. Where there is no element, or
  // none within a layer, the answer is false.
  const takesClick = (x: number, y: number) =>
    page.evaluate(([x, y]) => document.elementFromPoint(x, y)?.closest('.canvas-layer') != null, [
      canvas.x + canvas.width * x,
      canvas.y + canvas.height * y,
    ] as const);
  // Its corner reaches far above the canvas, to the buttons there.
  expect([await takesClick(0.2, 0.05), await takesClick(0.2, -0.05)]).toEqual([true, false]);
  // Far outside the canvas, from where Center has to fetch it back. The layer is as wide as the
  // canvas since Fit, so centered means x = 0.
  await field('X').fill('5000');
  await field('X').press('Enter');
  await press('Center');
  await expect.poll(() => stored('x')).toEqual(['text 0', expect.any(String)]);
});

test('a test plays the scene as it was last edited, wherever it can be seen', async () => {
  // Opened empty first, so that the wait for the socket is in place before the overlay connects.
  // Its first frame shows that it can be reached.
  const overlay = await browser.open('about:blank');
  const connected = overlay.waitForEvent('websocket').then(socket => socket.waitForEvent('framereceived'));
  await overlay.goto(`${app.address}/?view=customscenes`);
  await connected;
  await page.getByText('Scene 1').click();
  await page.getByRole('combobox', { name: 'Type' }).click();
  await page.getByRole('option', { name: 'Chat command' }).click();
  await field('Command').fill('!hi');
  // While tests are locked it plays in the editor alone.
  const played: unknown[] = [];
  const listener = new WebSocket(app.address.replace('http', 'ws'));
  listener.onmessage = ({ data }) => played.push(JSON.parse(data).type);
  await press('Test');
  await page.locator('.canvas-trial').getByText('Hello TestViewer').waitFor();
  await page.locator('.canvas-trial').waitFor({ state: 'detached' });
  await app.request('POST /api/settings', { productionMode: false });
  // Frames on a socket arrive in order. Once `settings` is here, a play sent to this listener
  // earlier would be in the list too.
  await expect.poll(() => played).toContain('settings');
  expect(played).not.toContain('customScenePlay');
  listener.close();

  const trigger = '**/api/customscenes/trigger';
  await page.route(trigger, route => route.abort());
  await press('Test');
  await page.getByText('The test was not sent').waitFor();
  await page.unroute(trigger);

  // Said for a moment only.
  const sent = page.getByRole('button', { name: 'Sent' }).waitFor();
  await press('Test');
  await Promise.all([sent, overlay.getByText('Hello TestViewer').waitFor()]);

  await press('Duplicate scene');
  await expect
    .poll(async () => (await scenes()).map(({ name }) => name))
    .toEqual(['Scene 1', 'Scene 1 copy']);
  const [original, copy] = await scenes();
  expect(copy!.trigger.chatCommand).toBe('!hi');
  const ids = [original, copy].flatMap(scene => scene!.elements.map(({ id }) => id));
  // Two scenes with two layers each: four different ids mean that the copied layers got their own.
  expect(new Set(ids).size).toBe(4);
  // Deleting takes two presses, and the button changes its name after the first.
  for (let left = 2; left > 0; left--) {
    await press('Delete scene');
    await press('Click again to delete this scene');
  }
  await page.getByText('Select a scene on the left, or press Add to create one.').waitFor();
});
