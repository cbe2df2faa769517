import { join } from 'node:path';
import type { Away, SessionCounts, StreamSession } from '#shared/contract/streamAnalytics.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import type { Stream } from '../../../hub/index.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import type { SessionBook } from './savedStreams.ts';
import { type About, newAbout, vodStateOf } from './savedStreams.ts';

export const HEARTBEAT_MS = 60_000;

/** What the logs of chat don't tell of a running stream. */
export interface Noted {
  about: About;
  /** The hub's name for the stream; 0 for one that was started by hand. */
  streamId: number;
  /** Whom moderators removed, as "twitch:7". */
  banned: readonly string[];
  /** At the quit alone: the logs lack the platforms' own emotes. */
  counts?: SessionCounts;
}
/** `at`: when the app last ran. */
export type Left = Noted & { at: number };

interface Deps {
  keeper: Keeper;
  folder: string;
  book: SessionBook;
  /** The one that runs, or the last one. */
  stream: () => Readonly<Stream> | null;
  /** Null while no stream runs. */
  running: () => Noted | null;
}

export type CountWindow = (
  from: number,
  to: number,
  away?: readonly Away[],
) => Promise<{ counts: SessionCounts; lastAt: number }>;

/** Notes the running stream every minute, so that it isn't lost when the app is closed or killed. */
export function createOpenNote({ keeper, folder, book, stream, running }: Deps) {
  const startedAt = Date.now();
  const file = keeper.file({
    name: join(folder, 'open-session.json'),
    area: 'stream-analytics',
    subject: 'streams',
    holds: 'object or null',
    content() {
      const noted = running();
      if (!noted) return left;
      return { ...noted, at: Date.now() };
    },
  });
  let left: Left | null = read();
  if (!left) reopen();

  /** Null when the stream was closed after all. */
  function read(): Left | null {
    const saved = file.load();
    const id = toNumber(own(own(saved, 'about'), 'id'));
    if (!(id > 0) || book.find(id)) return null;
    book.keepId(id);
    const left = { streamId: 0, banned: [], ...(saved as Omit<Left, 'streamId' | 'banned'>) };
    return { ...left, about: withBreak(newAbout(left.about), left.at) };
  }

  /** The app was closed since then. It may have been closed again before anybody knew that the stream goes on. */
  function withBreak({ away = [], ...about }: About, from: number): About {
    return { ...about, away: [...away.filter(span => span.from !== from), { from, to: startedAt }] };
  }

  /** Older versions filed the stream at each quit, also one that goes on. */
  function reopen() {
    const [last, now] = [book.all().at(-1), stream()];
    if (last?.endedReason !== 'shutdown' || !now || now.isOver || last.endedAt <= now.startedAt) return;
    const { endedReason: _, banned = [], ...about } = last;
    left = {
      about: withBreak(about, last.endedAt),
      streamId: now.id,
      banned,
      counts: last,
      at: last.endedAt,
    };
    // First: killed in between, it is in both files, and is taken from the book once more.
    file.saveAtOnce();
    book.takeBack(last.id);
  }

  return {
    changed: file.changed,
    saveAtOnce: file.saveAtOnce,
    /** The one that ran when the app was closed, until it goes on or is filed. */
    interrupted: () => left,
    settled() {
      left = null;
    },
    /** The logs know what had happened by the time when the app was killed. `endedAt`: where somebody knows it. */
    async fileInterrupted(countWindow: CountWindow, endedAt = 0): Promise<StreamSession | null> {
      if (!left) return null;
      const { about, at, banned, counts: atQuit } = left;
      left = null;
      const { counts, lastAt } = atQuit
        ? { counts: atQuit, lastAt: 0 }
        : await countWindow(about.startedAt, Math.min(at + HEARTBEAT_MS, startedAt), about.away);
      const session: StreamSession = {
        ...about,
        ...counts,
        banned,
        endedAt: endedAt || about.endedAt || Math.max(at, lastAt),
        endedReason: 'shutdown',
        vodFinalState: vodStateOf(about),
      };
      await book.add(session);
      file.changed();
      return session;
    },
  };
}
