/** A text in parts: every other one, beginning with the second, is what was searched for, as it stands there. */
export function partsOf(text: string, search: string): string[] {
  const sought = search.trim().replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  return sought ? text.split(new RegExp(`(${sought})`, 'giu')) : [text];
}
