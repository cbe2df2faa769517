import { msg } from '#shared/msg.ts';
import type { Settings } from '#shared/settings/index.ts';
import type { NewsKind } from '../nav/badges.tsx';

/** An entry of the navigation, and the page of it to open. */
export interface NewsTarget {
  page: string;
  tab?: string;
}

export interface NewsEntry {
  id: string;
  /** The day of its release: year-month-day. */
  added: string;
  kind: NewsKind;
  title: string;
  body: string;
  /** Worth a dialog by itself. */
  popup?: boolean;
  /** Told last. */
  minor?: boolean;
  /** Told by a card of the home page, unless the streamer has closed that. */
  homeCard?: boolean;
  app: NewsTarget;
  /** Buttons of its own, where one to `app` isn't enough. */
  links?: readonly { label: string; where: NewsTarget }[];
}

/** What changed, in any order. A release adds its rows; old ones stop showing by themselves. */
export const NEWS: readonly NewsEntry[] = [
  {
    id: 'disconnect-protection',
    added: '2026-12-31',
    kind: 'new',
    title: msg('Disconnect protection'),
    body: msg('Viewers see your own BRB screen when your connection drops, and the stream goes on.'),
    app: { page: 'sendaroProtection' },
  },
  {
    id: 'chat-styles',
    added: '2026-12-31',
    kind: 'new',
    title: msg('Chat Overlay'),
    body: msg('The chat of all your platforms on stream, in the style you choose, with a live preview.'),
    app: { page: 'overlay' },
  },
  {
    id: 'alerts',
    added: '2026-12-31',
    kind: 'new',
    title: msg('Alerts'),
    body: msg('Follows, subs, gifts, raids and tips on stream, each with the look and sound you give it.'),
    app: { page: 'alertBox' },
  },
  {
    id: 'sendaro-bot',
    added: '2026-12-31',
    kind: 'new',
    title: msg('Sendaro Bot'),
    body: msg('Answers commands, keeps spam out of your chat and runs giveaways.'),
    app: { page: 'sendaroBot' },
  },
  {
    id: 'actions',
    added: '2026-12-31',
    kind: 'new',
    title: msg('Actions'),
    body: msg('A raid switches your OBS scene, a gift turns the lights pink: you say what happens when.'),
    app: { page: 'triggers' },
  },
  {
    id: 'read-aloud',
    added: '2026-12-31',
    kind: 'new',
    title: msg('TTS'),
    body: msg('Hear your chat without looking away from the game.'),
    app: { page: 'tts' },
  },
  {
    id: 'streamer-mode',
    added: '2026-12-31',
    kind: 'new',
    title: msg('Streamer mode'),
    body: msg('Your email and other private details hide by themselves while you are live.'),
    app: { page: 'streamerMode' },
  },
  {
    id: 'song-requests',
    added: '2026-12-31',
    kind: 'new',
    title: msg('Music'),
    body: msg("Viewers ask for songs, and your stream shows what's playing."),
    app: { page: 'music' },
  },
  {
    id: 'analytics',
    added: '2026-12-31',
    kind: 'new',
    title: msg('Analytics'),
    body: msg('How each stream went, who comes back, and what to try next.'),
    app: { page: 'analytics' },
  },
  {
    id: 'stream-deck',
    added: '2026-12-31',
    kind: 'new',
    title: 'Stream Deck',
    body: msg("Keys that show what's going on, and run your stream with one press."),
    app: { page: 'streamDeck' },
  },
];

export type NewsState = Pick<Settings, 'newsSeen' | 'newsOpened' | 'newsDismissed'>;

const DAY = 86_400_000;
const RECENT = 90 * DAY;
const FRESH = 21 * DAY;
const HIGHLIGHT = 7 * DAY;
const MOST = 4;

const ageOf = ({ added }: NewsEntry, now: number) => now - Date.parse(added);
const isRecent = (now: number) => (entry: NewsEntry) => ageOf(entry, now) < RECENT;
const newestFirst = (a: NewsEntry, b: NewsEntry) => Date.parse(b.added) - Date.parse(a.added);

/** When each entry was first shown, from texts such as "streamer-mode@1767139200000". */
export function seenMap(list: readonly string[]) {
  const seen = new Map<string, number>();
  for (const text of list) {
    const at = text.lastIndexOf('@');
    if (at > 0) seen.set(text.slice(0, at), Number(text.slice(at + 1)) || 0);
  }
  return seen;
}

export function markWhatsNewSeen(list: readonly string[], ids: readonly string[], now = Date.now()) {
  const seen = seenMap(list);
  return [...list, ...ids.filter(id => !seen.has(id)).map(id => `${id}@${now}`)];
}

function unseen({ newsSeen, newsOpened }: NewsState, entries: readonly NewsEntry[]) {
  const seen = seenMap(newsSeen);
  return entries.filter(({ id }) => !seen.has(id) && !newsOpened.includes(id));
}

/** What the dialog opens for by itself. */
export const whatsNewPopups = (state: NewsState, now = Date.now(), news = NEWS) =>
  unseen(state, news.filter(isRecent(now))).filter(
    ({ popup, homeCard, id }) => popup && (!homeCard || state.newsDismissed.includes(id)),
  );

const rankOf = ({ minor, popup, kind }: NewsEntry) => {
  if (minor) return 3;
  if (popup) return 0;
  return kind === 'new' ? 1 : 2;
};

/** What the streamer hasn't seen of the last week; else the newest, and `upToDate`. Never empty. */
export function whatsNewHighlights(state: NewsState, now = Date.now(), news = NEWS) {
  const recent = news.filter(isRecent(now));
  const fresh = unseen(state, recent).filter(entry => ageOf(entry, now) < HIGHLIGHT);
  return fresh.length > 0
    ? {
        upToDate: false,
        entries: fresh.sort((a, b) => rankOf(a) - rankOf(b) || newestFirst(a, b)).slice(0, MOST),
      }
    : { upToDate: true, entries: (recent.length > 0 ? recent : [...news]).sort(newestFirst).slice(0, MOST) };
}

/** The badge that a page carries until the streamer has had three weeks to notice. */
export function whatsNewForPage(page: string, state: NewsState, now = Date.now(), news = NEWS) {
  const seen = seenMap(state.newsSeen);
  return news.find(
    entry =>
      entry.app.page === page &&
      isRecent(now)(entry) &&
      !state.newsOpened.includes(entry.id) &&
      now - (seen.get(entry.id) ?? now) < FRESH,
  );
}

/** For a page that marks by itself what is new on it. */
export const isWhatsNewFresh = (id: string, now = Date.now(), news = NEWS) =>
  news.some(entry => entry.id === id && ageOf(entry, now) < FRESH);
