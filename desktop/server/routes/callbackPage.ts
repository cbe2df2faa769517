import { randomBytes } from 'node:crypto';
import type { Response } from 'express';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { sendCard } from '../plainPage.ts';

interface Words {
  title: string;
  text?: string;
}

export interface CallbackPage {
  language: string;
  /** Of the browser tab. */
  title: string;
  waiting: Required<Words>;
  /** Which answer of the service counts, and where it stands in the address. */
  wants: { name: 'code' | 'access_token'; from: 'query' | 'hash' };
  /** The route that finishes the sign-in; it answers `{ ok, user }`. */
  complete: string;
  /** The route that hears of a refusal. */
  declined?: string;
  /** `{name}` is the first of these members that the signed-in user has. */
  done: Required<Words> & { names: readonly string[] };
  /** The streamer chose Cancel. Without a text, the service's own error is shown. */
  refused: Words;
  /** The service sent another error; the same holds. */
  turnedDown: Words;
  /** The address carries neither an answer nor an error. */
  missing: Words;
  /** The app couldn't finish the sign-in: the reason follows the text. */
  failed: Words;
}

/** Runs in the browser that comes back from the service. What it shows is set as text, never as markup. */
const FINISH = `
  const words = JSON.parse(document.getElementById('words').textContent);
  const hash = new URLSearchParams(location.hash.slice(1));
  const query = new URLSearchParams(location.search);
  const given = name => hash.get(name) || query.get(name) || '';

  const show = ({ title, text = '' }, good = false) => {
    const heading = document.querySelector('h1');
    heading.textContent = title;
    heading.className = good ? 'good' : 'bad';
    document.querySelector('p').textContent = text;
  };
  const fail = why =>
    show({ title: words.failed.title, text: [words.failed.text, why].filter(Boolean).join('\\n') || 'unknown' });
  const post = async (path, body) => {
    const headers = { 'content-type': 'application/json' };
    const response = await fetch(path, { method: 'POST', headers, body: JSON.stringify(body) });
    return response.json();
  };

  const run = async () => {
    const state = given('state');
    const error = given('error');
    const answer = (words.wants.from === 'hash' ? hash : query).get(words.wants.name);
    // The address holds the key: it must not stay in the browser's history.
    history.replaceState(null, '', location.pathname);
    if (error) {
      // Anybody can link to this page: of theirs, it says no more than a word.
      const text = /^\\w{1,40}$/.test(error) ? error : '';
      show({ text, ...(error.includes('access_denied') ? words.refused : words.turnedDown) });
      if (words.declined) await post(words.declined, { state, error }).catch(() => {});
      return;
    }
    if (!answer) return show(words.missing);
    try {
      const { ok, error, user } = await post(words.complete, { [words.wants.name]: answer, state });
      if (!ok) return fail(error || '');
      const name = words.done.names.map(member => user && user[member]).find(Boolean) || '';
      show({ title: words.done.title, text: words.done.text.replace('{name}', () => name) }, true);
      setTimeout(() => window.close(), 1500);
    } catch (problem) {
      fail(problem.message);
    }
  };
  run();`;

/** The page that a platform sends the streamer's browser back to after a sign-in. */
export function sendCallbackPage(res: Response, page: CallbackPage) {
  const nonce = randomBytes(16).toString('base64');
  const words = JSON.stringify(page).replaceAll('<', '\\u003c');
  sendCard(res, 200, {
    ...page.waiting,
    tab: page.title,
    language: page.language,
    script: {
      policy: `script-src 'nonce-${nonce}'; connect-src 'self'`,
      markup: `<script type="application/json" id="words">${words}</script><script nonce="${nonce}">${FINISH}</script>`,
    },
  });
}

interface CodeSignIn {
  service: string;
  complete: string;
  /** "Logged in as {name}.", and which members may have the name. */
  who: string;
  names: readonly string[];
  /** What to do after Cancel. */
  refused: string;
}

/** The same for services that answer with a code. */
export const sendCodePage = (
  res: Response,
  { language, t }: { language: () => string; t: Translate },
  { service, complete, who, names, refused }: CodeSignIn,
) =>
  sendCallbackPage(res, {
    language: language(),
    title: `${service} Auth`,
    waiting: { title: t('Connecting…'), text: t('Talking to the app.') },
    wants: { name: 'code', from: 'query' },
    complete,
    done: { title: t('Connected'), text: `${who}\n${t('You can close this tab.')}`, names },
    refused: { title: t('Authorization failed'), text: refused },
    turnedDown: { title: t('Authorization failed') },
    missing: { title: t('No code returned') },
    failed: { title: t('Failed') },
  });
