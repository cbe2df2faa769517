import { getLanguage } from '../../../../i18n/index.ts';
import { loopWave } from './numbers.ts';
import { type Stop, withStops } from './scenery.ts';
import { type Context, drawFittedText, drawText, fitTextSize, type TextStyle } from './text.ts';

/** What the streamer chose, ready to be drawn. */
export interface BrbOptions {
  title: string;
  subtitle: string;
  handle: string;
  /** "#rrggbb". */
  accent: string;
}

type Face = Pick<TextStyle, 'weight' | 'family' | 'style' | 'spacing'>;

/** One picture of the loop, and what every look draws it with. */
export function createFrame(context: Context, w: number, h: number, phase: number, options: BrbOptions) {
  /** Every length is a number of these, so that a preview shows the same picture in small. */
  const u = Math.min(w, h) / 1080;
  const linear = (x0: number, y0: number, x1: number, y1: number, ...stops: Stop[]) =>
    withStops(context.createLinearGradient(x0, y0, x1, y1), stops);
  const radial = (x: number, y: number, from: number, to: number, ...stops: Stop[]) =>
    withStops(context.createRadialGradient(x, y, from, x, y, to), stops);

  return {
    context,
    w,
    h,
    phase,
    u,
    ...options,
    diagonal: Math.hypot(w, h),
    wave: (cycles = 1, offset = 0) => loopWave(phase, cycles, offset),
    linear,
    radial,
    /** Turkish has an "İ" of its own. */
    capitals: (text: string) => text.toLocaleUpperCase(getLanguage()),
    /** Down the whole frame. */
    vertical: (...stops: Stop[]) => linear(0, 0, 0, h, ...stops),
    fill(style: string | CanvasGradient, x = 0, y = 0, width = w, height = h) {
      context.fillStyle = style;
      context.fillRect(x, y, width, height);
    },
    /** The size in pixels; `max` is in units. */
    sizeFor: (text: string, face: Face, max: number, maxWidth: number) =>
      fitTextSize(context, text, { ...face, max: max * u, maxWidth }),
    /** `size` is in pixels. */
    write: (text: string, x: number, y: number, style: TextStyle) => drawText(context, text, x, y, style),
    /** `size` is in units, and less where the text would be wider than asked. */
    writeFitted: (text: string, x: number, y: number, style: TextStyle, maxWidth: number) =>
      drawFittedText(context, text, x, y, { ...style, size: style.size * u }, maxWidth),
  };
}
export type Frame = ReturnType<typeof createFrame>;
