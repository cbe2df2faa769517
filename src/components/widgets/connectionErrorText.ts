/*
 * Turns whatever a failed connection threw into a translated sentence with a next step. The error
 * is reduced to text, logged, and tried against the patterns from top to bottom; a text that fits
 * none gets the general sentence.
 */
import { msg, t } from '../../i18n/index.ts';

/** The first that fits. */
const REASONS: readonly [RegExp, string][] = [
  [
    /ECONNREFUSED|ECONNRESET|refused/i,
    msg("Couldn't reach {name}. Make sure {name} is open and its connection is switched on."),
  ],
  [
    /ETIMEDOUT|EHOSTUNREACH|ENETUNREACH|timed? ?out|aborted/i,
    msg("{name} didn't answer in time. Check it is on and the address is right, then try again."),
  ],
  [
    /ENOTFOUND|EAI_AGAIN|getaddrinfo|ERR_INTERNET_DISCONNECTED|ERR_NETWORK|NetworkError|Failed to fetch|fetch failed|Load failed/i,
    msg("Couldn't reach {name}. Check your internet connection and the address you typed, then try again."),
  ],
  [
    /\b40[13]\b|unauthori[sz]ed|forbidden|invalid (api )?(key|token|password)|wrong password|bad credentials/i,
    msg("{name} didn't accept the password or key. Copy it again and paste it in."),
  ],
];
const OTHERWISE = msg(
  "Couldn't connect to {name}. Check it is on and your details are right, then try again.",
);

/** Why an outside program or service could not be reached, in a sentence; the raw error goes to the log. */
export function connectionErrorText(error: unknown, name: string, { tag = 'connection' } = {}) {
  // Takes an Error, a plain text, a number or nothing: 401 has no message and becomes "401", while
  // null becomes the empty text, which isn't logged and ends at the general sentence.
  const raw = String((error as { message?: unknown } | null | undefined)?.message ?? error ?? '');
  if (raw) console.warn(`[${tag}] ${name} failed:`, raw);
  // Order decides: "connection refused, request aborted" fits the first two patterns and gets the
  // sentence of the first.
  const [, sentence] = REASONS.find(([pattern]) => pattern.test(raw)) ?? [null, OTHERWISE];
  return t(sentence, { name });
}
