export interface Category {
  id: string;
  name: string;
}

/** From this score on, a category is the one that was meant. */
const CONFIDENT_AT = 80;
/** Shorter texts stand at the start of far too many names. */
const SHORTEST = 3;

const DASHES = /[-–—]+/g;
const squash = (normalized: string) => normalized.replaceAll(' ', '');

/** "Tom Clancy's Rainbow Six® Siege" becomes "tom clancys rainbow six siege". Every script keeps its letters. */
export const normalize = (name: unknown): string =>
  String(name ?? '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[™®©'’`]/g, '')
    .replaceAll('&', ' and ')
    .replace(/[^\p{L}\p{N}\p{M}]+/gu, ' ')
    .normalize('NFC')
    .trim();

function scoreWords(query: string, name: string): number {
  const asked = new Set(query.split(' '));
  const named = new Set(name.split(' '));
  const shared = [...asked].filter(word => named.has(word)).length;
  if (shared === 0) return 0;
  const share = shared / (asked.size + named.size - shared);
  return share === 1 ? CONFIDENT_AT : Math.round(20 + 40 * share);
}

/** How surely a platform's category is the one that was asked for: 0 to 100. */
export function score(query: unknown, name: unknown): number {
  const asked = normalize(query);
  const named = normalize(name);
  if (!asked || !named) return 0;
  if (asked === named) return 100;
  const start = squash(asked);
  const whole = squash(named);
  if (start === whole) return 95;
  if (start.length >= SHORTEST) {
    if (whole.startsWith(start)) return 80;
    if (whole.includes(start)) return 60;
  }
  return scoreWords(asked, named);
}

/** The closest of a platform's categories. Only a confident one may be used: never whatever came first. */
export function best<T extends Category>(query: unknown, candidates: readonly T[] | null | undefined) {
  let found: T | null = null;
  let top = 0;
  for (const candidate of candidates ?? []) {
    const points = score(query, candidate.name);
    const shorter = points > 0 && points === top && found && candidate.name.length < found.name.length;
    if (points > top || shorter) {
      found = candidate;
      top = points;
    }
  }
  return { best: found, score: top, confident: top >= CONFIDENT_AT };
}

/** Other spellings to search for, when a platform's own search finds little. */
export function variants(query: unknown): string[] {
  const asked = String(query ?? '').trim();
  const known = new Set([asked.toLowerCase()]);
  const tries = [
    asked.replace(DASHES, ' '),
    asked.replace(DASHES, ''),
    normalize(asked),
    asked.split(/[\s\-–—:]+/)[0] ?? '',
  ];
  return tries
    .map(spelling => spelling.trim())
    .filter(spelling => {
      const key = spelling.toLowerCase();
      if (spelling.length < SHORTEST || known.has(key)) return false;
      known.add(key);
      return true;
    });
}
