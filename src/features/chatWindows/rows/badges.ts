/*
 * Reads a sender's badges from unknown data into Badge records and drops repeats and those with
 * nothing to show.
 */
import { isObject, toText } from '#shared/settings/rules.ts';

export interface Badge {
  kind: string;
  id: string;
  url: string;
  text: string;
}

/** Those that TikTok also sends without their number. */
const COUNTED = new Set(['fansClub', 'topGifter', 'userGrade']);

const read = (badge: Record<string, unknown>): Badge => ({
  kind: toText(badge.set_id),
  id: toText(badge.id),
  url: toText(badge.url),
  text: toText(badge.text),
});

/** The badges of a sender that say something, each once. */
export function badgesOf(sent: readonly unknown[] = []): Badge[] {
  const badges: Badge[] = [];
  for (const badge of sent.filter(isObject).map(read)) {
    const twin = badges.findIndex(({ kind, url }) => kind === badge.kind && url === badge.url);
    // Twins share kind and url. Both stay only if both have words and these differ, as "Lv. 3" and
    // "Lv. 4" do; otherwise one with words takes the twin's place.
    const isNew =
      twin < 0 || (badges[twin]!.text !== '' && badge.text !== '' && badges[twin]!.text !== badge.text);
    if (isNew) badges.push(badge);
    else if (badge.text) badges[twin] = badge;
  }
  // Has to wait for the full list, since the badge with words may come after the one without.
  return badges.filter(
    ({ kind, url, text }) =>
      text !== '' ||
      (url !== '' && !(COUNTED.has(kind) && badges.some(one => one.kind === kind && one.text))),
  );
}
