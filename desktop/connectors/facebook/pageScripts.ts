export const ASKS_FOR_PASSWORD = `document.querySelector('input[name="pass"]') !== null`;

/**
 * What runs inside Facebook's pages, in a world of its own. Everybody writes on these pages: nothing that stands in
 * a comment is ever taken for the page's own word.
 */
const COMMON = `
  const clean = text => (text || '').replace(/\\s+/g, ' ').trim();
  const ARTICLE = '[role="article"]';
  const outer = node => node.parentElement && node.parentElement.closest(ARTICLE);
  /** Who wrote a comment: the first link with words, which the page repeats in the comment's label. */
  const writerOf = row => {
    const label = row.getAttribute('aria-label');
    const link = label && [...row.querySelectorAll('a[role="link"]')].find(one => clean(one.textContent));
    const name = link ? clean(link.textContent) : '';
    return name && clean(label).includes(name) ? name : '';
  };
  const isForeign = !/^(en|$)/i.test(document.documentElement.lang);
  const isComment = row =>
    /^(comment|reply) by /i.test(row.getAttribute('aria-label') || '') || Boolean(outer(row) || (isForeign && writerOf(row)));
  /**
   * What the page's code says of its video, which is the first one there. In what people write, the quotes are escaped.
   */
  const isLiveInCode = () => {
    for (const { textContent } of document.scripts) {
      const found = /"is_live_streaming":(true|false)|"broadcast_status":"(\\w+)"/.exec(textContent);
      if (found) return found[1] === 'true' || found[2] === 'LIVE';
    }
    return false;
  };
  const isWithin = (node, test) => {
    for (let row = node.closest(ARTICLE); row; row = outer(row)) if (test(row)) return true;
    return false;
  };
  /** An element without a box of its own may hold others that are seen. */
  const isShown = node => node.checkVisibility() || getComputedStyle(node).display === 'contents';
  /** The visible text below a node, less the elements that are left out. */
  const textOf = (top, isLeftOut, most) => {
    const walker = document.createTreeWalker(top, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, node => {
      if (node.nodeType === Node.TEXT_NODE) return NodeFilter.FILTER_ACCEPT;
      return isShown(node) && !isLeftOut(node) ? NodeFilter.FILTER_SKIP : NodeFilter.FILTER_REJECT;
    });
    let text = '';
    while (text.length < most && walker.nextNode()) {
      const piece = clean(walker.currentNode.data);
      if (piece) text += (text && ' ') + piece;
    }
    return text.slice(0, most);
  };
`;

export interface PageScan {
  /** Whole addresses, in page order. */
  candidates: { address: string; score: number }[];
  /** In a language whose words for a live aren't known here: the scores say nothing. */
  isForeign: boolean;
  loginWall: boolean;
}

/** Rates the links to videos by what the page says about them. A live gets 100 and more. */
export const SCAN_SCRIPT = `(() => {${COMMON}
  const isVideo = ({ href }) => ['/videos/', '/watch/?v=', '/watch?v='].some(part => String(href).includes(part));
  const inComment = node => isWithin(node, isComment);
  const scoreOf = link => {
    let score = 0;
    let node = link;
    for (let level = 0; node && level <= 6; level++, node = node.parentElement) {
      const written = textOf(node, one => one.matches(ARTICLE) && isComment(one), 2001);
      const text = clean((node.getAttribute('aria-label') || '') + ' ' + written);
      if (!text || text.length > 2000) continue;
      if (/\\b(was live|live ended|past live)\\b/i.test(text)) return score - 150;
      if (/\\b(is live now|live now|is live)\\b/i.test(text)) score = Math.max(score, 140 - 5 * level);
      const labels = [...node.querySelectorAll('span, div')].slice(0, 150);
      if (labels.some(label => clean(label.textContent) === 'LIVE' && !inComment(label)))
        score = Math.max(score, 120 - 5 * level);
    }
    return score;
  };
  const links = [...document.querySelectorAll('a[href]')].filter(link => isVideo(link) && !inComment(link));
  return {
    candidates: links.slice(0, 400).map(link => ({ address: link.href, score: scoreOf(link) })),
    isForeign,
    loginWall: ${ASKS_FOR_PASSWORD},
  };
})()`;

/** Whether the video of this page is live, in any language. */
export const LIVE_SCRIPT = `(() => {${COMMON}
  return isLiveInCode();
})()`;

/** One comment as the page shows it. */
export interface FacebookRow {
  name: string;
  label: string;
  /** What people wrote, and some of the page's own words. */
  texts: string[];
  /** What nobody but the page itself can have put there. */
  own: string;
  avatar: string;
}

export interface FacebookPageRead {
  rows: FacebookRow[];
  articles: number;
  /** The page says that the live is on. */
  live: boolean;
  /** The page says that it is over. */
  ended: boolean;
  loginWall: boolean;
}

/**
 * Hands over every comment once. On a page that was loaded, or has moved, since the last read, the comments only get
 * their marks: they were there before, and may have been read already.
 */
export const READ_SCRIPT = `(() => {${COMMON}
  const MARK = 'data-sd-fb';
  const root = document.documentElement;
  const isNew = root.getAttribute(MARK) !== location.href;
  root.setAttribute(MARK, location.href);

  /** People write in whichever direction their language has, and their names are links. */
  const WRITTEN = '[dir="auto"]';
  const pictureOf = row => {
    const drawn = row.querySelector('svg image');
    if (drawn) return drawn.getAttribute('xlink:href') || drawn.getAttribute('href') || '';
    const picture = row.querySelector('img');
    return picture ? picture.src : '';
  };
  /** Emoji are pictures there. */
  const textWithEmoji = node => {
    if (node.nodeType === Node.TEXT_NODE) return node.data;
    if (node.nodeType !== Node.ELEMENT_NODE || !isShown(node)) return '';
    if (node.tagName === 'IMG') return node.alt;
    const text = [...node.childNodes].map(textWithEmoji).join('');
    return node.tagName !== 'BR' && getComputedStyle(node).display.startsWith('inline') ? text : ' ' + text + ' ';
  };
  const read = row => {
    const name = row.querySelector('a[role="link"]');
    const leaves = [...row.querySelectorAll('span' + WRITTEN + ', div' + WRITTEN)];
    return {
      name: clean(name && name.innerText) || writerOf(row),
      label: row.getAttribute('aria-label') || '',
      texts: leaves
        .filter(one => !one.querySelector(WRITTEN))
        .map(one => clean(textWithEmoji(one)))
        .filter(Boolean)
        .slice(0, 20),
      own: textOf(row, one => one.matches('a, ' + WRITTEN), 600),
      avatar: pictureOf(row),
    };
  };

  const holdsMore = row => row.querySelector('video, ' + ARTICLE) !== null;
  const articles = [...document.querySelectorAll(ARTICLE)];
  const fresh = articles.filter(row => !row.hasAttribute(MARK) && !holdsMore(row));
  for (const row of fresh) row.setAttribute(MARK, '1');

  const isWritten = row => isComment(row) || !holdsMore(row);
  const says = textOf(document.body, one => one.matches(ARTICLE) && isWritten(one), 15000);
  const isLabel = one => !one.firstElementChild && clean(one.textContent) === 'LIVE' && !isWithin(one, isWritten);
  // The code tells how it was when the page was loaded.
  const isLive = isForeign
    ? isLiveInCode()
    : /\\b(is live now|live now)\\b/i.test(says) || [...document.querySelectorAll('span, div')].some(isLabel);
  return {
    rows: isNew ? [] : fresh.map(read),
    articles: articles.length,
    live: isLive,
    ended: /\\b(was live|live video ended|this live video has ended|broadcast has ended)\\b/i.test(says),
    loginWall: ${ASKS_FOR_PASSWORD},
  };
})()`;
