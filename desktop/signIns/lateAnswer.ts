import type { Tokens } from '#shared/settings/signIns.ts';

const keyOf = (tokens: Tokens | null | undefined) =>
  JSON.stringify([tokens?.access_token, tokens?.refresh_token, tokens?.fromAccount]);

/**
 * A request that renews or checks a sign-in takes a while. Ask before it; afterwards the answer says whether the
 * record still holds what the request began with. Otherwise its result would revive a sign-out, or overwrite or blame
 * a sign-in that was made meanwhile.
 */
export function watchTokens(read: () => { tokens: Tokens | null }) {
  const before = keyOf(read().tokens);
  return () => keyOf(read().tokens) === before;
}
