/** Wall clocks of other time zones. */

export interface WallClock {
  y: number;
  /** 1 to 12. */
  m: number;
  d: number;
  h: number;
  min: number;
}

export function zoneOk(tz: unknown): tz is string {
  if (typeof tz !== 'string' || tz === '' || tz.length > 64) return false;
  try {
    new Intl.DateTimeFormat('en-US', { timeZone: tz });
    return true;
  } catch {
    return false;
  }
}

/** What the clock in this zone shows at this moment. */
export function partsIn(at: number, tz: string): WallClock {
  const parts = new Intl.DateTimeFormat('en-US', {
    timeZone: tz,
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
  }).formatToParts(at);
  const read = (type: Intl.DateTimeFormatPartTypes) =>
    Number(parts.find(part => part.type === type)?.value ?? 0);
  return { y: read('year'), m: read('month'), d: read('day'), h: read('hour') % 24, min: read('minute') };
}

const asUtc = ({ y, m, d, h, min }: WallClock) => Date.UTC(y, m - 1, d, h, min);

/** The moment at which the clock in this zone shows that. A time that a clock change skips gives one just after it. */
export function zonedTime(wanted: WallClock, tz: string): number {
  const want = asUtc(wanted);
  let [before, at] = [want, want];
  for (let tries = 0; tries < 3; tries++) {
    const off = want - asUtc(partsIn(at, tz));
    if (off === 0) return at;
    [before, at] = [at, at + off];
  }
  return Math.max(before, at);
}
