/*
 * Turns one loop of a look into a WebM file, frame by frame, in the browser. The size is settled
 * first, then the encoder and fonts are made ready, and each picture is drawn on one offscreen
 * canvas and handed to the encoder before the next is begun. Failure and abort leave by the same
 * path, which cancels the output and passes the error on.
 */
import type { OutputFormat } from '#shared/relay/output.ts';
import { USUAL_OUTPUT } from '#shared/relay/output.ts';
import { t } from '../../../i18n/index.ts';
import { loadTemplateFonts } from './fonts.ts';
import { BRB_LOOP_SECONDS, type BrbTemplate } from './looks/index.ts';
import { type BrbChoices, drawBrbFrame, sanitizeBrbOptions } from './options.ts';

const LEAST_BITRATE = 6_000_000;
const MOST_BITRATE = 24_000_000;
const BITS_A_PIXEL = 0.2;
const TELL_EVERY = 6;

export const canMakeVideos = () => 'VideoEncoder' in globalThis;
export const noVideosText = () =>
  t("This browser can't make videos. Use Chrome or Edge, or the Sendaro app.");

/** As OBS sends, or as it usually does while that isn't known. Encoders want even sizes. */
export function brbClipSize(output: OutputFormat | null) {
  const { width, height, fps } = output ?? USUAL_OUTPUT;
  // An odd 853 becomes 854, and 0 becomes 2, so no side is ever empty.
  const even = (size: number) => Math.max(2, 2 * Math.round(size / 2));
  return { width: even(width), height: even(height), fps: fps || USUAL_OUTPUT.fps };
}

/** The window draws and answers between two pictures. Out of sight, its timers run once a second: no clip waits for one. */
const breathe = () =>
  new Promise<void>(resolve => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });

interface Clip {
  template: BrbTemplate;
  choices: BrbChoices;
  width: number;
  height: number;
  fps: number;
  /** From 0 to 1. */
  onProgress?: (progress: number) => void;
  signal?: AbortSignal;
}

/** A video of one loop, which plays on without a seam. An aborted one fails with an "AbortError". */
export async function renderBrbClip(clip: Clip): Promise<File> {
  const { template, choices, width, height, fps, onProgress, signal } = clip;
  if (!canMakeVideos()) throw new Error(noVideosText());
  // The fonts must be there before the first frame, as a canvas draws text with a fallback font
  // and doesn't repaint it later.
  const [media] = await Promise.all([import('mediabunny'), loadTemplateFonts(template.fonts)]);
  // 1280 × 720 at 30 frames asks for 5.5 million bits and gets 6; 1920 × 1080 at 60 asks for 24.9
  // and gets 24.
  const wanted = Math.max(LEAST_BITRATE, width * height * fps * BITS_A_PIXEL);
  const bitrate = Math.round(Math.min(MOST_BITRATE, wanted));
  const quality = new media.Quality({ bitrate });
  const codec = await media.getFirstEncodableVideoCodec(['vp8', 'vp9'], { width, height, quality });
  if (!codec) throw new Error(t("This browser can't encode video at this size."));

  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d', { alpha: false })!;
  const options = sanitizeBrbOptions(template, choices);
  const target = new media.BufferTarget();
  const output = new media.Output({ format: new media.WebMOutputFormat(), target });
  const source = new media.CanvasSource(canvas, { codec, quality, keyFrameInterval: 2 });
  output.addVideoTrack(source, { frameRate: fps });
  await output.start();
  try {
    // At 60 fps this makes 600 frames, the last at phase 599/600. Phase 1 is left out because it
    // equals phase 0, which comes next when the clip repeats.
    const frames = Math.round(BRB_LOOP_SECONDS * fps);
    for (let frame = 0; frame < frames; frame++) {
      // Looked at once a frame, so a stop takes hold before the next picture is drawn; finalizing
      // is no longer interrupted.
      if (signal?.aborted) throw new DOMException('Stopped', 'AbortError');
      drawBrbFrame(context, template, width, height, frame / frames, options);
      await source.add(frame / fps, 1 / fps);
      if (frame % TELL_EVERY === 0) onProgress?.(frame / frames);
      await breathe();
    }
    await output.finalize();
  } catch (error) {
    // A failing cancel is swallowed so that the caller gets the first error, whose name tells an
    // abort from a real failure.
    await output.cancel().catch(() => {});
    throw error;
  }
  onProgress?.(1);
  return new File([target.buffer!], `${template.name} BRB.webm`, { type: 'video/webm' });
}
