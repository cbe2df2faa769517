/*
 * Turns a key and its settings into one text and back. That text is what is saved, compared and
 * used to look up pictures, so equal keys must give equal texts.
 */
import type { DeckKeySettings } from '#shared/contract/deck.ts';

/** One key with its settings, in one text: "scene?scene=Game". */
export function deckKeyId(id: string, settings: DeckKeySettings = {}) {
  const filled = Object.entries(settings)
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([name, value]) => [name, String(value)]);
  return filled.length > 0 ? `${id}?${new URLSearchParams(filled)}` : id;
}

export function parseDeckKeyId(key: string): { id: string; settings: DeckKeySettings } {
  // Only the first "?" divides; later ones are put back.
  const [id = '', ...query] = key.split('?');
  const { slot, ...texts } = Object.fromEntries(new URLSearchParams(query.join('?')));
  const number = Number(slot);
  return { id, settings: slot === undefined ? texts : { ...texts, slot: number > 0 ? number : 1 } };
}
