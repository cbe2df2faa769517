import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import type { Settings } from '#shared/settings/index.ts';
import { type LiveOptions, startLiveConnection } from '../services/liveConnection.ts';
import { overlayFilter, shownPlatforms } from './chat/filters.ts';
import { groupedLines } from './chat/groupedLines.ts';
import { createFrameHandlers, type TakeSettings } from './frames.ts';
import { createSlices, type Derived, derive, type Slices } from './slice.ts';
import { createStreamerMode } from './streamerMode.ts';
import { type Live, START } from './values.ts';

interface Follower {
  /** The settings as the page draws them. */
  look: Derived<Settings>;
  takeSettings: TakeSettings;
  takeOwned?: (values: Frame<'settingsOwned'>['values']) => void;
}

export interface PageOptions extends Pick<LiveOptions, 'uses'> {
  /** By its settings: whether it can hear of things later while nobody sees it. */
  mayRest?: (look: Settings) => boolean;
  /** Platforms that the page's address names; null for all. */
  only?: ReadonlySet<string> | null;
  /** Says how this page follows the settings. */
  follow: (live: Slices<Live>) => Follower;
  /** Each chat line and event that the page keeps. */
  onChat?: (message: ShownMessage, look: Settings) => void;
}

type FrameListener = (frame: Frame) => void;

/** Whoever waits for a connection for so long had better hear why there is none. */
const CONNECTS_WITHIN_MS = 1500;

/** Everything that a page of the app knows while it is open, kept current by the server. */
export function createPage({ only = null, follow, onChat, uses, mayRest }: PageOptions) {
  const live = createSlices<Live>(START);
  const { look, takeSettings, takeOwned } = follow(live);
  const listeners = new Map<FrameType, Set<FrameListener>>();
  let lastId = 0;
  const nextId = () => ++lastId;
  let hasConnected = false;

  const platforms = derive([look], settings => shownPlatforms(settings, only));
  const filter = derive([look, platforms], overlayFilter);

  /** Rows that were on screen before: they don't make an entrance again. */
  let seen: ReadonlySet<number> = new Set();
  const rows = derive([live.chat, live.samples, look, platforms], (chat, samples, settings, shown) => {
    const list = chat.length > 0 ? chat : samples;
    const visible = groupedLines(list, settings, shown, seen);
    seen = new Set(list.map(({ id }) => id));
    return visible;
  });

  const disconnect = startLiveConnection({
    uses,
    mayRest: mayRest && (() => mayRest(look.now())),
    onFrame(frame) {
      hasConnected ||= frame.type === 'hello';
      for (const listener of listeners.get(frame.type) ?? []) listener(frame);
    },
    handlers: createFrameHandlers({
      live,
      look: look.now,
      platforms: platforms.now,
      isSeen: message => filter.now()(message),
      nextId,
      onChat: message => onChat?.(message, look.now()),
      onSettings: takeSettings,
      onOwnedSettings: values => takeOwned?.(values),
    }),
  });

  /** For what passes by and is no value of its own. Answers what stops listening. */
  function onFrame<Type extends FrameType>(type: Type, listener: (frame: Frame<Type>) => void) {
    const others = listeners.get(type) ?? new Set();
    listeners.set(type, others.add(listener as FrameListener));
    return () => {
      others.delete(listener as FrameListener);
    };
  }

  return {
    live,
    look,
    /** The chat as an overlay draws it. */
    rows,
    nextId,
    streamerMode: createStreamerMode(live),
    onFrame,
    /**
     * Asks for what frames only change: as soon as they would come, and again with each new connection, which may have
     * missed some. Answers what ends it.
     */
    askWhenConnected(ask: () => void) {
      const late = hasConnected ? undefined : setTimeout(ask, CONNECTS_WITHIN_MS);
      if (hasConnected) ask();
      const stop = onFrame('hello', () => {
        clearTimeout(late);
        ask();
      });
      return () => {
        clearTimeout(late);
        stop();
      };
    },
    disconnect,
  };
}
export type Page = ReturnType<typeof createPage>;
