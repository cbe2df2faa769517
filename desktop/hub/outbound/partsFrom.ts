/**
 * What of a reply stands in any of these texts, as it is said there: two of them side by side may make a word that
 * neither holds.
 */
export function partsFrom(reply: string, texts: readonly string[]): string {
  const small = reply.toLowerCase();
  // "İ" is longer in lower case.
  const said = small.length === reply.length ? reply : small;
  const isTheirs = new Uint8Array(said.length);
  // Each place once: somebody may have typed one letter a thousand times.
  for (const words of new Set(texts.map(text => text.toLowerCase()))) {
    let end = 0;
    for (let at = words ? small.indexOf(words) : -1; at >= 0; at = small.indexOf(words, at + 1)) {
      isTheirs.fill(1, Math.max(at, end), at + words.length);
      end = at + words.length;
    }
  }
  return Array.from({ length: said.length }, (_, index) => (isTheirs[index] ? said[index] : ' '))
    .join('')
    .replace(/\s+/g, ' ')
    .trim();
}
