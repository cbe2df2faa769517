const HOUR_MS = 3_600_000;
const AGAIN_MS = 6 * HOUR_MS;
const AGAIN_AFTER_RESOLVED_MS = HOUR_MS;
const KEPT_MS = 7 * 24 * HOUR_MS;

interface Shown {
  at: number;
  resolved: boolean;
}

/** Which problems have had their desktop pop-up. Dismissing a row of the bell changes nothing here. */
export function createPopupMemory(saved: unknown) {
  const shown = new Map<string, Shown>();
  for (const [key, entry] of Object.entries(saved ?? {})) {
    const at = Number(entry?.at);
    const age = Date.now() - at;
    // A clock that once ran ahead must not silence a problem until then.
    if (age >= 0 && age < KEPT_MS) shown.set(key, { at, resolved: Boolean(entry.resolved) });
  }

  return {
    /** Whether the problem may pop up now; if so, that counts as done. */
    claimPopup(key: string): boolean {
      const now = Date.now();
      const last = shown.get(key);
      const pause = last?.resolved ? AGAIN_AFTER_RESOLVED_MS : AGAIN_MS;
      if (last && now >= last.at && now - last.at < pause) return false;
      shown.set(key, { at: now, resolved: false });
      return true;
    },
    /** The problem is over: it may pop up again sooner. Answers whether that is news. */
    resolve(key: string): boolean {
      const last = shown.get(key);
      if (!last || last.resolved) return false;
      last.resolved = true;
      return true;
    },
    toJSON: () => Object.fromEntries(shown),
  };
}
