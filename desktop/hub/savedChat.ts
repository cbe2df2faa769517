import { join } from 'node:path';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { isRemoved, type Removal } from '#shared/removal.ts';
import { readJson } from '../lib/files.ts';
import { createSavedFile } from '../lib/savedFile.ts';

const MAX = 100;
const FRESH_MS = 30 * 60_000;

type Saved = ShownMessage & { _savedAt?: number };

/** Real chat lines only: an alert shown again after a restart would look like a new one. */
function isKept(message: unknown): message is Saved {
  if (typeof message !== 'object' || message === null) return false;
  const { kind, simulated, _test, test, text, fragments } = message as Record<string, unknown>;
  if (kind !== undefined && kind !== 'chat') return false;
  return !simulated && !_test && !test && (typeof text === 'string' || Array.isArray(fragments));
}

const isFresh = ({ timestamp, at, _savedAt }: Saved) =>
  Date.now() - Number(timestamp || at || _savedAt || 0) < FRESH_MS;

/** As it goes to the file. The hub's number is given anew after a restart. */
const toSaved = ({ message, savedAt }: { message: ShownMessage; savedAt: number }) =>
  ({ ...message, _serverMsgId: undefined, _savedAt: savedAt }) as Saved;

/** The last chat lines on disk, so that pages aren't empty after a restart in the middle of a stream. */
export function createSavedChat(userDataDir: string) {
  const path = join(userDataDir, 'recent-chat.json');
  let lines: { message: ShownMessage; savedAt: number }[] = [];
  const file = createSavedFile({
    path,
    area: 'recent-chat',
    delayMs: 3000,
    content: () => lines.map(toSaved).filter(isFresh),
  });

  return {
    /** Oldest first. */
    load(): ShownMessage[] {
      const saved = readJson(path, 'recent-chat');
      const fresh = Array.isArray(saved) ? saved.filter(isKept).filter(isFresh) : [];
      lines = [...fresh.map(message => ({ message, savedAt: message._savedAt ?? 0 })), ...lines].slice(-MAX);
      return lines.map(({ message }) => message);
    },
    add(message: ShownMessage) {
      if (!isKept(message)) return;
      lines.push({ message, savedAt: Date.now() });
      if (lines.length > MAX) lines.shift();
      file.changed();
    },
    remove(removal: Removal) {
      const left = lines.filter(({ message }) => !isRemoved(message, removal));
      if (left.length === lines.length) return;
      lines = left;
      file.changed();
    },
    clear() {
      lines = [];
      file.saveNow();
    },
    flush: file.flush,
  };
}
