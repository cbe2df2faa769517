import { itemsOf, own, toText } from '#shared/settings/rules.ts';

/** Google's own words for a failed call: a sentence, and a reason such as "quotaExceeded". Each may be empty. */
export function readRefusal(body: unknown) {
  const error = own(body, 'error');
  return {
    // Some sentences carry a link for developers.
    message: toText(own(error, 'message')).replace(/<[^>]*>/g, ''),
    reason: toText(own(itemsOf(own(error, 'errors'))[0], 'reason')),
  };
}

/** Google was asked and said no. A call that got no answer fails with another error. */
export class GoogleRefusal extends Error {
  readonly status: number;
  readonly reason: string;

  constructor(message: string, { status, reason = '' }: { status: number; reason?: string }) {
    super(message);
    this.status = status;
    this.reason = reason;
  }
}

/** Google turned this sign-in down for good; only a new one helps. */
export const isLoginRejected = (error: unknown) =>
  error instanceof GoogleRefusal && /invalid_grant|expired|revoked/i.test(`${error.reason} ${error.message}`);
