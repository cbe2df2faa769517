import { clamp } from '#shared/settings/rules.ts';

export interface Size {
  width: number;
  height: number;
}

export const LEAST_ZOOM = 0.25;
export const MOST_ZOOM = 3;

const toHundredths = (value: number) => Math.round(value * 100) / 100;

/** One step in or out. */
export const stepZoom = (zoom: number, step: number) =>
  clamp(toHundredths(zoom + step), LEAST_ZOOM, MOST_ZOOM);

/** Lower than this, as on a phone, is no room for a whole chat that can still be read. */
const LOW_STAGE = 320;

/**
 * The largest zoom at which the chat can be seen whole, and never more than its real size. A low stage shows the newest
 * lines alone.
 */
export function fitChat(content: Size, stage: Size) {
  const height = stage.height < LOW_STAGE ? 1 : (stage.height - 80) / content.height;
  const fits = Math.min((stage.width - 48) / content.width, height, 1);
  return Math.max(LEAST_ZOOM, toHundredths(fits));
}

/** What stays free above an overlay, for the bar of the stage. */
export const BAR_HEIGHT = 52;

/** The same for an overlay of a known size. Cut, not rounded: its edge must not be lost. */
export function fitOverlay({ width, height }: Size, stage: Size) {
  const fits = Math.min(Math.max(1, stage.width) / width, Math.max(1, stage.height - BAR_HEIGHT) / height);
  return clamp(Math.floor(fits * 100) / 100, LEAST_ZOOM, 1);
}
