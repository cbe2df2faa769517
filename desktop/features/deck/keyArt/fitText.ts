import { cut } from '#shared/settings/rules.ts';
import { type Lettering, widthOf } from './lettering.ts';

/** More never fits on a key. A name that came with a share code may have any length, and each letter is tried. */
const LETTERS_MAX = 100;

/** Shortened with "…" until it fits. */
export function clipTo(text: string, lettering: Lettering, room: number): string {
  if (widthOf(text, lettering) <= room) return text;
  const letters = [...cut(text, LETTERS_MAX)];
  while (letters.length > 1 && widthOf(`${letters.join('')}…`, lettering) > room) letters.pop();
  return `${letters.join('').trimEnd()}…`;
}

const unspaced = new Intl.Segmenter(undefined, { granularity: 'word' });

/** Some scripts write without spaces. */
const seamOf = (text: string) => (/\s/.test(text) ? ' ' : '');
const wordsOf = (text: string) =>
  seamOf(text) ? text.split(/\s+/) : Array.from(unspaced.segment(text), ({ segment }) => segment);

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

/** A name on at most so many lines. A step smaller reads better than a word that is broken in two. */
export function fitName(name: string, lettering: Lettering, room: number, most = 2) {
  const text = cut(name.trim(), LETTERS_MAX);
  const at = (scale: number) => {
    const fitted = { ...lettering, size: Math.round(lettering.size * scale) };
    return { lines: linesFor(text, fitted, room, most), lettering: fitted };
  };
  const isWhole = ({ lines, lettering }: ReturnType<typeof at>) =>
    wordsOf(text).every(word => widthOf(word, lettering) <= room) && !lines.some(line => line.endsWith('…'));
  return [1, 0.9, 0.82, 0.74].map(at).find(isWhole) ?? at(0.82);
}

/** A status that has little room beside the picture. */
export const fitLines = (text: string, lettering: Lettering, room: number, most: number) =>
  linesFor(cut(text.trim(), LETTERS_MAX), lettering, room, most);

/** On one line, a little smaller where that saves its end. */
export const fitStatus = (status: string, lettering: Lettering, room: number) =>
  fitValue(
    status,
    lettering,
    [0, 1, 2, 3].map(less => lettering.size - less),
    room,
  );

/** The first size that fits; the last one is clipped. */
export function fitValue(value: string, lettering: Lettering, sizes: readonly number[], room: number) {
  const size = sizes.find(size => widthOf(value, { ...lettering, size }) <= room) ?? sizes.at(-1)!;
  const fitted = { ...lettering, size };
  return { text: clipTo(value, fitted, room), lettering: fitted };
}
