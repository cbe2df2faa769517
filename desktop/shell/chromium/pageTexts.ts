import type { WindowOptions } from '../types.ts';

/** Chromium names its network failures; Electron and the log also number them. */
export const NET_ERRORS: Record<string, number> = {
  ERR_ABORTED: -3,
  ERR_TIMED_OUT: -7,
  ERR_CONNECTION_RESET: -101,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
  ERR_EMPTY_RESPONSE: -324,
};

export const escapeHtml = (text: string) => text.replace(/[&<>"]/g, sign => `&#${sign.charCodeAt(0)};`);

export const dataPage = (html: string) => `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;

/** The window's own colour and title until its page is there. */
export const firstPage = ({ title = 'Sendaro', background = '#020617' }: WindowOptions) =>
  dataPage(`<title>${escapeHtml(title)}</title><body bgcolor="${background}">`);

/** Chromium tells of a page's new title only when it loads. Titles stand in the head: the rest isn't watched. */
export const TITLE_WATCH = {
  binding: 'sendaroTitle',
  script: `if (self === top) addEventListener('DOMContentLoaded', () => {
    const tell = () => sendaroTitle(document.title);
    new MutationObserver(tell).observe(document.head, { childList: true, subtree: true, characterData: true });
    tell();
  })`,
};
