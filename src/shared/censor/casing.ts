/**
 * Carries the case of a typed word over to its replacement. A sign or digit has no case, so it
 * never counts as a capital.
 */
const startsUpper = ([first = '']: string) => first !== first.toLowerCase() && first === first.toUpperCase();

/** "HELL" becomes "HECK", "Hell" becomes "Heck". */
export function preserveCase(typed: string, replacement: string) {
  // Without the test for a capital, "@$$" would pass as shouted, being equal to its own upper
  // case.
  if (/[A-Z]/.test(typed) && typed === typed.toUpperCase()) return replacement.toUpperCase();
  const [first = ''] = replacement;
  return startsUpper(typed) ? first.toUpperCase() + replacement.slice(first.length) : replacement;
}
