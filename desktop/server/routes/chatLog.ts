/*
 * Lists, searches and deletes the saved chat, and shows or changes the folder it lies in. A search
 * comes from `chatLog` in pieces and is streamed to the page as they arrive, so a long stream's
 * chat needn't be built up as one text here. The folder routes ask `chatLog.place()` each time
 * rather than remember a path, since picking another folder moves it.
 */
import { mkdir } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { clamp, toNumber } from '#shared/settings/rules.ts';
import type { ChatLog } from '../../features/chatLog/index.ts';
import type { Route } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

const USUAL = 2000;
const MOST = 100_000;

interface Deps extends Pick<Ground, 'shell' | 'saveSettings' | 't'> {
  chatLog: ChatLog;
  /** Ends once the log lies where the settings say. */
  follow: () => Promise<unknown>;
}

/** The saved chat of past streams. */
export function mountChatLogRoutes(route: Route, { chatLog, follow, shell, saveSettings, t }: Deps) {
  route('GET /api/datalog/streams', async () => ({ streams: await chatLog.list() }));
  route('GET /api/datalog/stream/:id/messages', async ({ params, query, res }) => {
    // A missing or unreadable limit, or 0, gives 2000, and 500000 is cut to 100000. A negative
    // offset starts at 0.
    const pieces = await chatLog.search(params.id, {
      kind: query.kind ?? '',
      q: query.q ?? '',
      offset: Math.max(0, Math.floor(toNumber(query.offset)) || 0),
      limit: clamp(Math.floor(toNumber(query.limit)) || USUAL, 1, MOST),
    });
    // What can't be read at all is told as a failure, not as half an answer.
    const first = await pieces.next();
    res.type('json');
    await pipeline(
      Readable.from(
        (async function* () {
          // The first piece has already been taken out of `pieces`, so it is handed on here;
          // `yield*` carries on with the second.
          if (!first.done) yield first.value;
          yield* pieces;
        })(),
      ),
      res,
    );
    return undefined;
  });
  route('DELETE /api/datalog/stream/:id', async ({ params }) => ({ ok: await chatLog.remove(params.id) }));
  route('POST /api/datalog/clear', async () => {
    await chatLog.clear();
    return { ok: true };
  });

  route('GET /api/datalog/location', chatLog.place);
  route('POST /api/datalog/open-folder', async () => {
    const { dir } = await chatLog.place();
    // The folder may not exist yet, and there would be nothing to open.
    await mkdir(dir, { recursive: true });
    const { ok, error } = await shell.openPath(dir);
    return ok ? { ok } : { ok: false, error: error ?? '' };
  });
  route('POST /api/datalog/pick-location', async () => {
    const { dir } = await chatLog.place();
    const title = t('Pick chat-log folder');
    const picked = await shell.dialogs.pickFiles({ title, folder: true, startIn: dir });
    // No result means there is no picker; an empty list means the streamer closed it. The page is
    // told which.
    if (!picked) return { ok: false, error: t('This computer has no folder picker.') };
    const [location] = picked;
    if (!location) return { canceled: true } as const;
    saveSettings({ dataLog: { location } });
    // The order matters: the setting is saved first, `follow` waits until the log lies there, and
    // only then is the place read for the answer.
    await follow();
    return { ok: true, location: await chatLog.place() };
  });
}
