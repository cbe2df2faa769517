/** Web pages that the bot quotes in what it says, and what other bots wrote around theirs: both may hold keys. */

export interface QuotedPage {
  /** Where it begins in the reply, and ends. */
  start: number;
  end: number;
  /** What stands in front of the address. */
  lead: string;
  /** Other bots have tokens in it. */
  address: string;
  /** Which of this bot's own tokens it is; empty for what only other bots understand. */
  name: string;
}

/** "$(name ...)", "${name ...}" and "$name(...)". Without a "$", "{name}" is most often a plain word. */
const START = /\$(?:(\w*)\(|\{)|\{(?=\s*(?:urlfetch|customapi|readapi)\b)/gi;
const OWN = /^\$\(\s*(urlfetch|customapi)[\s.]/i;
/** Whatever stands in them: pages, and code. */
const FOREIGN = /^\s*(?:urlfetch|customapi|readapi|eval)\b[\s.(]*/i;
const HOLDS_PAGE = /https?:\/\/|[$({\s](?:urlfetch|customapi|readapi|eval)\b/i;

/** Where each bracket is closed: tokens may hold others, in any depth. */
export function bracketEnds(text: string) {
  const ends = new Map<number, number>();
  const open: Record<string, number[]> = { ')': [], '}': [] };
  for (let at = 0; at < text.length; at++) {
    const sign = text[at]!;
    if (sign === '(') open[')']!.push(at);
    else if (sign === '{') open['}']!.push(at);
    else if (sign in open) {
      const start = open[sign]!.pop();
      if (start !== undefined) ends.set(start, at);
    }
  }
  return ends;
}

const CODE = /^\s*eval\b/i;
const QUOTED = /(["'`])(?:\\.|(?!\1)[^\\])*\1/sy;

/** The same for code that begins at this bracket: one in its texts, such as a smiley's, closes nothing. */
function codeEnd(reply: string, start: number) {
  const opens = reply[start];
  const closes = opens === '(' ? ')' : '}';
  let depth = 0;
  for (let at = start; at < reply.length; at++) {
    // Each quote is read once: one behind a backslash neither opens a text nor closes it.
    while (reply[at] === '\\') at += 2;
    if (reply[at] === opens) depth++;
    else if (reply[at] === closes && --depth === 0) return at;
    QUOTED.lastIndex = at;
    if (QUOTED.test(reply)) at = QUOTED.lastIndex - 1;
  }
  return undefined;
}

export function quotedPages(reply: string): QuotedPage[] {
  if (!HOLDS_PAGE.test(reply)) return [];
  const ends = bracketEnds(reply);
  const pages: QuotedPage[] = [];
  let after = 0;
  for (const { 0: opening, 1: called = '', index: start } of reply.matchAll(START)) {
    if (start < after) continue;
    const inside = start + opening.length;
    const isCode = CODE.test(called || reply.slice(inside));
    const close = isCode ? codeEnd(reply, inside - 1) : ends.get(inside - 1);
    const end = close ?? reply.length;
    const content = reply.slice(inside, end);
    const [own = '', name = ''] = OWN.exec(reply.slice(start, end)) ?? [];
    const named = own || FOREIGN.exec(called ? `${called}(` : content)?.[0];
    // What somebody forgot to close says nothing of what follows it.
    if (!named && close === undefined) continue;
    after = close === undefined ? end : end + 1;
    if (!named && !HOLDS_PAGE.test(` ${content}`)) continue;
    const found = content.search(/https?:\/\//i);
    const address = own ? start + own.length : inside + (found < 0 ? content.length : found);
    pages.push({
      start,
      end: after,
      name: close === undefined ? '' : name.toLowerCase(),
      lead: reply.slice(start, address),
      address: reply.slice(address, end),
    });
  }
  return pages;
}
