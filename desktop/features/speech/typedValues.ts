/** How this feature reads names and numbers, whoever wrote them. */
import { toNumber, toText } from '#shared/settings/rules.ts';

export const lower = (text: unknown) => toText(text).trim().toLowerCase();
/** 0 for what is no number. */
export const whole = (value: unknown) => Math.trunc(toNumber(value)) || 0;
/** A limit that is off at 0. */
export const limitOf = (value: unknown) => Math.max(0, whole(value));
