import type { ChatLine, ChatMessage, ModerationRecord, PlatformEvent, Role } from '#shared/records.ts';
import { itemsOf, own, textOrNull, toNumber, toText } from '#shared/settings/rules.ts';
import { kickParts } from '../../platforms/index.ts';

/** Kick's names for the one role that a line shows, the highest first. */
const ROLES: readonly [badge: string, role: Role][] = [
  ['broadcaster', 'broadcaster'],
  ['moderator', 'mod'],
  ['vip', 'vip'],
  ['subscriber', 'sub'],
  ['founder', 'sub'],
];

/** The name under which Kick's website knows the sender of a line. */
export const senderSlug = (data: unknown) => {
  const sender = own(data, 'sender');
  return (toText(own(sender, 'slug')) || toText(own(sender, 'username'))).toLowerCase();
};

function chatLine(data: unknown): ChatLine {
  const sender = own(data, 'sender');
  const badges = itemsOf(own(own(sender, 'identity'), 'badges')).map(badge => own(badge, 'type'));
  const text = toText(own(data, 'content'));
  return {
    platform: 'kick',
    user: toText(own(sender, 'username')) || toText(own(sender, 'slug')) || 'anon',
    role: ROLES.find(([badge]) => badges.includes(badge))?.[1] ?? null,
    avatarUrl: null,
    text,
    fragments: kickParts(text),
    isSubscriber: badges.includes('subscriber') || badges.includes('founder'),
    isModerator: badges.includes('moderator'),
    // The chat doesn't say.
    isFollower: false,
    msgId: textOrNull(own(data, 'id')),
    userId: toText(own(sender, 'id')) || undefined,
    timestamp: Date.now(),
  };
}

/** Something that a viewer did, as the rest of the app hears of it. */
export function happening(type: string, user: string, value: string | null = null): PlatformEvent {
  const timestamp = Date.now();
  return {
    kind: 'event',
    type,
    platform: 'kick',
    user,
    value,
    timestamp,
    id: timestamp + Math.random(),
  };
}

/** Without a name it counts towards goals and is shown as nobody. */
export const follow = (name = ''): PlatformEvent => ({
  ...happening('follow', name),
  ...(!name && { anonymous: true }),
});

const removal = (what: Pick<ModerationRecord, 'msgId' | 'userId' | 'all'>): ModerationRecord => ({
  kind: 'moderation',
  platform: 'kick',
  ...what,
});

function subscription(data: unknown) {
  const months = toText(own(data, 'months'));
  const user = toText(own(data, 'username')) || toText(own(own(data, 'user'), 'username'));
  return happening('sub', user || 'anon', Number(months) ? `${months} mo` : null);
}

function gift(data: unknown) {
  const count = itemsOf(own(data, 'gifted_usernames')).length || 1;
  return happening('gift', toText(own(data, 'gifter_username')) || 'anon', `${count}x`);
}

/** Kick's own money: a hundred Kicks are a dollar. */
function kicks(data: unknown): PlatformEvent {
  const count = toNumber(own(own(data, 'gift'), 'amount')) || 0;
  const amount = Math.round(count) / 100;
  const sender = own(data, 'sender');
  return {
    ...happening('tip', toText(own(sender, 'username')) || 'anon', `$${amount.toFixed(2)}`),
    // Whoever is banned takes the words along.
    userId: toText(own(sender, 'id')) || undefined,
    text: kickParts(toText(own(data, 'message')))
      .map(part => part.text)
      .join(''),
    kicks: count,
    amount,
    currency: 'USD',
  };
}

function raid(data: unknown) {
  const viewers = toText(own(data, 'number_viewers'));
  const host = toText(own(data, 'host_username'));
  return {
    ...happening('raid', host || 'anon', Number(viewers) ? viewers : null),
    ...(host && { fromUser: host, fromUserLogin: host.toLowerCase() }),
  };
}

function deletion(data: unknown) {
  const msgId = textOrNull(own(own(data, 'message'), 'id') ?? own(data, 'id'));
  return msgId === null ? null : removal({ msgId });
}

function ban(data: unknown) {
  const userId = textOrNull(own(own(data, 'user'), 'id') ?? own(data, 'user_id'));
  return userId === null ? null : removal({ userId });
}

/** Kick celebrates a renewed subscription in the chat, mostly without a word. */
const isSilent = (data: unknown) =>
  own(data, 'type') === 'celebration' && !toText(own(data, 'content')).trim();

const RECORDS: Record<string, (data: unknown) => ChatMessage | null> = {
  ChatMessageEvent: data => (isSilent(data) ? null : chatLine(data)),
  SubscriptionEvent: subscription,
  ChannelSubscriptionEvent: subscription,
  GiftedSubscriptionsEvent: gift,
  KicksGifted: kicks,
  StreamHostEvent: raid,
  ChatMessageDeletedEvent: deletion,
  MessageDeletedEvent: deletion,
  UserBannedEvent: ban,
  ChatroomClearEvent: () => removal({ all: true }),
};

/** Newer events come under their bare names. */
const bareName = (event: string) => /^(?:App\\Events\\)?(\w+)$/.exec(event)?.[1] ?? '';

/** The channel's stream has begun or ended. */
export const isOfStream = (event: string) =>
  ['StreamerIsLive', 'StopStreamBroadcast'].includes(bareName(event));

/** What one of Kick's events means to the app; most of them mean nothing. */
export function recordOf(event: string, data: unknown): ChatMessage | null {
  const name = bareName(event);
  return Object.hasOwn(RECORDS, name) ? RECORDS[name]!(data) : null;
}
