import { globSync, readFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { startStandIn } from '../services/standIn.ts';

const DIST = join(import.meta.dirname, '..', '..', 'out', 'dist');

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
};

export const asFile = (path: string, body: string | Uint8Array) => ({
  headers: { 'content-type': TYPES[extname(path)] ?? 'application/octet-stream' },
  body,
});

/** The built pages behind a server that misbehaves on request. */
export async function servePages() {
  const server = await startStandIn({
    'GET /': () => asFile('index.html', readFileSync(join(DIST, 'index.html'))),
    'GET /api/language': () => ({ body: { app: 'en', overlay: 'en' } }),
    'GET /api/config': () => ({ body: { app: { version: '1.0.0', packaged: true, sandbox: false } } }),
    'POST /api/log/crash': () => ({ status: 204 }),
  });
  const files = globSync('**/*.*', { cwd: DIST }).map(file => `/${file.replaceAll('\\', '/')}`);
  const serveFile = (path: string) =>
    server.answer(`GET ${path}`, () => asFile(path, readFileSync(join(DIST, path))));
  files.forEach(serveFile);

  return {
    ...server,
    serveFile,
    /** The built file of a page module, by the start of its name. */
    chunk: (name: string) => files.find(file => file.startsWith(`/assets/${name}-`))!,
    asked: (path: string) => server.requests.filter(request => request.path === path),
  };
}
export type ServedPages = Awaited<ReturnType<typeof servePages>>;
