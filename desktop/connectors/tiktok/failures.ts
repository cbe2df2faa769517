/*
 * Sorts failures to connect by what the app can do about them: an account that doesn't exist, a
 * live that is offline, or a refusal by the signing service. The first two are recognised by the
 * wording of the error, the last by its status and whether the day's joins are used up.
 */
import { msg } from '#shared/msg.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { SigningError } from './signing.ts';

/** "User not found", "invalid username"; never "404 Not Found" or "invalid JSON", which a later try may cure. */
const NO_ACCOUNT =
  /\b(?:user(?:name)?|account|unique ?id)(?: @?[\w.]+)? (?:(?:is|was|could) )?(?:not (?:be )?found|doesn['’]?t exist|invalid)\b|\binvalid (?:user(?:name)?|account|unique ?id)\b/i;
/**
 * The word boundaries keep the number from matching inside a longer one.
 */
const NO_ACCOUNT_CODE = /user_not_found|\b19881007\b/;
const OFFLINE = /isn['’]?t online|offline|not live/i;

/**
 * A thrown value without a message is read as text itself.
 */
const messageOf = (error: unknown) => toText(own(error, 'message') ?? error);

/** The name is wrong, and time won't mend it. */
export function isNoSuchAccount(error: unknown): boolean {
  // The codes are also looked for in the errors nested inside, but the looser wording of
  // NO_ACCOUNT counts in the outer message alone.
  const requests = itemsOf(own(error, 'errors')).map(messageOf).join(' | ');
  return NO_ACCOUNT.test(messageOf(error)) || NO_ACCOUNT_CODE.test(`${messageOf(error)} | ${requests}`);
}

const KEY_REFUSED = msg(
  "EulerStream didn't accept your sign key, so TikTok's chat is left out. Replace the key under Platforms, TikTok LIVE, or clear it to use the shared one.",
);
const KEY_WANTED = msg(
  'EulerStream, which lets the app into TikTok chats, lets nobody in without a key right now. Add a free one of your own under Platforms, TikTok LIVE.',
);
const DAY_USED_UP = msg(
  "Today's free joins at EulerStream, which lets the app into TikTok chats, are used up. Add a free key of your own under Platforms, TikTok LIVE, to go on at once.",
);
const KEY_USED_UP = msg(
  'Your EulerStream key has let the app into TikTok chats as often as it may today. Sendaro goes on by itself once it may again.',
);
const BUSY = msg(
  'EulerStream, which lets the app into TikTok chats, is busy. Sendaro tries again by itself.',
);
const DOWN = msg(
  "EulerStream, which lets the app into TikTok chats, isn't answering. Sendaro tries again by itself.",
);
const REFUSED = msg(
  'EulerStream, which lets the app into TikTok chats, says: “{answer}”. Sendaro tries again by itself.',
);

/** What EulerStream did, in a sentence. `final`: time won't mend it. */
export function describeRefusal({ refusal, message }: SigningError, hasKey: boolean) {
  // The order matters: a used-up day that comes with status 429 must be told as such, not as a
  // busy service. A 404 ends at REFUSED with the service's own words, a 500 at DOWN. Only a
  // refused key of the user's own is final; without a key the same status leaves room for another
  // try.
  const { status, isDayUsedUp } = refusal;
  const say = (text: string) => ({ text, values: { answer: message }, final: false });
  if (status === 401 || status === 403) return { ...say(hasKey ? KEY_REFUSED : KEY_WANTED), final: hasKey };
  if (isDayUsedUp) return say(hasKey ? KEY_USED_UP : DAY_USED_UP);
  if (status === 429) return say(BUSY);
  return say(status >= 400 && status < 500 ? REFUSED : DOWN);
}

export const isOffline = (error: unknown) => OFFLINE.test(messageOf(error));
