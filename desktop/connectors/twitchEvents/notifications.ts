import type { ChatLine, ModerationRecord, PlatformEvent } from '#shared/records.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import { createSeen } from '../../lib/seen.ts';
import type { EventSubConfig } from './connection.ts';
import type { Lookups } from './lookups.ts';
import { chatLineOf, eventOf, isChatLine, removalOf } from './mapping.ts';
import type { OpenVotes } from './openVotes.ts';

const LINES_MAX = 200;

interface Deps {
  config: EventSubConfig;
  lookups: Lookups;
  votes: OpenVotes;
}

const isRemovedBy = ({ all, msgId, userId }: ModerationRecord, line: ChatLine) =>
  all || (msgId ? line.messageId === msgId : line.userId === userId);

/** Hands each notification on as the app's own record, until it is ended: from then on nothing leaves any more. */
export function createNotifications({ config, lookups, votes }: Deps) {
  /** Lines whose sender is still being looked up. */
  const waiting = new Set<ChatLine>();
  /** Chat may note what it also sends as a line. */
  const lines = createSeen(LINES_MAX);
  let ended = false;

  /** No line waits for another one: of different chatters, the known one's comes first. */
  async function passOnLine(event: unknown) {
    const line: ChatLine = chatLineOf(event, { userId: config.userId, badgeUrl: lookups.badgeUrl });
    if (line.messageId && !lines.add(line.messageId)) return;
    waiting.add(line);
    const id = line.userId ?? '';
    // Nobody asks whether another streamer's viewers follow this one.
    const follows = line.sourceChannelId ? null : lookups.follow(id);
    const [avatarUrl, follow] = await Promise.all([lookups.picture(id), follows]);
    if (!waiting.delete(line)) return;
    const whole = Object.assign(line, { avatarUrl, ...follow, timestamp: Date.now() });
    guard('twitch-events', 'onChat', () => config.onChat(whole));
  }

  /** A moderation bot can be faster than a lookup: the line must not appear after its own removal. */
  function passOnRemoval(removal: ModerationRecord) {
    for (const line of waiting) if (isRemovedBy(removal, line)) waiting.delete(line);
    guard('twitch-events', 'onChat', () => config.onChat(removal));
  }

  const passOnEvent = (event: PlatformEvent) =>
    guard('twitch-events', 'onEvent', () => config.onEvent(event));

  function passOnVote(type: string, event: unknown) {
    const { onPoll } = config;
    if (!onPoll) return;
    votes.note(type, event);
    guard('twitch-events', 'onPoll', () => onPoll(type, event));
  }

  async function passOnOnline(event: PlatformEvent) {
    const channel = await lookups.channelInfo();
    if (!ended) passOnEvent({ ...event, ...channel });
  }

  return {
    passOnNotification(type: string, event: unknown) {
      if (ended) return;
      if (/^channel\.(poll|prediction)\./.test(type)) passOnVote(type, event);
      else if (type.startsWith('channel.hype_train.')) {
        guard('twitch-events', 'onHype', () => config.onHype?.(type, event));
      } else if (isChatLine(type, event)) passOnLine(event);
      else {
        const removal = removalOf(type, event);
        const known = eventOf(type, event);
        if (type === 'channel.follow') lookups.noteFollow(toText(own(event, 'user_id')));
        if (removal) passOnRemoval(removal);
        else if (known?.type === 'stream_online') passOnOnline(known);
        else if (known) passOnEvent(known);
      }
    },
    end() {
      ended = true;
      waiting.clear();
    },
  };
}
export type Notifications = ReturnType<typeof createNotifications>;
