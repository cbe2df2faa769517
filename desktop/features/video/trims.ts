import { msg } from '#shared/msg.ts';
import { toNumber } from '#shared/settings/rules.ts';

export interface Trims {
  trimIn: number;
  trimOut: number;
}

const LEAST_S = 2;
/** 5.1 - 3.1 is a little less than 2. */
const isTooShort = (from: number, to: number) => to - from < LEAST_S - 0.001;
const tenths = (value: unknown) => Math.max(0, Math.round((toNumber(value) || 0) * 10) / 10);

/** In tenths of a second. Refusals are sentences that whoever shows them translates. */
export function checkTrim(wanted: { trimIn?: unknown; trimOut?: unknown }, seconds: number): Trims {
  const length = seconds || 0;
  const trimIn = tenths(wanted.trimIn);
  const end = tenths(wanted.trimOut);
  const trimOut = length > 0 && end >= length ? 0 : end;
  if (length > 0 && trimIn >= length) throw new Error(msg('The start is past the end of the video.'));
  if (trimOut > 0 && isTooShort(trimIn, trimOut)) {
    throw new Error(msg('Keep at least 2 seconds between the start and the end.'));
  }
  if (trimOut === 0 && length > 0 && isTooShort(trimIn, length)) {
    throw new Error(msg('Keep at least 2 seconds of the video.'));
  }
  return { trimIn, trimOut };
}

/** Those that no longer fit the file go. */
export function trimsThatFit(trims: Trims, seconds: number): Trims {
  try {
    return checkTrim(trims, seconds);
  } catch {
    return { trimIn: 0, trimOut: 0 };
  }
}
