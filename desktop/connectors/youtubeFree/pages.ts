import { clamp, isText, itemsOf, own, toNumber } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';

/** Sent where the chat page names none. */
export const CLIENT_VERSION = '2.20241101.00.00';

const WAIT_MS = { least: 1000, most: 10_000, unknown: 5000, busy: 2500 };

export const isVideoId = (id: unknown): id is string => isText(id) && /^[\w-]{11}$/.test(id);
export const isChannelId = (id: unknown): id is string => isText(id) && /^UC[\w-]{22}$/.test(id);

/** Where the next batch of messages is, and how long the website wants to be left alone before. */
export interface Next {
  continuation: string;
  wait: number;
  /** The same while lines come in. */
  busyWait: number;
}

export interface ChatPage {
  /** May be empty. */
  key: string;
  clientVersion: string;
  next: Next;
}

/** Follows the names into an object; a number picks from a list. */
export const dig = (value: unknown, ...path: (string | number)[]): unknown =>
  path.reduce((node, name) => (typeof name === 'number' ? itemsOf(node)[name] : own(node, name)), value);

const firstText = (...values: unknown[]) => values.find(value => isText(value) && value !== '') ?? '';

function runText(run: unknown) {
  const plain = own(run, 'text');
  if (isText(plain)) return plain;
  const emoji = own(run, 'emoji');
  const shortcut = dig(emoji, 'shortcuts', 0);
  return own(emoji, 'isCustomEmoji') ? firstText(shortcut) : firstText(own(emoji, 'emojiId'), shortcut);
}

/** The website writes a text whole or in pieces. */
export function textOf(value: unknown): string {
  const whole = own(value, 'simpleText') ?? own(value, 'content');
  return isText(whole) ? whole : itemsOf(own(value, 'runs')).map(runText).join('');
}

const after = (page: string, marker: string, length: number) => {
  const found = page.indexOf(marker);
  return found < 0 ? '' : page.slice(found + marker.length, found + marker.length + length);
};

/** The JSON object that follows the marker; null where there is none. */
export function jsonAfter(page: string, marker: string): unknown {
  const found = page.indexOf(marker);
  const start = found < 0 ? -1 : page.indexOf('{', found + marker.length);
  if (start < 0) return null;
  // Texts are stepped over whole: they may hold braces.
  const signs = /"[^"\\]*(?:\\.[^"\\]*)*"|[{}]/gs;
  signs.lastIndex = start;
  let depth = 0;
  for (let sign = signs.exec(page); sign; sign = signs.exec(page)) {
    if (sign[0] === '{') depth++;
    else if (sign[0] === '}') depth--;
    if (depth === 0) return orElse(null, () => JSON.parse(page.slice(start, signs.lastIndex)));
  }
  return null;
}

export function nextOf(continuations: unknown): Next | null {
  for (const entry of itemsOf(continuations)) {
    for (const kind of ['invalidation', 'timed', 'reload']) {
      const data = own(entry, `${kind}ContinuationData`);
      const continuation = own(data, 'continuation');
      if (!isText(continuation) || !continuation) continue;
      const asked = toNumber(own(data, 'timeoutMs')) || WAIT_MS.unknown;
      const wait = clamp(asked, WAIT_MS.least, WAIT_MS.most);
      // Browsers are told of new lines meanwhile: theirs is only the longest wait.
      return { continuation, wait, busyWait: kind === 'invalidation' ? Math.min(wait, WAIT_MS.busy) : wait };
    }
  }
  return null;
}

/** Null for a video without a live chat. */
export function readChatPage(page: string): ChatPage | null {
  const data = jsonAfter(page, 'window["ytInitialData"]') ?? jsonAfter(page, 'ytInitialData');
  const chat = dig(data, 'contents', 'liveChatRenderer');
  // The first view, "Top chat", silently leaves messages out. The second one has them all.
  const view = dig(
    chat,
    'header',
    'liveChatHeaderRenderer',
    'viewSelector',
    'sortFilterSubMenuRenderer',
    'subMenuItems',
    1,
  );
  const everyMessage = dig(view, 'continuation', 'reloadContinuationData', 'continuation');
  const next =
    isText(everyMessage) && everyMessage
      ? { continuation: everyMessage, wait: WAIT_MS.least, busyWait: WAIT_MS.least }
      : nextOf(own(chat, 'continuations'));
  if (!next) return null;
  const version = /"INNERTUBE_CLIENT_VERSION":"([^"]+)"/.exec(page) ?? /"clientVersion":"([^"]+)"/.exec(page);
  return {
    key: /"INNERTUBE_API_KEY":"([^"]+)"/.exec(page)?.[1] ?? '',
    clientVersion: version?.[1] ?? CLIENT_VERSION,
    next,
  };
}

/** While a channel is live, its "live" page is the stream's own page. Answers the video, or null. */
export function readLivePage(page: string): string | null {
  const details = jsonAfter(page, '"videoDetails":');
  const live =
    own(details, 'isLive') === true ||
    page.includes('"isLiveNow":true') ||
    // A visitor who has yet to prove that it is no bot gets the page without the player's details.
    /"videoViewCountRenderer":\{"viewCount":\{"runs":\[[^\]]*\]\},"isLive":true/.test(
      after(page, '"videoPrimaryInfoRenderer":{', 1500),
    );
  if (!live) return null;
  const id =
    own(details, 'videoId') ??
    /<link rel="canonical" href="[^"]*\/watch\?v=([\w-]{11})"/.exec(page)?.[1] ??
    /"url":"\/watch\?v=([\w-]{11})/.exec(after(page, '"currentVideoEndpoint":{', 600))?.[1];
  return isVideoId(id) ? id : null;
}

/** Null when the answer isn't what it used to be. `title`: empty where it doesn't say. */
export function readViewers(answer: string): { live: boolean; viewers: number; title: string } | null {
  const counter = after(answer, '"videoViewCountRenderer":', 2000);
  if (!counter) return null;
  if (!counter.includes('"isLive":true')) return { live: false, viewers: 0, title: '' };
  const shown = /"originalViewCount":"(\d+)"/.exec(counter)?.[1];
  const title = textOf(own(jsonAfter(answer, '"updateTitleAction":'), 'title'));
  return shown ? { live: true, viewers: Number(shown), title } : null;
}
