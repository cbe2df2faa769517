/** Says once, and not at every poll, that Twitch refuses the sign-in or one of its permissions. */
export function createTwitchRefusals({
  name = 'TWITCH',
  warn = console.warn,
}: {
  name?: string;
  warn?: (line: string) => void;
} = {}) {
  let signedOut = false;
  const denied = new Set<string>();

  /** True when it was news, so that the caller can act on it once. */
  return (what: string, status: number, scope: string): boolean => {
    if (status === 401) {
      if (signedOut) return false;
      signedOut = true;
      warn(`[${name}] ${what} poll 401: Twitch login expired or revoked: sign in to Twitch again`);
      return true;
    }
    if (status === 403) {
      if (denied.has(what)) return false;
      denied.add(what);
      warn(`[${name}] ${what} poll 403: re-auth Twitch (need ${scope} scope)`);
      return true;
    }
    if (status >= 200 && status < 300) {
      signedOut = false;
      denied.delete(what);
    }
    return false;
  };
}
