import { join } from 'node:path';
import type { SessionCounts } from '#shared/contract/streamAnalytics.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import { readJson } from '../../../lib/files.ts';
import { createSavedFile } from '../../../lib/savedFile.ts';
import type { SessionBook } from './book.ts';
import { type About, vodStateOf } from './session.ts';

export const HEARTBEAT_MS = 60_000;
const SAVE_MS = 1000;

/** What the logs of chat don't tell of a running stream. */
export interface Noted {
  about: About;
  /** In whole currency. */
  superchatsValue: number;
}

interface Deps {
  folder: string;
  book: SessionBook;
  /** Null while no stream runs. */
  running: () => Noted | null;
}

type CountWindow = (from: number, to: number) => Promise<{ counts: SessionCounts; lastAt: number }>;

/** Notes the running stream every minute, so that it isn't lost when the app is killed. */
export function createOpenNote({ folder, book, running }: Deps) {
  const startedAt = Date.now();
  const path = join(folder, 'open-session.json');
  const interrupted = read();
  const file = createSavedFile({
    path,
    area: 'stream-analytics',
    delayMs: SAVE_MS,
    content: () => {
      const noted = running();
      return noted && { about: noted.about, superchatsValue: noted.superchatsValue, at: Date.now() };
    },
  });

  /** Null when the stream was closed after all. */
  function read(): (Noted & { at: number }) | null {
    const saved = readJson(path, 'stream-analytics');
    const id = toNumber(own(own(saved, 'about'), 'id'));
    if (!(id > 0) || book.find(id)) return null;
    book.keepId(id);
    return saved as Noted & { at: number };
  }

  return {
    changed: file.changed,
    saveAtOnce: file.saveAtOnce,
    /** The logs know what had happened by the time when the app was killed. */
    async closeInterrupted(countWindow: CountWindow) {
      if (!interrupted) return;
      const { about, superchatsValue, at } = interrupted;
      const { counts, lastAt } = await countWindow(about.startedAt, Math.min(at + HEARTBEAT_MS, startedAt));
      await book.add({
        ...about,
        ...counts,
        superchatsValue,
        endedAt: Math.max(at, lastAt),
        endedReason: 'shutdown',
        vodFinalState: vodStateOf(about),
      });
      file.changed();
    },
  };
}
