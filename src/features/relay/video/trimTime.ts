import { clockTime } from '#shared/clockTime.ts';

/** A typed length such as "1:30", "1:02:00" or "90", in seconds; 0 for nothing, null for what can't be read. */
export function parseTime(typed: string): number | null {
  const text = typed.trim();
  if (!text) return 0;
  if (!/^\d+(?::[0-5]?\d){0,2}(?:\.\d+)?$/.test(text)) return null;
  return text.split(':').reduce((seconds, part) => seconds * 60 + Number(part), 0);
}

/** The same the other way round, to the tenth of a second that a trim is kept in; empty for none. */
export function typedTime(seconds: number) {
  const tenths = Math.round(seconds * 10);
  const rest = tenths % 10;
  return tenths > 0 ? `${clockTime(tenths * 100)}${rest ? `.${rest}` : ''}` : '';
}
