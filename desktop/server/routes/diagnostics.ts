/*
 * Reports on the PC and the log files, removes old logs on request and opens the app's folders on
 * the desktop. The work is done by the injected services, each narrowed to the few methods used
 * here. Both reads are marked no-store, so a page gets figures taken at that moment.
 */
import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { toNumber } from '#shared/settings/rules.ts';
import type { LogRetention } from '../../logs/logRetention.ts';
import type { Shell } from '../../shell/index.ts';
import type { Store } from '../../store/index.ts';
import { type Route, reply } from '../router.ts';
import type { ThisPc } from '../thisPc.ts';

/**
 * Keys are what the URL may name and values are subfolders next to the store's file, with '' for
 * that folder itself. Because the name is looked up here, text from the URL never becomes part of
 * a path.
 */
const FOLDERS = new Map([
  ['logs', 'logs'],
  ['backups', 'backups'],
  ['data', ''],
  ['alertMedia', 'alert-media'],
]);

interface Deps {
  store: Pick<Store, 'filePath' | 'flushNow'>;
  thisPc: Pick<ThisPc, 'diagnostics'>;
  logs: Pick<LogRetention, 'state' | 'run'>;
  shell: Pick<Shell, 'openPath'>;
}

export function mountDiagnosticsRoutes(route: Route, { store, shell, thisPc, logs }: Deps) {
  route('GET /api/diagnostics', async ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...(await thisPc.diagnostics()) };
  });

  route('GET /api/diagnostics/logs', async ({ query, res }) => {
    res.set('Cache-Control', 'no-store');
    // A missing days stays undefined instead of becoming a number, so logs.state can tell "not
    // asked" from a real value.
    const asked = query.days === undefined ? undefined : toNumber(query.days);
    return { ok: true, ...(await logs.state(asked)) };
  });

  route('POST /api/diagnostics/logs/prune', async ({ body }) => {
    // Rounding down comes before the check: 7.9 prunes with 7, while 0.5 becomes 0 and is refused.
    // NaN and Infinity pass through floor and are caught by isFinite.
    const days = Math.floor(toNumber(body.days));
    if (!Number.isFinite(days) || days <= 0) {
      return reply(400, { error: 'logs are set to be kept forever, so there is nothing to remove' });
    }
    const result = await logs.run(days, 'asked for from About');
    return { ok: true, ...result, state: await logs.state(days) };
  });

  route('POST /api/diagnostics/open/:which', async ({ params }) => {
    const name = FOLDERS.get(params.which);
    // Compared with undefined because 'data' maps to '', which a plain truth test would reject.
    if (name === undefined) return reply(404, { error: 'unknown folder' });
    store.flushNow();
    const folder = join(dirname(store.filePath() ?? ''), name);
    // With recursive set, a folder that already exists is no error.
    await mkdir(folder, { recursive: true });
    const { ok, error } = await shell.openPath(folder);
    return ok ? { ok } : { ok: false, error: error ?? '' };
  });
}
