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

/** The largest zoom at which the chat can be seen whole, and never more than its real size. */
export function fitChat(content: Size, stage: Size) {
  const fits = Math.min((stage.width - 48) / content.width, (stage.height - 80) / content.height, 1);
  return Math.max(LEAST_ZOOM, toHundredths(fits));
}

/** The same for an overlay of a known width. Cut, not rounded: its edge must not be lost. */
export const fitWidth = (width: number, stage: Size) =>
  clamp(Math.floor((Math.max(1, stage.width) / width) * 100) / 100, LEAST_ZOOM, 1);
