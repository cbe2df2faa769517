/** Whatever is blocked also blocks what contains it: "metal" blocks "death metal". */
function firstWithin(list: readonly string[], texts: readonly string[]): string | null {
  const lower = texts.map(text => text.toLowerCase());
  const entries = list.map(entry => entry.trim().toLowerCase()).filter(Boolean);
  return entries.find(entry => lower.some(text => text.includes(entry))) ?? null;
}

/** Each answers the entry that stops the song, or null. */
export const blockedArtist = (list: readonly string[], artists: readonly string[]) =>
  firstWithin(list, artists);
export const blockedKeyword = (list: readonly string[], title: string) => firstWithin(list, [title]);
export const blockedGenre = (list: readonly string[], tags: readonly string[]) => firstWithin(list, tags);
