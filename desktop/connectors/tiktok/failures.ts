import { itemsOf, own, toText } from '#shared/settings/rules.ts';

/** "User not found", "invalid username"; never "404 Not Found" or "invalid JSON", which a later try may cure. */
const NO_ACCOUNT =
  /\b(?:user(?:name)?|account|unique ?id)(?: @?[\w.]+)? (?:(?:is|was|could) )?(?:not (?:be )?found|doesn['’]?t exist|invalid)\b|\binvalid (?:user(?:name)?|account|unique ?id)\b/i;
const NO_ACCOUNT_CODE = /user_not_found|\b19881007\b/;
const OFFLINE = /isn['’]?t online|offline|not live/i;

const messageOf = (error: unknown) => toText(own(error, 'message') ?? error);

/** The name is wrong, and time won't mend it. */
export function isNoSuchAccount(error: unknown): boolean {
  const requests = itemsOf(own(error, 'errors')).map(messageOf).join(' | ');
  return NO_ACCOUNT.test(messageOf(error)) || NO_ACCOUNT_CODE.test(`${messageOf(error)} | ${requests}`);
}

export const isOffline = (error: unknown) => OFFLINE.test(messageOf(error));
