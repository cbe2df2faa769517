import { createHash } from 'node:crypto';
import { isObject, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';

/** What a summary is written from. A page sends parts of it too, so each is read as if a stranger had sent it. */
export interface NarrativePayload {
  broadcast: unknown;
  /** Compares it with other streams. */
  analysis: unknown;
  /** What happened on stream, and on the one before. */
  chat: unknown;
  prev: unknown;
  window: { from: number; to: number };
}

const NUMBERS = [
  ...['chats', 'uniqueChatters', 'firstTimeChatters', 'events', 'gifts', 'coins', 'subs', 'giftSubs'],
  ...[
    'follows',
    'raids',
    'raidViewersTotal',
    'tips',
    'cheers',
    'sentiment',
    'chatsByPlatform',
    'longestGapMs',
  ],
];
const BEFORE = ['chats', 'uniqueChatters', 'firstTimeChatters', 'gifts', 'subs'];
const BROADCAST = ['id', 'viewCount', 'durationSec', 'createdAt', 'title'];
const HASHED_WORDS = 10;

const pick = (value: unknown, names: readonly string[]) =>
  isObject(value) ? Object.fromEntries(names.map(name => [name, own(value, name)])) : null;

/** Words come as `w`, emotes as `e`. */
export const topOf = (chat: unknown, list: 'topWords' | 'topEmotes', most: number) =>
  itemsOf(own(chat, list))
    .slice(0, most)
    .map(item => toText(own(item, 'w')) || toText(own(item, 'e')));

/** One for each stream. */
export function cacheKey({ broadcast, window }: NarrativePayload): string {
  const id = toText(own(broadcast, 'id'));
  if (id) return id;
  if (!window.from || !window.to) throw new Error('missing broadcast id or window');
  return `${window.from}-${window.to}`;
}

/** Changes with the stream's own numbers alone: its rank among others shifts with every new one. */
export function payloadHash({ broadcast, chat, prev }: NarrativePayload): string {
  const numbers = isObject(chat) && {
    ...pick(chat, NUMBERS),
    topWords: topOf(chat, 'topWords', HASHED_WORDS),
    topEmotes: topOf(chat, 'topEmotes', HASHED_WORDS),
    momentsCount: itemsOf(own(chat, 'moments')).length,
  };
  const text = JSON.stringify({
    broadcast: pick(broadcast, BROADCAST),
    chat: numbers || null,
    prev: pick(prev, BEFORE),
  });
  return createHash('sha256').update(text).digest('hex').slice(0, 16);
}

/** 0 for what is missing. */
export const numberIn = (value: unknown, name: string) => toNumber(own(value, name)) || 0;
