import { setTimeout as wait } from 'node:timers/promises';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { entriesOf, type Helix, type HelixResult } from '../twitchAuth.ts';

/** One Helix request of the channel whose events are read. Fails while it has no working key. */
export type Ask = (path: string, options?: Parameters<Helix>[3]) => Promise<HelixResult>;

const CHAT = 'channel.chat.message';
const CHANNEL = ['broadcaster_user_id'] as const;
const CHANNEL_AS_READER = ['broadcaster_user_id', 'user_id'] as const;

type Row = readonly [type: string, version: string, conditions: readonly string[]];

/** Chat first: without it the others are worth nothing. Every condition is the channel's own id. */
export const SUBS: readonly Row[] = [
  [CHAT, '1', CHANNEL_AS_READER],
  ['channel.chat.notification', '1', CHANNEL_AS_READER],
  ['channel.chat.message_delete', '1', CHANNEL_AS_READER],
  ['channel.chat.clear_user_messages', '1', CHANNEL_AS_READER],
  ['channel.chat.clear', '1', CHANNEL_AS_READER],
  ['channel.follow', '2', ['broadcaster_user_id', 'moderator_user_id']],
  ['channel.subscribe', '1', CHANNEL],
  ['channel.subscription.gift', '1', CHANNEL],
  ['channel.subscription.message', '1', CHANNEL],
  ['channel.cheer', '1', CHANNEL],
  ['channel.bits.use', '1', CHANNEL],
  ['channel.raid', '1', ['to_broadcaster_user_id']],
  ['channel.ad_break.begin', '1', CHANNEL],
  ['channel.channel_points_custom_reward_redemption.add', '1', CHANNEL],
  ['stream.online', '1', CHANNEL],
  ['stream.offline', '1', CHANNEL],
  ['channel.poll.begin', '1', CHANNEL],
  ['channel.poll.progress', '1', CHANNEL],
  ['channel.poll.end', '1', CHANNEL],
  ['channel.prediction.begin', '1', CHANNEL],
  ['channel.prediction.progress', '1', CHANNEL],
  ['channel.prediction.lock', '1', CHANNEL],
  ['channel.prediction.end', '1', CHANNEL],
  ['channel.hype_train.begin', '2', CHANNEL],
  ['channel.hype_train.progress', '2', CHANNEL],
  ['channel.hype_train.end', '2', CHANNEL],
];

const SIGNED_OUT = msg(
  'Twitch logged Sendaro out, so Twitch alerts stopped. Click Platforms at the top, then Reconnect next to Twitch.',
);
const NO_PERMISSION = msg(
  'Twitch needs one more permission to show your chat. Click Platforms at the top, then Reconnect next to Twitch.',
);
const CHAT_REFUSED = msg('Twitch chat subscription failed ({status} {detail}).');

export type Missing = readonly Row[];
export interface Refusal {
  state: 'needs_auth' | 'error';
  error: string;
  /** Some events arrive and others never will, while Twitch sees nothing wrong with the session. */
  half?: boolean;
}
/** `missing`: Twitch had no answer for these, and may have one later. */
export type Outcome = { state: 'connected'; missing: Missing } | Refusal;

const isPassing = ({ status }: Pick<HelixResult, 'status'>) => status === 429 || status >= 500;

interface Options {
  ask: Ask;
  /** All of them at first. */
  rows?: Missing;
  userId: string;
  sessionId: string;
  /** False once the session is nobody's any more. */
  wanted: () => boolean;
  t: Translate;
}

/** Asks for every event, one after another. A channel that may not have polls still gets everything else. */
export async function subscribe({
  ask,
  rows = SUBS,
  userId,
  sessionId,
  wanted,
  t,
}: Options): Promise<Outcome> {
  const request = ([type, version, conditions]: Row) =>
    ask('/eventsub/subscriptions', {
      method: 'POST',
      json: {
        type,
        version,
        condition: Object.fromEntries(conditions.map(name => [name, userId])),
        transport: { method: 'websocket', session_id: sessionId },
      },
    });

  /** A hiccup or a used-up allowance must not cost an evening's follows. */
  async function insist(row: Row) {
    const first = await request(row);
    if (!isPassing(first)) return first;
    await wait(first.retryMs ?? 0, undefined, { ref: false });
    return wanted() ? request(row) : first;
  }

  const missing: Row[] = [];
  let half = false;
  try {
    for (const row of rows) {
      if (!wanted()) break;
      const answer = await insist(row);
      const { status, body } = answer;
      const [type] = row;
      // The one that got no answer was taken after all.
      if (status === 409) continue;
      if (status === 401) return { state: 'needs_auth', error: t(SIGNED_OUT) };
      if (status >= 400 && type === CHAT) {
        if (status === 403) return { state: 'needs_auth', error: t(NO_PERMISSION) };
        const detail = toText(own(body, 'message'));
        return { state: 'error', error: t(CHAT_REFUSED, { status, detail }).replace(' )', ')'), half };
      }
      if (status >= 400) console.warn(`[TWITCH-EVENTS] no ${type}: ${status}`, JSON.stringify(body));
      if (isPassing(answer)) missing.push(row);
      half = true;
    }
    return { state: 'connected', missing };
  } catch (error) {
    return { state: 'error', error: (error as Error).message, half };
  }
}

/** Twitch counts what dead sessions had asked for. Another copy of the app may be reading along: it keeps its own. */
export async function removeStale(ask: Ask, isDead: (sessionId: string) => boolean) {
  for (const entry of entriesOf(await ask('/eventsub/subscriptions'))) {
    const session = toText(own(own(entry, 'transport'), 'session_id'));
    if (own(entry, 'status') === 'enabled' && !isDead(session)) continue;
    const id = encodeURIComponent(toText(own(entry, 'id')));
    await ask(`/eventsub/subscriptions?id=${id}`, { method: 'DELETE' });
  }
}
