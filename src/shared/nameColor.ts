/** Colours that a viewer keeps in every window and overlay: worked out from the name, remembered nowhere. */

const NAME_COLORS = [
  ...['#f472b6', '#38bdf8', '#60a5fa', '#34d399'],
  ...['#fbbf24', '#fb7185', '#22d3ee', '#0ea5e9'],
] as const;

export function pickNameColor(name: string | null | undefined): string {
  let hash = 0;
  const text = name ?? '';
  // Only the shift wraps to 32 bits: viewers keep the colour that they have always had.
  for (let at = 0; at < text.length; at++) hash = text.charCodeAt(at) + (hash << 5) - hash;
  return NAME_COLORS[Math.abs(hash) % NAME_COLORS.length]!;
}

/** An unsigned 32-bit number, for looks with a table of colours of their own. */
export function nameHash(name: string | null | undefined): number {
  let hash = 0;
  for (const character of name ?? '') hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0;
  return hash;
}
