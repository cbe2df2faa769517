/*
 * Turns a chat message into the plain object that guests receive. A moderation message becomes a
 * "remove" frame; the rest become "chat" or "event" frames built field by field, so a field that
 * is new on messages stays out until it is listed here.
 */
import { writtenWith } from '#shared/eventWords.ts';
import type { ChatMessage } from '#shared/records.ts';
import { cut, isText, type Members, toText } from '#shared/settings/rules.ts';

const TEXT_MAX = 500;
/** Too many to read, and nothing to read in them. */
const NOT_SHARED = new Set(['join', 'like']);

/**
 * The order of the arguments is the order of preference: the first id that isn't empty wins, and
 * null means none was.
 */
const idOrNull = (...ids: unknown[]) => ids.map(toText).find(Boolean) ?? null;
const textOrNull = (value: unknown) => (isText(value) ? value : null);

/** What guests see of a message, and nothing else of it. Null for what isn't shared. */
export function sharedFrame(message: ChatMessage): object | null {
  const row = message as ChatMessage & Members;
  const platform = row.platform || null;
  if (message.kind === 'moderation') {
    const { msgId, userId, all } = message;
    return { t: 'remove', platform, msgId: msgId ?? null, userId: userId ?? null, all: all === true };
  }
  const isEvent = message.kind === 'event';
  // Only events are held back by type: a chat message whose type is "like" still goes out.
  if (isEvent && NOT_SHARED.has(toText(row.type))) return null;
  return {
    t: isEvent ? 'event' : 'chat',
    platform,
    msgId: idOrNull(row.msgId, row.messageId, row.platformMessageId, row.wordsId),
    userId: idOrNull(row.userId, row.youtubeChannelId, row.platformUserId),
    type: row.type ?? null,
    user: textOrNull(row.user),
    text: isText(row.text) ? cut(writtenWith(row), TEXT_MAX) : '',
    avatarUrl: textOrNull(row.avatarUrl),
    isModerator: Boolean(row.isModerator),
    isSubscriber: Boolean(row.isSubscriber),
    isVip: Boolean(row.isVip),
    at: Date.now(),
  };
}
