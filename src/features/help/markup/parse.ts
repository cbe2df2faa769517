/** A piece of a line: as it is, or with a look. */
export type Inline =
  string | { look: 'bold' | 'slanted'; text: string } | { look: 'link'; text: string; address: string };

export type Block =
  { kind: 'paragraph'; lines: Inline[][] } | { kind: 'bullets' | 'numbers'; items: Inline[][] };

/** In the order in which they are tried at one place: bold, a link with a text, a bare address, slanted. */
const LOOKS = new RegExp(
  [
    String.raw`\*\*(?<bold>[^*\n]+?)\*\*`,
    String.raw`\[(?<label>[^\]\n]{1,200})\]\((?<address>https?:\/\/[^\s)]+)\)`,
    String.raw`(?<bare>https?:\/\/[^\s<>"]+[^\s<>".,;:!?)])`,
    String.raw`(?<![\p{L}\p{N}_*])\*(?<slanted>[^*\s](?:[^*\n]*[^*\s])?)\*(?![\p{L}\p{N}_*])`,
  ].join('|'),
  'gu',
);
const NAMED_LINK = /^(?<label>.{3,140}?): (?<address>https?:\/\/\S+)$/u;
const BULLET = /^\s*[-•]\s+(?<text>.*)$/;
const NUMBER = /^\s*\d{1,3}[.)]\s+(?<text>.*)$/;

const isBlank = (line: string) => line.trim() === '';

export function parseInline(line: string): Inline[] {
  const parts: Inline[] = [];
  let at = 0;
  for (const { index, 0: found, groups = {} } of line.matchAll(LOOKS)) {
    if (index > at) parts.push(line.slice(at, index));
    at = index + found.length;
    const { bold, label, address, bare, slanted } = groups;
    if (bold) parts.push({ look: 'bold', text: bold });
    else if (slanted) parts.push({ look: 'slanted', text: slanted });
    else if (bare) parts.push({ look: 'link', text: bare, address: bare });
    else parts.push({ look: 'link', text: label!, address: address! });
  }
  if (at < line.length) parts.push(line.slice(at));
  return parts;
}

/** The words without their looks, for where there is room for one line. */
export const plainText = (text: string) =>
  parseInline(text)
    .map(part => (typeof part === 'string' ? part : part.text))
    .join('');

/** A line that only names an address is a link by that name. */
function parseLine(line: string): Inline[] {
  const { label, address } = NAMED_LINK.exec(line)?.groups ?? {};
  if (label && address && !label.includes('](')) return [{ look: 'link', text: label, address }];
  return parseInline(line);
}

/** The light markup of the help chat: nothing in it can be more than text, a list or a link to a website. */
export function parseMarkup(text: string): Block[] {
  const blocks: Block[] = [];
  let joins = false;
  for (const line of text.split(/\r\n?|\n/)) {
    const bullet = BULLET.exec(line)?.groups?.text;
    const item = bullet ?? NUMBER.exec(line)?.groups?.text;
    const last = blocks.at(-1);
    if (item !== undefined) {
      const kind = bullet === undefined ? 'numbers' : 'bullets';
      if (last?.kind === kind && 'items' in last) last.items.push(parseInline(item));
      else blocks.push({ kind, items: [parseInline(item)] });
      joins = false;
    } else if (isBlank(line)) {
      joins = false;
    } else {
      if (joins && last?.kind === 'paragraph') last.lines.push(parseLine(line));
      else blocks.push({ kind: 'paragraph', lines: [parseLine(line)] });
      joins = true;
    }
  }
  return blocks;
}
