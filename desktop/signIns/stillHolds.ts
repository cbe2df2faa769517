interface Key {
  obtained_at?: number;
  /** In seconds. */
  expires_in?: number;
}

/** Whether a key of a sign-in has so long left. One from the future is older than the clock, which was put back, tells. */
export function stillHolds({ obtained_at = 0, expires_in = 0 }: Key, leftMs: number, now = Date.now()) {
  const age = now - obtained_at;
  return age >= 0 && age <= expires_in * 1000 - leftMs;
}
