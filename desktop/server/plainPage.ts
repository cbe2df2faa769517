import type { Request, Response } from 'express';
import { spoken } from '../../src/i18n/node.ts';
import { escapeXml } from '../lib/escapeXml.ts';

/** A browser tab that opened the address itself, not a program or a call in the background. */
export const isBrowserPage = (req: Request) =>
  req.method === 'GET' &&
  (req.get('Sec-Fetch-Mode') === 'navigate' || /text\/html/i.test(req.get('Accept') ?? ''));

/** The app's own colours: this page loads nothing, not even a style sheet. */
const STYLE = `
  body { display: grid; min-height: 100vh; margin: 0; place-items: center; background: #0b0c1a; color: #d9d9ef;
    font: 16px/1.6 system-ui, sans-serif }
  main { max-width: 30rem; margin: 1rem; padding: 1.5rem 2rem; border: 1px solid #33355c; border-radius: 1rem;
    background: #1a1b34 }
  h1 { margin: 0 0 .5rem; color: #f4f3ff; font-size: 1.25rem }
  h1.good { color: #7ee0b0 }
  h1.bad { color: #ff9eb0 }
  p { margin: 0; white-space: pre-line; overflow-wrap: anywhere }
  .mark { display: grid; width: 3rem; height: 3rem; margin: 0 auto 1rem; place-items: center; border-radius: 50% }
  .mark svg { width: 1.5rem; fill: none; stroke: currentColor; stroke-width: 2.5; stroke-linecap: round;
    stroke-linejoin: round }
  .mark ~ * { text-align: center }
  .mark.good { background: #7ee0b026; color: #7ee0b0 }
  .mark.bad { background: #ff9eb026; color: #ff9eb0 }`;

/** A check or a cross, drawn as lines. */
const MARKS = { good: 'M5 13l4 4L19 7', bad: 'M6 6l12 12M18 6L6 18' };
const markOf = (mark: keyof typeof MARKS) =>
  `<div class="mark ${mark}" aria-hidden="true"><svg viewBox="0 0 24 24"><path d="${MARKS[mark]}"/></svg></div>`;

interface Page {
  title: string;
  text: string;
  /** Of the browser tab, where it is another. */
  tab?: string;
  language?: string;
  /** How it went, for a page that says so at once. */
  mark?: keyof typeof MARKS;
  /** What follows the card, with the policy that lets it run. */
  script?: { markup: string; policy: string };
}

/** A card of one heading and one text. It loads nothing from anywhere. */
export function sendCard(
  res: Response,
  status: number,
  { title, text, tab = title, language = 'en', mark, script }: Page,
) {
  const role = mark && (mark === 'good' ? ' role="status"' : ' role="alert"');
  const policy = `default-src 'none'; img-src data:; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'`;
  res
    .status(status)
    .set({
      'Cache-Control': 'no-store',
      // Its address may hold a key.
      'Referrer-Policy': 'no-referrer',
      'Content-Security-Policy': script ? `${policy}; ${script.policy}` : policy,
    })
    .type('html')
    .send(`<!doctype html>
<html lang="${spoken(language)}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1">
<title>${escapeXml(tab)}</title>
<link rel="icon" href="data:,">
<style>${STYLE}</style>
</head>
<body><main${role ?? ''}>${mark ? markOf(mark) : ''}<h1>${escapeXml(title)}</h1><p>${escapeXml(text)}</p></main>${script?.markup ?? ''}</body>
</html>`);
}

/** One sentence for a browser tab, without scripts. */
export const sendPlainPage = (res: Response, status: number, title: string, text: string) =>
  sendCard(res, status, { title, text });
