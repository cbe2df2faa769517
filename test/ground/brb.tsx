// The looks of the BRB screen, drawn without a page around them.
import { createRoot } from 'react-dom/client';
import { fitTextSize } from '../../src/features/relay/brb/kit/index.ts';
import { BRB_TEMPLATES, templateById } from '../../src/features/relay/brb/looks/index.ts';
import { drawBrbFrame, sanitizeBrbOptions } from '../../src/features/relay/brb/options.ts';
import { renderBrbClip } from '../../src/features/relay/brb/render.ts';

const [WIDTH, HEIGHT] = [320, 180];
const FRAMES = 300;

/**
 * Draws on a new canvas each time, so nothing of an earlier frame shines through. Frames wrap
 * around: 300 is drawn as 0, and 150 lies at 0.5 of the loop.
 */
function pixels(id: string, frame: number) {
  const context = new OffscreenCanvas(WIDTH, HEIGHT).getContext('2d')!;
  const template = templateById(id);
  const options = sanitizeBrbOptions(template, { handle: '@luma' });
  drawBrbFrame(context, template, WIDTH, HEIGHT, (frame % FRAMES) / FRAMES, options);
  return context.getImageData(0, 0, WIDTH, HEIGHT).data;
}

/** How much one picture differs from another, from 0 to 255. */
function difference(id: string, frame: number, other: number) {
  const [one, two] = [pixels(id, frame), pixels(id, other)];
  // The mean over all bytes, four for each pixel, so equal pictures give 0.
  return one.reduce((sum, value, at) => sum + Math.abs(value - two[at]!), 0) / one.length;
}

/**
 * Stops the rendering at the first progress that reaches `stopAt`. A failure is caught and comes
 * back as a result too: `name` is then that of the error and `size` is 0, while a finished clip
 * gives the name and size of its file.
 */
async function clip(stopAt = 2) {
  const ending = new AbortController();
  const told: number[] = [];
  const made = await renderBrbClip({
    template: BRB_TEMPLATES[0],
    choices: {},
    width: 128,
    height: 72,
    fps: 5,
    signal: ending.signal,
    onProgress(progress) {
      told.push(progress);
      if (progress >= stopAt) ending.abort();
    },
  }).catch((error: Error) => error);
  return { name: made.name, size: made instanceof File ? made.size : 0, last: told.at(-1) };
}

function sizeOf(text: string, max: number, maxWidth: number) {
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  return fitTextSize(context, text, { family: 'sans-serif', max, maxWidth });
}

const brb = { looks: BRB_TEMPLATES.map(({ id }) => id), difference, sizeOf, clip };
// Put on the window, because what a module declares can't be reached by a script run in the page
// from outside.
Object.assign(window, { brb });
declare global {
  interface Window {
    brb: typeof brb;
  }
}
createRoot(document.getElementById('root')!).render(<main>{BRB_TEMPLATES.length}</main>);
