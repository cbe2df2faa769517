/*
 * Builds the handlers that turn server frames into changes of the page's live values. A `hello`
 * frame brings the state as a whole through `start`, and later frames change parts of it, many
 * through `set`, `merge` or `log`. Chat passes through `followChat`, which is given
 * `receiveMessage`, `catchUp` and `keep` to work on the chat list and the alerts. The handlers
 * share `streamSince`, which decides the rows that belong to the present stream, and the page's id
 * counter, whose rising numbers tell older rows from newer ones.
 */
import type { HelloConfig, ShownMessage } from '#shared/contract/hub.ts';
import type { Frame } from '#shared/contract/index.ts';
import { isOnAir, isSent, type LiveState } from '#shared/live.ts';
import { isTest } from '#shared/removal.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isList, isObject } from '#shared/settings/rules.ts';
import { isSupport } from '#shared/shownKind.ts';
import type { FrameHandlers } from '../services/liveConnection.ts';
import { isInChat, joinPasses } from './chat/filters.ts';
import { addRow, isEvent, mergeEcho, mergeGift } from './chat/list.ts';
import { createOwnLines } from './chat/ownLines.ts';
import { sanitizeChatItem } from './chat/sanitize.ts';
import { followChat } from './feed.ts';
import type { Slices } from './slice.ts';
import type { Live } from './values.ts';

/**
 * These caps are applied as `slice(-cap)`, so the oldest entries go first: the 201st alert pushes
 * out the first.
 */
const MOST_ALERTS = 200;
const MOST_JOINS = 12;
const MOST_LOG_LINES = 500;
/** The rows fade before they go. */
const CLEAR_MS = 420;
/** For a look that sets no limit. */
const MOST_ROWS = 50;

/** What the first frame brings whole, under the names of the page's own values. */
const REPLACED = [
  ...(['connections', 'liveState', 'chatEventsLog', 'autoModLog', 'musicEventLog', 'musicRequests'] as const),
  ...(['twitchAuth', 'twitchBotAuth', 'sharedBot', 'spotifyAuth'] as const),
  ...(['youtubeAuth', 'instagramAuth', 'kickAuth', 'ttsEngineDown'] as const),
];

/** `fresh`: they came with a new connection. Otherwise somebody saved, and `save` says which save of a window it was. */
export type TakeSettings = (settings: Settings, why: { fresh?: true; save?: string }) => void;

/**
 * `look`, `platforms` and `isSeen` are functions because they are asked anew for each message: a
 * changed setting counts from the next one on.
 */
interface Deps {
  live: Slices<Live>;
  /** The settings as this page draws them. */
  look: () => Settings;
  /** Null shows every platform. */
  platforms: () => ReadonlySet<string> | null;
  /** Whether the streamer lets viewers see it. */
  isSeen: (message: ShownMessage) => boolean;
  /** One counter for every row of the page. */
  nextId: () => number;
  /**
   * Called for what passes `isSeen`, even if `isInChat` then keeps it out of the list.
   */
  onChat: (message: ShownMessage) => void;
  onSettings: TakeSettings;
  onOwnedSettings: (values: Frame<'settingsOwned'>['values']) => void;
}

/** What each frame of the server changes in the page's live values. */
export function createFrameHandlers(deps: Deps): FrameHandlers {
  const { live, look, platforms, isSeen, nextId, onChat, onSettings, onOwnedSettings } = deps;
  // `||` rather than `??`, so a `maxMessages` of 0 also gives 50. Without that, `slice(-0)` in
  // `catchUp` would keep every row.
  const limit = () => look().maxMessages || MOST_ROWS;
  // A message without a platform is shown everywhere, as is any message while `platforms()` is
  // null.
  const isHere = ({ platform }: ShownMessage) => !platform || (platforms()?.has(platform) ?? true);

  // Null and undefined leave the old value standing, so a field that `hello` lacks erases nothing.
  // `false`, 0 and an empty list do get through, which is how the logs are cleared.
  const set = <Name extends keyof Live>(name: Name, value: unknown) => {
    if (value !== null && value !== undefined) live[name].change(() => value as Live[Name]);
  };
  // Shallow: fields that come replace the old ones, the others stay, and anything but an object is
  // ignored.
  const merge = <Name extends keyof Live>(name: Name, fields: unknown) => {
    if (isObject(fields)) live[name].change(old => ({ ...(old as object), ...fields }) as Live[Name]);
  };
  const log = <Name extends 'chatEventsLog' | 'autoModLog' | 'musicEventLog'>(
    name: Name,
    entry: Live[Name][number],
  ) => live[name].change(entries => [...entries, entry].slice(-MOST_LOG_LINES) as unknown as Live[Name]);

  const isCopy = createOwnLines();

  // Tries three ways in turn: an echo of an own line is merged into the list, a gift may join an
  // existing row, and only what is left becomes a new row with its own id.
  function show(message: ShownMessage) {
    if (isCopy(message)) return live.chat.change(list => mergeEcho(list, message));
    const now = performance.now();
    const { exitAnimateEnabled: animate, exitAnimateDuration } = look();
    // Filled inside the change below and read straight after it, so that callback has to run
    // synchronously.
    const leaving = new Set<number>();
    live.chat.change(list => {
      const merged = mergeGift(list, message, now);
      if (merged) return merged;
      const next = addRow(list, { ...message, id: nextId(), _coalescedAt: now }, { limit: limit(), animate });
      // Collects rows that `addRow` has just marked as exiting. Those already marked at the same
      // place in the old list are passed over.
      for (const [index, row] of next.entries())
        if (row.exiting && !list[index]?.exiting) leaving.add(row.id);
      return next;
    });
    if (leaving.size === 0) return;
    // Removes by id, since the list may have changed by then. A duration of 300 waits 320 ms, and
    // a negative one counts as 0 and waits 20.
    setTimeout(
      () => live.chat.change(list => list.filter(({ id }) => !leaving.has(id))),
      Math.max(0, exitAnimateDuration) + 20,
    );
  }

  // The order of the checks matters: platform first, then alerts and joins, then the streamer's
  // filter, then `onChat`, and the chat list last.
  function receiveMessage(sent: ShownMessage) {
    const message = sanitizeChatItem(sent);
    if (!isHere(message)) return;
    if (isEvent(message)) {
      const { type, platform } = message;
      // Ahead of the streamer's filter: another look may show what the chat list leaves out.
      if (isSupport(message)) {
        // A missing, zero or unreadable time turns into 0 or NaN, and `||` then puts the present
        // time in its place.
        const at = Number(message.at ?? message.ts) || Date.now();
        const alert = { ...message, id: message.id ?? `ev-${nextId()}`, at, seenAt: performance.now() };
        live.alerts.change(alerts => [...alerts, alert].slice(-MOST_ALERTS));
      }
      // Kept ahead of `joinPasses`, so `joins` fills even when the look leaves joins out of the
      // chat.
      if (type === 'join' && platform === 'tiktok') {
        const join = {
          id: nextId(),
          user: message.user ?? '',
          avatarUrl: (message.avatarUrl as string) ?? null,
        };
        live.joins.change(joins => [...joins, join].slice(-MOST_JOINS));
      }
      if (type === 'join' && !joinPasses(look(), platform)) return;
    }
    // What isn't drawn must neither be heard nor push out what is.
    if (!isSeen(message)) return;
    // Ahead of merging: a gift that joins a row is heard like the first one.
    onChat(message);
    if (isInChat(look(), message)) show(message);
  }

  /** When the stream began that viewers have, or the last one: they don't read last night's farewells. */
  let streamSince = 0;
  // A row without a timestamp counts as part of any stream. With `streamSince` at 1000, a row of
  // 900 goes and one of 1000 stays.
  const isOfStream = ({ timestamp }: ShownMessage) => !timestamp || timestamp >= streamSince;
  function followStream(state: LiveState | null | undefined) {
    const { phase, startedAt } = state?.stream ?? { phase: 'off', startedAt: 0 };
    // A stream that is sent but not yet on air moves nothing: the rows of the one before stay
    // until viewers have the new one.
    if (isSent(phase) && !isOnAir(phase)) return;
    // No known start, or the same one again, must not filter the list anew.
    if (startedAt === 0 || startedAt === streamSince) return;
    streamSince = startedAt;
    live.chat.change(list => (list.every(isOfStream) ? list : list.filter(isOfStream)));
  }

  const chat = followChat({
    add: receiveMessage,
    // Works on a local copy of the rows and writes it once at the end, cut to the limit. Events
    // and tests are left out, and `onChat` isn't called, so old lines aren't announced as new.
    catchUp(missed) {
      const lines = missed.filter(line => line && !isEvent(line) && !isTest(line));
      let rows = live.chat.now();
      for (const line of lines.filter(isSeen).filter(isOfStream)) {
        const clean = sanitizeChatItem(line);
        const row = { ...clean, id: nextId(), _coalescedAt: performance.now(), _backfill: true };
        rows = isCopy(line) ? mergeEcho(rows, line) : [...rows, row];
      }
      if (rows !== live.chat.now()) live.chat.change(() => rows.slice(-limit()));
    },
    // Hands back the same array when nothing has to go, so the list keeps its identity.
    keep(isLeft) {
      live.chat.change(list => (list.every(isLeft) ? list : list.filter(isLeft)));
      live.alerts.change(list => (list.every(isLeft) ? list : list.filter(isLeft)));
    },
  });

  // Settings come first because the filters and the limit read them, and `followStream` comes
  // before `chat.hello` so that missed lines are measured against the right start.
  function start(config: HelloConfig) {
    if (config.settings) onSettings(config.settings, { fresh: true });
    merge('statuses', config.connStatus);
    followStream(config.liveState);
    chat.hello(config);
    if (isObject(config.appState)) {
      set('flags', config.appState.flags);
      if (isList(config.appState.manifest) && config.appState.manifest.length > 0)
        set('manifest', config.appState.manifest);
    }
    if (isList(config.triggerTypes) && config.triggerTypes.length > 0)
      set('triggerTypes', config.triggerTypes);
    for (const name of ['kofi', 'tiktokStats', 'twitchStats', 'kickStats'] as const)
      merge(name, config[name]);
    for (const name of REPLACED) set(name, config[name]);
    // Null as well: the music may have ended while the connection was away.
    live.nowPlaying.change(() => (config.nowplaying ?? null) as Live['nowPlaying']);
  }

  return {
    hello: ({ config }) => start(config),
    chat: ({ message }) => chat.chat(message),
    chatRemove: chat.remove,
    clear() {
      // What comes while the rows fade is new, and stays.
      const first = nextId();
      // Alerts may carry the server's own ids, which can't be compared with `first`, so the ones
      // to go are remembered as objects. For rows the number is enough: with `first` at 41, row 40
      // goes and row 42 stays.
      const alerts = new Set(live.alerts.now());
      live.clearing.change(() => true);
      setTimeout(() => {
        live.chat.change(list => list.filter(({ id }) => id > first));
        live.alerts.change(list => list.filter(alert => !alerts.has(alert)));
        live.clearing.change(() => false);
      }, CLEAR_MS);
    },
    clearTests() {
      live.chat.change(list => (list.some(isTest) ? list.filter(row => !isTest(row)) : list));
      live.alerts.change(list => (list.some(isTest) ? list.filter(alert => !isTest(alert)) : list));
    },
    settings: ({ settings, save }) => onSettings(settings, { save }),
    settingsOwned: ({ values }) => onOwnedSettings(values),
    // Replaces the whole status of one platform and leaves the others as they are.
    status: ({ status }) => live.statuses.change(statuses => ({ ...statuses, [status.platform]: status })),
    connections: ({ connections }) => set('connections', connections),
    liveState({ liveState }) {
      set('liveState', liveState);
      followStream(liveState);
    },
    // Bypasses `set`, which would ignore the null that ends a track.
    nowplaying: ({ nowplaying }) => live.nowPlaying.change(() => nowplaying),
    appState: ({ flags }) => set('flags', flags),
    tiktokStats: ({ stats }) => merge('tiktokStats', stats),
    twitchStats: ({ stats }) => merge('twitchStats', stats),
    kickStats: ({ stats }) => merge('kickStats', stats),
    chatEventsLog: ({ entry }) => log('chatEventsLog', entry),
    autoModLog: ({ entry }) => log('autoModLog', entry),
    chatEventsLogCleared: () => set('chatEventsLog', []),
    autoModLogCleared: () => set('autoModLog', []),
    musicEventLog: ({ entry }) => log('musicEventLog', entry),
    musicEventLogCleared: () => set('musicEventLog', []),
    musicRequests: ({ requests }) => set('musicRequests', requests),
    auth: ({ twitchAuth }) => set('twitchAuth', twitchAuth),
    twitchBotAuth: frame => set('twitchBotAuth', frame.twitchBotAuth),
    spotifyAuth: frame => set('spotifyAuth', frame.spotifyAuth),
    youtubeAuth: frame => set('youtubeAuth', frame.youtubeAuth),
    instagramAuth: frame => set('instagramAuth', frame.instagramAuth),
    kickAuth: frame => set('kickAuth', frame.kickAuth),
    // The frame itself is the value, without its `type`.
    ttsEngineDown: ({ type: _, ...state }) => set('ttsEngineDown', state),
    updates: ({ updates }) => set('updates', updates),
  };
}
