import { createServer as createHttpServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join, posix } from 'node:path';
import { createServer, normalizePath, type Plugin } from 'vite';
import { licensesWith } from '../licenses/index.ts';
import { root } from '../program.mjs';

const KEEP_PLACE = posix.join('/@fs', normalizePath(join(import.meta.dirname, 'keepPlace.js')));
const INLINE_SCRIPT = /<script type="module">[^<]*<\/script>/g;

/** The app's pages refuse scripts that stand in the page itself, so what hot reload needs comes as files. */
const scriptsAsFiles: Plugin = {
  name: 'scripts-as-files',
  transformIndexHtml: {
    order: 'post',
    handler: html => ({
      html: html.replace(INLINE_SCRIPT, ''),
      tags: ['/@id/@vitejs/plugin-react/preamble', KEEP_PLACE].map(src => ({
        tag: 'script',
        attrs: { type: 'module', src },
        injectTo: 'head-prepend',
      })),
    }),
  },
};

/** A build writes this file, to which About leads. */
const licenses: Plugin = {
  name: 'licenses',
  configureServer({ middlewares }) {
    middlewares.use('/licenses.txt', (_, answer) => {
      answer.setHeader('content-type', 'text/plain; charset=utf-8').end(licensesWith());
    });
  },
};

/** Serves pages and overlays from their sources, with hot reload, and answers where: the app shows them as its own. */
export async function servePages() {
  const http = createHttpServer();
  // The app asks over a connection that was just given up, and a page without one of its parts stays empty.
  http.keepAliveTimeout = 0;
  await new Promise<void>(resolve => http.listen(0, '127.0.0.1', resolve));
  const { port } = http.address() as AddressInfo;
  const vite = await createServer({
    configFile: join(root, 'vite.config.ts'),
    plugins: [scriptsAsFiles, licenses],
    server: {
      middlewareMode: true,
      // Otherwise pages would ask the app for it, where they come from.
      hmr: { server: http, host: '127.0.0.1', clientPort: port },
    },
  });
  http.on('request', vite.middlewares);
  return `http://127.0.0.1:${port}`;
}
