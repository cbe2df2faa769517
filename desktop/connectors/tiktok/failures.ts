import { msg } from '#shared/msg.ts';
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

const KEY_REFUSED = msg(
  "EulerStream didn't accept your sign key, so TikTok's chat is left out. Replace the key under Platforms, TikTok LIVE, or clear it to use the shared one.",
);
const KEY_WANTED = msg(
  'EulerStream, which lets the app into TikTok chats, lets nobody in without a key right now. Add a free one of your own under Platforms, TikTok LIVE.',
);
const SIGNING_BUSY = msg(
  'EulerStream, which lets the app into TikTok chats, is busy. Sendaro tries again by itself.',
);
const SIGNING_DOWN = msg(
  "EulerStream, which lets the app into TikTok chats, isn't answering. Sendaro tries again by itself.",
);

/** What the signing service did, in a sentence; null where it was TikTok. `final`: time won't mend it. */
export function signingFailure(error: unknown, hasKey: boolean) {
  const message = messageOf(error);
  const isRefused = /\bsign server status 40[13]\b/.test(message);
  if (isRefused) return { text: hasKey ? KEY_REFUSED : KEY_WANTED, final: hasKey };
  if (message.startsWith('[Rate Limited]')) return { text: SIGNING_BUSY, final: false };
  return /\bsign server\b/.test(message) ? { text: SIGNING_DOWN, final: false } : null;
}

export const isOffline = (error: unknown) => OFFLINE.test(messageOf(error));
