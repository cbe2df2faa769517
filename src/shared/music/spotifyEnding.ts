const DAY = 24 * 60 * 60 * 1000;
/** Renewing the key doesn't extend them (July 2026). */
const MONTHS = 6;
const WARNED_DAYS = 14;

/** The days that a sign-in still has, once they are few. */
export function spotifyDaysLeft(signedInAt: number, now = Date.now()): number | null {
  if (!signedInAt) return null;
  const end = new Date(signedInAt);
  end.setMonth(end.getMonth() + MONTHS);
  const days = Math.max(0, Math.ceil((end.getTime() - now) / DAY));
  return days <= WARNED_DAYS ? days : null;
}
