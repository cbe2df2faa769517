import { forget, keep, recall } from '../../services/stored.ts';

const KEPT = 'sd-inbox-box-size';
const LEAST = 74;

export const clampBoxHeight = (height: number) =>
  Math.min(Math.max(Math.round(height), LEAST), Math.max(LEAST, Math.round(innerHeight / 2)));

/** The height that was chosen for the answer box; null for one that fits its text. */
export function keptBoxHeight(): number | null {
  const height = Number(recall(KEPT));
  return height > 0 ? clampBoxHeight(height) : null;
}

export function keepBoxHeight(height: number | null) {
  if (height === null) forget(KEPT);
  else keep(KEPT, String(height));
}
