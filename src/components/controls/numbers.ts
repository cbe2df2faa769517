// What the number box and the slider's box share.

export const isWhole = (step: number | string | undefined) =>
  step !== 'any' && Number.isInteger(Number(step ?? 1));

export const isTyped = (value: unknown) => value !== undefined && value !== null && value !== '';

/**
 * What a typed text is worth as a number, as text; empty for none. Japanese keyboards type wide digits, and the
 * decimal key of German, French and most other ones is a comma.
 */
export function numberIn(typed: string) {
  const plain = typed.normalize('NFKC').trim().replace(',', '.');
  return Number.isFinite(Number(plain)) ? plain : '';
}

/** "1.500,50" and "1,500.50" are 1500 where no fraction is wanted: three digits are thousands, two are cents. */
export function wholeIn(typed: string) {
  const plain = typed.normalize('NFKC').trim();
  const [number] = /^-?(?:\d{1,3}(?:[.,'’\s]\d{3})+(?!\d)|\d+)(?=$|[.,]\d*$)/.exec(plain) ?? [];
  return number?.replace(/[^\d-]/g, '') ?? '';
}

/** An absent bound is no bound. */
export function clamp(value: number, min?: number | string, max?: number | string) {
  const low = isTyped(min) ? Math.max(value, Number(min)) : value;
  return isTyped(max) ? Math.min(low, Number(max)) : low;
}

/** One step up or down, from the value, else from the least, else from 0; written with the step's decimals. */
export function stepped(
  value: unknown,
  direction: 1 | -1,
  { min, max, step }: { min?: number | string; max?: number | string; step?: number | string },
) {
  const size = Number(step) > 0 ? Number(step) : 1;
  const start = [value, min].filter(isTyped).map(Number).find(Number.isFinite) ?? 0;
  const decimals = String(step === 'any' ? start : size).split('.')[1]?.length ?? 0;
  return clamp(start + direction * size, min, max).toFixed(decimals);
}
