import type { HelloConfig, ShownMessage } from '#shared/contract/hub.ts';
import { isRemoved, isTest, type Removal } from '#shared/removal.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isList, isNumber } from '#shared/settings/rules.ts';
import { mergeEcho } from './chat/list.ts';
import { createOwnLines } from './chat/ownLines.ts';
import { sanitizeChatItem } from './chat/sanitize.ts';
import type { Page } from './page.ts';
import { createSlices, type Derived, pageFrames } from './slice.ts';

interface ChatList {
  /** One that has just come. */
  add: (message: ShownMessage) => void;
  /** What came before the page was there, or while it was away: the oldest first. */
  catchUp: (missed: readonly ShownMessage[]) => void;
  /** Takes off all that isn't left. */
  keep: (isLeft: (row: ShownMessage) => boolean) => void;
}

/** What every list of chat makes of the server's frames: each record comes once, and goes when it is removed. */
export function followChat({ add, catchUp, keep }: ChatList) {
  /** The highest number of a record that came here: a new connection brings those above it. */
  let lastSeen = 0;
  const see = ({ _serverMsgId = 0 }: ShownMessage) => {
    lastSeen = Math.max(lastSeen, _serverMsgId);
  };

  return {
    hello({ recentChat, recentChatAfter: after }: Pick<HelloConfig, 'recentChat' | 'recentChatAfter'>) {
      if (!isList(recentChat)) return;
      // What was removed while the connection was away is gone, and so are likes and joins, which the server forgets.
      if (isNumber(after)) {
        const left = new Set(recentChat.map(({ _serverMsgId }) => _serverMsgId));
        keep(({ _serverMsgId = 0 }) => _serverMsgId <= after || left.has(_serverMsgId));
      }
      const missed = recentChat.filter(({ _serverMsgId = 0 }) => _serverMsgId > lastSeen);
      missed.forEach(see);
      if (missed.length > 0) catchUp(missed);
    },
    chat(message: ShownMessage) {
      see(message);
      add(message);
    },
    remove: (removal: Removal) => keep(row => !isRemoved(row, removal)),
  };
}

export type FeedRow = ShownMessage & {
  /** The page's own number of the row. */
  id: number;
  /** Came before the page was there, or while it was away. */
  _backfill?: boolean;
  /** When it came here. */
  _cameAt?: number;
  /** At least the third within a second. */
  _inRush?: boolean;
};

/** While somebody reads further back. */
const MOST_HELD = 1000;
const RUSH_MS = 1000;
/** Viewers see an overlay move. Here the streamer reads, beside a game that wants the processor. */
const REST_IN_RUSH_MS = 133;

interface FeedOptions {
  /** How many rows are kept. */
  limit: (settings: Settings) => number;
  /** Whether it becomes a row, by the settings that hold when it comes. `missed`: it isn't new. */
  takes: (message: ShownMessage, settings: Settings, missed: boolean) => boolean;
  /** Asked ahead of everything else: not even copies of an own line count from a platform that is off. */
  isOff?: (message: ShownMessage, settings: Settings) => boolean;
  /** Shows only what comes while the page is open. */
  startsEmpty?: true;
  /** Each row as it is taken: later ones may push it out. */
  onRow?: (row: FeedRow) => void;
  /** What comes in place of rows that a moderator removed, if anything does. */
  instead?: (removed: readonly FeedRow[]) => ShownMessage | null;
}

/**
 * The chat as the streamer reads it, whatever the overlay's look hides from viewers. Make it together with the page:
 * the first connection brings what was said before.
 */
export function createFeed(
  page: Pick<Page, 'live' | 'nextId' | 'onFrame'>,
  { limit, takes, isOff, startsEmpty, onRow, instead }: FeedOptions,
) {
  const { rows } = createSlices({ rows: [] as readonly FeedRow[] }, draw =>
    pageFrames(draw, REST_IN_RUSH_MS),
  );
  const isCopy = createOwnLines();
  let isHeld = false;
  function newest(list: readonly FeedRow[], settings: Settings) {
    const most = Math.max(limit(settings), isHeld ? MOST_HELD : 0);
    return list.length > most ? list.slice(-most) : list;
  }

  function add(messages: readonly ShownMessage[], settings: Settings, missed = false) {
    let list = rows.now();
    for (const sent of messages) {
      const message = sanitizeChatItem(sent);
      if (isOff?.(message, settings)) continue;
      if (isCopy(message)) {
        list = mergeEcho(list, message);
        continue;
      }
      if (!takes(message, settings, missed)) continue;
      const now = Date.now();
      const _inRush = now - (list.at(-2)?._cameAt ?? 0) < RUSH_MS;
      const row = { ...message, id: page.nextId(), _backfill: missed, _cameAt: now, _inRush };
      onRow?.(row);
      list = newest([...list, row], settings);
    }
    rows.change(() => list);
  }

  const keep = (isLeft: (row: FeedRow) => boolean) =>
    rows.change(list => (list.every(isLeft) ? list : list.filter(isLeft)));

  const settingsNow = page.live.settings.now;
  function takeOff(isGone: (row: FeedRow) => boolean) {
    const note = instead?.(rows.now().filter(isGone));
    keep(row => !isGone(row));
    if (note) add([note], settingsNow());
  }

  /** Frames come here ahead of the page's own handlers: what a first one holds is judged by its own settings. */
  let fresh = settingsNow();
  let isOpen = !startsEmpty;
  const { hello, chat } = followChat({
    add: message => add([message], settingsNow()),
    catchUp: missed => isOpen && add(missed, fresh, true),
    keep,
  });
  page.onFrame('hello', ({ config }) => {
    fresh = { ...settingsNow(), ...config.settings };
    hello(config);
    isOpen = true;
  });
  page.onFrame('chat', ({ message }) => chat(message));
  page.onFrame('chatRemove', removal => takeOff(row => isRemoved(row, removal)));
  page.onFrame('clear', () => keep(() => false));
  page.onFrame('clearTests', () => keep(row => !isTest(row)));

  return {
    rows: rows as Derived<readonly FeedRow[]>,
    /** What comes meanwhile pushes no row out: somebody reads further back. */
    hold(holds: boolean) {
      isHeld = holds;
      if (!isHeld) rows.change(list => newest(list, settingsNow()));
    },
    /** Its time is over, or the streamer doesn't want to see it. */
    hide: (id: number) => keep(row => row.id !== id),
    /** The streamer had it removed here, before its platform says so. */
    remove: (id: number) => takeOff(row => row.id === id),
  };
}
export type Feed = ReturnType<typeof createFeed>;
