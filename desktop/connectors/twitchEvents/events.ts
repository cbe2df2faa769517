import type { ChatFragment, ChatLine, ModerationRecord, PlatformEvent, Role } from '#shared/records.ts';
import { cut, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { TWITCH_EMOTE_URL, twitchParts, withoutCheers } from '../../platforms/index.ts';

/** Twitch's own event object, as it came. */
type Given = unknown;

const text = (event: Given, name: string) => toText(own(event, name));
const number = (event: Given, name: string) => toNumber(own(event, name)) || 0;

const TIERS = new Map([
  ['1000', 'T1'],
  ['2000', 'T2'],
  ['3000', 'T3'],
]);

/** The login stays the same whatever viewers are shown. */
const user = (event: Given) => ({
  user: text(event, 'user_name'),
  userName: text(event, 'user_login'),
  userId: text(event, 'user_id'),
});
const giver = (event: Given) => (own(event, 'is_anonymous') ? { user: 'Anonymous' } : user(event));
const streamer = (event: Given) => ({ user: text(event, 'broadcaster_user_name'), value: null });

type Fields = Pick<PlatformEvent, 'type' | 'user' | 'value'> & Record<string, unknown>;

/**
 * Words with their emotes, which are told by their places here. Each stands alone between blanks, so it ends with its
 * word, however Twitch counts the end.
 */
function saidOf(message: Given) {
  const said = text(message, 'text');
  const characters = [...said];
  const isBlank = (at: number) => /^\s?$/.test(characters[at] ?? '');
  const places = itemsOf(own(message, 'emotes')).flatMap(emote => {
    const begin = number(emote, 'begin');
    if (!isBlank(begin - 1) || isBlank(begin)) return [];
    let end = begin;
    while (!isBlank(end + 1)) end += 1;
    return [`${text(emote, 'id')}:${begin}-${end}`];
  });
  return { text: said, ...(places.length > 0 && { fragments: twitchParts(said, places.join('/'), '3.0') }) };
}

/** What viewers write with a renewed sub, a cheer or a reward comes in its event too, without the id that it has in chat. */
const idOfWords = (userId: string, reward = 'resub', said = '') => cut(`${reward} ${userId} ${said}`, 150);

function cheer(event: Given): Fields {
  const bits = number(event, 'bits');
  const message = own(event, 'message');
  // A Power-up's comes with its emotes.
  const said = toText(message) || text(message, 'text');
  return {
    type: 'cheer',
    ...giver(event),
    value: String(bits),
    bits,
    ...(said && {
      wordsId: idOfWords(text(event, 'user_id'), 'cheer', said),
      text: withoutCheers(said, bits),
    }),
  };
}

const EVENTS = new Map<string, (event: Given) => Fields | null>([
  ['channel.follow', event => ({ type: 'follow', ...user(event), value: null })],
  [
    'channel.subscribe',
    event => {
      const tier = text(event, 'tier');
      const isGift = own(event, 'is_gift') === true;
      return { type: 'sub', ...user(event), value: TIERS.get(tier) ?? tier, tier, isGift };
    },
  ],
  [
    'channel.subscription.message',
    event => {
      const months = number(event, 'cumulative_months');
      const tier = text(event, 'tier');
      // No chat line repeats it.
      const said = saidOf(own(event, 'message'));
      const wordsId = idOfWords(text(event, 'user_id'));
      return {
        type: 'sub',
        ...user(event),
        value: `${months} mo`,
        tier,
        isResub: true,
        months,
        wordsId,
        ...said,
      };
    },
  ],
  [
    'channel.subscription.gift',
    event => {
      const giftCount = number(event, 'total') || 1;
      return { type: 'gift', ...giver(event), value: `${giftCount}x`, tier: text(event, 'tier'), giftCount };
    },
  ],
  ['channel.cheer', cheer],
  // Bits for Power-ups are told nowhere else. A cheer stands in both.
  ['channel.bits.use', event => (own(event, 'type') === 'cheer' ? null : cheer(event))],
  [
    'channel.raid',
    event => {
      const fromUser = text(event, 'from_broadcaster_user_name');
      const fromUserLogin = text(event, 'from_broadcaster_user_login');
      const fromUserId = text(event, 'from_broadcaster_user_id');
      return {
        type: 'raid',
        user: fromUser,
        userName: fromUserLogin,
        userId: fromUserId,
        fromUser,
        fromUserLogin,
        fromUserId,
        value: number(event, 'viewers'),
      };
    },
  ],
  [
    'channel.ad_break.begin',
    event => {
      const durationSeconds = number(event, 'duration_seconds');
      return {
        type: 'ad_break',
        user: text(event, 'requester_user_name') || null,
        durationSeconds,
        isAutomatic: own(event, 'is_automatic') === true,
        startedAt: text(event, 'started_at') || null,
        value: durationSeconds,
      };
    },
  ],
  ['stream.online', event => ({ type: 'stream_online', ...streamer(event) })],
  ['stream.offline', event => ({ type: 'stream_offline', ...streamer(event) })],
  [
    'channel.channel_points_custom_reward_redemption.add',
    event => {
      const reward = own(event, 'reward');
      const rewardTitle = text(reward, 'title');
      const userInput = text(event, 'user_input');
      return {
        type: 'reward',
        ...user(event),
        ...(userInput && { wordsId: idOfWords(text(event, 'user_id'), text(reward, 'id'), userInput) }),
        value: rewardTitle || 'REDEEM',
        redemptionId: text(event, 'id'),
        rewardId: text(reward, 'id'),
        rewardTitle,
        rewardCost: number(reward, 'cost'),
        userInput,
        text: userInput,
      };
    },
  ],
]);

/** Null for what no page or automation knows. */
export function eventOf(type: string, event: Given): PlatformEvent | null {
  const fields = EVENTS.get(type)?.(event);
  return fields ? { kind: 'event', platform: 'twitch', ...fields } : null;
}

const REMOVALS = new Map<string, (event: Given) => Partial<ModerationRecord>>([
  [
    'channel.chat.message_delete',
    event => ({ msgId: text(event, 'message_id') || null, userId: text(event, 'target_user_id') || null }),
  ],
  ['channel.chat.clear_user_messages', event => ({ userId: text(event, 'target_user_id') || null })],
  ['channel.chat.clear', () => ({ all: true })],
]);

export function removalOf(type: string, event: Given): ModerationRecord | null {
  const fields = REMOVALS.get(type)?.(event);
  return fields ? { kind: 'moderation', platform: 'twitch', ...fields } : null;
}

/** Their words come with an event of their own. */
const TOLD_ELSEWHERE = new Set(['sub', 'resub']);

/** What viewers write beside a watch streak or an announcement comes as a notice alone, and is a line like any other. */
export const isChatLine = (type: string, event: Given) =>
  type === 'channel.chat.message' ||
  (type === 'channel.chat.notification' &&
    text(own(event, 'message'), 'text') !== '' &&
    !TOLD_ELSEWHERE.has(text(event, 'notice_type')));

/** The `wordsId` of the event that shows this notice or line again; null where there is none. */
export function wordsIdOf(event: Given): string | null {
  const userId = text(event, 'chatter_user_id');
  const reward = text(event, 'channel_points_custom_reward_id');
  const said = text(own(event, 'message'), 'text');
  if (reward) return idOfWords(userId, reward, said);
  const isPaid = own(event, 'cheer') || text(event, 'message_type').startsWith('power_ups');
  // The event names nobody there, and the chat an account that all of them share.
  const isAnonymous = text(event, 'chatter_user_login') === 'ananonymouscheerer';
  if (isPaid) return idOfWords(isAnonymous ? '' : userId, 'cheer', said);
  return text(event, 'notice_type') === 'resub' ? idOfWords(userId) : null;
}

/** Words without what Twitch wraps around a "/me" message. */
const wordsOf = (part: Given) => text(part, 'text').replace('\u0001ACTION ', '').replace('\u0001', '');

function fragmentOf(fragment: unknown): ChatFragment {
  const emote = own(fragment, 'emote');
  const id = text(emote, 'id');
  if (own(fragment, 'type') !== 'emote' || !id) return { type: 'text', text: wordsOf(fragment) };
  const style = itemsOf(own(emote, 'format')).includes('animated') ? 'animated' : 'default';
  return { type: 'emote', text: text(fragment, 'text'), url: TWITCH_EMOTE_URL(id, { style, size: '3.0' }) };
}

/** A lead moderator wears no other badge of a moderator. */
const isModerator = (sets: ReadonlySet<string>) => sets.has('moderator') || sets.has('lead_moderator');

function roleOf(sets: ReadonlySet<string>): Role | null {
  if (sets.has('broadcaster')) return 'broadcaster';
  if (isModerator(sets)) return 'mod';
  if (sets.has('vip')) return 'vip';
  return sets.has('subscriber') || sets.has('founder') ? 'sub' : null;
}

/** In a chat that streamers share, whose viewer wrote the line; nothing on a line of one's own. */
function sourceOf(event: Given) {
  const sourceChannelId = text(event, 'source_broadcaster_user_id');
  if (!sourceChannelId) return {};
  return { sourceChannelId, sourceChannelName: text(event, 'source_broadcaster_user_name') };
}

interface Channel {
  userId: string;
  /** By a badge's set, a slash and its version; nothing for an unknown one. */
  badgeUrl: (key: string) => string | undefined;
}

/** All of a chat line that the notification itself tells. */
export function chatLineOf(event: Given, { userId: channelId, badgeUrl }: Channel) {
  const badges = itemsOf(own(event, 'badges')).map(badge => ({
    set_id: text(badge, 'set_id'),
    id: text(badge, 'id'),
  }));
  const sets = new Set(badges.map(badge => badge.set_id));
  const userName = text(event, 'chatter_user_login');
  const userId = text(event, 'chatter_user_id');
  const message = own(event, 'message');
  const rewardId = text(event, 'channel_points_custom_reward_id');
  return {
    platform: 'twitch',
    user: text(event, 'chatter_user_name') || userName,
    userName,
    role: userId === channelId ? 'broadcaster' : roleOf(sets),
    badges: badges.flatMap(badge => {
      const url = badgeUrl(`${badge.set_id}/${badge.id}`);
      return url ? [{ ...badge, url }] : [];
    }),
    isSubscriber: sets.has('subscriber') || sets.has('founder'),
    isModerator: isModerator(sets) || sets.has('broadcaster'),
    isVip: sets.has('vip'),
    text: wordsOf(message),
    replyTo: text(own(event, 'reply'), 'parent_user_name') || undefined,
    fragments: itemsOf(own(message, 'fragments')).map(fragmentOf),
    gigantify: own(event, 'message_type') === 'power_ups_gigantified_emote',
    bits: number(own(event, 'cheer'), 'bits'),
    userId,
    messageId: text(event, 'message_id'),
    rewardId,
    isRedemptionEcho: rewardId !== '',
    ...sourceOf(event),
  } satisfies ChatLine;
}
