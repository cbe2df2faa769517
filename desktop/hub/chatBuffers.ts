import type { ShownMessage } from '#shared/contract/hub.ts';
import { isRemoved, isTest, type Removal } from '#shared/removal.ts';
import { isSupporter } from './savedChat.ts';

const RING_MAX = 100;
/** Of chat lines, and of supporters: a busy chat would push them out. */
const RECENT_MAX = 200;
/** Shown as they come and never again. Hundreds a second on TikTok would leave no room for the chat. */
const PASSING = new Set<unknown>(['like', 'join']);
interface SavedChat {
  add(message: ShownMessage): void;
  remove(removal: Removal): void;
  clear(): void;
}

const textOrNone = (value: unknown) => (typeof value === 'string' ? value : undefined);
const firstOf = (list: unknown, count: number) => (Array.isArray(list) ? list.slice(0, count) : undefined);

/** What decides how an overlay paints a message, as it was when it came in. */
const describe = (message: ShownMessage) => ({
  at: Date.now(),
  platform: message.platform,
  type: message.type,
  user: message.user,
  userName: message.userName,
  role: message.role,
  avatarUrl: textOrNone(message.avatarUrl),
  rewardTitle: textOrNone(message.rewardTitle),
  giftName: textOrNone(message.giftName),
  kind: message.kind ?? 'chat',
  text: textOrNone(message.text)?.slice(0, 1000),
  textLen: textOrNone(message.text)?.length ?? 0,
  fragments: firstOf(message.fragments, 30),
  badges: firstOf(message.badges, 20),
  isSubscriber: Boolean(message.isSubscriber),
  isModerator: Boolean(message.isModerator),
  isFollower: Boolean(message.isFollower),
  isVip: Boolean(message.isVip),
  gigantify: Boolean(message.gigantify),
  bits: typeof message.bits === 'number' ? message.bits : 0,
  value: message.value,
});
export type RingEntry = ReturnType<typeof describe> & { _serverMsgId?: number };

/** Answers what had to make room. */
function append<T>(list: T[], item: T, max: number): T | undefined {
  list.push(item);
  return list.length > max ? list.shift() : undefined;
}

/** The short memory of chat: for diagnosis, and for pages that open later. */
export function createChatBuffers(saved: SavedChat) {
  const ring: { entry: ReturnType<typeof describe>; message: ShownMessage }[] = [];
  let lines: ShownMessage[] = [];
  let supporters: ShownMessage[] = [];
  /** Only ever rises: pages tell by it what they have shown already. */
  let lastId = 0;
  let pushedOut = 0;

  function keep(message: ShownMessage) {
    const gone = append(isSupporter(message) ? supporters : lines, message, RECENT_MAX);
    pushedOut = Math.max(pushedOut, gone?._serverMsgId ?? 0);
  }
  function keepOnly(isLeft: (message: ShownMessage) => boolean) {
    lines = lines.filter(isLeft);
    supporters = supporters.filter(isLeft);
  }

  return {
    pushRing: (message: ShownMessage) => append(ring, { entry: describe(message), message }, RING_MAX),
    /** Each with the number that its message was given later, if any. */
    ring: (): RingEntry[] =>
      ring.map(({ entry, message }) => ({ ...entry, _serverMsgId: message._serverMsgId })),

    /** Numbers a message and keeps it for pages that open later. */
    remember(message: ShownMessage) {
      message._serverMsgId = ++lastId;
      if (message.kind === 'event' && PASSING.has(message.type)) return;
      keep(message);
      saved.add(message);
    },
    /** What was on screen before the app restarted. */
    restore(messages: readonly ShownMessage[]) {
      for (const message of messages) keep({ ...message, _serverMsgId: ++lastId, _restored: true });
    },
    /** A page that opens later must not show again what a moderator took away. */
    remove(removal: Removal) {
      keepOnly(message => !isRemoved(message, removal));
      saved.remove(removal);
    },
    /** Nor what was made up before the tests were locked. */
    removeTests() {
      keepOnly(message => !isTest(message));
    },
    /** The oldest first. */
    recent: () => [...lines, ...supporters].sort((a, b) => a._serverMsgId! - b._serverMsgId!),
    /** A page that was away tells by it which of its rows were removed meanwhile. */
    recentAfter: () => pushedOut,
    clear() {
      keepOnly(() => false);
      // A page that was away keeps none of the older rows either.
      pushedOut = 0;
      saved.clear();
    },
  };
}
export type ChatBuffers = ReturnType<typeof createChatBuffers>;
