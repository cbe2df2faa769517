import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import { cut } from '#shared/settings/rules.ts';
import { keepNewest } from '../../lib/maps.ts';
import type { FacebookRow } from './pageScripts.ts';

export interface FacebookItem {
  kind: 'chat' | 'stars';
  user: string;
  text: string;
  /** 0 for a chat line. */
  stars: number;
  avatarUrl: string | null;
}

const MAX_TEXT = 500;
/** A longer text that speaks of Stars is somebody's message. */
const STARS_TEXT = 40;

const NUMBER = '(\\d[\\d,.]*)';
const STARS = `(?:sent )?${NUMBER} stars?\\b|${NUMBER} sent\\b`;
const SAYS_STARS = new RegExp(STARS, 'i');
const IS_STARS = new RegExp(`^(?:${STARS})$`, 'i');

const WORDS = [
  ...['just now', 'like', 'liked', 'reply', 'replies', 'share', 'follow', 'following', 'author', 'top fan'],
  ...['rising fan', 'valued commenter', 'new member', 'moderator', 'admin', 'edited', 'see translation'],
  ...['hide or report this', 'highlighted', 'send', '·'],
];
const AGES = ['\\d+ ?[smhdwy]', '\\d+ (?:sec|second|min|minute|hour|day|week|year)s?(?: ago)?'];
const NOISE = new RegExp(`^(?:${[...AGES, ...WORDS, '(?:view )?\\d+ repl(?:y|ies)'].join('|')})$`, 'i');

const NAMED = /^(?:comment|reply) by (.+?)(?: (?:\d+|an?) \w+ ago| just now)?$/i;

const clean = (text: string) => text.replace(/\s+/g, ' ').trim();

/**
 * Only the page's own words tell of Stars, or a text that says nothing else: whoever writes "I give this 500 stars"
 * gives none.
 */
function starsIn({ own }: FacebookRow, name: string, texts: string[]) {
  const alone = texts.find(text => text !== name && IS_STARS.test(text));
  const [, stars, sent] = SAYS_STARS.exec(own) ?? SAYS_STARS.exec(alone ?? '') ?? [];
  return Number((stars ?? sent ?? '').replace(/\D/g, ''));
}

/** What stands after the name; where nothing does, the longest text that says something. */
function messageIn(name: string, texts: string[], stars: number) {
  const says = (text: string) =>
    text !== name && !NOISE.test(text) && !(stars > 0 && text.length < STARS_TEXT && SAYS_STARS.test(text));
  const after = texts.includes(name) ? texts.slice(texts.indexOf(name)).find(says) : undefined;
  const text = after ?? texts.filter(says).reduce((best, one) => (one.length > best.length ? one : best), '');
  return text.startsWith(`${name} `) ? text.slice(name.length).trim() : text;
}

/** Null for a row that holds no comment. */
export function rowToItem(row: FacebookRow): FacebookItem | null {
  const user = clean(row.name) || clean(NAMED.exec(clean(row.label))?.[1] ?? '');
  if (!user) return null;
  const texts = row.texts.map(clean).filter(Boolean);
  const stars = starsIn(row, user, texts);
  const text = messageIn(user, texts, stars);
  const avatarUrl = /^https:/i.test(row.avatar) ? row.avatar : null;
  if (stars > 0) return { kind: 'stars', user, text, stars, avatarUrl };
  return text ? { kind: 'chat', user, text: cut(text, MAX_TEXT), stars: 0, avatarUrl } : null;
}

/** A hundred Stars are a dollar. */
export function starsToEvent(
  { user, text, stars, avatarUrl }: FacebookItem,
  timestamp: number,
): PlatformEvent {
  const amount = Math.round(stars) / 100;
  return {
    kind: 'event',
    platform: 'facebook',
    type: 'tip',
    user,
    text,
    stars,
    amount,
    currency: 'USD',
    value: `$${amount.toFixed(2)}`,
    avatarUrl,
    timestamp,
  };
}

export const chatMessage = ({ user, text, avatarUrl }: FacebookItem, timestamp: number): ChatLine => ({
  kind: 'chat',
  platform: 'facebook',
  user,
  text,
  role: null,
  avatarUrl,
  timestamp,
});

const REPEAT_MS = 60_000;
/** More than a minute brings, and than a page draws. */
const MOST_KEYS = 2000;

/**
 * Facebook draws rows anew now and then: the same words by the same person count again after a minute of silence. A
 * page that was loaded less than a minute ago may still be drawing everything that came before.
 */
export function createRepeats() {
  const lastSeen = new Map<string, number>();

  return (item: FacebookItem, now: number, loadedAt: number) => {
    const key = `${item.user}|${item.text}|${item.stars}`;
    const before = lastSeen.get(key);
    lastSeen.delete(key);
    lastSeen.set(key, now);
    keepNewest(lastSeen, MOST_KEYS);
    return before !== undefined && now - Math.max(before, loadedAt) < REPEAT_MS;
  };
}
