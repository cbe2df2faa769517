/** Speech as a document, for the services that take it so. */
import { clamp, isNumber } from '#shared/settings/rules.ts';

/** Without the characters that no document can hold. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are the ones
export const plainWords = (text: string) => text.replace(/[\0-\x08\x0B\x0C\x0E-\x1F]/g, ' ').trim();

export const SSML_NAMESPACE = 'http://www.w3.org/2001/10/synthesis';

/** -100 to 100, whatever came; what is no number counts as 0. */
export const swing = (value: unknown) => (isNumber(value) ? clamp(value, -100, 100) || 0 : 0);
export function signed(value: number, unit: '%' | 'Hz') {
  const whole = Math.round(value);
  return `${whole < 0 ? '' : '+'}${whole}${unit}`;
}

/** "en-US" of "en-US-AriaNeural". */
export const languageOf = (voice: string) => /^[^-]+-[^-]+/.exec(voice)?.[0] ?? 'en-US';
