import type { Request, Response } from 'express';

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};
const escaped = (text: string) => text.replace(/[&<>"']/g, sign => ESCAPES[sign] as string);

/** A browser tab that opened the address itself, not a program or a call in the background. */
export const isBrowserPage = (req: Request) =>
  req.method === 'GET' &&
  (req.get('Sec-Fetch-Mode') === 'navigate' || /text\/html/i.test(req.get('Accept') ?? ''));

const STYLE = `
  body { display: grid; min-height: 100vh; margin: 0; place-items: center; background: #0b1020; color: #e2e8f0;
    font: 16px/1.5 system-ui, sans-serif }
  main { max-width: 30rem; margin: 1rem; padding: 1.5rem 2rem; border-radius: 1rem; background: #1e1b4b }
  h1 { margin: 0 0 .5rem; font-size: 1.25rem }
  p { margin: 0 }`;

/** One sentence for a browser tab, without scripts or outside files. */
export function sendPlainPage(res: Response, status: number, title: string, text: string) {
  res
    .status(status)
    .set({
      'Cache-Control': 'no-store',
      'Content-Security-Policy':
        "default-src 'none'; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'",
    })
    .type('html')
    .send(`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1">
<title>${escaped(title)}</title>
<style>${STYLE}</style>
</head>
<body><main><h1>${escaped(title)}</h1><p>${escaped(text)}</p></main></body>
</html>`);
}
