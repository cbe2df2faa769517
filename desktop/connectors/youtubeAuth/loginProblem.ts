/*
 * Turns a fresh sign-in into null or a message that tells the streamer what to do next. The
 * granted scopes are looked at first, then YouTube's answer about the channel, and the first case
 * that fits decides. Only an answer that fits no known case fills `vars`.
 */
import { msg } from '#shared/msg.ts';
import { itemsOf, own } from '#shared/settings/rules.ts';
import { isUsedUp } from '../youtubeUsage/index.ts';
import type { ApiAnswer } from './api.ts';
import { readRefusal } from './refusal.ts';
import { YOUTUBE_SCOPE } from './signIn.ts';

const NO_SCOPE = msg(
  'Google didn\'t give Sendaro access to YouTube. Click Authorize with YouTube again and tick the box "Manage your YouTube account" on Google\'s page.',
);
const NO_CHANNEL = msg(
  'This Google account has no YouTube channel yet. Make one on youtube.com (click your picture, then Create a channel), then click Authorize with YouTube again.',
);
const NO_ALLOWANCE = msg(
  "YouTube's daily limit is used up for today, so your channel can't be connected. This is a YouTube limit, not a problem with Sendaro or your account. To stream now, go live directly on YouTube. You can click Authorize with YouTube again after midnight Pacific time.",
);
const NO_ANSWER = msg(
  "YouTube didn't answer ({detail}). Wait a minute, then click Authorize with YouTube again.",
);

interface LoginProblem {
  text: string;
  vars?: { detail: string };
}

/** Why a fresh sign-in can't be used, from its granted scopes and YouTube's answer about its channel; else null. */
export function loginProblem(scope: string, { status, body }: ApiAnswer): LoginProblem | null {
  // Google lets the streamer untick the box.
  if (scope && !scope.split(/\s+/).includes(YOUTUBE_SCOPE)) return { text: NO_SCOPE };
  // A 200 alone proves nothing: an account without a channel gets one too, with an empty list.
  if (status === 200) return itemsOf(own(body, 'items'))[0] ? null : { text: NO_CHANNEL };
  const { message, reason } = readRefusal(body);
  // The reason may be a bare "forbidden" while the sentence names the scopes, so both are
  // searched. This also catches a missing scope when `scope` came in empty.
  if (status === 403 && /insufficient|scope/i.test(reason + message)) return { text: NO_SCOPE };
  if (reason === 'youtubeSignupRequired') return { text: NO_CHANNEL };
  if (isUsedUp(reason)) return { text: NO_ALLOWANCE };
  // An answer without a sentence, such as a 500 with a null body, is shown as "status 500".
  return { text: NO_ANSWER, vars: { detail: message || `status ${status}` } };
}
