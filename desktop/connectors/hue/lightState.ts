import { clamp, toNumber, toText } from '#shared/settings/rules.ts';

/** What is missing or empty stays as it is. */
export interface LightOptions {
  on?: unknown;
  /** In percent. */
  brightness?: unknown;
  /** As "#rrggbb". */
  color?: unknown;
  transitionMs?: unknown;
  /** One blink. */
  flash?: boolean;
}

/** A number, unless there is none. */
function numberIn(value: unknown): number | null {
  const number = toText(value).trim() === '' ? Number.NaN : toNumber(value);
  return Number.isFinite(number) ? number : null;
}

/** The colour's place on the CIE chart, as lights know it. Black has none. */
function pointOf(color: unknown): number[] | null {
  const [, hex] = /^#?([\da-f]{6})/i.exec(toText(color).trim()) ?? [];
  if (!hex) return null;
  const [r, g, b] = [0, 2, 4].map(start => {
    const part = Number.parseInt(hex.slice(start, start + 2), 16) / 255;
    return part > 0.04045 ? ((part + 0.055) / 1.055) ** 2.4 : part / 12.92;
  }) as [number, number, number];
  const x = 0.4124 * r + 0.3576 * g + 0.1805 * b;
  const y = 0.2126 * r + 0.7152 * g + 0.0722 * b;
  const z = 0.0193 * r + 0.1192 * g + 0.9505 * b;
  const sum = x + y + z;
  return sum > 0 ? [x / sum, y / sum] : null;
}

/** In the bridge's own terms; empty when the options ask for nothing. */
export function lightState({ on, brightness, color, transitionMs, flash }: LightOptions) {
  const given = numberIn(brightness);
  const percent = given === null ? null : clamp(given, 0, 100);
  const xy = pointOf(color);
  const time = numberIn(transitionMs);
  const isLit = percent === null ? Boolean(xy) || null : percent > 0;
  const switched = toText(on) === '' ? isLit : toText(on) === 'true';
  return {
    ...(switched !== null && { on: switched }),
    // The bridge would refuse the whole request over a brightness of 0.
    ...(percent && { bri: Math.max(1, Math.round((percent / 100) * 254)) }),
    ...(xy && { xy }),
    ...(time !== null && { transitiontime: Math.max(0, Math.round(time / 100)) }),
    ...(flash && { alert: 'select' }),
  };
}
