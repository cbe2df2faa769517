import { cut } from '#shared/settings/rules.ts';
import { type Lettering, widthOf } from './lettering.ts';
import type { Theme } from './themes.ts';

/** More never fits on a key. A name that came with a share code may have any length, and each letter is tried. */
const LETTERS_MAX = 100;

/** Shortened with "…" until it fits. */
function clipTo(text: string, lettering: Lettering, room: number): string {
  if (widthOf(text, lettering) <= room) return text;
  const letters = [...cut(text, LETTERS_MAX)];
  while (letters.length > 1 && widthOf(`${letters.join('')}…`, lettering) > room) letters.pop();
  return `${letters.join('').trimEnd()}…`;
}

const unspaced = new Intl.Segmenter(undefined, { granularity: 'word' });

/** Signs that no line begins with. */
const CLOSING = /^[\p{Pd}\p{Pe}\p{Pf}\p{Po}]/u;

/** Some scripts write without spaces. */
const seamOf = (text: string) => (/\s/.test(text) ? ' ' : '');
function wordsOf(text: string): string[] {
  // A no-break space holds a number and its unit together.
  if (seamOf(text)) return text.split(/[^\S\u00a0\u202f]+/);
  const words: string[] = [];
  for (const { segment } of unspaced.segment(text)) {
    if (words.length > 0 && CLOSING.test(segment)) words[words.length - 1] += segment;
    else words.push(segment);
  }
  return words;
}

function wrap(text: string, lettering: Lettering, room: number): string[] {
  const seam = seamOf(text);
  const pieces = wordsOf(text).flatMap(word =>
    seam || widthOf(word, lettering) <= room ? [word] : [...word],
  );
  const lines: string[] = [];
  let line = '';
  for (const word of pieces) {
    const longer = line ? line + seam + word : word;
    if (line && widthOf(longer, lettering) > room) {
      lines.push(line);
      line = word;
    } else line = longer;
  }
  return [...lines, line];
}

function linesFor(text: string, lettering: Lettering, room: number, most: number): string[] {
  if (!text) return [];
  if (widthOf(text, lettering) <= room) return [text];
  const lines = wrap(text, lettering, room);
  if (lines.length > most) {
    const rest = lines.splice(most - 1).join(seamOf(text));
    lines.push(`${rest}…`);
  }
  return lines.map(line => clipTo(line, lettering, room));
}

const unbroken = (text: string) => text.replace(/\s+/g, '');

/** At the first size that keeps its end and all of its words; undefined where none does. */
export function fitWhole(
  text: string,
  lettering: Lettering,
  sizes: readonly number[],
  room: number,
  most: number,
) {
  for (const size of sizes) {
    const fitted = { ...lettering, size };
    const lines = linesFor(text, fitted, room, most);
    const isWhole = unbroken(lines.join('')) === unbroken(text);
    if (isWhole && wordsOf(text).every(word => widthOf(word, fitted) <= room)) {
      return { lines, lettering: fitted };
    }
  }
  return undefined;
}

/** A name on one line or two. A step smaller reads better than a word that is broken in two. */
export function fitName(name: string, lettering: Lettering, room: number, wanted: 1 | 2 = 2) {
  const text = cut(name.trim(), LETTERS_MAX);
  const sizes = [1, 0.9, 0.82, 0.74, 0.66].map(scale => Math.round(lettering.size * scale));
  const small = { ...lettering, size: sizes[2]! };
  return (
    // Two lines read better than the smallest letters.
    (wanted === 1 && fitWhole(text, lettering, sizes.slice(0, -1), room, 1)) ||
    fitWhole(text, lettering, sizes, room, 2) || { lines: linesFor(text, small, room, 2), lettering: small }
  );
}

/** On one line, a little smaller where that saves its end, or else on as many as there is room for. */
function fitStatus(status: string, lettering: Lettering, room: number, most: number) {
  const text = cut(status.trim(), LETTERS_MAX);
  const sizes = [1, 0.93, 0.86, 0.78].map(scale => Math.round(lettering.size * scale));
  const small = { ...lettering, size: sizes.at(-1)! };
  return (
    fitWhole(text, lettering, sizes, room, 1) ??
    fitWhole(text, lettering, sizes, room, most) ?? {
      lines: linesFor(text, small, room, most),
      lettering: small,
    }
  );
}

interface Texts {
  name: string;
  status: string;
  lettering: Theme['lettering'];
  /** Of the name, and of the status. */
  rooms: readonly [number, number];
  /** Something large stands above them. */
  hasValue: boolean;
}

/** The two share three lines: a name that can gives way to a long status. */
export function fitTexts({ name, status, lettering, rooms: [room, statusRoom], hasValue }: Texts) {
  const fitted = (most: number) => fitStatus(status, lettering.status, statusRoom, most);
  const wanted = fitted(hasValue ? 1 : 2);
  const isNarrow = hasValue || wanted.lines.length > 1;
  const named = fitName(name, lettering.name, room, isNarrow ? 1 : 2);
  return { name: named, status: named.lines.length > 1 ? fitted(1) : wanted };
}

/** The first size that fits; the last one is clipped. */
export function fitValue(value: string, lettering: Lettering, sizes: readonly number[], room: number) {
  const size = sizes.find(size => widthOf(value, { ...lettering, size }) <= room) ?? sizes.at(-1)!;
  const fitted = { ...lettering, size };
  return { text: clipTo(value, fitted, room), lettering: fitted };
}
