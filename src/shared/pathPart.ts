/** A name as one part of an address's path. Dots alone would lead to another address, encoded or not. */
export function pathPart(name: string): string {
  if (/^\.{0,2}$/.test(name)) throw new Error(`"${name}" can't be part of an address`);
  return encodeURIComponent(name.toWellFormed());
}
