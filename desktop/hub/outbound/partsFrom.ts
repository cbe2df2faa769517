/**
 * What of a reply stands in any of these texts, as it is said there: two of them side by side may make a word that
 * neither holds.
 */
export function partsFrom(reply: string, texts: readonly string[]): string {
  const small = reply.toLowerCase();
  // "İ" is longer in lower case.
  const said = small.length === reply.length ? reply : small;
  const isTheirs = new Set<number>();
  for (const text of texts) {
    const words = text.toLowerCase();
    for (let at = words ? small.indexOf(words) : -1; at >= 0; at = small.indexOf(words, at + 1)) {
      for (let index = at; index < at + words.length; index++) isTheirs.add(index);
    }
  }
  return Array.from({ length: said.length }, (_, index) => (isTheirs.has(index) ? said[index] : ' '))
    .join('')
    .replace(/\s+/g, ' ')
    .trim();
}
