import { globSync, readFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { isObject } from '#shared/settings/rules.ts';
import { normalize } from '../../desktop/platforms/normalize.ts';
import { built } from '../build.ts';
import { startStandIn } from '../services/standIn.ts';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
};

/**
 * Only the ending of `path` counts here. One that isn't in `TYPES` is sent as plain bytes.
 */
export const asFile = (path: string, body: string | Uint8Array) => ({
  headers: { 'content-type': TYPES[extname(path)] ?? 'application/octet-stream' },
  body,
});

/** Built files behind a server that misbehaves on request. */
export async function serve(folder: string, index = () => readFileSync(join(folder, 'index.html'), 'utf8')) {
  const server = await startStandIn({
    'GET /': () => asFile('index.html', index()),
    'GET /favicon.ico': () => ({ status: 204 }),
    'GET /api/language': () => ({ body: { app: 'en', overlay: 'en' } }),
    'GET /api/config': () => ({ body: { app: { version: '1.0.0', packaged: true, sandbox: false } } }),
    'POST /api/log/crash': () => ({ status: 204 }),
    'POST /api/usage/events': () => ({ status: 204 }),
  });
  // Paths become addresses, also on Windows: `assets\a.js` is served as `/assets/a.js`.
  const files = globSync('**/*.*', { cwd: folder }).map(file => `/${file.replaceAll('\\', '/')}`);
  // Read on each request, not at the start. Calling it again for a path puts the real file back
  // after a test has answered otherwise.
  const serveFile = (path: string) =>
    server.answer(`GET ${path}`, () => asFile(path, readFileSync(join(folder, path))));
  files.forEach(serveFile);

  return {
    ...server,
    serveFile,
    /** Records reach pages with what the hub adds to them. */
    send: (frame: unknown) =>
      server.send(
        isObject(frame) && isObject(frame.message)
          ? { ...frame, message: normalize({ ...frame.message }) }
          : frame,
      ),
    /** The built script of a module, by its name. */
    chunk: (name: string) => files.find(file => file.startsWith(`/assets/${name}-`) && file.endsWith('.js'))!,
    // Compares the whole path and not the method, and keeps the order of the requests.
    asked: (path: string) => server.requests.filter(request => request.path === path),
  };
}
export type ServedPages = Awaited<ReturnType<typeof serve>>;

/** The pages that ship. */
export const servePages = async () => serve(join(await built('app'), 'dist'));

/** One page of `test/ground`. */
export const serveGround = async (name: string) =>
  serve(
    await built('ground'),
    () => `<!doctype html><html lang="en"><title>${name}</title><link rel="stylesheet" href="/assets/style.css">
      <body><div id="root"></div><script type="module" src="/${name}.js"></script></body></html>`,
  );
