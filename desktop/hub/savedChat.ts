import type { ShownMessage } from '#shared/contract/hub.ts';
import { isRemoved, type Removal } from '#shared/removal.ts';
import { isSupport } from '#shared/shownKind.ts';
import type { Keeper } from '../lib/keeper.ts';

const LINES_MAX = 100;
/** With room of their own, or a busy chat would push them out. */
const SUPPORTERS_MAX = 200;
export const FRESH_MS = 30 * 60_000;

type Saved = ShownMessage & { _savedAt?: number };

export const isSupporter = (message: ShownMessage) => message.kind === 'event' && isSupport(message);

/** Real ones only. */
function isKept(message: unknown): message is Saved {
  if (typeof message !== 'object' || message === null) return false;
  const { kind, simulated, _test, test, text, fragments } = message as Record<string, unknown>;
  if (simulated || _test || test) return false;
  if (kind !== undefined && kind !== 'chat') return isSupporter(message as ShownMessage);
  return typeof text === 'string' || Array.isArray(fragments);
}

/** Whether it is a supporter is asked of all of them with each line. */
const toEntry = (message: ShownMessage, savedAt: number) => ({
  message,
  savedAt,
  isSupport: isSupporter(message),
});
type Entry = ReturnType<typeof toEntry>;

/** As it goes to the file. The hub's number is given anew after a restart. */
const toSaved = ({ message, savedAt }: Entry) =>
  ({ ...message, _serverMsgId: undefined, _savedAt: savedAt }) as Saved;

/**
 * The last chat lines and the stream's supporters on disk, so that pages aren't empty after a restart in the middle of a
 * stream. `streamSince`: infinity when none can go on.
 */
export function createSavedChat(keeper: Keeper, streamSince: () => number) {
  let lines: Entry[] = [];
  const file = keeper.file({
    name: 'recent-chat.json',
    area: 'recent-chat',
    subject: 'chat',
    holds: 'list',
    content: () => lines.map(toSaved).filter(isFresh),
  });

  function isFresh(message: Saved) {
    const at = Number(message.timestamp || message.at || message._savedAt || 0);
    return at >= (isSupporter(message) ? streamSince() : Date.now() - FRESH_MS);
  }

  return {
    /** Oldest first. */
    load(): ShownMessage[] {
      const saved = file.load();
      const fresh = Array.isArray(saved) ? saved.filter(isKept).filter(isFresh) : [];
      lines = [...fresh.map(message => toEntry(message, message._savedAt ?? 0)), ...lines];
      return lines.map(({ message }) => message);
    },
    add(message: ShownMessage) {
      if (!isKept(message)) return;
      const added = toEntry(message, Date.now());
      lines.push(added);
      const isAlike = ({ isSupport }: Entry) => isSupport === added.isSupport;
      const most = added.isSupport ? SUPPORTERS_MAX : LINES_MAX;
      if (lines.filter(isAlike).length > most) lines.splice(lines.findIndex(isAlike), 1);
      file.changed();
    },
    remove(removal: Removal) {
      const left = lines.filter(({ message }) => !isRemoved(message, removal));
      if (left.length === lines.length) return;
      lines = left;
      file.forgetCopy();
      file.changed();
    },
    clear() {
      lines = [];
      file.forgetCopy();
      file.edited();
    },
  };
}
